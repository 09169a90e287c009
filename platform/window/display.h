// Real windows on a display: shows the platform's top-level windows there and brings back mouse and keyboard.
#pragma once

#include <functional>

#include <QImage>
#include <QRect>
#include <QString>

#include "window/core.h"

namespace platform::window {

/// Runs a program: with a display on a thread of its own, while the display has the main thread; else right
/// here. Gives the program's result.
int runWithDisplay(std::function<int()> program);
bool hasDisplay();

/// A top-level window as the display shows it.
struct Shown {
    HWND window = nullptr;
    HWND owner = nullptr;
    QRect area;
    QImage picture;
    QString title;
    bool popup = false;   // a list or a tip: never takes the keyboard
    bool active = false;  // has the keyboard now
    /// The field that takes what is typed, in pixels of the window. Input methods work for it and show beside
    /// it what they offer; without one they keep out.
    QRect field;
};
void showOnDisplay(Shown shown);
void hideOnDisplay(HWND window);
void setDisplayCursor(HCURSOR cursor);

}  // namespace platform::window
