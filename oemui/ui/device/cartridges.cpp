#include "device/cartridges.h"

#include <algorithm>

#include "device/answer_cache.h"
#include "device/pen_status.h"
#include "device/spooler_values.h"
#include "own_module.h"
#include "rules/document_options.h"
#include "settings/user_store.h"
#include "system_version.h"
#include "text.h"

namespace {
constexpr WCHAR kTold[] = u"PenStatus";
constexpr WCHAR kBefore[] = u"PrintCartrigesPrevValue", kChosen[] = u"PrintCartrigesModified";
constexpr int kUnknown = -1;  // cartridges that don't make a set

/// By the spooler's number and the status text's. Single cartridges have no keyword that all drivers share,
/// but a place.
struct CartridgeSet {
    int number, code;
    const WCHAR* option;
    int place = 0;
};
constexpr CartridgeSet kSets[] = {
    {2, 50, u"TRICOLOR"},   {4, 70, u"BLACK"},       {5, 80, u"PHOTO"},
    {9, 90, u"PHOTOBLACK"}, {10, 100, u"PHOTOGRAY"}, {11, 110, u"PHOTOPHOTOGRAY"},
    {-2, 40, nullptr, 6},   {-2, 60, nullptr, 7},    {-2, 120, nullptr, 8},
};

std::optional<int> statusCode(const CZVUiContext& sheet) {
    const auto status = PenStatus::read(sheet.core->hPrinter);
    return status ? std::optional(status->cartridgeSet()) : std::nullopt;
}

/// The option's place, or `kUnknown`; nothing for what the printer didn't tell or the driver doesn't offer.
std::optional<int> setInPrinter(const CZVUiContext& sheet, const OPTITEM& item) {
    const bool knowsSpooler = isSystemAtLeast(5, 1);
    if (knowsSpooler) askForCartridges(textAt(sheet.core->pPrinterName));
    const auto told = knowsSpooler ? toldCartridges(sheet.core->hPrinter) : statusCode(sheet);
    if (!told || *told == kUnknown) return told;
    const auto* const set =
        std::ranges::find(kSets, *told, knowsSpooler ? &CartridgeSet::number : &CartridgeSet::code);
    if (set == std::end(kSets)) return 0;
    if (set->option) return sheet.options().indexOfKeyword(set->option, Feature::InstalledPrintCartridges);
    return optionAt(item, set->place) ? std::optional(set->place) : std::nullopt;
}
}  // namespace

void askForCartridges(std::u16string_view printerName) {
    runInBackground([name = std::u16string(printerName)] {
        const Printer printer(name.c_str(), PRINTER_ACCESS_USE);
        if (const auto number = askSpooler(name, kPenStatusValue))
            AnswerCache(printer.get()).put(kTold, static_cast<DWORD>(*number));
    });
}

std::optional<int> toldCartridges(HANDLE printer) {
    const auto told = AnswerCache(printer).stored(kTold);
    const auto number = told ? told->number() : std::nullopt;
    return number ? std::optional(static_cast<int>(*number)) : std::nullopt;
}

void selectCartridges(CZVUiContext& sheet) {
    const OPTITEM* const item = sheet.options().find(Feature::InstalledPrintCartridges);
    const auto set = item ? setInPrinter(sheet, *item) : std::nullopt;
    if (!set) return;
    const HANDLE printer = sheet.core->hPrinter;
    const auto now = static_cast<DWORD>(*set);
    const auto before = readPrinterNumber(printer, nullptr, kBefore);
    const bool wasChosen = readPrinterNumber(printer, nullptr, kChosen) == 1u;
    const bool isChosen = wasChosen && *set != kUnknown && before.value_or(now) == now;
    if (before != now || isChosen != wasChosen) {
        const UserStore store(printer, sheet.core->pPrinterName, sheet.core->pPublicDM);
        writePrinterNumber(store.printer(), nullptr, kBefore, now);
        if (isChosen != wasChosen) writePrinterNumber(store.printer(), nullptr, kChosen, 0);
    }
    if (!isChosen && item->Sel != std::max(*set, 0))
        sheet.options().select(Feature::InstalledPrintCartridges, std::max(*set, 0));
}

void noteCartridges(const CZVUiContext& sheet) {
    const OPTITEM* const item = sheet.options().find(Feature::InstalledPrintCartridges);
    if (!item || !hasChanged(sheet, *item)) return;
    const UserStore store(sheet.core->hPrinter, sheet.core->pPrinterName, sheet.core->pPublicDM);
    if (readPrinterNumber(store.printer(), nullptr, kChosen) != 1u)
        writePrinterNumber(store.printer(), nullptr, kChosen, 1);
}
