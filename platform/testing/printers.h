// Printers for tests: made in one call, without a driver, with scripted answers and refusals.
#pragma once

#include <winspool.h>

#include <map>
#include <string>
#include <vector>

#include "spooler/printers.h"
#include "spooler/scripted_answers.h"

namespace platform {

template <class T>
Capability capability(const std::vector<T>& entries) {
    const auto* const first = reinterpret_cast<const BYTE*>(entries.data());
    return {static_cast<int>(entries.size()), {first, first + entries.size() * sizeof(T)}};
}
/// Names in their fixed slots: 24 characters for bins, 64 for papers and media types.
Capability capabilityNames(const std::vector<std::u16string>& names, std::size_t slot);

struct TestPrinter {
    spooler::Printer printer{.name = u"Test printer", .port = u"LPT1:"};
    spooler::Driver driver;  // stored when it has a name; the printer gets it then
    std::map<WORD, Capability> capabilities;
};
/// Makes the printer with a plain A4 DEVMODE, unless it brings one, and with the printer data that an
/// installed printer always has.
void addPrinter(TestPrinter wanted = {});

}  // namespace platform
