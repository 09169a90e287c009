// The text of an edit box laid out in lines: where each character stands, and which one stands at a place.
#pragma once

#include <memory>
#include <string_view>
#include <vector>

#include <QFont>
#include <QPoint>
#include <QTextLayout>

namespace platform::controls {

class TextLines {
public:
    /// Lays the text out; a width wraps it, 0 keeps each paragraph on one line.
    void layOut(std::u16string_view text, const QFont& font, int width, Qt::LayoutDirection direction);

    int lineHeight() const { return lineHeight_; }
    int lineCount() const;
    int width() const;  // of the widest line
    /// Left upper corner of the caret before a character.
    QPoint caretAt(int character) const;
    int characterAt(QPoint place) const;
    /// Where an arrow key leads: the next place as the line is seen, whichever way its parts are read.
    int beside(int character, bool toLeft) const;
    /// The selected characters get the palette's highlight.
    void draw(QPainter& painter, QPoint origin, int from, int to) const;

private:
    struct Paragraph {
        int start;
        int top;
        std::unique_ptr<QTextLayout> layout;
    };
    const Paragraph& paragraphOf(int character) const;

    std::vector<Paragraph> paragraphs_;
    int lineHeight_ = 0;
};

}  // namespace platform::controls
