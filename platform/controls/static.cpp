// Texts, pictures and lines.
#include "controls/classes.h"

#include <charconv>

#include <QPainter>
#include <QStyleOption>
#include <QTextOption>

#include "controls/control.h"
#include "controls/picture.h"
#include "draw/fonts.h"
#include "kernel/text.h"

namespace platform::controls {

namespace {

// What the styles that fill or frame their area use, by type.
struct Shape {
    DWORD type;
    int colour;
    bool filled;
};
// Types missing here are painted by the switch in Static::paint.
constexpr Shape kShapes[] = {
    {SS_BLACKRECT, COLOR_WINDOWFRAME, true}, {SS_GRAYRECT, COLOR_BTNSHADOW, true},
    {SS_WHITERECT, COLOR_WINDOW, true},      {SS_BLACKFRAME, COLOR_WINDOWFRAME, false},
    {SS_GRAYFRAME, COLOR_BTNSHADOW, false},  {SS_WHITEFRAME, COLOR_WINDOW, false},
};

/// The number in a template's "#123", or 0.
int resourceNumber(std::u16string_view name) {
    // A lone "#" names nothing. 0 can stand for "no number" because the caller then keeps the name
    // as a text.
    if (name.size() < 2 || name.front() != u'#') return 0;
    const std::string digits = toUtf8(name.substr(1));
    int number = 0;
    const auto end = std::from_chars(digits.data(), digits.data() + digits.size(), number).ptr;
    // All of the digits must have been read: "#123" gives 123, "#12a" gives 0. A number too large
    // for an int also gives 0, since from_chars then leaves the value untouched.
    return end == digits.data() + digits.size() ? number : 0;
}

// One window class for texts, pictures, filled or framed areas and etched lines. The style's type
// decides in paint() which of them is drawn, and it is read anew each time. Pictures arrive either
// by name at WM_CREATE or by STM_SETICON, and both ways end in setPicture.
class Static final : public Control {
public:
    using Control::Control;
    LRESULT answer(UINT message, WPARAM wParam, LPARAM lParam) override;

private:
    // The type is a number in the style's low bits, not a set of flags, so it has to be masked out
    // and compared as a whole.
    DWORD type() const { return style() & SS_TYPEMASK; }
    bool showsPicture() const { return type() == SS_ICON || type() == SS_BITMAP; }
    void loadPicture(const CREATESTRUCTW& creation);
    LRESULT setPicture(const Picture& picture);

    void paint(HDC context) override;
    void paintText(HDC context, const QColor& colour);
    void paintEtched(HDC context);
    void paintPicture(HDC context);
    void askOwner(HDC context);

