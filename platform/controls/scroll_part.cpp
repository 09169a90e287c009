/*
 * Keeps the range, page and position of a scroll bar, paints it, and turns mouse presses into
 * scroll commands, without a window of its own. press() notes the held part and where the thumb
 * was gripped; drag(), repeat() and release() build on that. They return commands and leave the
 * position alone, so the owner has to move it, for instance to what after() works out. Painting
 * and hit testing both describe the bar through sliderFor(), which keeps them in agreement.
 */
#include "controls/scroll_part.h"

#include <algorithm>

#include <QImage>
#include <QPainter>
#include <QStyleOption>

#include "controls/look.h"

namespace platform::controls {

namespace {

QStyleOptionSlider sliderFor(const ScrollPart& part, const QStyleOption& place, bool vertical) {
    QStyleOptionSlider slider;
    static_cast<QStyleOption&>(slider) = place;
    slider.rect.moveTo(0, 0);  // the style reckons its parts from there
    slider.type = QStyleOptionSlider::Type;
    slider.version = QStyleOptionSlider::Version;
    slider.orientation = vertical ? Qt::Vertical : Qt::Horizontal;
    slider.minimum = part.minimum;
    slider.maximum = part.last();
    slider.pageStep = std::max(part.page, 1);
    slider.singleStep = 1;
    slider.sliderPosition = slider.sliderValue = part.thumb();
    // Only a horizontal bar runs backwards in a right-to-left layout; a vertical one is mirrored
    // when painted.
    slider.upsideDown = !vertical && place.direction == Qt::RightToLeft;
    slider.subControls = QStyle::SC_All;
    slider.state.setFlag(QStyle::State_Horizontal, !vertical);
    // A bar with nothing to scroll looks disabled even when its window is enabled.
    if (!part.needed()) slider.state.setFlag(QStyle::State_Enabled, false);
    return slider;
}

/// The style draws a vertical bar for the right side of what it scrolls: with a line towards that, and an
/// edge beyond its own place.
void paintMirrored(QPainter& painter, QStyle& style, const QStyleOptionSlider& slider,
                   const QStyleOption& place) {
    const qreal scale = painter.device()->devicePixelRatioF();
    // The image is made in device pixels, so 16 by 100 at a scale of 1.5 becomes 24 by 150. With
    // the ratio set on it, the style still paints in logical measures.
    QImage bar((QSizeF(place.rect.size()) * scale).toSize(), QImage::Format_ARGB32_Premultiplied);
    bar.setDevicePixelRatio(scale);
    bar.fill(Qt::transparent);
    QPainter own(&bar);
    style.drawComplexControl(QStyle::CC_ScrollBar, &slider, &own);
    // Painting has to end before the image is read.
    own.end();
    painter.drawImage(place.rect.topLeft(), bar.mirrored(true, false));
}

// The thumb and the value 0 for nothing held have no command of their own.
std::optional<WORD> commandOf(int part) {
    switch (part) {
        case QStyle::SC_ScrollBarSubLine:
            return SB_LINEUP;
        case QStyle::SC_ScrollBarAddLine:
            return SB_LINEDOWN;
        case QStyle::SC_ScrollBarSubPage:
            return SB_PAGEUP;
        case QStyle::SC_ScrollBarAddPage:
            return SB_PAGEDOWN;
        default:
            return std::nullopt;
    }
}

}  // namespace

int ScrollPart::last() const {
    // The last position shows a full page up to the maximum: 0 to 99 with a page of 10 ends at 90.
    // A page of 0 or 1 ends at 99.
    return std::max(minimum, maximum - std::max(page - 1, 0));
}

void ScrollPart::moveTo(int wanted) {
    position = std::clamp(wanted, minimum, last());
}

void ScrollPart::set(const SCROLLINFO& wanted) {
    if (wanted.fMask & SIF_RANGE) {
        minimum = wanted.nMin;
        // A maximum below the minimum shrinks the range to a single value.
        maximum = std::max(wanted.nMin, wanted.nMax);
    }
    if (wanted.fMask & SIF_PAGE) page = static_cast<int>(wanted.nPage);
    // Range, page and position are settled in this order because each limits the next. For 0 to 99
    // the page is at most 100, which leaves 0 as the only position.
    page = std::clamp(page, 0, maximum - minimum + 1);
    // The old position is limited again even when none is given, since a new range or page may
    // exclude it.
    moveTo(wanted.fMask & SIF_POS ? wanted.nPos : position);
}

void ScrollPart::tell(SCROLLINFO& answer) const {
    if (answer.fMask & SIF_RANGE) {
        answer.nMin = minimum;
        answer.nMax = maximum;
    }
    if (answer.fMask & SIF_PAGE) answer.nPage = static_cast<UINT>(page);
    if (answer.fMask & SIF_POS) answer.nPos = position;
    // This comes from thumb() rather than from position, which a drag doesn't change.
    if (answer.fMask & SIF_TRACKPOS) answer.nTrackPos = thumb();
}

// Works out where a command would lead without going there. The `thumb` argument counts only for
// the two thumb codes, and an unknown code keeps the present position, within its limits.
int ScrollPart::after(WORD code, int thumb) const {
    // A page of 10 moves by 9, so one line stays in view; a page of 0 or 1 still moves by 1.
    const int leap = std::max(page - 1, 1);
    int wanted = position;
    switch (code) {
        case SB_LINEUP:
            wanted -= 1;
            break;
        case SB_LINEDOWN:
            wanted += 1;
            break;
        case SB_PAGEUP:
            wanted -= leap;
            break;
        case SB_PAGEDOWN:
            wanted += leap;
            break;
        case SB_THUMBPOSITION:
        case SB_THUMBTRACK:
            wanted = thumb;
            break;
        case SB_TOP:
            wanted = minimum;
            break;
        case SB_BOTTOM:
            wanted = maximum;
            break;
        default:
            break;
    }
    return std::clamp(wanted, minimum, last());
}

int ScrollPart::thickness() const {
    const int system = GetSystemMetrics(vertical_ ? SM_CXVSCROLL : SM_CYHSCROLL);
    // The style's own measure steps in when the system gives none.
    return system > 0 ? system : metric(QStyle::PM_ScrollBarExtent);
}

void ScrollPart::paint(QPainter& painter, QStyle& style, const QStyleOption& place) const {
    QStyleOptionSlider slider = sliderFor(*this, place, vertical_);
    slider.state.setFlag(QStyle::State_HasFocus, false);
    // Only the held part is drawn as pressed; when nothing is held this is 0 and no part stands
    // out.
    slider.activeSubControls = static_cast<QStyle::SubControl>(held_);
    if (held_) slider.state |= QStyle::State_Sunken;
    if (vertical_ && place.direction == Qt::RightToLeft) return paintMirrored(painter, style, slider, place);
    painter.save();
    painter.translate(place.rect.topLeft());
    style.drawComplexControl(QStyle::CC_ScrollBar, &slider, &painter);
    painter.restore();
}

// Subtracting grip_ keeps the thumb under the point where it was seized. With a groove of 120, a
// thumb of 20 and values from 0 to 90, the way is 100, so a thumb start at 50 means 45.
int ScrollPart::valueAt(const QStyleOption& place, QPoint mouse) const {
    const QStyleOptionSlider slider = sliderFor(*this, place, vertical_);
    // The slider's parts are reckoned from (0, 0), so the mouse has to be too.
    mouse -= place.rect.topLeft();
    int value = position;
    askStyle([&](QStyle& style) {
        const QRect groove = style.subControlRect(QStyle::CC_ScrollBar, &slider, QStyle::SC_ScrollBarGroove);
        const QRect thumb = style.subControlRect(QStyle::CC_ScrollBar, &slider, QStyle::SC_ScrollBarSlider);
        const int at = vertical_ ? mouse.y() - grip_ - groove.top() : mouse.x() - grip_ - groove.left();
        const int way = vertical_ ? groove.height() - thumb.height() : groove.width() - thumb.width();
        value = QStyle::sliderValueFromPosition(minimum, last(), at, way, slider.upsideDown);
    });
    return value;
}

std::optional<ScrollPart::Command> ScrollPart::press(const QStyleOption& place, QPoint mouse) {
    // A bar with nothing to scroll isn't held at all, so no repeat or drag can follow.
    if (!needed()) return std::nullopt;
    const QStyleOptionSlider slider = sliderFor(*this, place, vertical_);
    mouse -= place.rect.topLeft();
    askStyle([&](QStyle& style) {
        held_ = style.hitTestComplexControl(QStyle::CC_ScrollBar, &slider, mouse);
        const QRect thumb = style.subControlRect(QStyle::CC_ScrollBar, &slider, QStyle::SC_ScrollBarSlider);
        grip_ = vertical_ ? mouse.y() - thumb.top() : mouse.x() - thumb.left();
    });
    if (held_ == QStyle::SC_ScrollBarSlider) {
        // The drag starts from the present position, so drag() stays silent until the mouse
        // reaches another value. Any other held part gives its first command at once.
        dragged_ = position;
        return std::nullopt;
    }
    return repeat();
}

std::optional<ScrollPart::Command> ScrollPart::repeat() const {
    const auto code = commandOf(held_);
    if (!code) return std::nullopt;
    return Command{*code, 0};
}

std::optional<ScrollPart::Command> ScrollPart::drag(const QStyleOption& place, QPoint mouse) {
    if (!dragged_) return std::nullopt;
    const int value = valueAt(place, mouse);
    if (value == *dragged_) return std::nullopt;
    // Remembers the value last reported, for the next comparison and for release().
    dragged_ = value;
    return Command{SB_THUMBTRACK, value};
}

std::optional<ScrollPart::Command> ScrollPart::release() {
    // The held part is forgotten in either case, but only a drag ends with a final
    // SB_THUMBPOSITION. Its value is copied out before dragged_ is emptied.
    held_ = 0;
    if (!dragged_) return std::nullopt;
    const int value = *dragged_;
    dragged_.reset();
    return Command{SB_THUMBPOSITION, value};
}

}  // namespace platform::controls
