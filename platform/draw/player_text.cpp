// Text in metafiles.
#include <winnls.h>

#include "draw/player.h"

namespace platform::draw {

namespace {

// Checked before any character is read, so a damaged count can't ask for a huge buffer.
constexpr std::size_t kMostCharacters = 8192;

// The character set leads to a code page, with the system's own as the fallback. Symbol fonts have
// no code page to go by, so each byte becomes the character of the same number: 0x41 gives U+0041.
std::u16string fromCharSet(std::span<const BYTE> bytes, BYTE charSet) {
    CHARSETINFO information = {};
    // With TCI_SRCCHARSET the function expects the number itself in the pointer's place, not an
    // address.
    const auto number = reinterpret_cast<DWORD*>(static_cast<std::uintptr_t>(charSet));
    const UINT codePage =
        charSet != SYMBOL_CHARSET && TranslateCharsetInfo(number, &information, TCI_SRCCHARSET)
            ? information.ciACP
            : CP_ACP;
    // One unit per byte is the room offered to the conversion. Two bytes that make one character
    // leave it shorter, so it is resized afterwards; a conversion that fails gives 0 and thus an
    // empty text.
    std::u16string wide(bytes.size(), u'\0');
    const auto* text = reinterpret_cast<LPCSTR>(bytes.data());
    const int length = static_cast<int>(bytes.size());
    if (charSet == SYMBOL_CHARSET)
        std::copy(bytes.begin(), bytes.end(), wide.begin());
    else
        wide.resize(static_cast<std::size_t>(
            std::max(MultiByteToWideChar(codePage, 0, text, length, wide.data(), length), 0)));
    return wide;
}

}  // namespace

void Player::show(const TextRecord& text) {
    // Text recorded in the plain mode keeps its shape, whatever the units are.
    context_.state.plainText = text.graphicsMode != GM_ADVANCED;
    // The rectangle counts only for filling behind the text or clipping to it; otherwise null is
    // passed.
    const bool boxed = text.options & (ETO_OPAQUE | ETO_CLIPPED);
    ExtTextOutW(dc_, text.reference.x, text.reference.y, text.options, boxed ? &text.area : nullptr,
                text.text.data(), static_cast<UINT>(text.text.size()),
                text.advances.empty() ? nullptr : text.advances.data());
    // The flag is meant for this one call and would otherwise change the shape of text drawn
    // later.
    context_.state.plainText = false;
}

/// The part that all long text records share, at an offset of its own.
void Player::text(const Record& record, std::size_t offset, bool wide) {
    TextRecord text;
    text.graphicsMode = record.at<DWORD>(kAfterBox);
    text.reference = record.at<POINT>(offset);
    // start and advances are offsets into the record, not positions relative to this part.
    const std::size_t count = record.at<DWORD>(offset + 8), start = record.at<DWORD>(offset + 12);
    text.options = record.at<UINT>(offset + 16);
    text.area = record.at<RECT>(offset + 20);
    const std::size_t advances = record.at<DWORD>(offset + 36);
    if (count > kMostCharacters) throw Damaged{"its text is too long"};
    if (wide) {
        const auto characters = record.list<WCHAR>(start, count);
        text.text.assign(characters.begin(), characters.end());
    } else {
        // The bytes are decoded by the character set of the font selected now, so the record that
        // selects the font must be played first.
        text.text = fromCharSet(record.part(start, count), context_.state.font->font.lfCharSet);
    }
    // With ETO_PDY each character has a step across and one down, so 10 characters take 20
    // numbers.
    const std::size_t each = text.options & ETO_PDY ? 2 : 1;
    // Without advances, or with those of the bytes that became fewer characters, the font's own hold.
    if (advances != 0 && count > 0 && text.text.size() == count)
        text.advances = record.list<INT>(advances, count * each);
    show(text);
}

void Player::texts(const Record& record) {
    // The graphics mode and two scales, 4 bytes each, stand between the box and the text's own
    // part.
    text(record, kAfterBox + 12, record.type() == Emr::ExtTextOutW);
}

void Player::severalTexts(const Record& record) {
    // The size of one part as read by text: its last field is at 36 and takes 4 bytes. All texts
    // of the record share the one graphics mode after the box.
    constexpr std::size_t kEach = 40;
    const auto count = record.at<DWORD>(kAfterBox + 12);
    for (std::size_t i = 0; i < count; ++i)
        text(record, kAfterBox + 16 + i * kEach, record.type() == Emr::PolyTextOutW);
}

void Player::smallText(const Record& record) {
    // These two flags describe the record's layout: one says that the rectangle is left out, the
    // other that characters take one byte each.
    constexpr UINT kNoArea = 0x100, kNarrow = 0x200;
    TextRecord text;
    text.reference = record.at<POINT>(kBody);
    const std::size_t count = record.at<DWORD>(kBody + 8);
    text.options = record.at<UINT>(kBody + 12);
    text.graphicsMode = record.at<DWORD>(kBody + 16);
    // Two scales after the graphics mode are passed over. What comes next is the rectangle, if
    // there is one, and then the characters, so the offset has to move along.
    std::size_t at = kBody + 28;
    if (!(text.options & kNoArea)) {
        text.area = record.at<RECT>(at);
        at += sizeof(RECT);
    }
    if (count > kMostCharacters) throw Damaged{"its text is too long"};
    if (text.options & kNarrow) {
        // Each byte is taken as a character of the same number, without the font's code page that
        // text uses for its bytes.
        const auto bytes = record.part(at, count);
        text.text.assign(bytes.begin(), bytes.end());
    } else {
        const auto characters = record.list<WCHAR>(at, count);
        text.text.assign(characters.begin(), characters.end());
    }
    // The layout flags have done their work and mean nothing to ExtTextOutW, so only real options
    // go on.
    text.options &= ~(kNoArea | kNarrow);
    show(text);
}

}  // namespace platform::draw
