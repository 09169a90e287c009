/*
 * Loads icons, cursors and bitmaps from a module's resources, hands out handles for them and draws
 * them. Loading an icon or cursor first looks in a table shared by all threads, keyed by module,
 * name and kind; on a miss the picture group is read, or the system's own sign is looked up when
 * there is no module. Turning a handle into pixels of a wanted size happens in one place, which
 * drawing and querying both use. The table's entries are dropped, with their objects, on a reset
 * or when their module is unloaded.
 */
#include "draw/icons.h"

#include <algorithm>
#include <cstring>
#include <map>
#include <mutex>
#include <span>
#include <vector>

#include "draw/screen.h"
#include "draw/transfers.h"
#include "kernel/machine.h"
#include "kernel/modules.h"
#include "resources/find.h"

namespace platform::draw {
namespace {

// Holds either a system number and no pictures, or number 0 and at least one picture. Code that
// uses it tests the number first.
struct Icon : Object {
    int number = 0;  // one of the system's own
    bool cursor = false;
    // Set before the handle is given out; DestroyIcon leaves such an icon alone.
    bool shared = false;
    struct Picture {
        QImage image;
        // In the pixels of its own image; stays (0,0) for icons.
        QPoint point;
    };
    std::vector<Picture> pictures;  // one for each size

    /// The smallest that is large enough, else the largest.
    const Picture* best(int width) const {
        const Picture* chosen = nullptr;
        for (const Picture& one : pictures) {
            const int has = one.image.width(), had = chosen ? chosen->image.width() : 0;
            // While the chosen one is too small, a larger one replaces it; once it is large
            // enough, a smaller one that still suffices does. From 16, 32 and 48, a width of 24
            // gives 32 and a width of 64 gives 48. Of equal widths the first stays.
            if (!chosen || (had < width ? has > had : has >= width && has < had)) chosen = &one;
        }
        return chosen;
    }
};

// The result is a view, not a copy. The name comes before the type here, the other way round than
// in resourceData.
std::span<const BYTE> dataOf(HINSTANCE module, LPCWSTR name, LPCWSTR type) {
    const auto data = resourceData(module, type, name);
    return {reinterpret_cast<const BYTE*>(data.data()), data.size()};
}

template <class Record>
bool readRecord(std::span<const BYTE> data, std::size_t at, Record& record) {
    // The offset is tested first, so that the subtraction can't wrap below zero.
    if (at > data.size() || sizeof record > data.size() - at) return false;
    std::memcpy(&record, data.data() + at, sizeof record);
    return true;
}

/// Colours and, below them, the mask: the record tells twice the height.
QImage readIconPicture(std::span<const BYTE> data) {
    constexpr BYTE kPng[] = {0x89, 'P', 'N', 'G'};
    // Pictures stored as PNG bring their own alpha and have no mask. If decoding fails the result
    // is null, and readIcon leaves that picture out.
    if (data.size() > sizeof kPng && std::memcmp(data.data(), kPng, sizeof kPng) == 0)
        return QImage::fromData(data.data(), static_cast<int>(data.size()))
            .convertToFormat(QImage::Format_ARGB32_Premultiplied);
    auto format = readDibFormat(data);
    if (!format || format->height % 2 != 0) return {};
    // From here the format describes the colours alone: a 32 by 32 icon is stored with height 64.
    // This must come before imageBytes() is used to find the mask.
    format->height /= 2;
    const auto bits = data.subspan(std::min(format->headerBytes, data.size()));
    const QImage colours = readDibPixels(*format, bits);
    // The mask has the size of the colours, one bit for each pixel, 0 as black and 1 as white.
    DibFormat maskFormat = *format;
    maskFormat.bitsPerPixel = 1;
    maskFormat.colours = {0xFF000000, 0xFFFFFFFF};
    // The mask begins right after the colour bits. The limit keeps the offset inside the data when
    // the resource is cut short, and the mask is then read from an empty span.
    const QImage mask = readDibPixels(maskFormat, bits.subspan(std::min(format->imageBytes(), bits.size())));
    return withMask(colours, mask, format->bitsPerPixel == 32);
}

std::shared_ptr<Icon> readIcon(HINSTANCE module, LPCWSTR name, bool cursor) {
    // Matches the resource byte for byte: seven WORDs make 14 bytes without padding. After the 6
    // bytes of the head, entry 2 starts at 6 + 2 * 14 = 34.
    struct Entry {
        WORD fields[6];  // sizes, planes, depth, length
        WORD number;
    };
    const auto group = dataOf(module, name, cursor ? RT_GROUP_CURSOR : RT_GROUP_ICON);
    WORD head[3] = {};
    // A missing group arrives here as empty data and fails too. The third WORD of the head is the
    // number of entries.
    if (!readRecord(group, 0, head)) return nullptr;
    auto icon = std::make_shared<Icon>();
    icon->cursor = cursor;
    for (std::size_t i = 0; i < head[2]; ++i) {
        Entry entry;
        // When the head promises more entries than the data holds, those read so far are kept.
        if (!readRecord(group, sizeof head + i * sizeof entry, entry)) break;
        auto data = dataOf(module, MAKEINTRESOURCEW(entry.number), cursor ? RT_CURSOR : RT_ICON);
        Icon::Picture picture;
        WORD point[2] = {};
        // A cursor's data starts with its point, two WORDs ahead of the picture. They have to be
        // cut off, or the picture's header would be read four bytes too early.
        if (cursor && readRecord(data, 0, point)) {
            picture.point = {point[0], point[1]};
            data = data.subspan(sizeof point);
        }
        picture.image = readIconPicture(data);
        if (!picture.image.isNull()) icon->pictures.push_back(std::move(picture));
    }
    // An icon without a single readable picture is no icon, so best() finds something for each one
    // returned here.
    return icon->pictures.empty() ? nullptr : icon;
}

/// Icons loaded by name are the system's to keep: the same name gives the same handle.
struct Loaded {
    std::mutex lock;
    std::map<std::tuple<HINSTANCE, std::u16string, bool>, HICON> icons;

