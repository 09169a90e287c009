// Questions to the user from code that has no desktop of its own, such as the spooler's: a request names a
// library and its entry point, which runs on the user's desktop, and the answer comes back.
#pragma once

#include <windows.h>
#include <span>
#include <string>
#include <vector>

/// The library of the dialogs, as the desktop's host knows it.
inline constexpr WCHAR kDesktopLibrary[] = u"pelmora.dll";

struct UiRequest {
    std::u16string_view library;  // a file name
    std::u16string_view entryPoint;
    std::span<const BYTE> block;   // what the entry point is called with
    std::span<const BYTE> more{};  // follows the block at once
};
std::vector<BYTE> buildUiRequest(const UiRequest& request);

/// What the user said, judged by the text that the host sends back.
bool IsAccepted(std::u16string_view answer);

class CAsyncUIChannel {
public:
    /// Sends the request and waits for the answer, however long the user takes. Mode "bidi" asks the user of
    /// the named printer's job, "unidi" tells everybody. 1: accepted; 0: refused, or nobody could be asked.
    /// The module is freed some time after the end, when no code of it can still be running.
    static int Send(const WCHAR* name, const WCHAR* mode, const void* payload, DWORD bytes, HMODULE module);
};

/// Asks the user who prints on this printer.
bool askOnDesktop(HANDLE printer, const UiRequest& request, HMODULE module = nullptr);

/// From version 6 on, the system keeps programs that print and its services apart from the user's desktop.
bool isDesktopApart();
