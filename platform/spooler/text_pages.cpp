/*
 * Lays out a plain text on a printer's device context and starts and ends the pages as it goes.
 * Each line read is split at form feeds, freed of tabs, broken to the width of the page and drawn
 * part by part. Pages open only when something is to be drawn; pageOpen_ and y_ carry that state
 * from line to line. The document must have been started on the device context before.
 */
#include "spooler/text_pages.h"

#include <algorithm>
#include <utility>

namespace platform::spooler {
namespace {

class TextPages {
public:
    TextPages(HDC printer, const std::function<bool()>& goOn) : printer_(printer), goOn_(goOn) {
        constexpr int kPoints = 10;
        // A negative height asks for the height of the characters without internal leading: 10
        // points at 600 dots per inch give -83.
        font_ = CreateFontW(-kPoints * measure(LOGPIXELSY) / 72, 0, 0, 0, FW_NORMAL, 0, 0, 0, DEFAULT_CHARSET,
                            0, 0, 0, FIXED_PITCH, u"Courier New");
        old_ = SelectObject(printer, font_);
        SetBkMode(printer, TRANSPARENT);  // leaves a watermark behind the text as it is
        TEXTMETRICW metrics{};
        GetTextMetricsW(printer, &metrics);
        lineHeight_ = std::max<int>(metrics.tmHeight + metrics.tmExternalLeading, 1);
        margin_ = measure(LOGPIXELSX) / 2;
        width_ = measure(HORZRES) - 2 * margin_;
        columns_ =
            static_cast<std::size_t>(std::max<int>(width_ / std::max<int>(metrics.tmAveCharWidth, 1), 1));
        // The lowest place where a line may still begin, so that it ends above the margin.
        bottom_ = measure(VERTRES) - margin_ - lineHeight_;
    }
    ~TextPages() {
        // The old font goes back first, because a font can't be deleted properly while it is
        // selected.
        SelectObject(printer_, old_);
        DeleteObject(font_);
    }
    TextPages(const TextPages&) = delete;
    TextPages& operator=(const TextPages&) = delete;

    bool print(TextFile& text) {
        for (std::u16string line; text.readLine(line);)
            if (!printBetweenFormFeeds(line)) return false;
        // Without an open page this succeeds, so a text without lines prints no page and still
        // counts as printed.
        return endPage();
    }

private:
    int measure(int index) const { return GetDeviceCaps(printer_, index); }

    /// Nothing between two form feeds, or behind the last one, is no page.
    bool printBetweenFormFeeds(std::u16string_view line) {
        for (bool first = true;; first = false) {
            const std::size_t end = line.find(u'\f');
            const std::u16string_view part = line.substr(0, end);
            // Only a line without any form feed may be empty and still take up room, as a blank
            // line. "a\fb" prints "a", ends the page and prints "b" on the next one.
            const bool whole = first && end == line.npos;
            if ((whole || !part.empty()) && !printLine(withoutTabs(part))) return false;
            if (end == line.npos) return true;
            if (!endPage()) return false;
            line.remove_prefix(end + 1);
        }
    }
    static std::u16string withoutTabs(std::u16string_view text) {
        // A tab fills up to the next multiple of 8: behind "ab" it becomes 6 blanks, behind 8
        // characters it becomes 8. Other control characters vanish.
        constexpr std::size_t kTab = 8;
        std::u16string plain;
        for (const char16_t character : text)
            if (character == u'\t')
                plain.append(kTab - plain.size() % kTab, u' ');
            else if (character >= u' ')
                plain += character;
        return plain;
    }

    bool fits(std::u16string_view text) const {
        SIZE size{};
        GetTextExtentPoint32W(printer_, text.data(), static_cast<int>(text.size()), &size);
        return size.cx <= width_;
    }
    /// Letters of other scripts are wider than the font's own.
    std::size_t roomFor(std::u16string_view rest) const {
        // Units below 0x100 count as having the font's equal width, so such lines need no
        // measuring.
        const auto isPlain = [](char16_t unit) { return unit < 0x100; };
        const std::size_t usual = std::min(rest.size(), columns_);
        if (std::ranges::all_of(rest.substr(0, usual), isPlain) || fits(rest.substr(0, usual))) return usual;
        // Halves the span between a length taken to fit and one known to be too wide. Starting at
        // 1 makes sure that printLine always gets on, even if a single character is too wide.
        std::size_t most = 1, tooMany = usual;
        while (tooMany - most > 1) {
            const std::size_t half = (most + tooMany) / 2;
            (fits(rest.substr(0, half)) ? most : tooMany) = half;
        }
        // A low surrogate behind the cut belongs to the character before it, so a cut at 10 moves
        // back to 9.
        const bool cutsPair = rest[most] >= 0xDC00 && rest[most] < 0xE000;
        return cutsPair ? std::max<std::size_t>(most - 1, 2) : most;
    }
    /// Broken at a blank, unless a word is longer than half the line.
    std::size_t lengthOfPart(std::u16string_view rest) const {
        const std::size_t room = roomFor(rest);
        if (room == rest.size()) return room;
        // The blank may stand right behind the room and then hangs over the edge unseen: with room
        // for 80, a blank at 80 gives a part of 81. A blank at 40 or before is ignored, and the
        // word is cut at 80.
        const std::size_t blank = rest.rfind(u' ', room);
        return blank != rest.npos && blank > room / 2 ? blank + 1 : room;
    }
    bool printLine(std::u16string_view line) {
        // Runs once even for an empty line, which draws nothing but moves y_ down.
        do {
            // A full page ends only when another line needs room, so a text that just fills it
            // leaves no empty page behind.
            if (pageOpen_ && y_ > bottom_ && !endPage()) return false;
            if (!pageOpen_ && !beginPage()) return false;
            const std::size_t length = lengthOfPart(line);
            if (length > 0) TextOutW(printer_, margin_, y_, line.data(), static_cast<int>(length));
            line.remove_prefix(length);
            y_ += lineHeight_;
        } while (!line.empty());
        return true;
    }
    bool beginPage() {
        y_ = margin_;
        // The caller is asked before the page starts. After a refusal no page counts as open, so
        // endPage has nothing to end.
        return pageOpen_ = goOn_() && StartPage(printer_) > 0;
    }
    // The flag is cleared before EndPage is called, so a page is never ended twice, even when that
    // call fails.
    bool endPage() { return !std::exchange(pageOpen_, false) || EndPage(printer_) > 0; }

    const HDC printer_;
    const std::function<bool()>& goOn_;
    HFONT font_;
    HGDIOBJ old_;
    int lineHeight_, margin_, width_, bottom_;
    std::size_t columns_;
    int y_ = 0;
    bool pageOpen_ = false;
};

}  // namespace

bool printText(HDC printer, TextFile text, const std::function<bool()>& goOn) {
    return TextPages(printer, goOn).print(text);
}

}  // namespace platform::spooler
