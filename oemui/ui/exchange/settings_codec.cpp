#include "exchange/settings_codec.h"

#include <algorithm>
#include <iterator>

#include "devmode_view.h"
#include "english_texts.h"
#include "exchange/feature_tables.h"
#include "rules/ui_context.h"
#include "settings/settings_codes.h"
#include "text.h"

namespace {
using Field = std::int32_t PrivateDevmode::*;
using WatermarkField = std::int32_t WatermarkRecord::*;

/// Features whose options are the numbers of one field, see optionRows().
struct Choice {
    std::u16string_view feature;
    Field field = nullptr;
    WatermarkField watermarkField = nullptr;

    auto& in(auto& settings) const { return field ? settings.*field : settings.watermark.*watermarkField; }
};
constexpr Choice kChoices[] = {
    {u"PageOrder", &PrivateDevmode::pageOrder},
    {u"JobRetentionModeChoice", &PrivateDevmode::retentionMode},
    {u"FitToOtherSizeChoice", &PrivateDevmode::fitToPaper},
    {u"ScalePageChoice", &PrivateDevmode::scaleToFit},
    {u"NUpChoice", &PrivateDevmode::pagesPerSheetCode},
    {u"NUpBordersChoice", &PrivateDevmode::pageBorders},
    {u"NUpPageOrderChoice", &PrivateDevmode::pageOrderIndex},
    {u"BookletPrintingChoice", &PrivateDevmode::booklet},
    {u"Thriftmode", &PrivateDevmode::tonerSaving},
    {u"WMFirstPageOnly", &PrivateDevmode::firstPageOnly},
    {u"WMColor", nullptr, &WatermarkRecord::colour},
    {u"WMShadeLevel", nullptr, &WatermarkRecord::shade},
    {u"WMFontStyle", nullptr, &WatermarkRecord::style},
    {u"WMFontEscapement", nullptr, &WatermarkRecord::angleMode},
};

/// Features with two options, of which one word decides.
struct Switch {
    std::u16string_view feature;
    Field field;
    const WCHAR *on, *off;
    bool onDecides;  // else any option but `off` switches it on
};
constexpr Switch kSwitches[] = {
    {u"UseDiffFirstPageChoice", &PrivateDevmode::useDifferentPaper, u"DifferentFirstPage", u"SameFirstPage",
     true},
    {u"BackCoverChoice", &PrivateDevmode::backCoverOn, u"UseAlternateSource", u"NoBackPage", false},
    {u"ZVHueloom", &PrivateDevmode::automaticColour, u"Automatic", u"Manual", true},
};

/// Features whose option is a number, with the limits that the pages set.
struct Number {
    std::u16string_view feature;
    Field field;
    WatermarkField watermarkField;
    int least, most;
};
constexpr Number kNumbers[] = {{u"WMCustomAngle", nullptr, &WatermarkRecord::angle, 0, 360},
                               {u"WMFontSize", nullptr, &WatermarkRecord::size, 1, 999},
                               {u"ScaleChoice", &PrivateDevmode::scalePercent, nullptr, 25, 1000}};

template <class Row, std::size_t size>
const Row* rowOf(const Row (&rows)[size], std::u16string_view feature) {
    const auto* const row =
        std::find_if(rows, rows + size, [&](const Row& row) { return equalNoCase(row.feature, feature); });
    return row == rows + size ? nullptr : row;
}

void name(WatermarkRecord& watermark, std::u16string_view text) {
    copyText(watermark.name, text);
    copyText(watermark.text, text);
}

/// The driver has these watermarks itself. Those of the administrator need more than a name, see
/// applyOwnWatermark().
void chooseWatermark(PrivateDevmode& settings, std::u16string_view option) {
    if (equalNoCase(option, u"None")) {
        name(settings.watermark, kNoWatermark);
        settings.watermarkOn = 0;
    } else if (equalNoCase(option, u"SAMPLE")) {
        name(settings.watermark, u"SAMPLE");
    } else if (equalNoCase(option, u"Confidential") || equalNoCase(option, u"Draft")) {
        name(settings.watermark, option);
    }
}

void setScale(PrivateDevmode& settings, int percent) {
    const bool isOnePage = settings.pagesPerSheetCode == 1;
    settings.scalePercent = isOnePage ? percent : 100;
    if (!isOnePage && !settings.booklet) settings.fitToPaper = 0;
}

void settleScaleFactor(PrivateDevmode& settings) {
    const bool asItIs = settings.fitToPaper == 1 && settings.scaleToFit == 0;
    settings.scaleFactor = asItIs ? 1.0F : static_cast<float>(settings.scalePercent) / 100.0F;
}
}  // namespace

