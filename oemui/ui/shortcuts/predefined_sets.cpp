/*
 * Makes the list of ready quick sets: the defaults first, then those from the description's
 * presets, then those from its types of documents. Each starts as a copy of the defaults, and
 * SetMaker applies pairs of feature and option to it one after the other. A pair can change the
 * set's options, the fields of its settings, or both, and a later pair can overwrite an earlier
 * one. If the quality group has changed in the end, the description's macros settle the other
 * quality options, for which the sheet's own options are changed for a moment and put back.
 */
#include "shortcuts/predefined_sets.h"

#include <algorithm>

#include "cells.h"
#include "exchange/option_numbers.h"
#include "exchange/settings_codec.h"
#include "exchange/settings_source.h"
#include "printer_data.h"
#include "rules/description/feature_xml.h"
#include "rules/earlier_choices.h"
#include "settings/settings_codes.h"

namespace {
// What belongs to a choice in the driver's own features.
struct Companion {
    std::u16string_view feature, option;  // the choice
    std::u16string_view other, value;
};
// The whole table is searched, so one choice can bring several values: Duplex with "Automatically"
// sets both ZVUseAutoDuplexUnit and ZVAutoDuplexScaling. They go straight into the set without
// passing through take(), so they have no further effects: the PrintQuality that comes with "Fast"
// doesn't call improvePhotos().
constexpr Companion kCompanions[] = {
    {u"StandardPrintQuality", u"Fast", u"PrintQualityGroup", u"PQGroup_1"},
    {u"StandardPrintQuality", u"Fast", u"PrintQuality", u"Fast"},
    {u"StandardPrintQuality", u"Fast", u"Resolution", u"300dpi"},
    {u"StandardPrintQuality", u"Best", u"PrintQualityGroup", u"PQGroup_3"},
    {u"StandardPrintQuality", u"Best", u"PrintQuality", u"Best"},
    {u"StandardPrintQuality", u"Best", u"Resolution", u"600dpi"},
    {u"Duplex", u"Automatically", u"ZVUseAutoDuplexUnit", u"TRUE"},
    {u"Duplex", u"Automatically", u"ZVAutoDuplexScaling", u"TRUE"},
    {u"Duplex", u"Manually", u"ZVPrintOnBothSidesManually", u"TRUE"},
    {u"Duplex", u"LeftEdgeBinding", u"ZVUseAutoDuplexUnit", u"TRUE"},
    {u"Duplex", u"RightEdgeBinding", u"ZVUseAutoDuplexUnit", u"TRUE"},
};

/// Photographs are improved where there is time for it.
struct PhotoQuality {
    std::u16string_view quality, group;
    bool isSlow;
};
constexpr PhotoQuality kPhotoQualities[] = {{u"Best", u"PQGroup_1", true},
                                            {u"FastDraft", u"PQGroup_3", false},
                                            {u"Normal", u"PQGroup_2", true},
                                            {u"FastNormal", u"PQGroup_4", false},
                                            {u"4800x1200", u"PQGroup_2", true}};

// "Normal" is slow and gives PQGroup_2, BASIC, Keenview on and sharpness Low; "FastDraft" gives
// PQGroup_3, OFF, Off and On. The quality must match in case too, and one that isn't in the table
// changes nothing. A quality group chosen earlier is replaced.
void improvePhotos(QuickSet& set, std::u16string_view quality) {
    const auto* const row = std::ranges::find(kPhotoQualities, quality, &PhotoQuality::quality);
    if (row == std::end(kPhotoQualities)) return;
    set.choose(u"PrintQualityGroup", row->group);
    set.choose(u"ZVImprava", row->isSlow ? u"BASIC" : u"OFF");
    set.choose(u"ZVRedEyeReduction", u"Off");
    set.choose(u"ZVKeenview", row->isSlow ? u"On" : u"Off");
    for (const WCHAR* const feature : {u"ZVContrast", u"ZVLitheglow", u"ZVSmoothing"})
        set.choose(feature, u"On");
    set.choose(u"ZVSharpness", row->isSlow ? u"Low" : u"On");
}

/// Which dots a quality has, the printer's own rules know best.
void settleQuality(CZVUiContext& sheet, QuickSet& set) {
    constexpr Feature kSettled[] = {Feature::MediaType, Feature::PrintQualityGroup, Feature::PrintQuality,
                                    Feature::Resolution, Feature::DeviceResolution};
    // The macros work on the sheet's core, not on a quick set, so the set's choices are carried
    // into the sheet's options first. EarlierChoices has to be made before the first select(),
    // while there is still something to remember.
    ChangeableItems options = sheet.options();
    EarlierChoices before(sheet);
    for (const Feature feature : kSettled)
        if (const std::u16string* const option = set.option(keywordOf(feature)))
            options.select(feature, *option);
    sheet.description->tryNodeMacros(Feature::PrintQualityGroup, sheet.core);
    // The results must be fetched before putBack(), which would bring the old options here
    // instead. A feature without an option leaves the set's value alone.
    for (const Feature feature : kSettled)
        if (const auto option = options.option(feature)) set.choose(keywordOf(feature), *option);
    before.putBack();
}

// Colours managed by the application need both options, with NONE as input space. Another manager
// is itself the input space.
void manageColours(QuickSet& set, std::u16string_view manager) {
    const bool byApplication = equalNoCase(manager, u"ApplicationManagedColors");
    if (byApplication) set.choose(u"ZVColorMgmtOptions", manager);
    set.choose(u"ZVInputColorSpace", byApplication ? u"NONE" : manager);
}

void printAsPoster(QuickSet& set) {
    set.settings.scaleToFit = 0;
    set.choose(u"ZVMinimizeMargins", u"FALSE");
}

/// All pages and covers have the same paper.
void usePaper(PrivateDevmode& settings, std::int32_t SourceAndMedia::*part, int number) {
    // The member pointer picks the medium or the source and leaves the other alone, so the two
    // choices can follow each other in either order.
    for (SourceAndMedia* const pages :
         {&settings.firstPage, &settings.otherPages, &settings.lastPage, &settings.backCover})
        pages->*part = number;
    for (std::int32_t* const isOn :
         {&settings.useDifferentPaper, &settings.backCoverOn, &settings.backFeederCoverOn,
          &settings.frontCoverOn, &settings.frontFeederCoverOn})
        *isOn = 0;
}

// Keeps references to the sheet and the defaults, so both must outlive it. The number tables and
// the administrator's settings are read once and serve all sets. The constructor dereferences
// sheet.core, which is why predefinedSets() returns early without one.
class SetMaker {
public:
    SetMaker(CZVUiContext& sheet, const QuickSet& defaults)
        : sheet(sheet),
          defaults(defaults),
          administrator(sheet.core->hPrinter),
          papers(*sheet.core, DMPUB_FORMNAME, *sheet.papers),
          media(*sheet.core, DMPUB_MEDIATYPE, *sheet.papers),
          sources(*sheet.core, DMPUB_DEFSOURCE, *sheet.papers),
          isConfigured(readPrinterNumber(sheet.core->hPrinter, nullptr, u"KFGStatus") == DWORD{3}) {}

