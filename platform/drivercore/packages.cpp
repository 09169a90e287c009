/*
 * Turns each .gpd file that lies directly in a folder into the record an installation works from:
 * readForInstallation() parses it, and its names are converted to UTF-16 and copied.
 */
#include "drivercore/packages.h"

#include <algorithm>

#include "drivercore/printer.h"
#include "kernel/text.h"

namespace platform::drivercore {

std::vector<DriverPackage> packagesIn(const std::filesystem::path& folder) {
    std::vector<std::filesystem::path> descriptions;
    for (const auto& entry : std::filesystem::directory_iterator(folder))
        if (entry.path().extension() == ".gpd") descriptions.push_back(entry.path());
    // A directory is listed in no set order; sorting makes the packages, and the choice of a
    // default below, the same each time.
    std::sort(descriptions.begin(), descriptions.end());

    std::vector<DriverPackage> packages;
    for (const auto& file : descriptions) {
        // An exception here ends the whole call, so one unreadable description leaves the caller
        // without any package.
        const auto description = readForInstallation(file);
        DriverPackage package{.printerName = toUtf16(description->modelName),
                              .isDefault = description->isDefault,
                              .driverName = toUtf16(description->driverName),
                              .port = toUtf16(description->port),
                              .printProcessor = toUtf16(description->printProcessor),
                              .dataFile = toUtf16(file.filename().string()),
                              .helpFile = description->helpFile.text};
        for (const std::string& name : description->files) package.dependentFiles.push_back(toUtf16(name));
        for (const auto& [name, number] : description->printerData)
            package.printerData.emplace_back(toUtf16(name), number);
        for (const auto& [name, text] : description->driverData)
            package.driverData.emplace_back(toUtf16(name), toUtf16(text));
        for (const auto& [key, value, name] : description->programs)
            package.programs.push_back({toUtf16(key), toUtf16(value), toUtf16(name)});
        packages.push_back(std::move(package));
    }
    // The first by path steps in when no description claims to be the default; the check for empty
    // comes first because front() needs an element.
    if (!packages.empty() && std::ranges::none_of(packages, &DriverPackage::isDefault))
        packages.front().isDefault = true;
    return packages;
}

}  // namespace platform::drivercore
