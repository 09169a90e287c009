/*
 * Turns the driver's items with the prefix "ZVHueloom_" into settings that can be shown, and
 * switches between automatic adjustment and adjustment by hand. colourSettingItems finds the
 * items, describe reads each one, and colourSettings joins them into groups. The items are read
 * anew at every call, so the chosen places follow the present selections. Whatever changes the
 * mode ends in store, which keeps workingSettings.automaticColour and the Hueloom item equal.
 */
#include "rules/colour/colour_settings.h"

#include <algorithm>

#include "options/feature_tests.h"

namespace {
constexpr std::u16string_view kStart = u"ZVHueloom_";

std::u16string textOr(const CZVUiContext& sheet, int number, std::u16string_view name) {
    // A number below 1 isn't looked up, and an empty text falls back to the word from the keyword,
    // so a label is still there to read.
    const std::u16string text = number > 0 ? sheet.text(number) : std::u16string();
    return text.empty() ? std::u16string(name) : text;
}

/// Its first options: "Group_7" with the number of the group's text, "Row_21" with the topic of help,
/// "Screen_Detail_4" with the usual choice and the number of the setting's text.
std::optional<ColourSetting> describe(const CZVUiContext& sheet, const OPTITEM& item) {
    const auto feature = keywordOf(item);
    const auto keywords = feature ? sheet.options().keywords(*feature) : std::vector<std::u16string>();
    // At least a fourth option is needed. This also guards the reads of keywords[0] to keywords[2]
    // below.
    if (keywords.size() <= ColourSetting::kFirstOption) return {};
    ColourSetting setting{.feature = *feature,
                          .group = std::u16string(wordIn(*feature, 1)),
                          .groupHelp = item.HelpIndex,
                          .help = static_cast<DWORD>(numberIn(keywords[1], 1))};
    setting.groupText = textOr(sheet, numberIn(keywords[0], 1), setting.group);
    setting.text = textOr(sheet, numberIn(keywords[2], 2), wordIn(*feature, 2));
    const std::u16string_view usual = wordIn(keywords[2], 1);
    for (std::size_t i = ColourSetting::kFirstOption; i < keywords.size(); ++i) {
        if (keywords[i] == u"HelpIndex") break;  // leads to help alone
        // The size is taken before this option is added, so it is the place the option is about to
        // get: option 3 becomes choice 0.
        if (keywords[i] == usual) setting.usual = static_cast<int>(setting.choices.size());
        const OPTPARAM* const option = optionAt(item, static_cast<LONG>(i));
        setting.choices.emplace_back(option ? textAt(nameOf(*option)) : keywords[i]);
    }
    // A selection on one of the three describing options means that nothing was chosen yet, and
    // the usual choice stands in. Otherwise Sel 5 becomes choice 2.
    setting.chosen =
        item.Sel < ColourSetting::kFirstOption ? setting.usual : item.Sel - ColourSetting::kFirstOption;
    return setting;
}

void store(CZVUiContext& sheet, bool automatic) {
    sheet.workingSettings.automaticColour = automatic;
    // Place 0 of Hueloom is automatic, place 1 is by hand.
    sheet.options().select(Feature::Hueloom, automatic ? 0 : 1);
}
}  // namespace

std::vector<const OPTITEM*> colourSettingItems(const CZVUiContext& sheet) {
    std::vector<const OPTITEM*> items;
    for (DWORD i = 0; sheet.core && i < sheet.core->cDrvOptItems; ++i) {
        const auto feature = keywordOf(sheet.core->pDrvOptItems[i]);
        if (feature && feature->starts_with(kStart)) items.push_back(&sheet.core->pDrvOptItems[i]);
    }
    return items;
}

std::vector<ColourSetting> colourSettings(const CZVUiContext& sheet) {
    std::vector<ColourSetting> settings;
    for (const OPTITEM* const item : colourSettingItems(sheet)) {
        auto setting = describe(sheet, *item);
        if (!setting) continue;
        // Searching from the end and taking base() gives the place just behind the group's last
        // setting. With groups A, A, B a new A goes in at place 2. A new group finds nothing,
        // which gives begin(), and is put at the end.
        const auto behind = std::find_if(settings.rbegin(), settings.rend(), [&](const ColourSetting& each) {
                                return each.group == setting->group;
                            }).base();
        settings.insert(behind == settings.begin() ? settings.end() : behind, std::move(*setting));
    }
    return settings;
}

void adjustColoursAutomatically(CZVUiContext& sheet) {
    for (const ColourSetting& setting : colourSettings(sheet))
        sheet.options().select(setting.feature, setting.usual + ColourSetting::kFirstOption);
    store(sheet, true);
}

void adjustColoursByHand(CZVUiContext& sheet) {
    // Only the mode changes. The selected settings stay and are the starting point for the user.
    store(sheet, false);
}

void followColourSettings(CZVUiContext& sheet) {
    // all_of is true for an empty list, so a sheet without such settings counts as automatic.
    store(sheet, std::ranges::all_of(colourSettings(sheet), [](const ColourSetting& setting) {
              return setting.chosen == setting.usual;
          }));
}
