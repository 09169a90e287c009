// Modal loops: dialogs, message boxes and property sheets run in the same one.
#pragma once

#include <functional>
#include <vector>

#include "window/dialog_template.h"

namespace platform::window {

/// While it lives, the owner takes no input. Make it before the dialog, end it before the dialog goes, so
/// that the owner can be active again.
class Modal {
public:
    /// Any window of the owner will do. Without one, `allOfThread` holds back every window of this thread.
    explicit Modal(HWND owner, bool allOfThread = false);
    ~Modal() { release(); }
    Modal(const Modal&) = delete;
    Modal& operator=(const Modal&) = delete;

    HWND owner() const { return owner_; }
    void release();
    /// Runs the thread's messages until `ended` says so or the dialog has gone. It is asked after each
    /// message: who ends the dialog from elsewhere posts one (WM_NULL will do).
    void run(HWND dialog, const std::function<bool()>& ended);

private:
    HWND owner_ = nullptr;
    std::vector<HWND> disabled_;
};

/// The dialog whose modal loop runs on this thread, the innermost one; null when there is none.
HWND activeModal();

/// Makes a dialog without showing it; null when a class is missing or it went again in WM_INITDIALOG.
HWND createDialog(const DialogTemplate& layout, HINSTANCE module, HWND owner, DLGPROC procedure,
                  LPARAM parameter);
/// Sees the keys that go anywhere in the dialog before they do; true keeps one.
void watchKeys(HWND dialog, std::function<bool(const MSG&)> takes);
/// The whole of a modal dialog. -1 when it couldn't be made.
INT_PTR runDialog(const DialogTemplate& layout, HINSTANCE module, HWND owner, DLGPROC procedure,
                  LPARAM parameter, bool allOfThread = false);

}  // namespace platform::window
