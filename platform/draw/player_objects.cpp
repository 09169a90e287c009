// The objects that a metafile makes and selects: it numbers them itself.
#include "draw/player.h"

#include <algorithm>
#include <cmath>

namespace platform::draw {

// The size of the table is never changed here, so a record can't make it grow by naming a huge
// number.
void Player::keep(DWORD number, std::shared_ptr<GraphicsObject> object) {
    if (number == 0 || number >= objects_.size())
        throw Damaged{"it numbers an object beyond those announced"};
    objects_[number] = std::move(object);
}

// The top bit marks a stock object, and the remaining bits are its index: 0x80000007 asks
// GetStockObject for 7, the black pen. Other numbers are looked up in the table.
std::shared_ptr<GraphicsObject> Player::object(DWORD number) const {
    constexpr DWORD kStock = 0x80000000;
    if (number & kStock) return objectOf<GraphicsObject>(GetStockObject(static_cast<int>(number & ~kStock)));
    return number < objects_.size() ? objects_[number] : nullptr;
}

// Deleting stores null through keep, so a number out of range counts as damage there too.
// Selecting an empty slot is damage as well, while a stock object can be selected without any
// record having made it.
void Player::objects(const Record& record) {
    const auto number = record.at<DWORD>(kBody);
    if (record.type() == Emr::DeleteObject) return keep(number, nullptr);
    auto chosen = object(number);
    if (!chosen) throw Damaged{"it selects an object that was never made"};
    select(context_, std::move(chosen));
}

void Player::pens(const Record& record) {
    auto pen = std::make_shared<Pen>();
    if (record.type() == Emr::CreatePen) {
        pen->style = record.at<UINT>(kBody + 4) & PS_STYLE_MASK;
        // A negative width counts by its size, so -5 becomes 5. The lowest 32-bit number has no
        // positive counterpart, so it is first raised by one and gives 2147483647.
        pen->width = std::abs(std::max(record.number(kBody + 8), -INT32_MAX));
        pen->colour = record.at<COLORREF>(kBody + 16);
        // Later systems write a full pen here when its style says so.
        if (pen->style > PS_INSIDEFRAME) pen->style = PS_SOLID;
    } else {
        // The object's number and the four fields that pictureAt reads stand before the pen
        // itself, which makes 20 bytes.
        constexpr std::size_t kPen = kBody + 20;
        pen->style = record.at<UINT>(kPen);
        // The width is unsigned in the record; the cap keeps it from turning negative as an int.
        pen->width = static_cast<int>(std::min<DWORD>(record.at<DWORD>(kPen + 4), INT32_MAX));
        const auto brush = record.at<UINT>(kPen + 8);
        pen->colour = record.at<COLORREF>(kPen + 12);
        // Only geometric pens can paint with a brush. The others keep just their colour, even if
        // the record names a hatch or a pattern.
        if (brush != BS_SOLID && brush != BS_NULL && pen->geometric()) {
            pen->fill = std::make_shared<Brush>();
            pen->fill->style = brush == BS_HATCHED ? BS_HATCHED : BS_PATTERN;
            pen->fill->colour = pen->colour;
            pen->fill->hatch = std::clamp(record.number(kPen + 16), 0, 5);
            if (brush != BS_HATCHED) {
                // For a pattern, the field read above as the colour is the picture's colour usage,
                // so it is passed on as such.
                const auto picture = pictureAt(record, kBody + 4, kPen + 12);
                if (!picture) throw Damaged{"its pen holds no picture"};
                pen->fill->pattern = *picture;
            }
        }
        // Only the line style gives way to PS_NULL; the bits for type, caps and joins stay.
        if (brush == BS_NULL) pen->style = (pen->style & ~PS_STYLE_MASK) | PS_NULL;
        constexpr DWORD kMostLengths = 16;
        const auto lengths = record.at<DWORD>(kPen + 20);
        // Checked for every style, though the lengths are read only for PS_USERSTYLE.
        if (lengths > kMostLengths) throw Damaged{"its pen has too many dashes"};
        if (pen->line() == PS_USERSTYLE) pen->lengths = record.list<DWORD>(kPen + 24, lengths);
    }
    keep(record.at<DWORD>(kBody), std::move(pen));
}

void Player::brushes(const Record& record) {
    auto brush = std::make_shared<Brush>();
    if (record.type() == Emr::CreateBrush) {
        brush->style = record.at<UINT>(kBody + 4);
        brush->colour = record.at<COLORREF>(kBody + 8);
        brush->hatch = std::clamp(record.number(kBody + 12), 0, 5);
        // Styles other than null and hatched are drawn as solid in the record's colour, since this
        // record carries no picture.
        if (brush->style != BS_NULL && brush->style != BS_HATCHED) brush->style = BS_SOLID;
    } else {
        // The usage stands before the four places here, the other way round from pens.
        const auto picture = pictureAt(record, kBody + 8, kBody + 4);
        if (!picture) throw Damaged{"it holds no picture"};
        brush->style = BS_PATTERN;
        brush->pattern = *picture;
        brush->monochrome = record.type() == Emr::CreateMonoBrush;
    }
    keep(record.at<DWORD>(kBody), std::move(brush));
}

void Player::fonts(const Record& record) {
    auto font = std::make_shared<Font>();
    font->font = record.at<LOGFONTW>(kBody + 4);
    // The name comes straight from the record and may fill all its characters. The last is
    // overwritten so that reading it as a string always stops.
    font->font.lfFaceName[LF_FACESIZE - 1] = 0;
    keep(record.at<DWORD>(kBody), std::move(font));
}

void Player::palettes(const Record& record) {
    const auto number = record.at<DWORD>(kBody);
    if (record.type() == Emr::SelectPalette) {
        // A number that holds no palette leaves the current one in use, where objects would throw.
        // Pictures read later take their palette colours from this choice.
        if (auto palette = std::dynamic_pointer_cast<Palette>(object(number)))
            context_.state.palette = std::move(palette);
        return;
    }
    auto palette = std::make_shared<Palette>();
    palette->entries = record.list<PALETTEENTRY>(kBody + 8, record.at<WORD>(kBody + 6));
    keep(number, std::move(palette));
}

}  // namespace platform::draw