void applyBookletLayout(PrivateDevmode& settings) {
    if (!settings.booklet) return;
    settings.scalePercent = 100;
    settings.scaleFactor = 1;
    settings.scaleToFit = 1;
    settings.fitToPaper = 1;
    settings.backCoverOn = 0;
    settings.pagesPerSheetCode = 2;
    settings.duplex = DMDUP_HORIZONTAL;
}

/// What follows from one of the choices.
static void settleChoice(PrivateDevmode& settings, std::u16string_view feature, std::u16string_view option) {
    if (feature == u"WMFirstPageOnly") settings.watermarkOn = !equalNoCase(option, u"NoPages");
    if (feature == u"WMColor" && settings.colour == DMCOLOR_MONOCHROME) settings.watermark.colour = 0;
    if (feature == u"WMFontEscapement" && equalNoCase(option, u"Horizontal")) settings.watermark.angle = 0;
    if (feature == u"WMFontEscapement" && equalNoCase(option, u"Vertical")) settings.watermark.angle = 90;
    if (feature == u"NUpChoice" && settings.pagesPerSheetCode != 1) settings.scaleToFit = 0;
    if (feature == u"BookletPrintingChoice") applyBookletLayout(settings);
    if (feature == u"FitToOtherSizeChoice") settings.largestWidth = settings.largestLength = 0;
    if (feature == u"FitToOtherSizeChoice" || feature == u"ScalePageChoice") settleScaleFactor(settings);
}

/// Some drivers turn pages by themselves.
static std::u16string orientation(const OEMCUIPPARAM& block, const PrivateDevmode& settings) {
    const OptionItems options(&block);
    const bool lying = fieldOf(block.pPublicDM, &DEVMODEW::dmOrientation) == DMORIENT_LANDSCAPE;
    const auto byDriver = options.option(Feature::OrientRotate180);
    const bool turned = byDriver ? equalNoCase(*byDriver, u"True") : settings.rotate180 == 1;
    const OPTITEM* const item = options.findById(DMPUB_ORIENTATION);
    const auto feature = item ? keywordOf(*item) : std::nullopt;
    const auto option = feature ? options.option(*feature) : std::nullopt;
    if (lying && option && equalNoCase(*option, kOtherLandscape))
        return turned ? u"Landscape" : kOtherLandscape;
    return std::u16string(turned ? u"Rotated" : u"") + (lying ? u"Landscape" : u"Portrait");
}

static void setGray(PrivateDevmode& settings, bool gray) {
    settings.grayscale = gray;
    settings.colour = gray ? DMCOLOR_MONOCHROME : DMCOLOR_COLOR;
}

/// A ticket may come from a printer that keeps jobs.
static bool canKeepJobs(const PrivateDevmode& settings, int mode) {
    return mode == 0 ||
           (canStoreJobs(settings) && isRetentionOffered(settings, static_cast<Retention>(mode)));
}

bool writeSetting(PrivateDevmode& settings, std::u16string_view feature, std::u16string_view option) {
    const auto is = [&](std::u16string_view name) { return equalNoCase(feature, name); };
    const std::optional<int> value = valueOf(feature, option);
    if (const Choice* const choice = rowOf(kChoices, feature)) {
        if (!value) return true;
        if (choice->field == &PrivateDevmode::retentionMode && !canKeepJobs(settings, *value)) return false;
        choice->in(settings) = *value;
        settleChoice(settings, choice->feature, option);
    } else if (const Switch* const row = rowOf(kSwitches, feature)) {
        settings.*row->field = row->onDecides ? equalNoCase(option, row->on) : !equalNoCase(option, row->off);
    } else if (const Number* const row = rowOf(kNumbers, feature)) {
        const auto number = leadingNumber(option);
        if (!number || *number < row->least || *number > row->most) return true;
        if (row->watermarkField) {
            settings.watermark.*row->watermarkField = *number;
            return true;
        }
        setScale(settings, *number);
        settleScaleFactor(settings);
    } else if (is(u"Watermarks")) {
        if (settings.watermarkOn != 1) return false;
        chooseWatermark(settings, option);
    } else if (is(u"WMFont")) {
        copyText(settings.watermark.face, option);
    } else if (is(u"Orientation")) {
        if (!value) return true;
        settings.orientation = static_cast<std::int16_t>(*value & ~kUpsideDown);
        settings.rotate180 = (*value & kUpsideDown) != 0;
    } else if (is(u"DuplexEdge")) {
        if (value) settings.duplex = static_cast<std::int16_t>(*value);
    } else if (is(u"ColorMode")) {
        if (value) setGray(settings, *value == DMCOLOR_MONOCHROME);
    } else if (is(u"PrintColorAsGray")) {
        setGray(settings, equalNoCase(option, u"True"));
    } else if (is(u"Collate")) {
        settings.collate = equalNoCase(option, u"True");
        return settings.collate || equalNoCase(option, u"False");
    } else {
        return is(u"Duplex");  // said by "DuplexEdge"
    }
    return true;
}

