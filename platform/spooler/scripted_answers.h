// Answers that come before the spooler's own: those of printers without a driver, and whatever else somebody
// wants a printer to say. A fresh machine has none.
#pragma once

#include <winspool.h>

#include <map>
#include <string>
#include <vector>

namespace platform {

/// What a printer without a driver answers to DeviceCapabilities: how many entries, and their bytes.
struct Capability {
    int count = 0;
    std::vector<BYTE> data;
};
/// The printer needs no driver from now on: it has these capabilities and no others.
void answerWithoutDriver(const std::u16string& printer, std::map<WORD, Capability> capabilities);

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
/// Whether the answer was decided here.
bool scriptedCapability(const std::u16string& printer, WORD capability, LPWSTR output, int& answer);

}  // namespace platform
