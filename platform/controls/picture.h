// A bitmap or icon that a button or static shows.
#pragma once

#include <winuser.h>

#include <QSize>

namespace platform::controls {

struct Picture {
    WPARAM type = IMAGE_BITMAP;  // or IMAGE_ICON
    HANDLE handle = nullptr;

    explicit operator bool() const { return handle != nullptr; }
    QSize size() const;
    /// With its left upper corner at the start of the area, in the area's size when it stretches.
    void draw(HDC context, const RECT& area, bool stretched = false) const;
};

}  // namespace platform::controls
