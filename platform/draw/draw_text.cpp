// DrawTextW: lines broken, aligned and marked within a rectangle.
#include <winuser.h>

#include <algorithm>
#include <string>
#include <string_view>
#include <vector>

#include "draw/context.h"
#include "draw/fonts.h"

namespace {

constexpr UINT kPathEllipsis = 0x4000, kWordEllipsis = 0x40000, kHidePrefix = 0x100000,
               kExternalLeading = 0x200;

/// A text without its prefix marks; `underlined` is the letter that the last one stood before.
struct Marked {
    std::u16string text;
    // Counts in `text`, after the marks are gone. npos lies beyond every line, so DrawTextW's test
    // for a line that holds the letter fails by itself.
    std::size_t underlined = std::u16string::npos;
};

// Takes single signs out and turns doubled ones into one: "A&B && &C" becomes "AB & C" with
// underlined 5, the C, as a later mark replaces an earlier one.
Marked withoutPrefixes(std::u16string_view text, UINT format) {
    Marked result;
    if (format & DT_NOPREFIX) {
        result.text = text;
        return result;
    }
    for (std::size_t i = 0; i < text.size(); ++i) {
        if (text[i] == u'&' && i + 1 < text.size()) {
            ++i;
            if (text[i] != u'&') result.underlined = result.text.size();
        } else if (text[i] == u'&') {
            // Only a sign at the very end gets here, with no letter to mark, and it is dropped.
            break;
        }
        result.text.push_back(text[i]);
    }
    return result;
}

// Measures and breaks text for one context and format. The line height is taken once, while widths
// are asked of the context each time, so the font must stay selected as long as this is in use.
class Layout {
public:
    Layout(HDC context, UINT format) : context_(context), format_(format) {
        GetTextMetricsW(context, &metrics_);
        lineHeight_ = metrics_.tmHeight + (format & kExternalLeading ? metrics_.tmExternalLeading : 0);
    }

    int lineHeight() const { return lineHeight_; }

    // Tab stops count from the start of the text given, so a part in the middle of a line has to
    // be measured together with all before it. With letters 7 wide a stop comes every 56: after
    // 60, a tab leads to (60 / 56 + 1) * 56 = 112. A tab that stands on a stop already goes on to
    // the next.
    int width(std::u16string_view text) const {
        SIZE size = {};
        int total = 0;
        for (std::size_t start = 0;; ++start) {
            const std::size_t end =
                format_ & DT_EXPANDTABS ? text.find(u'\t', start) : std::u16string_view::npos;
            const auto part = text.substr(start, end == std::u16string_view::npos ? end : end - start);
            GetTextExtentPoint32W(context_, part.data(), static_cast<int>(part.size()), &size);
            total += size.cx;
            if (end == std::u16string_view::npos) return total;
            const int tab = std::max(platform::draw::letterWidth(context_) * 8, 1);  // every eighth letter
            total = (total / tab + 1) * tab;
            // This is the tab itself; the loop's own step goes past it.
            start = end;
        }
    }

    // A piece of the text handed to lines(), without its line end. Places are kept instead of
    // copies so that DrawTextW can compare them with `underlined`.
    struct Line {
        std::size_t start;
        std::size_t length;
    };

    // A pair \r\n ends one line, and either sign alone does too: "a\n\nb" gives three lines, the
    // middle one empty. Empty text gives one empty line. The limit counts only with DT_WORDBREAK,
    // and with DT_SINGLELINE line ends stay in the text.
    std::vector<Line> lines(std::u16string_view text, int limit) const {
        if (format_ & DT_SINGLELINE) return {{0, text.size()}};
        std::vector<Line> all;
        std::size_t start = 0;
        while (start <= text.size()) {
            std::size_t end = text.find_first_of(u"\r\n", start);
            if (end == std::u16string_view::npos) end = text.size();
            format_& DT_WORDBREAK ? breakWords(text, start, end, limit, all)
                                  : all.push_back({start, end - start});
            if (end == text.size()) break;
            start = end + (text.substr(end, 2) == u"\r\n" ? 2 : 1);
            if (start == text.size()) break;  // the last line's own end
        }
        return all;
    }

    // Takes letters off the end, measuring anew each time, until the rest fits together with the
    // dots. The first letter stays even when there is no room for it.
    std::u16string shortened(std::u16string_view text, int limit) const {
        std::u16string result(text);
        if (width(text) <= limit) return result;
        while (!result.empty() && width(result + u"...") > limit) result.pop_back();
        return (result.empty() ? std::u16string(text.substr(0, 1)) : result) + u"...";
    }

private:
    // Adds pieces to a line while they fit; lineEnd is the end of what was accepted. With letters
    // 1 wide and a limit of 7, "one two six" becomes "one two" and "six".
    void breakWords(std::u16string_view text, std::size_t start, std::size_t end, int limit,
                    std::vector<Line>& all) const {
        std::size_t lineEnd = start, at = start;
        while (at < end) {
            // At a line's start the search may hit a blank at once, and the leading blanks are
            // then taken as one piece. Further on it begins behind the blank at `at`, so that a
            // piece is this blank with the word after it.
            std::size_t next = text.find(u' ', at == start ? at : at + 1);
            if (next == std::u16string_view::npos || next > end) next = end;
            if (next == at) next = std::min(text.find_first_not_of(u' ', at), end);
            // The first piece of a line is taken whatever its width. Otherwise a word wider than
            // the limit would never be placed and the loop would not end.
            if (lineEnd > start && width(text.substr(start, next - start)) > limit) {
                // The blank where a line breaks would push it aside where lines end at the right.
                all.push_back({start, text.find_last_not_of(u' ', lineEnd - 1) + 1 - start});
                start = std::min(text.find_first_not_of(u' ', lineEnd), end);
                lineEnd = at = start;
                continue;
            }
            lineEnd = at = next;
        }
        // Added even when it is empty, so that an empty line keeps its height.
        all.push_back({start, lineEnd - start});
    }

