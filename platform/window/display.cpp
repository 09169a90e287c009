#include "window/display.h"

#include <algorithm>
#include <atomic>
#include <cerrno>
#include <cstdio>
#include <cstdlib>
#include <deque>
#include <map>
#include <thread>

#include <QApplication>
#include <QInputMethod>
#include <QKeyEvent>
#include <QMouseEvent>
#include <QPainter>
#include <QRasterWindow>
#include <QScreen>
#include <QtMath>
#include <QWheelEvent>

#include "draw/device.h"
#include "draw/screen.h"
#include "window/queue.h"

namespace platform::window {
namespace {

std::atomic<bool> displayRuns = false;

struct KeyPair {
    int theirs;
    int ours;
};
constexpr KeyPair kKeys[] = {
    {Qt::Key_Backspace, VK_BACK},  {Qt::Key_Tab, VK_TAB},       {Qt::Key_Backtab, VK_TAB},
    {Qt::Key_Return, VK_RETURN},   {Qt::Key_Enter, VK_RETURN},  {Qt::Key_Shift, VK_SHIFT},
    {Qt::Key_Control, VK_CONTROL}, {Qt::Key_Alt, VK_MENU},      {Qt::Key_Escape, VK_ESCAPE},
    {Qt::Key_Space, VK_SPACE},     {Qt::Key_PageUp, VK_PRIOR},  {Qt::Key_PageDown, VK_NEXT},
    {Qt::Key_End, VK_END},         {Qt::Key_Home, VK_HOME},     {Qt::Key_Left, VK_LEFT},
    {Qt::Key_Up, VK_UP},           {Qt::Key_Right, VK_RIGHT},   {Qt::Key_Down, VK_DOWN},
    {Qt::Key_Insert, VK_INSERT},   {Qt::Key_Delete, VK_DELETE},
};

constexpr int kOtherKey = 0xE8;  // some key that only matters for what it writes

int virtualKey(int key) {
    for (const KeyPair& pair : kKeys)
        if (pair.theirs == key) return pair.ours;
    if ((key >= Qt::Key_A && key <= Qt::Key_Z) || (key >= Qt::Key_0 && key <= Qt::Key_9)) return key;
    if (key >= Qt::Key_F1 && key <= Qt::Key_F12) return VK_F1 + key - Qt::Key_F1;
    return kOtherKey;
}

std::vector<int> liftedKeys(Qt::KeyboardModifiers held) {
    std::vector<int> keys;
    if (!(held & Qt::AltModifier)) keys.push_back(VK_MENU);
    if (!(held & Qt::ControlModifier)) keys.push_back(VK_CONTROL);
    if (!(held & Qt::ShiftModifier)) keys.push_back(VK_SHIFT);
    return keys;
}

/// Pixels of the platform's screen for each that the graphics library counts.
double scale = 1;

QPoint onDesk(QPoint screen) {
    return (QPointF(screen) / scale).toPoint();
}
QSize onDesk(QSize pixels) {
    return {qCeil(pixels.width() / scale), qCeil(pixels.height() / scale)};
}

void giveKeyboardTo(HWND window);

/// One top-level window of the platform in a real window. It lives on the display's thread.
///
/// Both sides may move it: the platform, and whoever arranges the windows of the desktop. Each hears of the
/// other's moves late, and must not take them for new ones.
class Pane : public QRasterWindow {
public:
    explicit Pane(HWND window, bool popup) : window_(window) {
        setFlags(Qt::FramelessWindowHint | (popup ? Qt::ToolTip | Qt::WindowDoesNotAcceptFocus : Qt::Window));
    }

