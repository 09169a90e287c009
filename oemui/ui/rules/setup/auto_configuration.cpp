/*
 * Finds out about the printer's duplex unit, second tray and cartridges and sets the device
 * options to match. Before system 5.1 the parts are read from a status text that follows an empty
 * job; later systems ask the sheet's device port. A duplex unit or tray that gives no answer
 * leaves its option as it was. The cartridges come from the device port alone and decide whether
 * their option can be changed by hand.
 */
#include "rules/setup/auto_configuration.h"

#include <array>

#include "printer/status_text.h"
#include "rules/feature_questions.h"
#include "system_version.h"
#include "texts/typed_texts.h"

namespace {
// The status value: two characters, then twelve hexadecimal digits.
constexpr std::size_t kFirstDigit = 2, kDigits = 12;
// Counted from the first digit, so in the whole status value the tray is at index 4 and the duplex
// unit at index 5.
constexpr std::size_t kSecondTrayDigit = 2, kDuplexDigit = 3;

void selectPart(ChangeableItems options, Feature feature, int option) {
    if (OPTITEM* const item = options.find(feature))
        options.apply(*item, {.select = option, .sheet = kPrinterSheet});
}

/// The language monitor leaves the printer's answer to any job in the printer's data.
std::string askThroughJob(HANDLE printer) {
    // Removes the old answer, so that a text found after the job can't be left over from an
    // earlier one.
    DeletePrinterDataW(printer, const_cast<WCHAR*>(kStatusText));
    DOC_INFO_1W document{const_cast<WCHAR*>(u"UpdateNow2KJob"), nullptr, const_cast<WCHAR*>(u"RAW")};
    if (!StartDocPrinterW(printer, 1, reinterpret_cast<BYTE*>(&document)) || !EndDocPrinter(printer))
        return {};
    // The answer arrives separately from the job, so this thread waits for it. An answer that
    // takes longer isn't seen.
    Sleep(2000);
    return readStatusText(printer);
}
}  // namespace

// Wants all 14 characters although it uses two. From "00001900000000" it takes 1 for the tray and
// 9 for the duplex unit, so both are there.
std::optional<StatusDigits> readStatus(std::string_view text) {
    const std::string_view status = statusOf(text).value_or(std::string_view());
    if (status.size() < kFirstDigit + kDigits) return {};
    return StatusDigits{hexDigitValue(status[kFirstDigit + kDuplexDigit]),
                        hexDigitValue(status[kFirstDigit + kSecondTrayDigit])};
}

bool DeviceIdAutoConfigure(CZVUiContext& sheet) {
    ChangeableItems options = sheet.options();
    if (!sheet.core || !isInstalled(options, Feature::EnableDeviceIDEAC)) return false;
    const bool asksTray = isOffered(options, Feature::NoQueryTray2);
    std::optional<int> duplex, tray;
    if (!isSystemAtLeast(5, 1)) {
        if (const auto status = readStatus(askThroughJob(sheet.core->hPrinter))) {
            // Reduced to 0 or 1, because the selection below compares with 1 whichever way the
            // answer came.
            duplex = status->duplexUnit >= 8;
            tray = status->secondTray != 0;
        }
    } else if (DeviceQuery* const device = sheet.ports.device) {
        duplex = device->duplexUnit();
        tray = asksTray ? device->secondTray() : std::nullopt;
    }
    if (duplex) selectPart(options, Feature::DuplexUnit, *duplex == 1);
    if (asksTray && tray) selectPart(options, Feature::Tray2, *tray == 1);
    return duplex || (asksTray && tray);
}

// True also when the choice has just been hidden: the answer tells that the feature exists, not
// that it is usable.
bool BRunAutoConfiguration(CZVUiContext& sheet) {
    if (!sheet.options().find(Feature::AutoConfiguration)) return false;
    if ((sheet.ports.device && sheet.ports.device->canUpdate()) ||
        exists(sheet.options(), Feature::EnableDeviceIDEAC))
        return true;
    sheet.options().hide(Feature::AutoConfiguration, kPrinterSheet);
    if (BIsPlotvanePrinter(sheet)) sheet.options().select(Feature::AutoConfiguration, 0, kPrinterSheet);
    return true;
}

int BConfigureCartridge(CZVUiContext& sheet) {
    // The index is the state: state 1 selects option 1, state 2 option 0, state 5 option 4. State
    // 0 is kept out by the test below.
    constexpr std::array<int, 6> kOptionOf = {-1, 1, 0, 3, 2, 4};  // by the cartridges' state
    const int state = sheet.ports.device ? sheet.ports.device->cartridges() : 0;
    const auto own = sheet.options().option(Feature::ConfigureCartridge);
    // True for an unknown state, for a missing feature and for any option but "FALSE".
    const bool forced = state == 0 || !own || !equalNoCase(*own, u"FALSE");
    OPTITEM* const choice = sheet.options().find(Feature::ConfigureCartridge);
    if (forced && choice && choice->Sel != 0)
        sheet.options().apply(*choice, {.select = 0, .sheet = kPrinterSheet});
    OPTITEM* const item = sheet.options().find(Feature::ConfigureCartridgeOption);
    if (!item) return state;
    // A state beyond the table, or an option that the item lacks, leaves the selection alone.
    if (!forced && state > 0 && state < static_cast<int>(kOptionOf.size()))
        item->Sel = optionAt(*item, kOptionOf[static_cast<std::size_t>(state)])
                        ? kOptionOf[static_cast<std::size_t>(state)]
                        : item->Sel;
    // With a known state the item is opened for a person when forced, and otherwise disabled, as
    // it then follows the cartridges. An unknown state leaves its flags alone.
    if (state != 0 && forced)
        sheet.options().apply(
            *item, {.set = OPTIF_CALLBACK | OPTIF_CHANGED, .clear = OPTIF_DISABLED, .sheet = kPrinterSheet});
    else if (state != 0)
        sheet.options().apply(*item, {.set = OPTIF_CHANGED | OPTIF_DISABLED, .sheet = kPrinterSheet});
    return state;
}
