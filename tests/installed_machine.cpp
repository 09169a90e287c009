// Keeps a machine with the sample printers for all tests. Usage: installed_machine FOLDER
#include "testing/installed_machine.h"

#include <cstdlib>
#include <exception>
#include <iostream>

#include "kernel/leak_noise.h"
#include "kernel/machine.h"

int main(int count, char** arguments) {
    setenv("QT_QPA_PLATFORM", "offscreen", 0);
    if (count != 2) return 2;
    try {
        platform::testing::keepInstalledMachine(arguments[1]);
    } catch (const std::exception& fault) {
        std::cerr << fault.what() << '\n';
        platform::endProcess(1);
    }
    platform::endProcess(0);
}