    void show(const Shown& shown, QWindow* owner) {
        picture_ = shown.picture;
        picture_.setDevicePixelRatio(scale);
        if (title() != shown.title) setTitle(shown.title);
        if (owner && owner != this && !isVisible() && type() == Qt::Window)
            setFlag(Qt::Dialog);  // the desktop keeps only dialogs in front of their owners
        if (owner != this && transientParent() != owner) setTransientParent(owner);
        placeAt(shown.area);
        if (!isVisible()) setVisible(true);
        // Only when it becomes the active one: a repaint must not take the keyboard from another program.
        if (shown.active && !active_) takeKeyboard();
        active_ = shown.active;
        if (std::exchange(field_, shown.field) != shown.field && QGuiApplication::focusWindow() == this) {
            QGuiApplication::inputMethod()->reset();  // half a letter doesn't go on elsewhere
            QGuiApplication::inputMethod()->update(Qt::ImEnabled | Qt::ImCursorRectangle);
        }
        update();
    }
    void takeKeyboard() {
        comeToFront();  // another one may have come up over it while it had the keyboard
        if (QGuiApplication::focusWindow() != this) requestActivate();
    }

protected:
    void paintEvent(QPaintEvent*) override {
        QPainter painter(this);
        // The real window may be a part of a pixel larger: the edge goes on there.
        const QSizeF rest = QSizeF(size()) - picture_.deviceIndependentSize();
        if (!rest.isNull()) painter.drawImage(QPointF(rest.width(), rest.height()), picture_);
        painter.drawImage(0, 0, picture_);
    }
    void moveEvent(QMoveEvent* event) override {
        if (takeUpTo(asked_, event->pos())) return;
        asked_.clear();  // a window that opens where it should is never told of
        place_ = (QPointF(event->pos()) * scale).toPoint();
        told_.push_back(place_);
        postWork(window_, [window = window_, place = place_] {
            SetWindowPos(window, nullptr, place.x(), place.y(), 0, 0,
                         SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE);
        });
    }
    void mouseMoveEvent(QMouseEvent* event) override { mouse(Input::Move, *event); }
    void mousePressEvent(QMouseEvent* event) override { mouse(Input::ButtonDown, *event); }
    void mouseReleaseEvent(QMouseEvent* event) override { mouse(Input::ButtonUp, *event); }
    void wheelEvent(QWheelEvent* event) override {
        const QPoint turn = event->angleDelta();
        if (std::abs(turn.x()) > std::abs(turn.y())) return;  // to the side, where nothing scrolls
        // A touchpad sends many small turns: one entry of a list or three rows belong to a whole notch.
        constexpr int notch = QWheelEvent::DefaultDeltasPerStep;
        turned_ += turn.y();
        for (; std::abs(turned_) >= notch; turned_ -= turned_ > 0 ? notch : -notch)
            postInput(window_,
                      {Input::Wheel, onScreen(event->position()), 0, turned_ > 0 ? notch : -notch, {}});
    }
    void keyPressEvent(QKeyEvent* event) override { key(Input::KeyDown, *event); }
    void keyReleaseEvent(QKeyEvent* event) override {
        if (!event->isAutoRepeat()) key(Input::KeyUp, *event);
    }
    void focusInEvent(QFocusEvent*) override {
        // Of two that open at once, the other may have come up while the keyboard was on its way to this one.
        if (inFront_ != window_) comeToFront();
        postWork(window_, [window = window_] {
            activate(window, WA_ACTIVE);
            if (!IsWindowEnabled(window)) giveKeyboardTo(GetForegroundWindow());  // the dialog it waits for
        });
    }
    void focusOutEvent(QFocusEvent*) override {
        if (QGuiApplication::focusWindow()) return;
        postWork(window_, [] {  // the user went to another program: an open list closes
            if (const HWND holder = GetCapture()) SendMessageW(holder, WM_CANCELMODE, 0, 0);
        });
    }
    bool event(QEvent* event) override {
        if (event->type() == QEvent::Leave) postInput(window_, {Input::Move, {-1, -1}, 0, 0, {}});
        if (event->type() == QEvent::Close) {
            PostMessageW(window_, WM_SYSCOMMAND, SC_CLOSE, 0);
            event->ignore();  // the platform's window decides
            return true;
        }
        if (event->type() == QEvent::InputMethodQuery) {
            auto& question = static_cast<QInputMethodQueryEvent&>(*event);
            question.setValue(Qt::ImEnabled, !field_.isEmpty());
            question.setValue(Qt::ImCursorRectangle,
                              QRectF(QPointF(field_.topLeft()) / scale, QSizeF(field_.size()) / scale));
            return true;
        }
        if (event->type() == QEvent::InputMethod) {
            write(static_cast<const QInputMethodEvent&>(*event).commitString());
            return true;
        }
        return QRasterWindow::event(event);
    }

private:
    void comeToFront() {
        raise();
        inFront_ = window_;
    }
    /// Whether the place is one of those; it and all before it are done with.
    static bool takeUpTo(std::deque<QPoint>& places, QPoint place) {
        const auto found = std::find(places.begin(), places.end(), place);
        if (found == places.end()) return false;
        places.erase(places.begin(), found + 1);
        return true;
    }
    void placeAt(const QRect& area) {
        // Only the platform decides about the size: what it painted isn't stretched.
        const QSize wanted = onDesk(area.size());
        if (minimumSize() != wanted || maximumSize() != wanted) {
            setMinimumSize(wanted);
            setMaximumSize(wanted);
            resize(wanted);
        }
        if (takeUpTo(told_, area.topLeft()) || (isVisible() && area.topLeft() == place_)) return;
        place_ = area.topLeft();
        asked_.push_back(onDesk(place_));
        setPosition(asked_.back());
    }
    /// As the platform sees it: the window lies where it believes.
    POINT onScreen(const QPointF& at) const {
        const QPoint point = place_ + (at * scale).toPoint();
        return {point.x(), point.y()};
    }
    void mouse(Input::Kind kind, const QMouseEvent& event) {
        const int button = event.button() == Qt::RightButton ? VK_RBUTTON : VK_LBUTTON;
        if (kind != Input::Move && event.button() != Qt::LeftButton && event.button() != Qt::RightButton)
            return;
        postInput(window_, {kind,
                            onScreen(event.position()),
                            kind == Input::Move ? 0 : button,
                            0,
                            {},
                            liftedKeys(event.modifiers())});
    }
    void key(Input::Kind kind, const QKeyEvent& event) {
        std::u16string text = event.text().toStdU16String();
        // With Ctrl only signs such as Ctrl+C are typed: a letter would replace what is selected.
        if (text == u"\x7F" || (event.modifiers() & Qt::ControlModifier && text >= u" ")) text.clear();
        // The release of such a key itself is told as any other.
        auto lifted = kind == Input::KeyDown ? liftedKeys(event.modifiers()) : std::vector<int>();
        postInput(window_, {kind, {}, virtualKey(event.key()), 0, std::move(text), std::move(lifted)});
    }