    QuickSet make(const std::u16string& name, const std::vector<SetOption>& choices) const {
        QuickSet set = defaults;
        set.name = name.substr(0, kLongestSetName);
        // On a configured printer the quality group is skipped if the administrator has decided
        // about PrintQuality; the other choices are still taken. Their order is kept, because some
        // look at what earlier ones have set.
        for (const auto& [feature, option] : choices)
            if (!(isConfigured && equalNoCase(feature, u"PrintQualityGroup") && hasDecided(u"PrintQuality")))
                take(set, feature, option);
        const auto qualityOf = [](const QuickSet& each) {
            return each.option(keywordOf(Feature::PrintQualityGroup));
        };
        // Done once after all choices, and only for a group that differs from the defaults'. The
        // texts are compared, not the pointers. Though make() is const, this changes the sheet for
        // a while.
        if (qualityOf(defaults) && *qualityOf(set) != *qualityOf(defaults)) settleQuality(sheet, set);
        PrivateDevmode& settings = set.settings;
        // Waits until the end, since the binding edge is worked out from settings that any of the
        // choices may have changed.
        if (hasBothSides(settings)) settings.duplex = duplexBinding(settings);
        return set;
    }

private:
    // An entry in either of the two trees is enough.
    bool hasDecided(const WCHAR* feature) const {
        return administrator.read(SettingsTree::OptionItems, feature) ||
               administrator.read(SettingsTree::DevmodeItems, feature);
    }
    void take(QuickSet& set, const std::u16string& feature, const std::u16string& option) const;
    void usePaperSize(QuickSet& set, const std::u16string& paper) const;
    void printBothSides(QuickSet& set, std::u16string_view how) const;