std::optional<std::u16string> readSetting(const OEMCUIPPARAM& block, const PrivateDevmode& settings,
                                          std::u16string_view feature) {
    const auto is = [&](std::u16string_view name) { return equalNoCase(feature, name); };
    const auto truth = [](bool value) { return std::u16string(value ? u"True" : u"False"); };
    if (is(u"PageOrder")) {
        const OPTITEM* const item = OptionItems(&block).findById(DMPUB_PAGEORDER);
        if (!item) return {};
        return optionOf(feature, item->Sel);
    }
    if (const Choice* const choice = rowOf(kChoices, feature)) return optionOf(feature, choice->in(settings));
    if (const Switch* const row = rowOf(kSwitches, feature))
        return settings.*row->field == 1 ? row->on : row->off;
    if (const Number* const row = rowOf(kNumbers, feature)) {
        if (row->field && settings.pagesPerSheetCode != 1) return {};
        return formatText(u"%d",
                          {row->field ? settings.*row->field : settings.watermark.*row->watermarkField});
    }
    if (is(u"Watermarks")) return std::u16string(textIn(settings.watermark.name));
    if (is(u"WMFont")) return std::u16string(textIn(settings.watermark.face));
    if (is(u"Orientation")) return orientation(block, settings);
    if (is(u"DuplexEdge")) return optionOf(feature, settings.duplex);
    if (is(u"Collate")) return truth(fieldOf(block.pPublicDM, &DEVMODEW::dmCollate) == DMCOLLATE_TRUE);
    if (is(u"PrintColorAsGray")) return truth(settings.grayscale == 1);
    return {};
}

bool isSetting(std::u16string_view feature) {
    // The driver's own options tell these.
    for (const std::u16string_view driver : {u"PageOrder", u"Thriftmode"})
        if (equalNoCase(feature, driver)) return false;
    for (const std::u16string_view own :
         {u"Watermarks", u"WMFont", u"Orientation", u"DuplexEdge", u"PrintColorAsGray"})
        if (equalNoCase(feature, own)) return true;
    return rowOf(kChoices, feature) || rowOf(kSwitches, feature) || rowOf(kNumbers, feature);
}

void copySetting(std::u16string_view feature, PrivateDevmode& to, const PrivateDevmode& from) {
    const auto is = [&](std::u16string_view name) { return equalNoCase(feature, name); };
    const auto take = [&](auto... fields) { ((to.*fields = from.*fields), ...); };
    const auto takeField = [&](Field field, WatermarkField watermarkField) {
        if (field) take(field);
        if (watermarkField) to.watermark.*watermarkField = from.watermark.*watermarkField;
    };
    if (const Choice* const row = rowOf(kChoices, feature)) takeField(row->field, row->watermarkField);
    if (const Switch* const row = rowOf(kSwitches, feature)) take(row->field);
    if (const Number* const row = rowOf(kNumbers, feature)) takeField(row->field, row->watermarkField);
    if (is(u"BookletPrintingChoice") && from.booklet) {
        take(&PrivateDevmode::pagesPerSheetCode);
        if (!hasBothSides(to)) take(&PrivateDevmode::duplex);
    }
    if (is(u"Watermarks")) take(&PrivateDevmode::watermark, &PrivateDevmode::watermarkOn);
    if (is(u"WMFont")) copyText(to.watermark.face, textIn(from.watermark.face));
    if (is(u"Orientation")) take(&PrivateDevmode::orientation, &PrivateDevmode::rotate180);
    if (is(u"MirrorPrint")) take(&PrivateDevmode::mirror);
    if (is(u"Duplex") || is(u"DuplexEdge")) {
        take(&PrivateDevmode::duplex, &PrivateDevmode::flipPagesUp);
        // Whoever has to print on both sides needn't make booklets, which have an edge of their own.
        if (from.booklet) to.flipPagesUp = 0;
        to.booklet = 0;
        if (hasBothSides(to)) to.duplex = duplexBinding(to);
    }
    if (areOneChoice(feature, u"ScaleChoice")) {
        take(&PrivateDevmode::fitToPaper);
        // The other one means nothing then, and follows other choices.
        from.fitToPaper ? take(&PrivateDevmode::fitPaperSize) : take(&PrivateDevmode::scalePercent);
    }
    if (tellsOfGrayscale(feature))
        take(&PrivateDevmode::grayscale, &PrivateDevmode::sepia, &PrivateDevmode::colour);
}
