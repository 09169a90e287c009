/*
 * Keeps rows of equally sized pictures behind HIMAGELIST handles and draws them with a transparent
 * background. Both ways of adding go through addStrip, which copies cells out of a wide bitmap and
 * asks its caller's function for the mask, either cut from a second strip or worked out from a
 * colour. ImageList_Draw later joins picture, mask and background with raster operations. The list
 * owns its copies, so the caller's strips stay the caller's. A bitmap fits into one memory context
 * at a time, which is why selections are kept in short scopes.
 */
#include "controls/image_list.h"

#include <algorithm>
#include <vector>

#include "controls/picture.h"
#include "kernel/handles.h"

namespace platform::controls {

namespace {

/// A picture and its mask, as bitmaps of their own: white in the mask lets the background through.
struct Cell {
    // A cell has no destructor because the vector copies cells by value, and a copy that deleted
    // its bitmaps would leave the others with dead handles. ImageList deletes them instead.
    HBITMAP image = nullptr;
    HBITMAP mask = nullptr;  // null: the whole rectangle shows
};

struct ImageList final : Object {
    int width = 0;
    int height = 0;
    std::vector<Cell> cells;

    ~ImageList() override { std::for_each(cells.begin(), cells.end(), &release); }
    static void release(const Cell& cell) {
        if (cell.image) DeleteObject(cell.image);
        if (cell.mask) DeleteObject(cell.mask);
    }
};

/// A context with a bitmap selected, for one transfer.
class Selected {
public:
    explicit Selected(HBITMAP bitmap)
        : context(CreateCompatibleDC(nullptr)), before_(SelectObject(context, bitmap)) {}
    ~Selected() {
        // GDI doesn't delete a bitmap that is still selected, so the old one goes back before the
        // context is deleted.
        SelectObject(context, before_);
        DeleteDC(context);
    }
    Selected(const Selected&) = delete;
    Selected& operator=(const Selected&) = delete;
    // Must stay declared above before_: members are initialised in this order, and before_ comes
    // from selecting into this context.
    const HDC context;

private:
    HGDIOBJ before_;
};

HBITMAP cutOut(HBITMAP strip, int x, int width, int height, UINT depth) {
    const HBITMAP piece = CreateBitmap(width, height, 1, depth, nullptr);
    const Selected source(strip);
    const Selected target(piece);
    BitBlt(target.context, 0, 0, width, height, source.context, x, 0, SRCCOPY);
    return piece;
}

/// White where the picture has the colour.
HBITMAP maskFor(HBITMAP image, int width, int height, COLORREF transparent) {
    const HBITMAP mask = CreateBitmap(width, height, 1, 1, nullptr);
    const Selected source(image);
    const Selected target(mask);
    // Copying from colour to monochrome turns pixels equal to the source's background colour white
    // and the rest black, so the blit itself makes the mask.
    SetBkColor(source.context, transparent);
    BitBlt(target.context, 0, 0, width, height, source.context, 0, 0, SRCCOPY);
    return mask;
}

template <class MakeMask>
int addStrip(HIMAGELIST handle, HBITMAP strip, const MakeMask& makeMask) {
    const auto list = objectOf<ImageList>(handle);
    if (!list || !strip || list->width <= 0) return -1;
    // A remainder is dropped: a strip 70 wide in a list 16 wide gives 4 cells and leaves 6
    // columns. The check above keeps a zero width out of this division.
    const int count = Picture{IMAGE_BITMAP, strip}.size().width() / list->width;
    const int first = static_cast<int>(list->cells.size());
    for (int index = 0; index < count; ++index) {
        const HBITMAP image = cutOut(strip, index * list->width, list->width, list->height, 32);
        // cutOut has let go of the new bitmap by now, so makeMask can select it.
        list->cells.push_back({image, makeMask(*list, image, index)});
    }
    // The number of the first new cell, or -1 when the strip is narrower than one cell.
    return count > 0 ? first : -1;
}

}  // namespace

QSize imageSize(HIMAGELIST handle) {
    const auto list = objectOf<ImageList>(handle);
    return list ? QSize(list->width, list->height) : QSize(0, 0);
}

}  // namespace platform::controls

using namespace platform;
using namespace platform::controls;

PLATFORM_API HIMAGELIST ImageList_Create(int width, int height, UINT, int, int) {
    if (width <= 0 || height <= 0) return nullptr;
    auto list = std::make_shared<ImageList>();
    // The flags and the two counts are ignored, as the vector grows by itself.
    list->width = width;
    list->height = height;
    return handleFor<HIMAGELIST>(std::move(list));
}

PLATFORM_API BOOL ImageList_Destroy(HIMAGELIST list) {
    if (!objectOf<ImageList>(list)) return FALSE;
    removeObject(reinterpret_cast<std::uintptr_t>(list));
    return TRUE;
}

PLATFORM_API int ImageList_Add(HIMAGELIST list, HBITMAP image, HBITMAP mask) {
    return addStrip(list, image, [&](const ImageList& sizes, HBITMAP, int index) {
        // The mask strip is cut at the same offsets as the picture strip. Without one the cell
        // stays opaque.
        return mask ? cutOut(mask, index * sizes.width, sizes.width, sizes.height, 1) : nullptr;
    });
}

PLATFORM_API int ImageList_AddMasked(HIMAGELIST list, HBITMAP image, COLORREF mask) {
    return addStrip(list, image, [&](const ImageList& sizes, HBITMAP piece, int) {
        return maskFor(piece, sizes.width, sizes.height, mask);
    });
}

PLATFORM_API int ImageList_GetImageCount(HIMAGELIST handle) {
    const auto list = objectOf<ImageList>(handle);
    return list ? static_cast<int>(list->cells.size()) : 0;
}

PLATFORM_API BOOL ImageList_Draw(HIMAGELIST handle, int index, HDC context, int x, int y, UINT) {
    const auto list = objectOf<ImageList>(handle);
    if (!list || index < 0 || index >= static_cast<int>(list->cells.size())) return FALSE;
    const Cell& cell = list->cells[static_cast<std::size_t>(index)];
    const Selected image(cell.image);
    if (!cell.mask) return BitBlt(context, x, y, list->width, list->height, image.context, 0, 0, SRCCOPY);
    // Leave the background where the mask is white, and put the picture's own pixels into the black hole.
    const HBITMAP cutBitmap = CreateBitmap(list->width, list->height, 1, 32, nullptr);
    {
        const Selected mask(cell.mask);
        const Selected cut(cutBitmap);
        // Inverting the mask makes the picture's area white and the rest black, so the AND that
        // follows keeps the picture's pixels there and blackens the others. ORing black into the
        // background then changes nothing.
        BitBlt(cut.context, 0, 0, list->width, list->height, mask.context, 0, 0, NOTSRCCOPY);
        BitBlt(cut.context, 0, 0, list->width, list->height, image.context, 0, 0, SRCAND);
        BitBlt(context, x, y, list->width, list->height, mask.context, 0, 0, SRCAND);
        BitBlt(context, x, y, list->width, list->height, cut.context, 0, 0, SRCPAINT);
    }
    // The block above has ended, so the bitmap is no longer selected and can be deleted.
    return DeleteObject(cutBitmap);
}

// The classes are there from the start.
PLATFORM_API BOOL InitCommonControlsEx(const INITCOMMONCONTROLSEX* controls) {
    return controls && controls->dwSize == sizeof *controls;
}
