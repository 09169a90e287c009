/*
 * Looks for the profile's name in a fixed order: the text of the item's selected option, then the
 * decoded keyword when the space is ICM, then a table by colour space.
 */
#include "options/colour_profile.h"

#include "text.h"

// A line with a digit from 0 to 5 picks a sign from kSigns, and a double line gives a single one:
// "sRGB_0v4_12__x" becomes "sRGB v4.2_x".
std::u16string decodedKeyword(std::u16string_view keyword) {
    constexpr std::u16string_view kSigns = u" .-()+";
    std::u16string text;
    for (std::size_t i = 0; i < keyword.size(); ++i) {
        const bool more = keyword[i] == u'_' && i + 1 < keyword.size();
        const WCHAR code = more ? keyword[i + 1] : u'\0';
        if (code >= u'0' && code <= u'5')
            text += kSigns[code - u'0'];
        else if (code == u'_')
            text += u'_';
        else {
            // Any other line, also one at the end, stays as it is, and the character behind it is
            // read afresh in the next round.
            text += keyword[i];
            continue;
        }
        ++i;
    }
    return text.substr(0, MAX_PATH - 1);
}

std::optional<std::u16string> colourProfile(OptionItems items) {
    constexpr Feature kProfile = Feature::ICCProfileName;
    const auto space = items.option(Feature::InputColorSpace);
    if (!space) return {};
    if (const OPTITEM* const item = items.find(kProfile)) {
        const OPTPARAM* const chosen = optionAt(*item, item->Sel);
        if (chosen && nameOf(*chosen)) return nameOf(*chosen);
    }
    if (*space == u"ICM") {
        const auto option = items.option(kProfile);
        // A keyword of 256 characters or more is answered with an empty name, like one that can't
        // be read.
        return option && option->size() < 256 ? decodedKeyword(*option) : std::u16string();
    }
    constexpr struct {
        const WCHAR* space;
        const WCHAR* file;
    } kProfiles[] = {{u"ADOBERGB", u"AdobeRGB1998.icc"},
                     {u"ZVHueloom", u"sRGB Color Space Profile.icm"},
                     {u"HUELOOM", u"sRGB Color Space Profile.icm"},
                     {u"PRINTEREMULATION", u"sRGB Color Space Profile.icm"},
                     {u"SRGB", u"sRGB Color Space Profile.icm"}};
    for (const auto& profile : kProfiles)
        if (*space == profile.space) return profile.file;
    return u"";
}
