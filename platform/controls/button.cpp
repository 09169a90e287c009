// Push buttons, check boxes, radio buttons, group boxes and buttons that their owner draws.
#include "controls/classes.h"

#include <optional>

#include <QPainter>
#include <QStyleOption>

#include "controls/control.h"
#include "controls/picture.h"

namespace platform::controls {

namespace {

constexpr draw::Pixels kTextGap{4};
constexpr draw::Pixels kPushMargin{4};

enum class Kind { Push, Check, Radio, Group, OwnerDrawn };

Kind kindOf(DWORD style) {
    switch (style & BS_TYPEMASK) {
        case BS_CHECKBOX:
        case BS_AUTOCHECKBOX:
        case BS_3STATE:
        case BS_AUTO3STATE:
            return Kind::Check;
        case BS_RADIOBUTTON:
        case BS_AUTORADIOBUTTON:
            return Kind::Radio;
        case BS_GROUPBOX:
            return Kind::Group;
        case BS_OWNERDRAW:
            return Kind::OwnerDrawn;
        default:
            return Kind::Push;
    }
}

class Button final : public Control {
public:
    using Control::Control;
    LRESULT answer(UINT message, WPARAM wParam, LPARAM lParam) override;

private:
    /// What programs ask and tell (BM_...); null: the message is another one.
    std::optional<LRESULT> answerProgram(UINT message, WPARAM wParam, LPARAM lParam);

    Kind kind() const { return kindOf(style()); }
    DWORD type() const { return style() & BS_TYPEMASK; }
    LRESULT dialogCode() const;

    void setPushed(bool pushed);
    void setCheck(WPARAM state);
    void press();
    void release(bool inside);
    void click();
    void checkAsClicked();
    void focusChanged(bool gained);
    LRESULT setImage(WPARAM type, LPARAM handle);

    void paint(HDC context) override;
    void paintPush(HDC context);
    void paintMarked(HDC context);
    void paintGroup(HDC context);
    void askOwner(HDC context);
    void paintLabel(HDC context, QRect area, const QColor& colour, Qt::Alignment across);
    Qt::Alignment alignment(Qt::Alignment across) const;
    Qt::LayoutDirection layout() const { return mirrored() ? Qt::RightToLeft : Qt::LeftToRight; }

