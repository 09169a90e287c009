// Paper types that a user made, in the maker's colour utility. The driver keeps 40 options for them, which
// take their names, and ten for what they are made of.
#pragma once

#include <windows.h>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

inline constexpr std::u16string_view kCustomMedia =
    u"ZV_CUSTOM_MEDIA";                                              // the options' keywords, with 01 to 40
inline constexpr std::u16string_view kBaseMedia = u"ZV_BASE_MEDIA";  // the same for what they are made of

struct CustomMedium {
    std::u16string name;
    std::u16string colourProfile;
    std::u16string category;
    std::u16string quality;
};

class CustomMediaList {
public:
    static constexpr std::size_t kMost = 40;

    /// The current user's. Nothing when some can't be read.
    static std::optional<CustomMediaList> read();

    const std::vector<CustomMedium>& media() const { return entries; }

    // The driver's options
    static std::u16string keywordOf(std::size_t entry);
    /// Nothing for other options and for those that no medium takes.
    std::optional<std::size_t> entryOf(std::u16string_view keyword) const;
    /// The option for what the medium is made of; empty when nobody knows.
    std::u16string baseOf(std::size_t entry) const;
    /// Puts the user's names in place of the options', and empties those that stand for nothing.
    void nameOptions(std::span<WCHAR[64]> names) const;

private:
    std::vector<CustomMedium> entries;
};

/// What it is made of, as a place in the list that all printers share; nothing for an unknown word.
std::optional<std::size_t> categoryOf(const CustomMedium& medium);
/// CustomMedium::quality as the pages know it: 1 best, 2 normal, 5 most dots, 0 unset.
int qualityCode(const CustomMedium& medium);
