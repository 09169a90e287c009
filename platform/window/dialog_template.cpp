/*
 * Turns the bytes of a dialog resource into a DialogTemplate, from the plain layout or the
 * extended one, and lets code add controls to such a template itself. readTemplate tells the
 * layout by the first two words, then reads the fields strictly in stored order, since each read
 * moves the one position that Reader keeps. A read past the end gives zeros and clears a flag that
 * stays cleared, so the helpers read on without checks and readTemplate drops the half-read result
 * at the end.
 */
#include "window/dialog_template.h"

#include <cstring>

namespace platform::window {
namespace {

/// Reads little-endian values; past the end everything is 0 and `ok` is false.
class Reader {
public:
    explicit Reader(std::span<const std::byte> data) : data_(data) {}

    template <class T>
    T take() {
        T value{};
        if (!has(sizeof(T))) return value;
        std::memcpy(&value, data_.data() + at_, sizeof(T));
        at_ += sizeof(T);
        return value;
    }
    // Takes the closing zero too; where it is missing, the 0 that take gives past the end stops
    // the loop.
    std::u16string text() {
        std::u16string result;
        while (const auto unit = take<char16_t>()) result += unit;
        return result;
    }
    NameOrNumber nameOrNumber() {
        const auto first = take<WORD>();
        if (first == 0) return {};
        if (first == 0xFFFF) return {{}, take<WORD>(), true};
        // The first unit is already taken and belongs to the text, so it goes back in front.
        return {static_cast<char16_t>(first) + text(), 0, false};
    }
    std::vector<std::byte> bytes(std::size_t count) {
        if (!has(count)) return {};
        const auto start = data_.begin() + static_cast<std::ptrdiff_t>(at_);
        at_ += count;
        return {start, start + static_cast<std::ptrdiff_t>(count)};
    }
    // Goes up to a multiple of 4: 5 becomes 8, and 8 stays. This may pass the end of the data.
    void align() { at_ = (at_ + 3) & ~std::size_t{3}; }
    bool ok() const { return ok_; }

private:
    bool has(std::size_t count) {
        // The first test comes before the subtraction, which would wrap round once align has
        // passed the end.
        if (at_ > data_.size() || data_.size() - at_ < count) ok_ = false;
        return ok_;
    }
    std::span<const std::byte> data_;
    std::size_t at_ = 0;
    bool ok_ = true;
};

template <class Placed>
void readPlace(Reader& in, Placed& target) {
    target.x = in.take<SHORT>();
    target.y = in.take<SHORT>();
    target.width = in.take<SHORT>();
    target.height = in.take<SHORT>();
}

template <class Styled>
void readStyles(Reader& in, Styled& target, bool extended) {
    // The two layouts store this pair in opposite order.
    if (extended) target.extendedStyle = in.take<DWORD>();
    target.style = in.take<DWORD>();
    if (!extended) target.extendedStyle = in.take<DWORD>();
}

FontTemplate readFont(Reader& in, bool extended) {
    FontTemplate font;
    font.points = in.take<WORD>();
    if (extended) {
        font.weight = in.take<WORD>();
        font.italic = in.take<BYTE>() != 0;
        font.charset = in.take<BYTE>();
    }
    font.face = in.text();
    return font;
}

ItemTemplate readItem(Reader& in, bool extended) {
    ItemTemplate item;
    // Padding before an item isn't counted anywhere; left unskipped, it would be read as the
    // item's first fields.
    in.align();
    if (extended) in.take<DWORD>();  // help id
    readStyles(in, item, extended);
    readPlace(in, item);
    // A short -1, the number of controls that nobody looks for, stays -1.
    item.id = extended ? in.take<DWORD>() : static_cast<DWORD>(in.take<WORD>());
    if (!extended && item.id == 0xFFFF) item.id = 0xFFFFFFFF;
    item.windowClass = in.nameOrNumber();
    item.title = in.nameOrNumber();
    item.data = in.bytes(in.take<WORD>());
    return item;
}

}  // namespace

std::optional<DialogTemplate> readTemplate(std::span<const std::byte> data) {
    Reader in(data);
    // A second reader looks ahead, so that the first still stands at the start if the layout is
    // plain.
    Reader ahead(data);
    const bool extended = ahead.take<WORD>() == 1 && ahead.take<WORD>() == 0xFFFF;
    DialogTemplate dialog;
    if (extended) {
        in.take<DWORD>();  // version and signature
        in.take<DWORD>();  // help id
    }
    readStyles(in, dialog, extended);
    const auto count = in.take<WORD>();
    readPlace(in, dialog);
    dialog.menu = in.nameOrNumber();
    dialog.windowClass = in.nameOrNumber();
    dialog.title = in.text();
    // Without this style no font is stored, and the next bytes belong to the items.
    if ((dialog.style & DS_SETFONT) != 0) dialog.font = readFont(in, extended);
    for (int i = 0; i < count && in.ok(); ++i) dialog.items.push_back(readItem(in, extended));
    if (!in.ok()) return {};
    return dialog;
}

void DialogTemplate::add(std::u16string_view windowClass, std::u16string_view text, DWORD id,
                         DWORD itemStyle) {
    ItemTemplate& item = items.emplace_back();
    item.style = WS_CHILD | WS_VISIBLE | itemStyle;
    item.id = id;
    item.windowClass.name = windowClass;
    item.title.name = text;
}

std::u16string_view controlClass(WORD number) {
    constexpr std::u16string_view names[] = {u"Button",  u"Edit",      u"Static",
                                             u"ListBox", u"ScrollBar", u"ComboBox"};
    // 0x82 gives index 2, Static; 0x7F and 0x86 give an empty name.
    return number >= 0x80 && number - 0x80u < std::size(names) ? names[number - 0x80] : std::u16string_view();
}

}  // namespace platform::window