    WPARAM check_ = BST_UNCHECKED;
    bool pushed_ = false;
    bool pressing_ = false;
    bool underMouse_ = false;
    Picture image_;
};

LRESULT Button::dialogCode() const {
    switch (kind()) {
        case Kind::Group:
            return DLGC_STATIC;
        case Kind::Radio:
            return DLGC_BUTTON | DLGC_RADIOBUTTON;
        case Kind::Push:
            return DLGC_BUTTON | (type() == BS_DEFPUSHBUTTON ? DLGC_DEFPUSHBUTTON : DLGC_UNDEFPUSHBUTTON);
        default:
            return DLGC_BUTTON;
    }
}

void Button::setPushed(bool pushed) {
    if (pushed == pushed_) return;
    pushed_ = pushed;
    redraw();
}

void Button::setCheck(WPARAM state) {
    if (kind() != Kind::Check && kind() != Kind::Radio) return;
    if (kind() == Kind::Radio) {
        // The tab key enters a group at its checked button.
        const DWORD tab = state ? style() | WS_TABSTOP : style() & ~WS_TABSTOP;
        SetWindowLongW(window, GWL_STYLE, static_cast<LONG>(tab));
    }
    if (state == check_) return;
    check_ = state;
    redraw();
}

void Button::press() {
    if (kind() == Kind::Group) return;
    pressing_ = true;
    SetCapture(window);
    if (!focused()) SetFocus(window);
    setPushed(pressing_);  // whoever lost the focus may have asked something
}

void Button::release(bool inside) {
    if (!pressing_) return;
    pressing_ = false;
    setPushed(false);
    if (GetCapture() == window) ReleaseCapture();
    if (inside) click();
}

void Button::click() {
    checkAsClicked();
    tellParent(BN_CLICKED);
}

void Button::checkAsClicked() {
    switch (type()) {
        case BS_AUTOCHECKBOX:
            setCheck(check_ == BST_CHECKED ? BST_UNCHECKED : BST_CHECKED);
            break;
        case BS_AUTO3STATE:
            setCheck((check_ + 1) % 3);
            break;
        case BS_AUTORADIOBUTTON: {
            const HWND parent = GetParent(window);
            HWND other = GetNextDlgGroupItem(parent, window, FALSE);
            for (int seen = 0; other && other != window && seen < 1000; ++seen) {
                if (SendMessageW(other, WM_GETDLGCODE, 0, 0) & DLGC_RADIOBUTTON)
                    SendMessageW(other, BM_SETCHECK, 0, 0);
                other = GetNextDlgGroupItem(parent, other, FALSE);
            }
            setCheck(BST_CHECKED);
            break;
        }
        default:
            break;
    }
}

void Button::focusChanged(bool gained) {
    if (!gained) release(false);
    redraw();
    if (has(BS_NOTIFY)) tellParent(gained ? BN_SETFOCUS : BN_KILLFOCUS);
}

LRESULT Button::setImage(WPARAM type, LPARAM handle) {
    const Picture before = image_;
    image_ = {type, reinterpret_cast<HANDLE>(handle)};
    redraw();
    return reinterpret_cast<LRESULT>(before.handle);
}

std::optional<LRESULT> Button::answerProgram(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
        case BM_GETCHECK:
            return static_cast<LRESULT>(check_);
        case BM_SETCHECK:
            setCheck(wParam > BST_INDETERMINATE ? BST_CHECKED : wParam);
            return 0;
        case BM_GETSTATE:
            return static_cast<LRESULT>(check_) | (pushed_ ? BST_PUSHED : 0) | (focused() ? BST_FOCUS : 0);
        case BM_SETSTATE:
            setPushed(wParam != 0);
            return 0;
        case BM_SETSTYLE: {
            // Dialogs tell only the kind, to show which button Enter presses; the rest of the style stays.
            const DWORD replaced = LOWORD(wParam) > BS_TYPEMASK ? 0xFFFF : BS_TYPEMASK;
            SetWindowLongW(window, GWL_STYLE, static_cast<LONG>((style() & ~replaced) | LOWORD(wParam)));
            if (lParam) redraw();
            return 0;
        }
        case BM_CLICK:
            if (!enabled()) return 0;
            SendMessageW(window, WM_LBUTTONDOWN, MK_LBUTTON, 0);
            SendMessageW(window, WM_LBUTTONUP, 0, 0);
            return 0;
        case BM_SETIMAGE:
            return setImage(wParam, lParam);
        default:
            return std::nullopt;
    }
}

LRESULT Button::answer(UINT message, WPARAM wParam, LPARAM lParam) {
    if (const auto result = answerProgram(message, wParam, lParam)) return *result;
    switch (message) {
        case WM_GETDLGCODE:
            return dialogCode();
        case WM_NCHITTEST:
            return kind() == Kind::Group ? HTTRANSPARENT : Control::answer(message, wParam, lParam);
        case WM_LBUTTONDBLCLK:  // quick clicks are clicks
            if (has(BS_NOTIFY)) tellParent(BN_DOUBLECLICKED);
            press();
            return 0;
        case WM_LBUTTONDOWN:
            press();
            return 0;
        case WM_MOUSEMOVE:
            if (pressing_) setPushed(client().contains(seen(lParam)));
            if (!underMouse_) {
                underMouse_ = true;
                TRACKMOUSEEVENT leave{sizeof leave, TME_LEAVE, window, 0};
                TrackMouseEvent(&leave);
                if (kind() != Kind::OwnerDrawn) redraw();
            }
            return 0;
        case WM_MOUSELEAVE:
            underMouse_ = false;
            if (kind() != Kind::OwnerDrawn) redraw();
            return 0;
        case WM_LBUTTONUP:
            release(client().contains(seen(lParam)));
            return 0;
        case WM_CAPTURECHANGED:
            release(false);
            return 0;
        case WM_KEYDOWN:
            if (wParam != VK_SPACE || pressing_) return Control::answer(message, wParam, lParam);
            pressing_ = true;
            setPushed(true);
            return 0;
        case WM_KEYUP:
            if (wParam == VK_SPACE) release(true);
            return 0;
        case WM_SETFOCUS:
        case WM_KILLFOCUS:
            focusChanged(message == WM_SETFOCUS);
            return 0;
        case WM_SETTEXT:
        case WM_ENABLE:
            if (kind() == Kind::Group) {  // it has no background of its own to cover the old text with
                const RECT old = counted(client());
                RECT area = old;
                MapWindowPoints(window, GetParent(window), reinterpret_cast<POINT*>(&area), 2);
                InvalidateRect(GetParent(window), &area, TRUE);
            }
            return Control::answer(message, wParam, lParam);
        default:
            return Control::answer(message, wParam, lParam);
    }
}

void Button::paint(HDC context) {
    switch (kind()) {
        case Kind::OwnerDrawn:
            askOwner(context);
            break;
        case Kind::Group:
            paintGroup(context);
            break;
        case Kind::Push:
            paintPush(context);
            break;
        default:
            has(BS_PUSHLIKE) ? paintPush(context) : paintMarked(context);
            break;
    }
}

void Button::askOwner(HDC context) {
    DRAWITEMSTRUCT item{};
    item.CtlType = ODT_BUTTON;
    item.CtlID = static_cast<UINT>(GetDlgCtrlID(window));
    item.itemAction = ODA_DRAWENTIRE;
    item.itemState =
        (pushed_ ? ODS_SELECTED : 0) | (focused() ? ODS_FOCUS : 0) | (enabled() ? 0 : ODS_DISABLED);
    item.hwndItem = window;
    item.hDC = context;
    item.rcItem = counted(client());
    fillBackground(context, WM_CTLCOLORBTN, COLOR_BTNFACE);
    const HGDIOBJ font = fontHandle() ? SelectObject(context, fontHandle()) : nullptr;
    SendMessageW(GetParent(window), WM_DRAWITEM, item.CtlID, reinterpret_cast<LPARAM>(&item));
    if (font) SelectObject(context, font);
}

Qt::Alignment Button::alignment(Qt::Alignment across) const {
    switch (style() & BS_CENTER) {
        case BS_LEFT:
            across = Qt::AlignLeft;
            break;
        case BS_RIGHT:
            across = Qt::AlignRight;
            break;
        case BS_CENTER:
            across = Qt::AlignHCenter;
            break;
        default:
            break;
    }
    switch (style() & BS_VCENTER) {
        case BS_TOP:
            return across | Qt::AlignTop;
        case BS_VCENTER & ~BS_TOP:
            return across | Qt::AlignBottom;
        default:
            return across | Qt::AlignVCenter;
    }
}

void Button::paintLabel(HDC context, QRect area, const QColor& colour, Qt::Alignment across) {
    const bool pictureOnly = has(BS_ICON | BS_BITMAP);
    const std::u16string words = pictureOnly ? std::u16string() : text();
    if (image_) {
        const QSize size = image_.size();
        const int wide = words.empty() ? 0 : textSize(font(), words).width() + kTextGap;
        const QRect both =
            QStyle::alignedRect(layout(), alignment(across), {size.width() + wide, size.height()}, area);
        const int left = rightToLeft() ? both.right() + 1 - size.width() : both.left();
        image_.draw(context, counted({left, both.top(), size.width(), size.height()}));
        if (words.empty()) return;
        if (rightToLeft()) {
            area.setRight(left - kTextGap);
        } else {
            area.setLeft(left + size.width() + kTextGap);
        }
        across = Qt::AlignLeft;
    }
    paintStyled(context, [&](QPainter& painter, QStyle&) {
        painter.setFont(font());
        painter.setPen(colour);
        painter.setLayoutDirection(rightToLeft() ? Qt::RightToLeft : Qt::LeftToRight);
        const int flags =
            static_cast<int>(QStyle::visualAlignment(layout(), alignment(across)) | Qt::AlignAbsolute) |
            Qt::TextShowMnemonic | (has(BS_MULTILINE) ? Qt::TextWordWrap : Qt::TextSingleLine);
        painter.drawText(area, flags, shown(words));
    });
}

void Button::paintPush(HDC context) {
    fillBackground(context, WM_CTLCOLORBTN, COLOR_BTNFACE);
    const QRect area = client();
    paintStyled(context, [&](QPainter& painter, QStyle& style) {
        QStyleOptionButton option;
        prepare(option, area);
        if (type() == BS_DEFPUSHBUTTON) option.features |= QStyleOptionButton::DefaultButton;
        const bool down = pushed_ || (kind() != Kind::Push && check_ == BST_CHECKED);
        option.state |= down ? QStyle::State_Sunken : QStyle::State_Raised;
        if (underMouse_ && enabled()) option.state |= QStyle::State_MouseOver;
        style.drawControl(QStyle::CE_PushButtonBevel, &option, &painter);
    });
    const QPalette::ColorGroup group = enabled() ? QPalette::Active : QPalette::Disabled;
    const QRect inner = area.adjusted(kPushMargin, 1, -kPushMargin, -1);
    paintLabel(context, pushed_ ? inner.translated(0, 1) : inner,
               palette().color(group, QPalette::ButtonText), Qt::AlignHCenter);
}

void Button::paintMarked(HDC context) {
    const QColor colour = fillBackground(context, WM_CTLCOLORSTATIC, COLOR_BTNFACE);
    const QRect area = client();
    const bool radio = kind() == Kind::Radio;
    const QSize mark(metric(radio ? QStyle::PM_ExclusiveIndicatorWidth : QStyle::PM_IndicatorWidth),
                     metric(radio ? QStyle::PM_ExclusiveIndicatorHeight : QStyle::PM_IndicatorHeight));
    const bool markAtRight = mirrored() != has(BS_LEFTTEXT);
    const bool wraps = has(BS_MULTILINE);
    // Beside several lines the mark stands at the first one.
    const int line = QFontMetrics(font()).height();
    const int top = (style() & BS_VCENTER) == BS_TOP ? std::max(0, (line - mark.height()) / 2)
                                                     : (area.height() - mark.height()) / 2;
    const QRect box(markAtRight ? area.width() - mark.width() : 0, top, mark.width(), mark.height());
    const QRect label = markAtRight ? area.adjusted(0, 0, -(mark.width() + kTextGap), 0)
                                    : area.adjusted(mark.width() + kTextGap, 0, 0, 0);
    paintStyled(context, [&](QPainter& painter, QStyle& style) {
        QStyleOptionButton option;
        prepare(option, box);
        option.state |= check_ == BST_CHECKED         ? QStyle::State_On
                        : check_ == BST_INDETERMINATE ? QStyle::State_NoChange
                                                      : QStyle::State_Off;
        if (pushed_) option.state |= QStyle::State_Sunken;
        if (underMouse_ && enabled()) option.state |= QStyle::State_MouseOver;
        style.drawPrimitive(radio ? QStyle::PE_IndicatorRadioButton : QStyle::PE_IndicatorCheckBox, &option,
                            &painter);
        const std::u16string words = text();
        if (!focused() || words.empty()) return;
        QStyleOptionFocusRect frame;
        prepare(frame, {});
        const QSize size = textSize(font(), words, wraps ? label.width() : 0).boundedTo(label.size());
        frame.rect = QStyle::alignedRect(
                         layout(), alignment(has(BS_LEFTTEXT) ? Qt::AlignRight : Qt::AlignLeft), size, label)
                         .adjusted(-2, -1, 2, 1)
                         .intersected(area);
        frame.backgroundColor = palette().color(QPalette::Window);
        style.drawPrimitive(QStyle::PE_FrameFocusRect, &frame, &painter);
    });
    paintLabel(context, label, colour, has(BS_LEFTTEXT) ? Qt::AlignRight : Qt::AlignLeft);
}

void Button::paintGroup(HDC context) {
    const std::u16string words = text();
    const QRect area = client();
    paintStyled(context, [&](QPainter& painter, QStyle&) {
        const QFont face = font();
        const int line = QFontMetrics(face).height();
        QRect title;
        if (!words.empty()) {
            const int width =
                std::min(textSize(face, words).width() + 2 * kTextGap, area.width() - 4 * kTextGap);
            const bool atRight = mirrored() != ((style() & BS_CENTER) == BS_RIGHT);
            title = QRect(atRight ? area.width() - 2 * kTextGap - width : 2 * kTextGap, 0, width, line);
        }
        const QRect frame = area.adjusted(0, line / 2, -1, -1);
        painter.save();
        painter.setRenderHint(QPainter::Antialiasing);
        painter.setClipRegion(QRegion(area).subtracted(title));
        painter.setPen(palette().color(QPalette::Window).darker(122));
        painter.drawRoundedRect(QRectF(frame).adjusted(0.5, 0.5, 0.5, 0.5), 3, 3);
        painter.restore();
        if (words.empty()) return;
        painter.setFont(face);
        painter.setLayoutDirection(rightToLeft() ? Qt::RightToLeft : Qt::LeftToRight);
        painter.setPen(
            palette().color(enabled() ? QPalette::Active : QPalette::Disabled, QPalette::WindowText));
        painter.drawText(title, Qt::AlignCenter | Qt::TextShowMnemonic | Qt::TextSingleLine, shown(words));
    });
}

}  // namespace

void registerButtons() {
    registerControl<Button>(u"Button");
}

}  // namespace platform::controls
