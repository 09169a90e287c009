// The list of what is wrong with the printer, in a page: numbered lines with a sign each, some of them links.
#pragma once

#include <windows.h>
#include <string>
#include <vector>

/// A click on a link reaches the page as this message, with the line's place (from 0) and its command line.
/// Whoever starts that asks the list for it.
inline constexpr UINT kAlertClicked = 0x7400;

enum class AlertLineKind { Warning = 0, Error = 1, WarningLink = 2, ErrorLink = 3 };

class AlertWindowHost {
public:
    AlertWindowHost() = default;
    ~AlertWindowHost() { destroyWindow(); }
    AlertWindowHost(const AlertWindowHost&) = delete;
    AlertWindowHost& operator=(const AlertWindowHost&) = delete;

    /// In a place of the page. The signs are icons of the module; of the system without one.
    bool create(HWND page, HINSTANCE owner, HMODULE icons, int warningIcon, int errorIcon, const RECT& place);
    /// False when there was none.
    bool destroyWindow();
    bool exists() const { return window != nullptr; }
    void show(bool visible) const;

    bool addItem(std::u16string_view text, AlertLineKind kind, std::u16string_view commandLine = {});
    void clearItems();
    /// What the link in that line starts; empty for any other.
    std::u16string commandOf(std::size_t line) const;

private:
    struct Line {
        std::u16string text, commandLine;
        AlertLineKind kind;
        bool isVisited = false;
        // In the list as a whole, above which the window may have been scrolled.
        RECT area{}, textArea{};

        bool isLink() const { return kind >= AlertLineKind::WarningLink; }
    };

    static LRESULT CALLBACK procedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam);
    LRESULT answer(UINT message, WPARAM wParam, LPARAM lParam);

    std::u16string shownText(std::size_t line) const;
    void layOut();
    void paint() const;
    void paintLine(HDC context, std::size_t line) const;
    int scrollPosition() const;
    int nextLine(int position, bool isBelow) const;
    void scroll(int code);
    void pressKey(WPARAM key);
    bool setCursor() const;
    /// The place in the list that a place in the window shows.
    POINT inList(POINT place) const;
    /// The link there; none gives the number of lines.
    std::size_t linkAt(POINT place) const;
    void press(POINT place);
    void release(POINT place);

    HWND window = nullptr;
    HICON signs[2] = {};  // by kind; the system's or the module's own, which nobody frees
    POINT pressed{};
    int turned = 0;  // of the wheel's next notch
    std::vector<Line> lines;
};
