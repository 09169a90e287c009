// A printer with the options of its driver, the maker's server among its files, and a simulated device.
#pragma once

#include <gmock/gmock.h>

#include <filesystem>
#include <fstream>
#include <memory>

#include "device/answer_cache.h"
#include "kernel/machine.h"
#include "owned.h"
#include "rules/description/feature_xml.h"
#include "rules/ui_context.h"
#include "settings/user_store.h"
#include "standins/device/device_file.h"
#include "testing/core.h"
#include "testing/printers.h"
#include "testing/system.h"
#include "text.h"

namespace device_tests {

// Each test gets an empty machine folder and a new printer, so nothing is carried over from the
// test before. A test calls use() for options and a context, connect() for the device's answers
// and load() for a description, as far as it needs them; options and context are null until use()
// was called.
class DevicePrinter : public testing::Test {
protected:
    void SetUp() override {
        platform::useMachineFolder({});
        platform::TestPrinter wanted;
        wanted.driver.name = u"Test driver";
        for (const char* const file :
             {"tersk.dll", "terskps.dll", "gravoid.dll", "gravoidps.dll", "wemblapi.dll", "lorrimin.dll"})
            wanted.driver.dependentFiles.push_back(place(file));
        // The printer has to exist before the next two steps, which find it by its name.
        platform::addPrinter(wanted);
        ASSERT_TRUE(createRestrictedUserGuid(kName));
        printer = Printer(kName, PRINTER_ALL_ACCESS);
    }
    void TearDown() override {
        // Goes from user to used: the context points into the options' block, and that block holds
        // the printer's handle. The description is closed before the folder with its file is
        // replaced.
        description.close();
        context.reset();
        options.reset();
        printer.reset();
        platform::useMachineFolder({});
    }

    /// The device's options, from the text of a description.
    OptionItems use(const std::string& description) {
        options = std::make_unique<platform::PrinterOptions>(
            platform::PrinterOptions::fromText("*ModelName: \"Test\"\n" + description, kPrinterSheet));
        // The block only borrows the handle, and the context below only borrows the block.
        options->block()->hPrinter = printer.get();
        context = std::make_unique<CZVUiContext>();
        context->core = options->block();
        return OptionItems(options->block());
    }
    /// What the simulated device's file says.
    void connect(const std::string& device) {
        const auto file = platform::deviceFile(kName);
        std::filesystem::create_directories(file.parent_path());
        // Replaces the whole file, so whatever the new text leaves out is gone from the device.
        // The stream is closed at the end of this statement, before anybody reads the file.
        std::ofstream(file) << device;
    }
    /// A feature description, from what stands in "helper".
    bool load(const std::string& sections) {
        // Written under the host's path and opened under the printer system's path; both mean the
        // same file.
        std::ofstream(platform::hostPath(u"C:\\rules.xml"))
            << "<device><software><component><name>telro</name><helper>" << sections
            << "</helper></component></software></device>";
        return description.open(u"C:\\rules.xml") && description.load();
    }
    AnswerCache cache() const { return AnswerCache(printer.get()); }
    std::string chosen(std::string_view feature) { return options->chosen(feature); }

    static constexpr WCHAR kName[] = u"Test printer";
    Printer printer;
    std::unique_ptr<platform::PrinterOptions> options;
    std::unique_ptr<CZVUiContext> context;
    CZVFeatureXml description;

private:
    static std::u16string place(const std::string& file) {
        // Widens character by character, which is right only for ASCII names.
        const std::u16string path = u"C:\\drivers\\" + std::u16string(file.begin(), file.end());
        const auto copy = platform::hostPath(path);
        std::filesystem::create_directories(copy.parent_path());
        // The target has to be absolute, as a relative one would be looked up from the link's own
        // folder. An existing link makes this throw, so SetUp needs the empty folder.
        std::filesystem::create_symlink(std::filesystem::absolute(platform::driverDisk() / file), copy);
        return path;
    }
};

}  // namespace device_tests
