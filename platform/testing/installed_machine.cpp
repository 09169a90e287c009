/*
 * Saves an installed machine as a folder and brings it back for tests. The saved form has two
 * parts that belong together: the files under "c" and the image of the registry in "store".
 * keepInstalledMachine() writes both after a real installation, and useInstalledMachine() loads
 * both into a fresh machine, or installs when nothing was kept.
 */
#include "testing/installed_machine.h"

#include <fstream>
#include <iterator>

#include "drivercore/opened_printer.h"
#include "drivercore/packages.h"
#include "kernel/machine.h"
#include "kernel/text.h"
#include "registry/store.h"
#include "spooler/install.h"

namespace fs = std::filesystem;

namespace platform::testing {
namespace {

/// With the times of the files, by which an installation sees what is new.
void copyFiles(const fs::path& from, const fs::path& to) {
    for (const auto& entry : fs::recursive_directory_iterator(from)) {
        const fs::path copy = to / entry.path().lexically_relative(from);
        if (entry.is_directory()) fs::create_directories(copy);
        if (!entry.is_regular_file()) continue;
        // Needed for files directly in the source folder, as the walk doesn't report that folder
        // itself.
        fs::create_directories(copy.parent_path());
        // Fails when the target exists, which is why the callers start from an emptied folder or a
        // fresh machine.
        fs::copy_file(entry.path(), copy);
        fs::last_write_time(copy, entry.last_write_time());
    }
}

}  // namespace

void keepInstalledMachine(const fs::path& folder) {
    useMachineFolder({});
    spooler::installPrinters();
    fs::remove_all(folder);
    copyFiles(machineFolder() / "c", folder / "c");
    const std::vector<BYTE> store = storeImage();
    std::ofstream file(folder / "store", std::ios::binary);
    file.write(reinterpret_cast<const char*>(store.data()), static_cast<std::streamsize>(store.size()));
    // Throws at once if opening or writing has already failed, and lets close() throw if the last
    // bytes can't be written. A broken store thus doesn't pass unnoticed.
    file.exceptions(std::ios::failbit | std::ios::badbit);
    file.close();
}

void useInstalledMachine() {
    static const fs::path kept = driverDisk().parent_path() / "installed_machine";
    useMachineFolder({});
    if (!fs::exists(kept)) return spooler::installPrinters();  // built without the tests
    copyFiles(kept / "c", machineFolder() / "c");
    std::ifstream file(kept / "store", std::ios::binary);
    useStoreImage({std::istreambuf_iterator<char>(file), {}});
}

void installAgain(const std::u16string& printer) {
    // Deleting needs administrative rights to the printer. The temporary that holds the handle is
    // gone before the installation begins.
    DeletePrinter(drivercore::OpenedPrinter(printer, PRINTER_ALL_ACCESS).get());
    spooler::installPrinters();
}

const std::vector<SamplePrinter>& samplePrinters() {
    // Read from the disk on the first call and kept, so the returned reference stays valid.
    static const auto all = [] {
        std::vector<SamplePrinter> printers;
        for (const drivercore::DriverPackage& package : drivercore::packagesIn(driverDisk()))
            printers.push_back({toUtf8(package.dataFile), package.printerName});
        return printers;
    }();
    return all;
}

}  // namespace platform::testing
