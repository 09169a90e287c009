#include "testing/installed_machine.h"

#include <filesystem>
#include <fstream>
#include <iterator>
#include <optional>
#include <vector>

#include "kernel/machine.h"
#include "registry/store.h"
#include "spooler/install.h"

namespace fs = std::filesystem;

namespace platform::testing {
namespace {

struct File {
    fs::path path;  // in the machine's folder
    std::string content;
    fs::file_time_type time;
    fs::perms rights;
};
struct Machine {
    std::vector<BYTE> store;
    std::vector<File> files;
};

Machine copyOfMachine() {
    Machine machine{storeImage(), {}};
    for (const auto& entry : fs::recursive_directory_iterator(machineFolder() / "c")) {
        if (!entry.is_regular_file()) continue;
        std::ifstream file(entry.path(), std::ios::binary);
        machine.files.push_back({entry.path().lexically_relative(machineFolder()),
                                 {std::istreambuf_iterator<char>(file), {}},
                                 entry.last_write_time(),
                                 entry.status().permissions()});
    }
    return machine;
}

void use(const Machine& machine) {
    for (const File& file : machine.files) {
        const fs::path path = machineFolder() / file.path;
        fs::create_directories(path.parent_path());
        std::ofstream(path, std::ios::binary)
            .write(file.content.data(), static_cast<std::streamsize>(file.content.size()));
        fs::permissions(path, file.rights);
        fs::last_write_time(path, file.time);
    }
    useStoreImage(machine.store);
}

}  // namespace

void useInstalledMachine() {
    static std::optional<Machine> installed;
    useMachineFolder({});
    if (installed) return use(*installed);
    spooler::installPrinters();
    installed = copyOfMachine();
}

}  // namespace platform::testing
