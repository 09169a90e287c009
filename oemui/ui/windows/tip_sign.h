// A small sign beside a control whose choices are limited. A click on it tells why.
#pragma once

#include <windows.h>
#include <string>

enum class SignSide { Left, Right };

/// Without a tip the control has no sign. It goes with its page. The title is that of the message.
void showTipSign(HWND control, const std::u16string& tip, SignSide side, const std::u16string& title);
/// Those of all other controls of its page.
void removeOtherTipSigns(HWND page, HWND control);