    // Holds the handle last given to setPicture; while it is empty, paintPicture draws nothing.
    Picture picture_;
};

/// A template names the picture by number in place of a text.
void Static::loadPicture(const CREATESTRUCTW& creation) {
    if (!creation.lpszName) return;
    LPCWSTR name = creation.lpszName;
    // A name may be a number dressed up as a pointer. It must not be read as a text before this
    // test has ruled that out.
    if (!IS_INTRESOURCE(name)) {
        const int number = resourceNumber(viewOf(name));
        if (number) name = MAKEINTRESOURCEW(number);
        // An empty text names no picture, and the control starts without one.
        if (!*creation.lpszName) return;
    }
    if (type() == SS_ICON) {
        setPicture({IMAGE_ICON, LoadIconW(creation.hInstance, name)});
    } else {
        setPicture({IMAGE_BITMAP, LoadBitmapW(creation.hInstance, name)});
    }
}

LRESULT Static::setPicture(const Picture& picture) {
    // The handle before goes back to whoever sent STM_SETICON.
    const HANDLE before = picture_.handle;
    picture_ = picture;
    // With SS_CENTERIMAGE the window keeps its size and paintPicture centres the picture in it. An
    // empty picture leaves the size alone as well.
    if (picture_ && !has(SS_CENTERIMAGE)) {  // the control takes the picture's size
        const QSize size = picture_.size();
        SetWindowPos(window, nullptr, 0, 0, size.width(), size.height(),
                     SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE);
    }
    redraw();
    return reinterpret_cast<LRESULT>(before);
}

LRESULT Static::answer(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
        case WM_CREATE:
            if (showsPicture()) loadPicture(*reinterpret_cast<const CREATESTRUCTW*>(lParam));
            return 0;
        case WM_GETDLGCODE:
            return DLGC_STATIC;
        case WM_NCHITTEST:
            // Without SS_NOTIFY the mouse goes through to the window beneath, such as the dialog,
            // so that a label doesn't swallow clicks.
            return has(SS_NOTIFY) ? HTCLIENT : HTTRANSPARENT;
        case WM_LBUTTONDOWN:
            if (has(SS_NOTIFY)) tellParent(STN_CLICKED);
            return 0;
        case WM_LBUTTONDBLCLK:
            if (has(SS_NOTIFY)) tellParent(STN_DBLCLK);
            return 0;
        case STM_SETICON:
            return setPicture({IMAGE_ICON, reinterpret_cast<HANDLE>(wParam)});
        default:
            return Control::answer(message, wParam, lParam);
    }
}

void Static::paint(HDC context) {
    // These types take a system colour and return before fillBackground, so WM_CTLCOLORSTATIC
    // plays no part for them.
    for (const Shape& shape : kShapes) {
        if (shape.type != type()) continue;
        const RECT area = counted(client());
        (shape.filled ? FillRect : FrameRect)(context, &area, GetSysColorBrush(shape.colour));
        return;
    }
    // The colour that comes back is for the text; the other branches don't use it.
    const QColor colour = fillBackground(context, WM_CTLCOLORSTATIC, COLOR_BTNFACE);
    switch (type()) {
        case SS_ETCHEDHORZ:
        case SS_ETCHEDVERT:
        case SS_ETCHEDFRAME:
            paintEtched(context);
            break;
        case SS_ICON:
        case SS_BITMAP:
            paintPicture(context);
            break;
        case SS_OWNERDRAW:
            askOwner(context);
            break;
        default:
            paintText(context, colour);
            break;
    }
}

void Static::paintPicture(HDC context) {
    if (!picture_) return;
    const QRect area = client();
    const QSize size = picture_.size();
    const bool centred = has(SS_CENTERIMAGE);
    // In an area 100 wide, a picture of 32 starts at 34 when centred, at 68 when mirrored, and
    // otherwise at 0.
    const int x = centred ? (area.width() - size.width()) / 2 : mirrored() ? area.width() - size.width() : 0;
    const int y = centred ? (area.height() - size.height()) / 2 : 0;
    picture_.draw(context, counted({x, y, size.width(), size.height()}));
}

void Static::askOwner(HDC context) {
    DRAWITEMSTRUCT item{};
    item.CtlType = ODT_STATIC;
    item.CtlID = static_cast<UINT>(GetDlgCtrlID(window));
    item.itemAction = ODA_DRAWENTIRE;
    item.itemState = enabled() ? 0 : ODS_DISABLED;
    item.hwndItem = window;
    item.hDC = context;
    item.rcItem = counted(client());
    // SendMessageW returns only when the parent has drawn, so the item may live on the stack and
    // the context is still good while it is used.
    SendMessageW(GetParent(window), WM_DRAWITEM, item.CtlID, reinterpret_cast<LPARAM>(&item));
}

void Static::paintEtched(HDC context) {
    paintStyled(context, [&](QPainter& painter, QStyle&) {
        // An outline drawn with a pen one pixel wide covers one pixel more than its rectangle each
        // way. For 100 pixels the rectangle must therefore be 99 wide, or the right and bottom
        // edges would fall outside.
        const QRect area = client().adjusted(0, 0, -1, -1);
        painter.setPen(palette().color(QPalette::Window).darker(122));
        if (type() == SS_ETCHEDHORZ) {
            painter.drawLine(area.topLeft(), area.topRight());
        } else if (type() == SS_ETCHEDVERT) {
            painter.drawLine(area.topLeft(), area.bottomLeft());
        } else {
            painter.drawRect(area);
        }
    });
}

/// Ends the text's lines where DrawTextW breaks them, and answers how high it makes them: by that, dialogs
/// make room for a text.
static int breakLines(HDC context, HFONT font, std::u16string& text, int width, bool hasPrefix) {
    // Breaks and height must be measured with the control's font, so it is selected for that long
    // and the former one put back. Without a font the context's own one counts. The text is
    // replaced in place by its broken form.
    const HGDIOBJ before = font ? SelectObject(context, font) : nullptr;
    text = draw::brokenText(context, text, width, hasPrefix ? 0 : DT_NOPREFIX);
    TEXTMETRICW metrics{};
    GetTextMetricsW(context, &metrics);
    if (before) SelectObject(context, before);
    return metrics.tmHeight;
}

/// Tabs go to every eighth letter, as DrawTextW has it.
static int tabWidth(HDC context, HFONT font) {
    const HGDIOBJ before = font ? SelectObject(context, font) : nullptr;
    // Measured while the font is still selected: letters 6 wide give tab stops 48 apart.
    const int letter = draw::letterWidth(context);
    if (before) SelectObject(context, before);
    return letter * 8;
}

void Static::paintText(HDC context, const QColor& colour) {
    std::u16string words = text();
    if (words.empty()) return;
    const auto direction = rightToLeft() ? Qt::RightToLeft : Qt::LeftToRight;
    // SS_ENDELLIPSIS makes one line of any type, since the text is cut to the width instead of
    // wrapped.
    const bool oneLine = type() == SS_SIMPLE || type() == SS_LEFTNOWORDWRAP || has(SS_ENDELLIPSIS);
    const Qt::Alignment across = type() == SS_CENTER  ? Qt::AlignHCenter
                                 : type() == SS_RIGHT ? Qt::AlignRight
                                                      : Qt::AlignLeft;
    const auto layout = mirrored() ? Qt::RightToLeft : Qt::LeftToRight;
    // visualAlignment swaps left and right for a mirrored window. AlignAbsolute then keeps Qt from
    // swapping them a second time when the painter's direction is right to left.
    int flags = static_cast<int>(QStyle::visualAlignment(layout, across) | Qt::AlignAbsolute);
    flags |= has(SS_NOPREFIX) ? 0 : Qt::TextShowMnemonic;
    flags |= oneLine ? Qt::TextDontClip : Qt::TextWordWrap;
    flags |= static_cast<int>(has(SS_CENTERIMAGE) ? Qt::AlignVCenter : Qt::AlignTop);
    const bool hasTabs = words.find(u'\t') != words.npos;
    const int tab = hasTabs ? tabWidth(context, fontHandle()) : 0;
    // Above 0 it means that the words were broken beforehand and are drawn line by line. That
    // takes a control more than one and a half lines high: with a font height of 16, 24 pixels are
    // too few and 25 enough.
    int lineHeight = 0;
    // Most labels have room for one line.
    if (!oneLine && !hasTabs && !has(SS_CENTERIMAGE) &&
        2 * client().height() > 3 * QFontMetrics(font()).height()) {
        lineHeight = breakLines(context, fontHandle(), words, client().width(), !has(SS_NOPREFIX));
        // The breaks are in the words now. Qt must neither wrap again nor clip a line that it
        // measures a little wider.
        flags = (flags & ~Qt::TextWordWrap) | Qt::TextDontClip;
    }
    paintStyled(context, [&](QPainter& painter, QStyle&) {
        const QFont face = font();
        painter.setFont(face);
        painter.setPen(colour);
        painter.setLayoutDirection(direction);
        QString line = shown(words);
        if (has(SS_ENDELLIPSIS))
            line = QFontMetrics(face).elidedText(line, Qt::ElideRight, client().width(), flags);
        if (lineHeight > 0) {
            QRect area = client();
            // Each line is drawn on its own, so that the distance between lines is the one
            // breakLines measured and not Qt's.
            for (const QString& each : line.split(u'\n')) {
                painter.drawText(area, flags, each);
                area.translate(0, lineHeight);
            }
            return;
        }
        if (!line.contains(u'\t')) {
            painter.drawText(client(), flags, line);
            return;
        }
        // Flags for wrapping and mnemonics share the number with the alignment and are masked off.
        // Tab stops need a QTextOption, which gets its wrapping separately.
        QTextOption option(Qt::Alignment(flags) & (Qt::AlignHorizontal_Mask | Qt::AlignVertical_Mask));
        option.setTabStopDistance(tab);
        option.setWrapMode(oneLine ? QTextOption::NoWrap : QTextOption::WordWrap);
        option.setTextDirection(direction);
        painter.drawText(QRectF(client()), line, option);
    });
}

}  // namespace

void registerStatics() {
    registerControl<Static>(u"Static");
}

}  // namespace platform::controls
