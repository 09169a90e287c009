#include "dialog_controls.h"

#include <algorithm>
#include <cstring>
#include <span>

namespace {
/// Goes through a template in its extended form. Behind the end everything is 0.
class TemplateReader {
public:
    explicit TemplateReader(std::span<const BYTE> bytes) : whole(bytes) {}

    template <class Value>
    Value next() {
        Value value{};
        if (place + sizeof value <= whole.size()) std::memcpy(&value, &whole[place], sizeof value);
        place += sizeof value;
        return value;
    }
    void skip(std::size_t bytes) { place += bytes; }
    void align() { place = (place + 3) & ~std::size_t{3}; }
    /// A class, menu or title: a text or a number.
    void skipName() {
        constexpr WORD kNumber = 0xFFFF;
        WORD letter = next<WORD>();
        if (letter == kNumber) return skip(sizeof(WORD));
        while (letter) letter = next<WORD>();
    }
    bool failed() const { return place > whole.size(); }

private:
    std::span<const BYTE> whole;
    std::size_t place = 0;
};

constexpr std::size_t kPlaceAndSize = 4 * sizeof(SHORT);

std::size_t skipHeader(TemplateReader& reader) {
    constexpr std::size_t kVersionHelpAndExtendedStyle = 12;
    reader.skip(kVersionHelpAndExtendedStyle);
    const auto style = reader.next<DWORD>();
    const auto count = reader.next<WORD>();
    reader.skip(kPlaceAndSize);
    for (int i = 0; i < 3; ++i) reader.skipName();  // menu, class, title
    if (style & DS_SETFONT) {
        reader.skip(3 * sizeof(WORD));  // size, weight, kind
        reader.skipName();
    }
    return count;
}
}  // namespace

std::vector<int> controlsOf(HMODULE library, int dialogTemplate) {
    const HRSRC resource = FindResourceW(library, MAKEINTRESOURCEW(dialogTemplate), RT_DIALOG);
    const auto* const data = static_cast<const BYTE*>(LockResource(LoadResource(library, resource)));
    if (!data) return {};
    TemplateReader reader({data, SizeofResource(library, resource)});
    std::vector<int> controls(skipHeader(reader));
    for (int& control : controls) {
        constexpr std::size_t kHelpAndStyles = 12;
        reader.align();
        reader.skip(kHelpAndStyles + kPlaceAndSize);
        control = reader.next<int>();
        reader.skipName();
        reader.skipName();
        reader.skip(reader.next<WORD>());
    }
    return reader.failed() ? std::vector<int>() : controls;
}
