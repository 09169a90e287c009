// Icons and cursors: from resources, from bitmaps, and the system's own.
#pragma once

#include <winuser.h>

#include <QImage>
#include <QPoint>

namespace platform::draw {

/// The picture of an icon or cursor at a size, with alpha; null for a handle that names none.
QImage iconPicture(HICON icon, int width, int height);
/// The point of a cursor that points, in the same pixels.
QPoint cursorPoint(HCURSOR cursor, int width, int height);

/// The system's own signs, by the numbers of IDI_... and IDC_...; null for numbers that have none.
QImage systemIcon(int number, int size);
QImage systemCursor(int number, int size);
QPoint systemCursorPoint(int number, int size);

}  // namespace platform::draw
