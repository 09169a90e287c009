// The machine of a person who has the sample printers.
#pragma once

#include <filesystem>
#include <string>
#include <vector>

namespace platform::testing {

/// A fresh machine on which they are installed: a copy of the one that the build keeps by the driver disk.
void useInstalledMachine();
/// Makes that one. Installing takes its time, so it happens once a build.
void keepInstalledMachine(const std::filesystem::path& folder);
/// Takes the printer away and sets it up anew, in the language of whoever works at the machine now.
void installAgain(const std::u16string& printer);

struct SamplePrinter {
    std::string description;  // its file on the driver disk
    std::u16string name;
};
/// All that are on the disk.
const std::vector<SamplePrinter>& samplePrinters();

}  // namespace platform::testing
