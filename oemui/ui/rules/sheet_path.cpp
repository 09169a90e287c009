// How sheets come out of the printer, and how a person puts them back in.
#include <cstring>

#include "frame/czv_ui_context.h"
#include "rules/feature_tests.h"

namespace {
/// Which part of a settings row describes a way of putting the sheets back.
constexpr KeywordCode kWaysBack[] = {
    {u"FACEDOWN-NOROTATE", 0}, {u"FACEDOWN-ROTATE", 1}, {u"FACEUP-NOROTATE", 2}, {u"FACEUP-ROTATE", 3}};

std::u16string_view part(std::u16string_view text, int place) {
    for (; place > 0; --place) {
        const std::size_t line = text.find(u'_');
        if (line == text.npos) return {};
        text.remove_prefix(line + 1);
    }
    return text.substr(0, text.find(u'_'));
}
int numberIn(std::u16string_view text, int place) {
    return leadingNumber(part(text, place)).value_or(0);
}
}  // namespace

// Each option joins a bin and how it delivers: "Left-FACEUP". Without a bin to choose, the first one counts
// as a whole.
BOOL CZVUiContext::BIsOutputBinFaceUp() {
    std::vector<std::u16string> deliveries;
    if (options().keywords(u"ZVOutputBinOrientation", deliveries, kDocumentSheet) != kOptionDone)
        return FALSE;
    std::u16string delivery;
    if (!workingSettings.outputBinPresent) {
        if (!deliveries.empty()) delivery = deliveries.front();
    } else if (const auto bin = options().option(u"OutputBin")) {
        for (const std::u16string& entry : deliveries) {
            const std::size_t dash = entry.find(u'-');
            if (dash != entry.npos && equalNoCase(entry.substr(0, dash), *bin))
                delivery = entry.substr(dash + 1);
        }
    }
    outputFaceUp = equalNoCase(delivery, u"FACEUP");
    workingSettings.outputFaceUp = outputFaceUp;
    return outputFaceUp;
}

int CZVUiContext::IGetManualFeedOrientation() {
    std::vector<std::u16string> ways;
    if (!block) return 0;
    if (options().keywords(u"ZVManualFeedOrientation", ways, kDocumentSheet) != kOptionDone) {
        workingSettings.manualFeedFaceUp = 0;
        return 1;
    }
    for (const std::u16string& way : ways) {
        if (equalNoCase(way, u"FACEUP")) workingSettings.manualFeedFaceUp = 1;
        if (equalNoCase(way, u"FACEDOWN")) workingSettings.manualFeedFaceUp = 0;
        const bool straightUp = equalNoCase(way, u"SPP_FACEUP");
        if (!workingSettings.straightPaperPath || (!straightUp && !equalNoCase(way, u"SPP_FACEDOWN")))
            continue;
        workingSettings.manualFeedFaceUp = straightUp;
        break;
    }
    return 1;
}

// The steps that the dialog for turning the paper explains. An option "Step_2_FACEUP-ROTATE" named
// "Text_3140_Picture_1" says what step 2 shows when the sheets go back like that.
BOOL CZVUiContext::VApplyManualDuplexDialogItems() {
    constexpr WCHAR kSteps[] = u"ZVManualDuplexDialogItems";
    std::vector<std::u16string> steps;
    OPTITEM* item;
    if (options().keywords(kSteps, steps, kDocumentSheet) != kOptionDone ||
        options().find(kSteps, item) != kOptionDone)
        return FALSE;
    const auto names = options().names(*item);
    for (std::size_t i = 0; i < steps.size() && i < names.size(); ++i) {
        const int step = numberIn(steps[i], 1);
        const int way = codeOf(kWaysBack, part(steps[i], 2), -1);
        if (step < 1 || step > static_cast<int>(std::size(workingSettings.rows)) || way < 0) continue;
        const std::int32_t shown[] = {numberIn(names[i], 1), numberIn(names[i], 3)};
        auto& halves = workingSettings.rows[step - 1];
        std::memcpy(&halves[way / 2][way % 2 * sizeof shown], shown, sizeof shown);
    }
    return TRUE;
}

// The options "OutputBin1", "OutputBin2"... get the names that the people at the printer gave its bins. The
// core frees them with its heap.
DWORD CZVUiContext::VApplyDeviceOutputBinNames() const {
    OPTITEM* bins;
    std::vector<std::u16string> keywords;
    const auto names = ports.device ? ports.device->outputBinNames() : std::vector<std::u16string>();
    if (names.empty()) return kOptionDone;
    if (const auto status = options().find(u"OutputBin", bins)) return status;
    if (const auto status = options().keywords(u"OutputBin", keywords, kDocumentSheet)) return status;
    for (std::size_t n = 0; n < names.size(); ++n) {
        const std::u16string wanted = formatText(u"OutputBin%d", {static_cast<std::int64_t>(n + 1)});
        for (std::size_t i = 0; i < keywords.size(); ++i) {
            OPTPARAM* const bin = optionAt(*bins, static_cast<LONG>(i));
            if (!bin || !nameOf(*bin) || bin->Flags & OPTPF_HIDE || keywords[i] != wanted) continue;
            const std::size_t bytes = (names[n].size() + 1) * sizeof(WCHAR);
            void* const copy =
                names[n].empty() ? nullptr : HeapAlloc(block->hOEMHeap, HEAP_ZERO_MEMORY, bytes);
            if (copy) bin->pData = static_cast<WCHAR*>(std::memcpy(copy, names[n].c_str(), bytes));
            break;
        }
    }
    return kOptionDone;
}
