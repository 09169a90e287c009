/*
 * Lays a text out in lines and translates between character indexes and points. layOut cuts the
 * text at "\r\n" into paragraphs, each with its own QTextLayout, its first index and its top; the
 * other methods read these and need layOut to have run with the current text. Indexes count over
 * the whole text including the line ends, so each method subtracts a paragraph's start before it
 * asks the layout. Every line has the same height, which lets a point's row be found by division.
 */
#include "controls/text_lines.h"

#include <algorithm>

#include <QFontMetrics>
#include <QPainter>

#include "controls/look.h"

namespace platform::controls {

namespace {

constexpr std::u16string_view kLineEnd = u"\r\n";
constexpr int kUnwrapped = 1 << 20;

// Lines may only be created between beginLayout and endLayout. A width of 0 or less means no
// wrapping. The result is at least one line high, so an empty paragraph takes up room too.
int layOutParagraph(QTextLayout& layout, int width, int lineHeight) {
    int height = 0;
    layout.beginLayout();
    for (QTextLine line = layout.createLine(); line.isValid(); line = layout.createLine()) {
        line.setLineWidth(width > 0 ? width : kUnwrapped);
        line.setPosition(QPointF(0, height));
        height += lineHeight;
    }
    layout.endLayout();
    return std::max(height, lineHeight);
}

}  // namespace

void TextLines::layOut(std::u16string_view text, const QFont& font, int width,
                       Qt::LayoutDirection direction) {
    paragraphs_.clear();
    lineHeight_ = QFontMetrics(font).height();
    QTextOption option;
    option.setTextDirection(direction);
    // Unwrapped lines stay on the left even from right to left: aligned right, they would stand at
    // the far end of kUnwrapped.
    const bool right = width > 0 && direction == Qt::RightToLeft;
    option.setAlignment((right ? Qt::AlignRight : Qt::AlignLeft) | Qt::AlignAbsolute);
    option.setWrapMode(width > 0 ? QTextOption::WrapAtWordBoundaryOrAnywhere : QTextOption::NoWrap);
    std::size_t start = 0;
    int top = 0;
    while (true) {
        // Without a further line end this is the text's end, and the loop stops after this
        // paragraph. "ab\r\ncd" gives starts 0 and 4; an empty text or a closing "\r\n" gives an
        // empty paragraph that the caret can stand in.
        const std::size_t end = std::min(text.find(kLineEnd, start), text.size());
        auto layout = std::make_unique<QTextLayout>(shown(text.substr(start, end - start)), font);
        layout->setTextOption(option);
        layout->setCacheEnabled(true);
        const int height = layOutParagraph(*layout, width, lineHeight_);
        paragraphs_.push_back({static_cast<int>(start), top, std::move(layout)});
        top += height;
        if (end == text.size()) return;
        start = end + kLineEnd.size();
    }
}

int TextLines::lineCount() const {
    int count = 0;
    for (const Paragraph& paragraph : paragraphs_) count += std::max(paragraph.layout->lineCount(), 1);
    return count;
}

int TextLines::width() const {
    double widest = 0;
    for (const Paragraph& paragraph : paragraphs_) {
        for (int line = 0; line < paragraph.layout->lineCount(); ++line) {
            widest = std::max(widest, paragraph.layout->lineAt(line).naturalTextWidth());
        }
    }
    // Cutting off the fraction could lose part of the last letter, so one is added: 41.3 becomes
    // 42.
    return static_cast<int>(widest) + 1;
}

const TextLines::Paragraph& TextLines::paragraphOf(int character) const {
    // Finds the last paragraph that starts at or before the character. With starts 0 and 4, index
    // 3 inside the line end still belongs to the first. There must be at least one paragraph,
    // which the callers check.
    const auto next =
        std::upper_bound(paragraphs_.begin(), paragraphs_.end(), character,
                         [](int wanted, const Paragraph& paragraph) { return wanted < paragraph.start; });
    return next == paragraphs_.begin() ? *next : *std::prev(next);
}

QPoint TextLines::caretAt(int character) const {
    if (paragraphs_.empty()) return {};
    const Paragraph& paragraph = paragraphOf(character);
    // An index within the line end is drawn back to the end of the paragraph's text.
    const int within =
        std::min(character - paragraph.start, static_cast<int>(paragraph.layout->text().size()));
    const QTextLine line = paragraph.layout->lineForTextPosition(within);
    if (!line.isValid()) return {0, paragraph.top};
    return {static_cast<int>(line.cursorToX(within)), paragraph.top + static_cast<int>(line.y())};
}

int TextLines::characterAt(QPoint place) const {
    if (paragraphs_.empty()) return 0;
    const Paragraph* hit = &paragraphs_.front();
    for (const Paragraph& paragraph : paragraphs_) {
        if (paragraph.top <= place.y()) hit = &paragraph;
    }
    if (hit->layout->lineCount() == 0) return hit->start;
    // Points above or below the paragraph's lines count for its first or last one. With a top of
    // 32 and lines of 16, y = 50 is in row 1.
    const int row =
        std::clamp((place.y() - hit->top) / std::max(lineHeight_, 1), 0, hit->layout->lineCount() - 1);
    return hit->start + hit->layout->lineAt(row).xToCursor(place.x());
}

int TextLines::beside(int character, bool toLeft) const {
    if (paragraphs_.empty()) return character;
    const Paragraph& paragraph = paragraphOf(character);
    const QTextLayout& layout = *paragraph.layout;
    int at = character - paragraph.start, next = at;
    // Goes on past places where no caret may stand, such as the middle of a composed character,
    // and ends when the layout can't move further.
    do {
        at = next;
        next = toLeft ? layout.leftCursorPosition(at) : layout.rightCursorPosition(at);
    } while (next != at && !layout.isValidCursorPosition(next));
    if (next != character - paragraph.start) return paragraph.start + next;
    // At its end the paragraph before or after follows.
    const auto lineEnd = static_cast<int>(kLineEnd.size());
    // True when the way leads back in the text: left in a text from left to right, right in the
    // other kind. The start less 2 is the end of the paragraph before; in the first paragraph it
    // stays at 0.
    if (toLeft != (layout.textOption().textDirection() == Qt::RightToLeft))
        return std::max(paragraph.start - lineEnd, 0);
    const bool isLast = &paragraph == &paragraphs_.back();
    return isLast ? character : paragraph.start + static_cast<int>(layout.text().size()) + lineEnd;
}

void TextLines::draw(QPainter& painter, QPoint origin, int from, int to) const {
    for (const Paragraph& paragraph : paragraphs_) {
        QList<QTextLayout::FormatRange> marks;
        const int length = static_cast<int>(paragraph.layout->text().size());
        // Cuts the marked range down to this paragraph. For 1 to 5 in "ab\r\ncd" that is 1 to 2 in
        // the first and 0 to 1 in the second; an empty or reversed range marks nothing.
        const int first = std::clamp(from - paragraph.start, 0, length);
        const int end = std::clamp(to - paragraph.start, 0, length);
        if (first < end) {
            QTextCharFormat format;
            format.setBackground(palette().highlight());
            format.setForeground(palette().highlightedText());
            marks.push_back({first, end - first, format});
        }
        paragraph.layout->draw(&painter, origin + QPoint(0, paragraph.top), marks);
    }
}

}  // namespace platform::controls