    /// Those of one library, or all.
    void clear(HINSTANCE module = nullptr) {
        std::lock_guard guard(lock);
        // Entries and their objects go together under the lock, so a later load can't find a
        // handle that was already removed.
        std::erase_if(icons, [&](const auto& entry) {
            const bool goes = !module || std::get<0>(entry.first) == module;
            if (goes) removeObject(reinterpret_cast<std::uintptr_t>(entry.second));
            return goes;
        });
    }
};

// Made on first use, so it doesn't depend on the order in which static objects of other sources
// are set up.
Loaded& loaded() {
    static Loaded all;
    return all;
}

// The variable exists to run these calls at start-up. Without the unload hook, a library that
// later got the same module handle would be given the old one's icons.
const bool registered =
    onReset([] { loaded().clear(); }) && onUnload([](HMODULE module) { loaded().clear(module); });

std::shared_ptr<Icon> makeIcon(HINSTANCE module, LPCWSTR name, bool cursor) {
    if (module) return readIcon(module, name, cursor);
    const int number = static_cast<int>(reinterpret_cast<std::uintptr_t>(name));
    // The sign is made at size 32 merely to learn whether the number has one. A name that is text
    // can't match here, as system signs go by number.
    if (!IS_INTRESOURCE(name) || (cursor ? systemCursor(number, 32) : systemIcon(number, 32)).isNull())
        return nullptr;
    auto icon = std::make_shared<Icon>();
    icon->number = number;
    icon->cursor = cursor;
    return icon;
}

HICON loadShared(HINSTANCE module, LPCWSTR name, bool cursor) {
    ensureGraphics();
    // Numbers and texts share one kind of key: number 65 becomes "A", while the text "A" becomes
    // "#A".
    const std::u16string key =
        IS_INTRESOURCE(name)
            ? std::u16string(1, static_cast<char16_t>(reinterpret_cast<std::uintptr_t>(name)))
            : u"#" + std::u16string(name);
    Loaded& all = loaded();
    const auto place = std::make_tuple(module, key, cursor);
    std::unique_lock guard(all.lock);
    if (const auto found = all.icons.find(place); found != all.icons.end()) return found->second;
    // Reading it needs the library, and whoever unloads one comes here.
    guard.unlock();
    auto icon = makeIcon(module, name, cursor);
    if (!icon) return nullptr;
    icon->shared = true;
    guard.lock();
    // Another thread may have loaded the same icon while the lock was open. The handle stored
    // first wins and the icon made here is dropped, so callers agree on one handle.
    HICON& known = all.icons[place];
    if (!known) known = handleFor<HICON>(std::move(icon));
    return known;
}

}  // namespace

QImage iconPicture(HICON handle, int width, int height) {
    const auto icon = objectOf<Icon>(handle);
    if (!icon) return {};
    const QSize size(width > 0 ? width : 32, height > 0 ? height : 32);
    QImage picture;
    if (icon->number) {
        // System signs are square, so they are made at the larger side and then squeezed: 16 by 32
        // is made at 32 and scaled to 16 by 32.
        const int side = std::max(size.width(), size.height());
        picture = icon->cursor ? systemCursor(icon->number, side) : systemIcon(icon->number, side);
    } else if (const auto* best = icon->best(size.width())) {
        picture = best->image;
    }
    return picture.isNull() || picture.size() == size
               ? picture
               : picture.scaled(size, Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
}

QPoint cursorPoint(HCURSOR handle, int width, int height) {
    const auto icon = objectOf<Icon>(handle);
    if (!icon) return {};
    if (icon->number) return systemCursorPoint(icon->number, std::max(width, height));
    const auto* best = icon->best(width);
    // Scaled with whole numbers, rounding down: x 5 in an image 32 wide, shown 48 wide, gives 5 *
    // 48 / 32 = 7. The image widths aren't 0, because readIcon keeps no null pictures. Unlike
    // iconPicture, a size of 0 isn't replaced by 32.
    return best ? QPoint(best->point.x() * width / best->image.width(),
                         best->point.y() * height / best->image.height())
                : QPoint();
}

namespace {

// Rows are copied at four bytes a pixel whatever the depth, so the picture must be in a 32-bit
// format even for a bitmap of depth 1.
HBITMAP bitmapOf(const QImage& picture, int depth, bool drawnFor96 = false) {
    auto bitmap = std::make_shared<Bitmap>(picture.width(), picture.height(), depth);
    for (int y = 0; y < picture.height(); ++y)
        std::memcpy(bitmap->image().scanLine(y), picture.constScanLine(y),
                    static_cast<std::size_t>(picture.width()) * 4);
    bitmap->drawnFor96 = drawnFor96;
    return openObject<HBITMAP>(std::move(bitmap));
}

/// Black where the icon covers what is below it.
QImage maskOf(const QImage& picture) {
    QImage mask(picture.size(), QImage::Format_RGB32);
    for (int y = 0; y < picture.height(); ++y)
        for (int x = 0; x < picture.width(); ++x)
            mask.setPixel(x, y, qAlpha(picture.pixel(x, y)) >= 128 ? 0xFF000000 : 0xFFFFFFFF);
    return mask;
}

HBITMAP loadBitmap(HINSTANCE module, LPCWSTR name) {
    const auto data = dataOf(module, name, RT_BITMAP);
    const auto format = readDibFormat(data);
    if (!format) return nullptr;
    const QImage picture = readDibPixels(*format, data.subspan(std::min(format->headerBytes, data.size())));
    if (picture.isNull()) return nullptr;
    // One bit a pixel is kept just for black followed by white. Other pairs of colours, or the
    // same two reversed, get depth 32 so that their colours survive.
    const bool twoTone =
        format->bitsPerPixel == 1 && format->colours == std::vector<QRgb>{0xFF000000, 0xFFFFFFFF};
    return bitmapOf(picture, twoTone ? 1 : 32, true);
}

}  // namespace
}  // namespace platform::draw

using namespace platform::draw;
using platform::objectOf;

HBITMAP LoadBitmapW(HINSTANCE module, LPCWSTR name) {
    ensureGraphics();
    return loadBitmap(module, name);
}

HICON LoadIconW(HINSTANCE module, LPCWSTR name) {
    return loadShared(module, name, false);
}

HCURSOR LoadCursorW(HINSTANCE module, LPCWSTR name) {
    return loadShared(module, name, true);
}

BOOL DestroyIcon(HICON handle) {
    const auto icon = objectOf<Icon>(handle);
    if (!icon) return FALSE;
    // A shared icon reports success too, but its handle stays valid for the others that hold it.
    if (!icon->shared) platform::removeObject(reinterpret_cast<std::uintptr_t>(handle));
    return TRUE;
}

BOOL GetIconInfo(HICON handle, ICONINFO* information) {
    const auto icon = objectOf<Icon>(handle);
    if (!icon || !information) return FALSE;
    // System signs have no pictures of their own, so best() gives null and 32 is taken.
    const auto* own = icon->best(32);
    const int size = scaled(own ? own->image.width() : 32);
    const QImage picture = iconPicture(handle, size, size);
    // An icon's point is its middle, (16,16) at size 32.
    const QPoint point =
        icon->cursor ? cursorPoint(handle, size, size) : QPoint(picture.width() / 2, picture.height() / 2);
    *information = {!icon->cursor, static_cast<DWORD>(point.x()), static_cast<DWORD>(point.y()),
                    bitmapOf(maskOf(picture), 1), bitmapOf(picture, 32)};
    return TRUE;
}

BOOL DrawIconEx(HDC context, int x, int y, HICON icon, int width, int height, UINT, HBRUSH background, UINT) {
    const auto dc = contextOf(context);
    Source source;
    source.picture = iconPicture(icon, width, height);
    // Tested before the background is painted, so a failed call leaves the target untouched.
    if (!dc || source.picture.isNull()) return FALSE;
    const RECT area = {x, y, x + source.picture.width(), y + source.picture.height()};
    if (background) FillRect(context, &area, background);
    // Signs stay readable in a mirrored layout.
    source.part = source.picture.rect();
    // A negative width reads the source from right to left, which cancels the mirroring of the
    // context. For 32 pixels the part starts at x 32 and is -32 wide.
    if (dc->state.layout & LAYOUT_RTL)
        source.part = QRectF(source.part.right(), 0, -source.part.width(), source.part.height());
    return blend(*dc, area, source);
}
