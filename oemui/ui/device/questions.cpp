/*
 * Holds the table of questions that the driver knows without a feature description, and spreads
 * each row into numbered questions. builtInQuestions pairs the names in the cache with full
 * identifiers, and placeBuiltInQuestions writes the placeholders under the same names. Both walk
 * the same rows, so a name can't differ between them. The last functions build the names for the
 * options of paper handlers and read how many there are.
 */
#include "device/questions.h"

#include <algorithm>
#include <optional>

#include "bidi_server.h"
#include "text.h"

namespace {
// Every printer and every host describes itself in these.
constexpr WCHAR kPrinterValues[] = u"1.3.6.1.2.1.43.";
constexpr WCHAR kHostValues[] = u"1.3.6.1.2.1.25.";

/// One value, or several in a row whose number stands in both texts.
struct Row {
    // May hold a %d for the number, as may the identifier.
    const WCHAR* name;
    const WCHAR* values;
    const WCHAR* identifier;                 // below them
    std::optional<Placeholder> placeholder;  // none: asked only when somebody else keeps a value
    // Both ends are included. Left at 0, they make the row count once.
    int first = 0, last = 0;
};

// The order of the rows is the order of asking, so the numbers of options come before the models
// of those options.
constexpr Row kRows[] = {
    {u"MODEL_NAME", kMakerValues, u"1.1.3.2.0", Placeholder::Text},
    {u"SERIAL_NUMBER", kMakerValues, u"1.1.3.3.0", Placeholder::Text},
    {u"prtMediaPathType2", kPrinterValues, u"13.4.1.9.1.2", Placeholder::Number},
    {u"HOST-APPLICATION-AVAILABLE-MEMORY", kMakerValues, u"1.1.2.59.0", {}},
    {u"RPLY_MODE", kMakerValues, u"1.2.4.1.1.0", {}},
    {u"PRINT_ENGINE_REVISION", kMakerValues, u"1.4.1.2.26.0", {}},
    {u"HELD-JOB-ENABLE", kMakerValues, u"1.1.6.7.2.4.0", {}},
    {u"hrDiskStorageMedia%d", kHostValues, u"3.6.1.2.%d", Placeholder::Number, 2, 4},
    {u"hrMemorySize", kHostValues, u"2.2.0", Placeholder::Number},
    {u"PHD%d-MODEL", kMakerValues, u"1.1.4.5.%d.1.0", Placeholder::Text, 1, kPaperHandlers},
    {u"PHD%d-NUMBER-OF-OPTIONS", kMakerValues, u"1.1.4.5.%d.5.0", Placeholder::Zero, 2, 3},
    {u"PHD2-OPTIONS-MODEL-%d", kMakerValues, u"1.1.4.5.2.6.%d.0", {}, 1, kHandlerOptions},
    {u"PHD3-OPTIONS-MODEL-%d", kMakerValues, u"1.1.4.5.3.6.%d.0", {}, 1, kHandlerOptions},
    {u"PHD%d-DEVICE-MEMORY", kMakerValues, u"1.4.1.7.3.%d.4.0", Placeholder::ZeroByte, 1, kPaperHandlers},
    {u"TRAY%d-INSTALLED", kMakerValues, u"1.4.1.3.3.%d.16.0", Placeholder::Zero, 1, 3},
    {u"TRAY%d-MEDIA-SIZE-LOADED", kMakerValues, u"1.4.1.3.3.%d.1.0", Placeholder::Zero, 1, 3},
    {u"TRAY%d-MEDIA-VENDOR", kMakerValues, u"1.4.1.3.3.%d.14.0", Placeholder::EmptyText, 1, 3},
    {u"TRAY%d-MEDIA-NAME", kMakerValues, u"1.4.1.3.3.%d.4.0", Placeholder::EmptyText, 1, 3},
    {u"TRAY%d-MEDIA-TYPE", kMakerValues, u"1.4.1.3.3.%d.6.0", Placeholder::Zero, 1, 3},
    {u"TRAY%d-CUSTOM-MEDIA-WIDTH", kMakerValues, u"1.4.1.3.3.%d.10.0", Placeholder::Zero, 1, 3},
    {u"MEDIA%d-NAME", kMakerValues, u"1.4.1.8.3.%d.1.0", Placeholder::EmptyText, 13, 26},
    {u"prtInputMaxCapacity%d", kPrinterValues, u"8.2.1.9.1.%d", Placeholder::Number, 1, 15},
    {u"prtInputModel%d", kPrinterValues, u"8.2.1.15.1.%d", Placeholder::Text, 1, 15},
    {u"prtOutputName%d", kPrinterValues, u"9.2.1.7.1.%d", Placeholder::Text, 1, 14},
    {u"prtConsoleLocalization", kPrinterValues, u"5.1.1.10.1", Placeholder::Number},
    {u"MEDIA-NAMES-AVAILABLE", kMakerValues, u"1.4.1.8.1.1.0", Placeholder::ZeroByte},
};

std::u16string numbered(std::u16string_view pattern, int number) {
    return formatText(pattern, {number});
}
}  // namespace

std::vector<DeviceQuestion> builtInQuestions() {
    std::vector<DeviceQuestion> questions;
    // Rows without a placeholder are listed too. Number 2 of hrDiskStorageMedia%d becomes
    // hrDiskStorageMedia2 with 1.3.6.1.2.1.25.3.6.1.2.2.
    for (const Row& row : kRows)
        for (int number = row.first; number <= row.last; ++number)
            questions.push_back({numbered(row.name, number), row.values + numbered(row.identifier, number)});
    return questions;
}

void placeBuiltInQuestions(const AnswerCache& cache) {
    // The loop's condition passes over rows without a placeholder, such as the models of the
    // handlers' options.
    for (const Row& row : kRows)
        for (int number = row.first; row.placeholder && number <= row.last; ++number)
            cache.put(numbered(row.name, number), *row.placeholder);
}

// Must give the same name as the row in the table, or the stored answer isn't found.
std::u16string handlerOptionCount(int handler) {
    return formatText(u"PHD%d-NUMBER-OF-OPTIONS", {handler});
}
// A row of the table counts one number only, so handlers 2 and 3 have a row each there. Here both
// numbers vary: 2 and 4 give PHD2-OPTIONS-MODEL-4.
std::u16string handlerOption(int handler, int option) {
    return formatText(u"PHD%d-OPTIONS-MODEL-%d", {handler, option});
}
int storedOptionCount(const AnswerCache& cache, int handler) {
    // Only the lowest byte counts, so 0x0103 means 3. Without an answer the count is 0.
    const int count = static_cast<int>(cache.firstWord(handlerOptionCount(handler)).value_or(0) & 0xFF);
    // The table has no questions beyond this limit: 9 becomes 6.
    return std::min(count, kHandlerOptions);
}