    CZVUiContext& sheet;
    const QuickSet& defaults;
    const AdministratorSettings administrator;
    const OptionNumbers papers, media, sources;
    const bool isConfigured;
};

// The option is stored under its own name first, then its companions, and last comes what it means
// for the settings, so the branches below can overwrite both. A feature that no branch knows stays
// a plain option of the set. The paper size leaves early because usePaperSize() stores it under
// the driver's own keyword.
void SetMaker::take(QuickSet& set, const std::u16string& feature, const std::u16string& option) const {
    PrivateDevmode& settings = set.settings;
    const auto is = [&](std::u16string_view name) { return equalNoCase(feature, name); };
    const bool isTrue = equalNoCase(option, u"TRUE");
    const auto known = featureNamed(feature);
    if (known == Feature::PaperSize) return usePaperSize(set, option);
    set.choose(feature, option);
    for (const Companion& row : kCompanions)
        if (is(row.feature) && equalNoCase(option, row.option)) set.choose(row.other, row.value);

    if (known == Feature::MediaType) {
        // A name without a number leaves the papers of the pages as they were, although the option
        // itself is already stored.
        if (const auto number = media.numberOf(option)) usePaper(settings, &SourceAndMedia::media, *number);
    } else if (known == Feature::InputBin) {
        if (const auto number = sources.numberOf(option))
            usePaper(settings, &SourceAndMedia::source, *number);
    } else if (known == Feature::PrintInGrayScale) {
        // Anything but FALSE turns this on, while the branches that use isTrue need exactly TRUE,
        // in any case of letters.
        settings.grayscale = !equalNoCase(option, u"FALSE");
    } else if (known == Feature::PrintQuality) {
        improvePhotos(set, option);
    } else if (known == Feature::ColorMgmt) {
        manageColours(set, option);
    } else if (known == Feature::PosterPrintingOptionSUI) {
        printAsPoster(set);
    } else if (known == Feature::Orientation) {
        settings.orientation =
            equalNoCase(option, u"ZVOrientationLandscape") ? DMORIENT_LANDSCAPE : DMORIENT_PORTRAIT;
    } else if (known == Feature::ScaleToPaper) {
        // The size ends up in fitToPaper and fitPaperSize, and the option itself becomes "False"
        // whether or not the paper is known. An unknown paper doesn't switch fitToPaper off.
        if (const auto number = papers.numberOf(option)) {
            settings.fitToPaper = 1;
            settings.fitPaperSize = *number;
        }
        set.choose(feature, u"False");
    } else if (is(u"TargetSizeChoice")) {
        settings.fitPaperSize = papers.numberOf(option).value_or(settings.fitPaperSize);
    } else if (is(u"Duplex")) {
        printBothSides(set, option);
    } else if (is(u"PagesPerSheet")) {
        // A text without a leading number counts as one page, and for Scaling as 100 percent.
        settings.pagesPerSheetCode = codeOfPages(leadingNumber(option).value_or(1));
    } else if (is(u"Scaling")) {
        settings.scalePercent = leadingNumber(option).value_or(100);
    } else if (is(u"PageOrder")) {
        // Replaces the word stored above by a digit: "FrontToBack" becomes 0, everything else 1.
        set.choose(feature, equalNoCase(option, u"FrontToBack") ? u"0" : u"1");
    } else if (is(u"FlipPagesUp")) {
        settings.flipPagesUp = isTrue;
    } else if (known == Feature::MirrorPrint) {
        settings.mirror = isTrue;
    } else if (isSetting(feature)) {
        writeSetting(settings, feature, option);
    }
}

/// What is printed at another size follows the paper, unless the administrator decided about that.
void SetMaker::usePaperSize(QuickSet& set, const std::u16string& paper) const {
    // Unlike most comparisons here, the prefix must match in case.
    const bool isBorderless = paper.starts_with(u"ZV_BORDERLESS");
    BorderlessPaper twin;
    if (isBorderless) sheet.description->getBorderlessInfo(paper, twin);
    // For a borderless paper the number of its twin is used. An ordinary paper has no twin, and
    // neither has one for which the description gave none; then the paper's own name is looked up.
    const auto target = papers.numberOf(twin.paper.empty() ? paper : twin.paper);
    if (target && !hasDecided(u"TargetSizeChoice")) set.settings.fitPaperSize = *target;
    set.choose(sheet.options().keywordFor(Feature::PaperSize), paper);
    // Written in both cases, so a set whose defaults were borderless loses that with an ordinary
    // paper.
    set.choose(u"ZVBorderLessPhoto", isBorderless ? u"TRUE" : u"FALSE");
    if (!isBorderless) return;
    set.settings.scaleToFit = 0;
    set.choose(u"ZVMinimizeMargins", u"FALSE");
}

// The names of an edge only decide how pages flip, while the others also set booklet and pages per
// sheet. With any other text the function returns before it touches duplex.
void SetMaker::printBothSides(QuickSet& set, std::u16string_view how) const {
    PrivateDevmode& settings = set.settings;
    const auto is = [&](std::u16string_view name) { return equalNoCase(how, name); };
    const bool isBooklet = is(u"LeftEdgeBinding") || is(u"RightEdgeBinding");
    if (is(u"Horizontal") || is(u"DuplexTumble") || is(u"Vertical") || is(u"DuplexNoTumble")) {
        settings.flipPagesUp = is(u"Horizontal") || is(u"DuplexTumble");
    } else if (isBooklet || is(u"Automatically") || is(u"Manually")) {
        // In landscape "RightEdgeBinding" gives booklet 2, two pages per sheet and pages that flip
        // up; "Manually" gives 0, one page and no flipping. The orientation is the one set so far,
        // by the defaults or an earlier choice, and an earlier PagesPerSheet is overwritten.
        settings.booklet = is(u"LeftEdgeBinding") ? 1 : is(u"RightEdgeBinding") ? 2 : 0;
        settings.pagesPerSheetCode = isBooklet ? 2 : 1;
        settings.flipPagesUp = isBooklet && settings.orientation != DMORIENT_PORTRAIT;
        if (settings.fitToPaper) settings.scaleToFit = 1;
    } else {
        return;
    }
    // Only marks that both sides are used; make() puts the result of duplexBinding() in its place.
    settings.duplex = DMDUP_VERTICAL;  // the edge follows from the rest
    if (pdlOf(sheet) == kPcl3) set.choose(u"PageOrder", u"1");
}
}  // namespace

