// One scroll bar, wherever it stands: its numbers, its looks, and what a press on it means.
#pragma once

#include <winuser.h>

#include <optional>

#include <QPoint>
#include <QRect>

class QPainter;
class QStyle;
class QStyleOption;

namespace platform::controls {

class ScrollPart {
public:
    explicit ScrollPart(bool vertical, int maximum = 0) : maximum(maximum), vertical_(vertical) {}

    int minimum = 0;
    int maximum;
    int page = 0;  // how much of the range is seen at once
    int position = 0;

    /// The last position that can be reached: the range's end comes to lie at the page's end.
    int last() const;
    bool needed() const { return last() > minimum; }
    void moveTo(int wanted);
    /// What a program sets and reads; the mask says which of the numbers.
    void set(const SCROLLINFO& wanted);
    void tell(SCROLLINFO& answer) const;
    /// Where a command (SB_...) leads; `thumb` counts for the thumb's own commands.
    int after(WORD code, int thumb = 0) const;
    int thickness() const;

    /// The option tells place, direction and state.
    void paint(QPainter& painter, QStyle& style, const QStyleOption& place) const;

    // Milliseconds until a command comes again while its button is held, and from then on.
    static constexpr UINT kFirstRepeat = 350, kNextRepeat = 60;

    struct Command {
        WORD code;
        int position;
    };
    std::optional<Command> press(const QStyleOption& place, QPoint mouse);
    std::optional<Command> drag(const QStyleOption& place, QPoint mouse);
    std::optional<Command> repeat() const;  // a button or the way beside the thumb is held down
    std::optional<Command> release();
    bool pressed() const { return held_ != 0; }
    int thumb() const { return dragged_ ? dragged_.value() : position; }

private:
    int valueAt(const QStyleOption& place, QPoint mouse) const;

    bool vertical_;
    int held_ = 0;  // the style's name for the part that is held
    int grip_ = 0;  // where on the thumb the mouse holds it
    std::optional<int> dragged_;
};

}  // namespace platform::controls
