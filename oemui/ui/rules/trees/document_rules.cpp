// Rules that follow each change of the document's tree.
#include "frame/czv_ui_context.h"
#include "rules/feature_names.h"
#include "rules/feature_tests.h"
#include "rules/printer_facts.h"

static OPTITEM* itemOf(const OptionItems& options, std::u16string_view feature) {
    OPTITEM* item;
    return options.find(feature, item) == kOptionDone ? item : nullptr;
}

BOOL CZVUiContext::BApplyChangeRules() const {
    if (!storedSettings()) return FALSE;
    const int pdl = pdlOf(*this);
    if (pdl == kPostScript) VResetQualityFor300Dpi();
    if (pdl == kPcl5) VSwitchGraphicsModeToVector();
    VSyncFirstFeatureItem();
    BRefreshConstrainedColorItems();
    return TRUE;
}

void CZVUiContext::VResetQualityFor300Dpi() const {
    constexpr int kPlace = 2;  // among the driver's own features
    OPTITEM *quality, *limited;
    if (!workingSettings.general2 || options().findById(DMPUB_PRINTQUALITY, 0, quality) != kOptionDone)
        return;
    const auto feature = keywordOf(*quality);
    const auto resolution = feature ? options().option(*feature) : std::nullopt;
    const std::size_t unit = resolution ? resolution->rfind(u'd') : std::u16string::npos;
    if (unit == std::u16string::npos || leadingNumber(resolution->substr(0, unit)) != 300) return;
    if (options().findById(DMPUB_NONE, kPlace, limited) == kOptionDone && limited->Sel == 2)
        options().apply(*limited, {.select = 0});
}

// Only where the choice can't be printed; else a person could never make it.
void CZVUiContext::VSwitchGraphicsModeToVector() const {
    const OPTITEM* const mode = itemOf(options(), u"GraphicsMode");
    if (mode && isMarked(optionAt(*mode, mode->Sel)) && options().option(u"GraphicsMode") == u"RASTERMODE")
        options().select(u"GraphicsMode", u"ZVGL2MODE", kDocumentSheet);
}

OPTITEM* CZVUiContext::itemBehindColour() const {
    const int place = keepsPages(block->hPrinter) + (itemOf(options(), u"ColorMode") != nullptr);
    OPTITEM* item;
    return options().findById(DMPUB_NONE, place, item) == kOptionDone ? item : nullptr;
}

void CZVUiContext::VApplyTextAsBlackRule() const {
    const OPTITEM* const black = itemOf(options(), u"TextAsBlack");
    OPTITEM* const coloured = black ? itemBehindColour() : nullptr;
    if (!coloured || coloured == black) return;
    if (black->Sel == 1) {
        coloured->Sel = 0;
        coloured->Flags |= OPTIF_CHANGED | OPTIF_DISABLED;
    } else if (coloured->Flags & OPTIF_DISABLED) {
        options().apply(*coloured,
                        {.select = 0, .set = OPTIF_CHANGED | OPTIF_CALLBACK, .clear = OPTIF_DISABLED});
    }
}

BOOL CZVUiContext::BForceColorModeForPcl3() const {
    OPTITEM* const mode = block ? itemBehindColour() : nullptr;
    if (!mode || (mode->Sel != 0 && mode->Sel != 1)) return FALSE;
    if (mode->Sel == 1 && mode->Flags & OPTIF_HIDE) return TRUE;
    return options().apply(*mode, {.select = 1, .set = OPTIF_HIDE | OPTIF_CHANGED}) == kOptionDone;
}

// --- values behind a switch: the switch shows a button, and the button's dialog sets the value

namespace {
struct SwitchedValue {
    const WCHAR* choice;
    std::optional<DriverFeature> named;
    const WCHAR* value;
};
constexpr SwitchedValue kSwitchedValues[] = {{u"ZVDryTimeOption", DriverFeature::DryTime, nullptr},
                                             {u"ZVInkVolumeOption", DriverFeature::InkVolume, nullptr},
                                             {u"ZVOverSprayOption", {}, u"ZVOverSpray"}};
}  // namespace

const WCHAR* CZVUiContext::valueBehind(const OPTITEM& choice) const {
    const auto keyword = keywordOf(choice);
    for (const SwitchedValue& row : kSwitchedValues)
        if (keyword && equalNoCase(*keyword, row.choice))
            return row.named ? keywordOf(*row.named, *this) : row.value;
    return nullptr;
}

void CZVUiContext::VResetDryTimeValues() const {
    for (const SwitchedValue& row : kSwitchedValues) {
        const OPTITEM* const choice = itemOf(options(), row.choice);
        if (!choice || choice->Sel != 0) continue;
        WCHAR usual[256];
        const WCHAR* const value = valueBehind(*choice);
        VGetInstallTimeOption(value, usual);
        const auto current = options().option(value);
        if (*usual && current && !equalNoCase(*current, usual))
            options().select(value, usual, kDocumentSheet);
    }
}

BOOL CZVUiContext::BSwitchOffIfDefault(const WCHAR* choice, const WCHAR* value) const {
    const OPTITEM* const item = itemOf(options(), textAt(choice));
    WCHAR usual[256];
    VGetInstallTimeOption(value, usual);
    const auto current = options().option(textAt(value));
    if (!item || item->Sel == 0 || !*usual || !current || !equalNoCase(*current, usual)) return FALSE;
    return options().select(textAt(choice), 0, kDocumentSheet) == kOptionDone;
}
