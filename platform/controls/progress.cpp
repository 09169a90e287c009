// msctls_progress32: how far a work has come.
#include "controls/classes.h"

#include <algorithm>

#include <QPainter>
#include <QStyleOption>

#include "controls/control.h"

namespace platform::controls {

namespace {

// Its whole state is one position from 0 to 100. PBM_SETPOS changes it; other messages go to
// Control::answer().
class ProgressBar final : public Control {
public:
    using Control::Control;
    LRESULT answer(UINT message, WPARAM wParam, LPARAM lParam) override;

private:
    int moveTo(int position);
    void paint(HDC context) override;

    int position_ = 0;  // percent
};

int ProgressBar::moveTo(int position) {
    redraw();
    // Returns the old position, which is the answer to PBM_SETPOS. After 40, a wish for 130 stores
    // 100 and returns 40, and one for -5 stores 0.
    return std::exchange(position_, std::clamp(position, 0, 100));
}

LRESULT ProgressBar::answer(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
        case PBM_SETPOS:
            return moveTo(static_cast<int>(wParam));
        default:
            return Control::answer(message, wParam, lParam);
    }
}

void ProgressBar::paint(HDC context) {
    fillBackground(context, WM_CTLCOLORSTATIC, COLOR_BTNFACE);
    paintStyled(context, [&](QPainter& painter, QStyle& style) {
        QStyleOptionProgressBar option;
        prepare(option, client());
        option.state |= QStyle::State_Horizontal;
        // The option's minimum is 0 by default, so a position of 40 fills two fifths of the bar.
        option.maximum = 100;
        option.progress = position_;
        // The groove comes first because the filled part is painted over it.
        style.drawControl(QStyle::CE_ProgressBarGroove, &option, &painter);
        style.drawControl(QStyle::CE_ProgressBarContents, &option, &painter);
    });
}

}  // namespace

void registerProgressBars() {
    registerControl<ProgressBar>(PROGRESS_CLASSW);
}

}  // namespace platform::controls
