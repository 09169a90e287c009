// What all controls share: state behind a window, the answers that none does differently, ways to paint and
// to tell the parent.
#pragma once

#include <commctrl.h>

#include <memory>

#include <QStyleOption>

#include "controls/look.h"

class QStyleOption;

namespace platform::controls {

class Control : public std::enable_shared_from_this<Control> {
public:
    explicit Control(HWND window);
    virtual ~Control() = default;
    Control(const Control&) = delete;
    Control& operator=(const Control&) = delete;

    virtual LRESULT answer(UINT message, WPARAM wParam, LPARAM lParam);

protected:
    /// Paints the whole client area.
    virtual void paint(HDC context) = 0;
    virtual void fontChanged() {}

    DWORD style() const;
    bool has(DWORD flag) const { return (style() & flag) != 0; }
    bool enabled() const { return IsWindowEnabled(window) != FALSE; }
    bool focused() const { return GetFocus() == window; }
    std::u16string text() const;
    QFont font() const { return fontOf(font_); }
    HFONT fontHandle() const { return font_; }

    // Controls think in the places that are seen: x grows to the right, whichever way the window counts.
    bool mirrored() const;
    /// The reading order. A dialog that only has that, and no mirrored layout, says itself what lies where.
    bool rightToLeft() const;
    QRect client() const;
    QPoint seen(LPARAM mouse) const;
    RECT counted(const QRect& seen) const;

    void redraw() const { InvalidateRect(window, nullptr, TRUE); }
    void prepare(QStyleOption& option, const QRect& area) const;
    /// Asks the parent for colours (a WM_CTLCOLOR message), fills the client area with the answer and gives
    /// the colour of the text.
    QColor fillBackground(HDC context, UINT message, int systemColour) const;

    LRESULT tellParent(WORD code) const;                   // WM_COMMAND
    LRESULT notifyParent(NMHDR& header, UINT code) const;  // WM_NOTIFY

    HWND const window;

private:
    HFONT font_ = nullptr;
};

using Maker = std::shared_ptr<Control> (*)(HWND window);
LRESULT dispatch(Maker make, HWND window, UINT message, WPARAM wParam, LPARAM lParam);

template <class T>
std::shared_ptr<Control> make(HWND window) {
    return std::make_shared<T>(window);
}
template <class T>
LRESULT CALLBACK procedureOf(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    return dispatch(&make<T>, window, message, wParam, lParam);
}
void registerClass(LPCWSTR name, WNDPROC procedure, UINT style = CS_HREDRAW | CS_VREDRAW | CS_DBLCLKS);
template <class T>
void registerControl(LPCWSTR name) {
    registerClass(name, &procedureOf<T>);
}

/// Takes frame and scroll bars from the window's style: the control paints them itself, as its style has
/// them. Gives the style as it was.
DWORD takeFrame(HWND window);

}  // namespace platform::controls
