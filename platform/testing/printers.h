// Printers for tests: made in one call, without a driver, with scripted answers and refusals.
#pragma once

#include <winspool.h>

#include <map>
#include <string>
#include <vector>

#include "spooler/printers.h"

namespace platform {

/// What a printer without a driver answers to DeviceCapabilities: how many entries, and their bytes.
struct Capability {
    int count = 0;
    std::vector<BYTE> data;
};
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

/// The next answers to the capability, before the real ones go on; count queries and data calls each have
/// their own row. Works for printers with a driver, too.
void scriptCapability(const std::u16string& printer, WORD capability, std::vector<int> countAnswers,
                      std::vector<int> dataAnswers = {});
/// How often DeviceCapabilities was asked, with and without a buffer.
int capabilityCalls(const std::u16string& printer, WORD capability);

/// Opening the printer with any of these rights is refused from now on; 0 allows all again.
void refuseOpening(const std::u16string& printer, ACCESS_MASK rights);

// --- for the spooler itself
bool openingRefused(const std::u16string& printer, ACCESS_MASK wanted);
/// Whether the tests decide the answer.
bool scriptedCapability(const std::u16string& printer, WORD capability, LPWSTR output, int& answer);

}  // namespace platform
