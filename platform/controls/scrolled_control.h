// A control that shows rows of something, inside a frame and with a scroll bar of its own.
#pragma once

#include "controls/control.h"
#include "controls/scroll_part.h"

namespace platform::controls {

class ScrolledControl : public Control {
protected:
    explicit ScrolledControl(HWND window) : Control(window), frame_(takeFrame(window)) {}

    virtual bool framed() const { return (frame_ & WS_BORDER) != 0; }
    virtual bool barShown() const { return bar_.needed(); }
    /// Before the bar is used: brings its numbers up to date, where a control leaves that for later.
    virtual void settle() {}
    /// False where the mouse is held already and stays so.
    virtual bool takesMouse() const { return true; }

    QRect inner(int frame = 1) const;  // within the frame
    QRect besideBar() const;           // the same without the bar
    void scrollTo(int top);
    /// Messages of the mouse, the wheel and the timer that are the bar's. True: answered.
    bool answerBar(UINT message, WPARAM wParam, LPARAM lParam);
    /// Draws rows, clipped to their place, then the bar and the frame.
    void paintRows(HDC context, const std::function<void()>& rows);
    void paintBar(QPainter& painter, QStyle& style) const;

    const DWORD frame_;  // the window's style as it was made
    ScrollPart bar_{true};

private:
    QStyleOption barPlace() const;
    bool press(QPoint at);
    void release();
};

}  // namespace platform::controls
