// A look at the job before its paper is spent.
#pragma once

#include <winspool.h>

#include <functional>

#include "escape_blocks.h"

/// A job of which the rendering side has made its pictures; nothing is printed yet.
struct PreviewedJob {
    DWORD id = 0;
    const WCHAR* queue = nullptr;  // the printer as its users know it; null for none
    const WCHAR* document = nullptr;
    HDC printer = nullptr;
    const DEVMODEW* devmode = nullptr;  // of the job; may be shorter than the whole record
    DWORD pageCount = 0;
    int placedPerSide = 1;
    bool bannerForm = false;
    const DriverJobSettings* settings = nullptr;
    std::int32_t areaWord = 0;  // PrintableAreaAnswer::previewWord as last read
    /// Sets the device context up for the side that begins with this page, and answers the settings it then
    /// has; null when the page can't be had. Valid until the next call.
    std::function<const DEVMODEW*(DWORD page)> setUpSide;
};

/// Shows the pictures and waits until the user has decided, however long that takes. True: print the job.
bool showPreview(const PreviewedJob& job);