    HDC context_;
    UINT format_;
    TEXTMETRICW metrics_ = {};
    int lineHeight_ = 0;
};

void drawLine(HDC context, const Layout& layout, std::u16string_view line, int x, int y, const RECT* clip,
              UINT format) {
    const UINT options = (clip ? ETO_CLIPPED : 0) | (format & DT_RTLREADING ? ETO_RTLREADING : 0);
    std::size_t start = 0;
    // Each part between tabs is drawn at the width of all that stands before it, tabs included,
    // which keeps the drawing in step with Layout::width. Without DT_EXPANDTABS the whole line
    // goes out in one call below.
    while (format & DT_EXPANDTABS) {
        const std::size_t tab = line.find(u'\t', start);
        if (tab == std::u16string_view::npos) break;
        const auto part = line.substr(start, tab - start);
        ExtTextOutW(context, x + layout.width(line.substr(0, start)), y, options, clip, part.data(),
                    static_cast<UINT>(part.size()), nullptr);
        start = tab + 1;
    }
    const int before = start > 0 ? layout.width(line.substr(0, start)) : 0;
    ExtTextOutW(context, x + before, y, options, clip, line.data() + start,
                static_cast<UINT>(line.size() - start), nullptr);
}

void underline(HDC context, std::u16string_view line, std::size_t letter, int x, int y, UINT format) {
    TEXTMETRICW metrics = {};
    GetTextMetricsW(context, &metrics);
    const auto place = platform::draw::placeOfLetter(context, line, letter, format & DT_RTLREADING);
    // A bar one unit high below the base line. y must be the top of the letters: with y = 100 and
    // an ascent of 13 it runs from 114 to 115.
    const RECT bar = {x + place.left, y + metrics.tmAscent + 1, x + place.right, y + metrics.tmAscent + 2};
    const HBRUSH brush = CreateSolidBrush(GetTextColor(context));
    FillRect(context, &bar, brush);
    DeleteObject(brush);
}

}  // namespace

// Breaks the lines and puts the marks back, so that the result can be drawn with the same prefix
// rules: "Save && &quit" may become "Save &&\n&quit". Of several marks only the last returns, as
// Marked keeps no other.
std::u16string platform::draw::brokenText(HDC context, std::u16string_view text, int width, UINT format) {
    const Marked marked = withoutPrefixes(text, format);
    std::u16string broken;
    for (const auto& line : Layout(context, format | DT_WORDBREAK).lines(marked.text, width)) {
        if (line.start > 0) broken += u'\n';
        for (std::size_t at = line.start; at < line.start + line.length; ++at) {
            const bool isSign = marked.text[at] == u'&' && !(format & DT_NOPREFIX);
            if (at == marked.underlined || isSign) broken += u'&';
            broken += marked.text[at];
        }
    }
    return broken;
}

int DrawTextW(HDC context, LPCWSTR text, int characters, LPRECT area, UINT format) {
    if (!platform::draw::contextOf(context) || !text || !area || characters < -1) return 0;
    const auto given = characters < 0 ? std::u16string_view(text)
                                      : std::u16string_view(text, static_cast<std::size_t>(characters));
    if (given.empty()) return 0;
    const Marked marked = withoutPrefixes(given, format);
    const Layout layout(context, format);
    const int limit = area->right - area->left;
    const auto lines = layout.lines(marked.text, limit);
    const int height = static_cast<int>(lines.size()) * layout.lineHeight();

    // Measures only. The old width has served as the limit for breaking; now the right side moves
    // to the widest line, inwards or outwards, while left and top stay.
    if (format & DT_CALCRECT) {
        int widest = 0;
        for (const auto& line : lines)
            widest = std::max(widest,
                              layout.width(std::u16string_view(marked.text).substr(line.start, line.length)));
        area->right = area->left + widest;
        area->bottom = area->top + height;
        return height;
    }
    int y = area->top;
    if (format & DT_SINGLELINE) {
        if (format & DT_BOTTOM) y = area->bottom - height;
        // Comes second and so wins when DT_BOTTOM is set too.
        if (format & DT_VCENTER) y = area->top + (area->bottom - area->top - height) / 2;
    }
    // Counted from the top of the area, not of the text: an area from 10 to 50 with a centred line
    // of 16 has y = 22 and returns 28.
    const int bottom = y - area->top + height;
    // The places worked out below are upper left corners, so the caller's alignment is set aside
    // and put back at the end.
    const UINT alignment = SetTextAlign(context, TA_LEFT | TA_TOP);
    for (const auto& line : lines) {
        std::u16string shown = marked.text.substr(line.start, line.length);
        // All three flags cut at the end of the line, and lines that fit stay as they are.
        if (format & (DT_END_ELLIPSIS | kWordEllipsis | kPathEllipsis))
            shown = layout.shortened(shown, limit);
        int x = area->left;
        // A line wider than the area gets a negative share here and sticks out evenly on both
        // sides.
        if (format & DT_CENTER) x += (limit - layout.width(shown)) / 2;
        if (format & DT_RIGHT) x = area->right - layout.width(shown);
        const RECT* const clip = format & DT_NOCLIP ? nullptr : area;
        drawLine(context, layout, shown, x, y, clip, format);
        if (marked.underlined >= line.start && marked.underlined < line.start + line.length &&
            !(format & kHidePrefix))
            underline(context, shown, marked.underlined - line.start, x, y, format);
        y += layout.lineHeight();
    }
    SetTextAlign(context, alignment);
    return bottom;
}
