// A printer with its feature description, both from the samples or written in the test.
#pragma once

#include <gmock/gmock.h>

#include <filesystem>
#include <fstream>
#include <string>

#include "kernel/machine.h"
#include "kernel/text.h"
#include "rules/description/feature_xml.h"
#include "testing/core.h"
#include "testing/system.h"
#include "testing/windows.h"

namespace rules_tests {

// Gives each test an empty machine folder with a C: drive and a feature document that reads from
// there. Both ways of loading write to the same file, so a test can load again and gets only the
// newest content.
class Description : public testing::Test {
protected:
    void SetUp() override {
        platform::useMachineFolder({});
        std::filesystem::create_directories(platform::hostPath(u"C:\\"));
    }
    void TearDown() override {
        // Closed while the folder that holds its file is still in place.
        xml.close();
        platform::useMachineFolder({});
    }

    bool loadFile(const std::filesystem::path& file) {
        std::filesystem::copy_file(file, platform::hostPath(u"C:\\rules.xml"),
                                   std::filesystem::copy_options::overwrite_existing);
        return xml.open(u"C:\\rules.xml") && xml.load();
    }
    /// From what stands in "helper".
    bool load(const std::string& sections) {
        // The stream is a temporary and closes at the end of this statement, so the file is
        // complete before it is opened for reading.
        std::ofstream(platform::hostPath(u"C:\\rules.xml"))
            << "<device><software><component><name>telro</name><helper>" << sections
            << "</helper></component></software></device>";
        return xml.open(u"C:\\rules.xml") && xml.load();
    }

    CZVFeatureXml xml;
};

}  // namespace rules_tests
