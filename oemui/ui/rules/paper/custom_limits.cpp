/*
 * Works out how small and large a custom paper may be and writes it into the settings, in tenths
 * of a millimetre. The keyword of the paper source decides whether the loaded roll or the sheets
 * set the limits. ownSizeLimits goes its own way: it has the driver's description fill a result
 * and leaves the settings alone.
 */
#include "rules/paper/custom_limits.h"

#include "rules/description/feature_xml.h"
#include "rules/feature_questions.h"

namespace {
constexpr double kTenthsInInch = 254;

std::int32_t tenths(double inches) {
    // The cast cuts off and doesn't round: 11.7 inches are 2971.8 tenths and become 2971.
    return static_cast<std::int32_t>(inches * kTenthsInInch);
}
std::int32_t tenths(const std::u16string& inches) {
    // Text without a leading number counts as 0.
    return tenths(leadingDecimal(inches).value_or(0));
}

// The stored settings keep their smallest sizes: those are the sheets', which come back with them.
void limitByRoll(CZVUiContext& sheet, PrivateDevmode& stored) {
    constexpr std::int32_t kLongest = 899922, kSmallest = 2100;
    // Sources without sheets count as rolls, also where nobody can tell how wide these are.
    const auto roll = sheet.ports.rolls ? sheet.ports.rolls->loaded() : std::nullopt;
    // Whole inches only: a roll of 23.9 inches counts as 23, which gives 5842 tenths. At 0 the
    // widths below stay as they were.
    const int inches = roll ? static_cast<int>(roll->width) : 0;
    for (PrivateDevmode* const settings : {&stored, &sheet.workingSettings}) {
        if (inches > 0) settings->customMaxWidth = tenths(inches);
        settings->customMaxLength = kLongest;
    }
    sheet.workingSettings.customMinWidth = sheet.workingSettings.customMinLength = kSmallest;
}

void limitBySheets(const CZVUiContext& sheet, PrivateDevmode& settings) {
    settings.customMaxWidth = tenths(42);
    settings.customMaxLength = tenths(57);
    settings.customMinWidth = settings.customMinLength = tenths(11);
    // Without a loaded description the values above remain: at most 10668 by 14478 tenths, at
    // least 2794 each way.
    if (!sheet.description || !sheet.description->isLoaded()) return;
    const RollLimits limits = HelperXmlData::rollLimits(sheet.description->rollSheets.first());
    settings.customMaxWidth = tenths(limits.maxJobPageWidth);
    settings.customMaxLength = tenths(limits.maxJobPageHeight);
    settings.customMinWidth = tenths(limits.minJobPageWidth);
    settings.customMinLength = tenths(limits.minJobPageHeight);
}
}  // namespace

SizeLimits ownSizeLimits(const CZVUiContext& sheet) {
    SizeLimits limits;
    CZVFeatureXml* const description = sheet.description;
    if (!description || !description->isLoaded()) return limits;
    // The target is a local variable, so the pointer has to be cleared again before this method
    // returns.
    description->results.customSizeTarget = &limits;
    description->readSizeLimits(sheet.core);
    description->results.customSizeTarget = nullptr;
    return limits;
}

void BUpdateCustomSizeLimits(CZVUiContext& sheet) {
    PrivateDevmode* const stored = sheet.storedSettings();
    if (!stored) return;
    const auto source = sheet.options().option(Feature::InputBin);
    // Without a selected source the sheets' branch below is taken.
    if (source && source->find(u"Sheet") == std::u16string::npos) return limitByRoll(sheet, *stored);
    if (!BIsPlotvanePrinter(sheet)) return;
    for (PrivateDevmode* const settings : {stored, &sheet.workingSettings}) limitBySheets(sheet, *settings);
}
