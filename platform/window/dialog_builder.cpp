/*
 * Turns a dialog described by chained calls into the bytes that DialogBoxIndirectParamW reads, in
 * the plain or the extended template form. The constructor and add() only gather values in
 * dialog_, and label(), button() and edit() come down to add(). build() then writes that record
 * through a Writer, header first and items after. Nothing in the bytes names a field, so the order
 * and the width of each write are the format itself. build() leaves the record as it is, so both
 * forms can be made from one builder.
 */
#include "window/dialog_builder.h"

#include <cstring>

namespace platform::window {
namespace {

class Writer {
public:
    template <class T>
    void put(T value) {
        // The type of the argument decides how many bytes go out, so constants need theirs spelled
        // out: put<WORD>(0xFFFF) writes two bytes, a bare 0xFFFF would write four.
        const auto* bytes = reinterpret_cast<const std::byte*>(&value);
        out.insert(out.end(), bytes, bytes + sizeof value);
    }
    void text(const std::u16string& value) {
        for (const char16_t unit : value) put(unit);
        put(u'\0');
    }
    void name(const NameOrNumber& value) {
        // An empty name comes out as a single zero word, which the format reads as "none". A
        // number is announced by 0xFFFF.
        if (!value.isNumber) return text(value.name);
        put<WORD>(0xFFFF);
        put(value.number);
    }
    // Rounds up to a multiple of four with zero bytes: 46 becomes 48, and 48 stays.
    void align() { out.resize((out.size() + 3) & ~std::size_t{3}); }

    std::vector<std::byte> out;
};

template <class Described>
void putStyles(Writer& writer, const Described& one, bool plain) {
    // The plain form has the style first, the extended form the extended style.
    writer.put(plain ? one.style : one.extendedStyle);
    writer.put(plain ? one.extendedStyle : one.style);
}

template <class Described>
void putPlace(Writer& writer, const Described& one) {
    for (const SHORT value : {one.x, one.y, one.width, one.height}) writer.put(value);
}

void putItem(Writer& writer, const ItemTemplate& item, bool plain) {
    // Items start on a four-byte boundary in both forms. Padding goes before an item, so none
    // follows the last.
    writer.align();
    if (!plain) writer.put<DWORD>(0);
    putStyles(writer, item, plain);
    putPlace(writer, item);
    // The plain form has only 16 bits for the number: -1 becomes 0xFFFF.
    plain ? writer.put(static_cast<WORD>(item.id)) : writer.put(item.id);
    writer.name(item.windowClass);
    writer.name(item.title);
    writer.put(static_cast<WORD>(item.data.size()));
    writer.out.insert(writer.out.end(), item.data.begin(), item.data.end());
}

}  // namespace

DialogBuilder::DialogBuilder(std::u16string title, int width, int height, DWORD style, DWORD extendedStyle) {
    dialog_.title = std::move(title);
    dialog_.width = static_cast<SHORT>(width);
    dialog_.height = static_cast<SHORT>(height);
    // build() writes a font in any case, so the flag must be set; without it a reader would take
    // the font's bytes for the first item.
    dialog_.style = style | DS_SETFONT;
    dialog_.extendedStyle = extendedStyle;
    dialog_.font.emplace();
}

DialogBuilder& DialogBuilder::add(std::u16string windowClass, std::u16string text, int id, int x, int y,
                                  int width, int height, DWORD style, DWORD extendedStyle) {
    ItemTemplate item;
    item.windowClass.name = std::move(windowClass);
    item.title.name = std::move(text);
    item.id = static_cast<DWORD>(id);
    item.x = static_cast<SHORT>(x);
    item.y = static_cast<SHORT>(y);
    item.width = static_cast<SHORT>(width);
    item.height = static_cast<SHORT>(height);
    item.style = style | WS_CHILD | WS_VISIBLE;
    item.extendedStyle = extendedStyle;
    dialog_.items.push_back(std::move(item));
    return *this;
}

DialogBuilder& DialogBuilder::label(std::u16string text, int id, int x, int y, int width, int height) {
    // WS_GROUP makes a label begin a new group, so the arrow keys don't cross it.
    return add(u"Static", std::move(text), id, x, y, width, height, WS_GROUP);
}

DialogBuilder& DialogBuilder::button(std::u16string text, int id, int x, int y, int width, DWORD style) {
    return add(u"Button", std::move(text), id, x, y, width, 14, style | WS_TABSTOP);
}

DialogBuilder& DialogBuilder::edit(int id, int x, int y, int width, DWORD style) {
    return add(u"Edit", u"", id, x, y, width, 14, style | WS_TABSTOP | WS_BORDER);
}

std::vector<std::byte> DialogBuilder::build(bool plain) const {
    Writer writer;
    if (!plain) {
        writer.put<WORD>(1);
        // This 0xFFFF in the second word is how a reader tells the extended form from the plain
        // one.
        writer.put<WORD>(0xFFFF);
        writer.put<DWORD>(0);
    }
    putStyles(writer, dialog_, plain);
    writer.put(static_cast<WORD>(dialog_.items.size()));
    putPlace(writer, dialog_);
    writer.name(dialog_.menu);
    writer.name(dialog_.windowClass);
    writer.text(dialog_.title);
    writer.put(dialog_.font->points);
    if (!plain) {
        writer.put(dialog_.font->weight);
        writer.put<BYTE>(dialog_.font->italic);
        writer.put(dialog_.font->charset);
    }
    writer.text(dialog_.font->face);
    for (const ItemTemplate& item : dialog_.items) putItem(writer, item, plain);
    // A member of a local isn't moved on return by itself; without the move the bytes would be
    // copied.
    return std::move(writer.out);
}

}  // namespace platform::window
