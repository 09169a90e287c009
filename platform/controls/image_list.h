// Pictures of one size in a row: what trees, tabs and combo boxes show beside their texts.
#pragma once

#include <commctrl.h>

#include <QRect>

namespace platform::controls {

/// The pictures' size; nothing for no list.
QSize imageSize(HIMAGELIST list);

}  // namespace platform::controls
