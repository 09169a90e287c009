/*
 * Keeps a value in the printer's data for everybody, with a user's own copy beside it. A counter
 * stored next to the value goes up when a new one is told, and each own copy notes the counter it
 * belongs to. Reading compares the two to decide which value is newer.
 */
#include "device/shared_answers.h"

#include "device/answer_cache.h"
#include "spooler_query.h"
#include "text.h"

namespace {
/// How often all were told. A user's own copy notes the number, and counts no longer once that has changed.
std::u16string countOf(const std::u16string& name) {
    return name + u"Told";
}

bool tellAll(HANDLE printer, const std::u16string& name, DWORD count,
             const std::optional<StoredValue>& value) {
    // The counter goes first; without the right to write it, the value isn't tried.
    if (!writePrinterNumber(printer, nullptr, countOf(name).c_str(), count)) return false;
    if (value)
        return writePrinterValue(printer, nullptr, name.c_str(), value->type, value->bytes.data(),
                                 static_cast<DWORD>(value->bytes.size()));
    DeletePrinterDataW(printer, const_cast<WCHAR*>(name.c_str()));
    return true;
}

/// With all rights that the user has. A sheet may have been opened with fewer.
Printer reopened(HANDLE printer) {
    const auto information = printerInfo<PRINTER_INFO_2W>(printer);
    return information ? Printer(information->pPrinterName, PRINTER_ALL_ACCESS) : Printer();
}
}  // namespace

std::optional<StoredValue> sharedAnswer(HANDLE printer, const std::u16string& name) {
    const AnswerCache own(printer);
    const auto count = readPrinterNumber(printer, nullptr, countOf(name).c_str());
    const auto noted = own.stored(countOf(name));
    // Equal numbers make the own copy the newest, even when it is absent because the value was
    // removed. A missing counter is 0, matching a note of 0.
    if (noted && noted->number() == count.value_or(0)) return own.stored(name);
    auto shared = readPrinterValue(printer, nullptr, name.c_str());
    return shared || count ? shared : own.stored(name);
}

void shareAnswer(HANDLE printer, const std::u16string& name, const std::optional<StoredValue>& value) {
    const DWORD before = readPrinterNumber(printer, nullptr, countOf(name).c_str()).value_or(0);
    const bool areTold = tellAll(printer, name, before + 1, value) ||
                         tellAll(reopened(printer).get(), name, before + 1, value);
    const AnswerCache own(printer);
    value ? void(own.put(name, *value)) : own.remove(name);
    // With a counter of 4, success notes 5. Failure notes 4, so the own copy counts until somebody
    // else raises the counter.
    own.put(countOf(name), areTold ? before + 1 : before);
}