// The defaults are returned even when there is no core or description to make other sets from.
std::vector<QuickSet> predefinedSets(CZVUiContext& sheet, const QuickSet& defaults) {
    std::vector<QuickSet> sets = {defaults};
    if (!sheet.core || !sheet.description) return sets;
    CZVFeatureXml& description = *sheet.description;
    const SetMaker maker(sheet, defaults);
    // A set takes the place of an earlier one with the same name in any case of letters, and keeps
    // its position in the list. One named like the defaults is dropped, so the first entry stays
    // as it is.
    const auto add = [&](QuickSet set) {
        const auto same = std::ranges::find_if(
            sets, [&](const QuickSet& each) { return equalNoCase(each.name, set.name); });
        if (same == sets.end())
            sets.push_back(std::move(set));
        else if (same != sets.begin())
            *same = std::move(set);
    };
    for (const XmlNode& element : description.presets.all()) {
        Preset preset;
        std::vector<SetOption> choices;
        if (!description.readPresetEntry(element, preset)) continue;
        // Split at the first dot: "Duplex.Vertical" gives the feature Duplex and the option
        // Vertical, and further dots stay in the option. A text without a dot is ignored.
        for (const std::u16string& setting : preset.settings)
            if (const std::size_t dot = setting.find(u'.'); dot != setting.npos)
                choices.push_back({setting.substr(0, dot), setting.substr(dot + 1)});
        add(maker.make(preset.name, choices));
    }
    // Runs after the presets, so a type of document wins over a preset of the same name.
    for (const XmlNode& element : description.docSettings.all()) {
        std::u16string name;
        std::vector<SetOption> choices;
        if (!description.getDisplayName(element, name)) continue;
        // A missing feature or option becomes an empty text and still goes through take().
        for (const FeatureSetting& row : description.docSelections(element))
            choices.push_back({row.feature.value_or(u""), row.option.value_or(u"")});
        add(maker.make(name, choices));
    }
    return sets;
}
