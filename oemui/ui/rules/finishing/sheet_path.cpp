#include "rules/finishing/sheet_path.h"

#include "options/feature_tests.h"
#include "options/tree_memory.h"

namespace {
/// The bits say whether sheets came out face up and whether they are turned.
constexpr KeywordCode kWaysBack[] = {
    {u"FACEDOWN-NOROTATE", 0}, {u"FACEDOWN-ROTATE", 1}, {u"FACEUP-NOROTATE", 2}, {u"FACEUP-ROTATE", 3}};
}  // namespace

// Each option joins a bin and how it delivers: "Left-FACEUP". Without a bin to choose, the first one counts
// as a whole.
bool BIsOutputBinFaceUp(CZVUiContext& sheet) {
    const auto deliveries = sheet.options().keywords(Feature::OutputBinOrientation);
    if (deliveries.empty()) return false;
    std::u16string delivery;
    if (!sheet.workingSettings.outputBinPresent) {
        delivery = deliveries.front();
    } else if (const auto bin = sheet.options().option(Feature::OutputBin)) {
        for (const std::u16string& entry : deliveries) {
            const std::size_t dash = entry.find(u'-');
            if (dash != entry.npos && equalNoCase(entry.substr(0, dash), *bin))
                delivery = entry.substr(dash + 1);
        }
    }
    sheet.workingSettings.outputFaceUp = equalNoCase(delivery, u"FACEUP");
    return sheet.workingSettings.outputFaceUp;
}

int IGetManualFeedOrientation(CZVUiContext& sheet) {
    if (!sheet.core) return 0;
    const auto ways = sheet.options().keywords(Feature::ManualFeedOrientation);
    if (ways.empty()) {
        sheet.workingSettings.manualFeedFaceUp = 0;
        return 1;
    }
    for (const std::u16string& way : ways) {
        if (equalNoCase(way, u"FACEUP")) sheet.workingSettings.manualFeedFaceUp = 1;
        if (equalNoCase(way, u"FACEDOWN")) sheet.workingSettings.manualFeedFaceUp = 0;
        const bool straightUp = equalNoCase(way, u"SPP_FACEUP");
        if (!sheet.workingSettings.straightPaperPath || (!straightUp && !equalNoCase(way, u"SPP_FACEDOWN")))
            continue;
        sheet.workingSettings.manualFeedFaceUp = straightUp;
        break;
    }
    return 1;
}

// The steps that the dialog for turning the paper explains. An option "Step_2_FACEUP-ROTATE" named
// "Text_3140_Picture_1" says what step 2 shows when the sheets go back like that.
bool VApplyManualDuplexDialogItems(CZVUiContext& sheet) {
    const OPTITEM* const item = sheet.options().find(Feature::ManualDuplexDialogItems);
    if (!item) return false;
    const auto steps = sheet.options().keywords(Feature::ManualDuplexDialogItems);
    const auto names = sheet.options().names(*item);
    for (std::size_t i = 0; i < steps.size() && i < names.size(); ++i) {
        const int step = numberIn(steps[i], 1);
        const int way = codeOf(kWaysBack, wordIn(steps[i], 2), -1);
        if (step < 1 || step > static_cast<int>(std::size(sheet.workingSettings.turningSteps)) || way < 0)
            continue;
        sheet.workingSettings.turningSteps[step - 1][way / 2][way % 2] = {numberIn(names[i], 1),
                                                                          numberIn(names[i], 3)};
    }
    return true;
}

// The options "OutputBin1", "OutputBin2"... get the names that the people at the printer gave its bins.
void VApplyDeviceOutputBinNames(CZVUiContext& sheet) {
    const auto names =
        sheet.ports.device ? sheet.ports.device->outputBinNames() : std::vector<std::u16string>();
    OPTITEM* const bins = sheet.options().find(Feature::OutputBin);
    if (names.empty() || !bins) return;
    const auto keywords = sheet.options().keywords(Feature::OutputBin);
    for (std::size_t n = 0; n < names.size(); ++n) {
        const std::u16string wanted = formatText(u"OutputBin%d", {static_cast<std::int64_t>(n + 1)});
        for (std::size_t i = 0; i < keywords.size(); ++i) {
            OPTPARAM* const bin = optionAt(*bins, static_cast<LONG>(i));
            if (!bin || !nameOf(*bin) || bin->Flags & OPTPF_HIDE || keywords[i] != wanted) continue;
            if (!isBlank(names[n])) bin->pData = treeText(sheet.core->hOEMHeap, names[n]);
            break;
        }
    }
}