    /// What several keys wrote together, such as an accent and its letter.
    void write(const QString& text) {
        if (text.isEmpty()) return;
        postInput(window_, {Input::KeyDown,
                            {},
                            kOtherKey,
                            0,
                            text.toStdU16String(),
                            liftedKeys(QGuiApplication::queryKeyboardModifiers())});
        postInput(window_, {Input::KeyUp, {}, kOtherKey, 0, {}});
    }

    static inline HWND inFront_ = nullptr;  // came up last

    HWND window_;
    QImage picture_;
    QRect field_;               // see Shown
    int turned_ = 0;            // of the wheel, since the last whole notch
    QPoint place_;              // on the platform's screen
    std::deque<QPoint> asked_;  // where the platform wanted it, until the desktop says so
    std::deque<QPoint> told_;   // where the desktop put it, until the platform shows it there
    bool active_ = false;
};

std::map<HWND, std::unique_ptr<Pane>>& panes() {
    static std::map<HWND, std::unique_ptr<Pane>> all;  // of the display's thread alone
    return all;
}

Pane* paneOf(HWND window) {
    const auto found = panes().find(window);
    return found == panes().end() ? nullptr : found->second.get();
}

void onDisplay(std::function<void()> work) {
    if (displayRuns) QMetaObject::invokeMethod(qApp, std::move(work), Qt::QueuedConnection);
}

void giveKeyboardTo(HWND window) {
    onDisplay([=] {
        if (Pane* const pane = paneOf(window)) pane->takeKeyboard();
    });
}

bool displayIsThere() {
    draw::ensureGraphics();
    return QGuiApplication::platformName() != QLatin1String("offscreen") &&
           QGuiApplication::platformName() != QLatin1String("minimal");
}

/// Room for the largest sheet of settings at the usual scale.
constexpr QSizeF kSheetRoom(660, 600);

/// The platform counts real pixels, so that what it paints is as fine as the display.
void useScreens(bool ofDisplay) {
    const QScreen* const main = QGuiApplication::primaryScreen();
    scale = main->devicePixelRatio();
    const auto inPixels = [](const QRect& area) {
        return fromRect(
            {(area.topLeft().toPointF() * scale).toPoint(), (area.size().toSizeF() * scale).toSize()});
    };
    std::vector<RECT> screens;
    if (ofDisplay)
        for (const QScreen* const screen : QGuiApplication::screens())
            screens.insert(screen == main ? screens.begin() : screens.end(), inPixels(screen->geometry()));
    else
        screens.push_back(inPixels({0, 0, draw::kScreenWidth, draw::kScreenHeight}));
    const QSize size = toRect(screens.front()).size();
    // On a small screen, what is drawn at the wanted scale would have its buttons below the edge.
    const double largest = std::min(size.width() / kSheetRoom.width(), size.height() / kSheetRoom.height());
    draw::setScreens(std::move(screens), std::min(scale, std::max(largest, 1.0)));
    Guard guard(lock());
    desktop()->area.setSize(size);
}

Qt::CursorShape shapeOf(HCURSOR cursor) {
    if (!cursor) return Qt::BlankCursor;
    if (cursor == LoadCursorW(nullptr, IDC_HAND)) return Qt::PointingHandCursor;
    if (cursor == LoadCursorW(nullptr, IDC_WAIT)) return Qt::WaitCursor;
    if (cursor == LoadCursorW(nullptr, IDC_IBEAM)) return Qt::IBeamCursor;
    return Qt::ArrowCursor;
}

QtMessageHandler usualMessages = nullptr;

/// When its display is gone, the graphics library ends the process, with words for those who know it.
void tellPlainly(QtMsgType type, const QMessageLogContext& context, const QString& text) {
    if (text.startsWith(QLatin1String("The X11 connection broke")))
        std::fprintf(stderr, "%s: the display is gone\n", program_invocation_short_name);
    else
        usualMessages(type, context, text);
}

}  // namespace

bool hasDisplay() {
    return displayRuns;
}

int runWithDisplay(std::function<int()> program) {
    const bool there = displayIsThere();
    useScreens(there);
    if (!there) return program();
    QGuiApplication::setQuitOnLastWindowClosed(false);
    usualMessages = qInstallMessageHandler(tellPlainly);
    displayRuns = true;
    int result = 0;
    std::thread worker([&] {
        result = program();
        onDisplay([] { QCoreApplication::quit(); });
    });
    QCoreApplication::exec();
    worker.join();
    displayRuns = false;
    qInstallMessageHandler(usualMessages);
    panes().clear();
    return result;
}

void showOnDisplay(Shown shown) {
    onDisplay([shown = std::move(shown)] {
        auto& pane = panes()[shown.window];
        if (!pane) pane = std::make_unique<Pane>(shown.window, shown.popup);
        pane->show(shown, paneOf(shown.owner));
    });
}

void hideOnDisplay(HWND window) {
    onDisplay([=] { panes().erase(window); });
}

void setDisplayCursor(HCURSOR cursor) {
    if (!displayRuns) return;
    onDisplay([shape = shapeOf(cursor)] {
        for (const auto& [window, pane] : panes()) pane->setCursor(shape);
    });
}

}  // namespace platform::window
