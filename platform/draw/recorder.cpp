/*
 * Turns drawing on a context into the bytes of an enhanced metafile. The drawing methods work out
 * which device pixels they touch, widen bounds_ by them and pass a record to writeBytes, or
 * straight to append, which pads it, adds it to data_ and counts it. Pens, brushes and fonts get
 * their numbers from numberOf, which writes a creation record ahead of the record that first uses
 * a number. While another metafile plays into this one, beginPlaying and endPlaying enclose its
 * records and enterWorld writes the transforms. finish comes last and once: it closes the records
 * and builds the header from bounds_, records_ and numbers_.
 */
#include "draw/recorder.h"

#include <cmath>
#include <cstring>

#include "draw/context.h"
#include "draw/transfers.h"

namespace platform::draw {
namespace {

// Type and size, four bytes each, stand before a record's own fields. Offsets inside a record
// count from its start, so they include these eight bytes.
constexpr std::size_t kRecordHead = 8;

// The right and bottom edges lie inside the box, since QRect::right() is x + width - 1: pixels 10
// to 19 give 10 and 19, not 20.
RECT boxOf(const QRectF& area) {
    const QRect box = pixelsAround(area);
    return {box.x(), box.y(), box.right(), box.bottom()};
}

/// Collects values of any width into one run of bytes.
class Bytes {
public:
    template <class Value>
    Bytes& add(const Value& value) {
        static_assert(std::is_trivially_copyable_v<Value>);
        const auto* first = reinterpret_cast<const BYTE*>(&value);
        all_.insert(all_.end(), first, first + sizeof value);
        return *this;
    }
    // Values are taken as 64 bits so that signed and unsigned ones fit into one braced list
    // without narrowing. Just the low 32 bits are kept: -1 becomes 0xFFFFFFFF.
    Bytes& add(std::initializer_list<std::int64_t> values) {
        for (const std::int64_t value : values) add(static_cast<DWORD>(value));
        return *this;
    }
    template <class Value>
    Bytes& addAll(std::span<const Value> values) {
        const auto bytes = std::as_bytes(values);
        const auto* first = reinterpret_cast<const BYTE*>(bytes.data());
        all_.insert(all_.end(), first, first + bytes.size());
        return *this;
    }
    // The view points into the vector, so it holds just as long as this object lives and nothing
    // more is added to it.
    operator std::span<const BYTE>() const { return all_; }
    std::size_t size() const { return all_.size(); }

private:
    std::vector<BYTE> all_;
};

/// A picture as it is kept in a record: its description with colours, and its pixels.
struct Stored {
    Bytes head;
    std::vector<BYTE> bits;
};

// Rows are stored bottom-up, which the positive height in the header tells the reader. With 32
// bits the rows are copied as they are, so the picture must already have four bytes a pixel in the
// order the file needs.
Stored store(const QImage& picture, int bitsPerPixel, std::vector<QRgb> colours = {}) {
    DibFormat format;
    format.width = picture.width();
    format.height = picture.height();
    format.bitsPerPixel = bitsPerPixel;
    format.masks[0] = 0xFF0000;
    format.masks[1] = 0x00FF00;
    format.masks[2] = 0x0000FF;
    format.colours = std::move(colours);
    Stored stored;
    stored.bits.resize(format.imageBytes());
    if (bitsPerPixel == 32) {  // alpha and all
        // Row 0 goes to the end: in a picture three rows high it lands in row 2 of the stored
        // bits.
        for (int y = 0; y < picture.height(); ++y)
            std::memcpy(
                stored.bits.data() + static_cast<std::size_t>(picture.height() - 1 - y) * format.rowBytes(),
                picture.constScanLine(y), format.rowBytes());
    } else {
        writeDibPixels(format, picture, stored.bits.data());
    }
    BITMAPINFOHEADER header = {sizeof header,
                               picture.width(),
                               picture.height(),
                               1,
                               static_cast<WORD>(bitsPerPixel),
                               BI_RGB,
                               static_cast<DWORD>(stored.bits.size()),
                               0,
                               0,
                               static_cast<DWORD>(format.colours.size()),
                               0};
    stored.head.add(header);
    // The fourth byte of a colour in the table is reserved and must be zero, so alpha is masked
    // off.
    for (const QRgb colour : format.colours) stored.head.add(colour & 0xFFFFFF);
    return stored;
}

/// Records that only tell where later ones lie.
bool placesOnly(Emr type) {
    // The range test relies on the order of the Emr values: whatever is numbered between these two
    // counts as placing.
    return (type >= Emr::SetWindowExt && type <= Emr::SetBrushOrg) || type == Emr::SetMapMode ||
           type == Emr::SetWorldTransform || type == Emr::SetLayout;
}

// A region as the file holds it: a head of 32 bytes, then 16 bytes for each rectangle. Two
// rectangles give 32, 1, 2, 32 and the box, 64 bytes in all. Here right and bottom edges lie
// outside, so they are x + width and y + height, unlike in boxOf.
Bytes regionData(const QRegion& area) {
    Bytes data;
    const QRect box = area.boundingRect();
    data.add({32, 1, area.rectCount(), area.rectCount() * 16, box.x(), box.y(), box.x() + box.width(),
              box.y() + box.height()});
    for (const QRect& part : area)
        data.add({part.x(), part.y(), part.x() + part.width(), part.y() + part.height()});
    return data;
}

}  // namespace

// The context is held by reference and read at each record, so it must outlive the recorder. The
// frame is copied.
Recorder::Recorder(const Context& context, const RECT* frame, std::u16string_view path,
                   std::u16string description)
    : context_(context), path_(path), description_(std::move(description)) {
    if (frame) frame_ = *frame;
}

// While another metafile plays, the records that set up its coordinates are dropped, because
// toDevice() already contains their effect. The full transform is written before the next record
// instead.
void Recorder::writeBytes(Emr type, std::span<const BYTE> record, std::span<const BYTE> rest) {
    if (context_.state.outer) {
        if (placesOnly(type)) return;
        enterWorld(context_.toDevice());
    }
    append(type, record, rest);
    // Restoring brings back an older transform when the file is played, so what was written last
    // no longer holds. The next record then writes its transform again.
    if (type == Emr::RestoreContext) written_.reset();
}

// Writes the transform only if it differs from the last one written, which keeps runs of figures
// under one transform short. It must use append: writeBytes would drop this type as one that only
// places.
void Recorder::enterWorld(const QTransform& now) {
    if (written_ == now) return;
    const XFORM world = {static_cast<FLOAT>(now.m11()), static_cast<FLOAT>(now.m12()),
                         static_cast<FLOAT>(now.m21()), static_cast<FLOAT>(now.m22()),
                         static_cast<FLOAT>(now.dx()),  static_cast<FLOAT>(now.dy())};
    append(Emr::SetWorldTransform, Bytes().add(world), {});
    written_ = now;
}

// With MM_TEXT and both origins at 0, a page unit is one device pixel, so the world transforms
// written later can lead straight to the device. These records go through append because
// writeBytes may filter them out.
void Recorder::beginPlaying() {
    append(Emr::SaveContext, {}, {});
    append(Emr::SetMapMode, Bytes().add({MM_TEXT}), {});
    for (const Emr origin : {Emr::SetWindowOrg, Emr::SetViewportOrg}) append(origin, Bytes().add({0, 0}), {});
    written_.reset();
    writeLook();
}

// The order matters: extents take effect only in a mapping mode that allows them, so the mode
// comes first. In MM_ISOTROPIC the window extent must precede the viewport extent, which is
// adjusted to it.
void Recorder::writeState() {
    const State& state = context_.state;
    if (state.layout != 0) write(Emr::SetLayout, {state.layout});
    write(Emr::SetMapMode, {state.mapMode});
    if (state.mapMode == MM_ISOTROPIC || state.mapMode == MM_ANISOTROPIC) {
        write(Emr::SetWindowExt, {state.windowExtent.cx, state.windowExtent.cy});
        write(Emr::SetViewportExt, {state.viewportExtent.cx, state.viewportExtent.cy});
    }
    write(Emr::SetWindowOrg, {state.windowOrigin.x, state.windowOrigin.y});
    write(Emr::SetViewportOrg, {state.viewportOrigin.x, state.viewportOrigin.y});
    write(Emr::MoveTo, {state.position.x, state.position.y});
    // A world transform can be set only in the advanced graphics mode; in the other one there is
    // nothing to write.
    if (state.graphicsMode == GM_ADVANCED) writeRecord(Emr::SetWorldTransform, state.world);
    if (state.clip) selectClip(&*state.clip, RGN_COPY);
    writeLook();
}

// Colours, modes and objects, without anything about coordinates, so that beginPlaying can use it
// as well as writeState.
void Recorder::writeLook() {
    const State& state = context_.state;
    write(Emr::SetTextColor, {state.textColour});
    write(Emr::SetBkColor, {state.backColour});
    write(Emr::SetBkMode, {state.backMode});
    write(Emr::SetTextAlign, {state.textAlign});
    write(Emr::SetPolyFillMode, {state.fillMode});
    write(Emr::SetRop2, {state.operation});
    select(state.pen);
    select(state.brush);
    select(state.font);
}

void Recorder::endPlaying() {
    // -1 means the state saved last. That is the one from beginPlaying, provided that saves and
    // restores in between are paired.
    append(Emr::RestoreContext, Bytes().add({-1}), {});
}

// Sizes are rounded up to a multiple of four: a record of 8 bytes with 6 following takes 8 + 8 + 6
// = 22, so 24. resize fills the gap with zeros. The count goes into the file's header, so records
// must not reach data_ by another way.
void Recorder::append(Emr type, std::span<const BYTE> record, std::span<const BYTE> rest) {
    const std::size_t bytes = (kRecordHead + record.size() + rest.size() + 3) & ~std::size_t{3};
    const DWORD head[] = {static_cast<DWORD>(type), static_cast<DWORD>(bytes)};
    const std::size_t start = data_.size();
    data_.resize(start + bytes);
    std::memcpy(data_.data() + start, head, sizeof head);
    // An empty span may hold a null pointer, which memcpy must not get even for no bytes.
    if (!record.empty()) std::memcpy(data_.data() + start + kRecordHead, record.data(), record.size());
    if (!rest.empty())
        std::memcpy(data_.data() + start + kRecordHead + record.size(), rest.data(), rest.size());
    ++records_;
}

void Recorder::write(Emr type, std::initializer_list<std::int64_t> values) {
    writeBytes(type, Bytes().add(values));
}

/// What clipping hides doesn't count.
void Recorder::widen(QRectF area) {
    // Clips count by their bounding boxes, so the bounds may come out larger than what is really
    // visible, but not smaller.
    for (const auto& clip : {context_.state.clip, context_.state.limit})
        if (clip) area &= clip->boundingRect();
    if (!area.isEmpty()) bounds_ |= area;
}

// The pen reaches half its width to either side, taken at the larger scale. Width 4 at scale 2
// gives 4 pixels: 10 to 20 becomes 6 to 25. The extra pixel at right and bottom also keeps a level
// line with a pen of width 0 from being an empty area, which widen would ignore.
void Recorder::touch(const QRectF& area) {
    const double half = context_.state.pen->width * std::max(context_.scaleX(), context_.scaleY()) / 2;
    widen(area.adjusted(-half, -half, half + 1, half + 1));
}

// Takes logical coordinates and gives back the device box, not cut by the clip. Corners may come
// in any order.
QRectF Recorder::touchBox(const RECT& area) {
    const QRectF box = context_.toDevice().mapRect(
        QRectF(QPointF(area.left, area.top), QPointF(area.right, area.bottom)).normalized());
    widen(box);
    return box;
}

// The points are written in logical coordinates, but the box in device pixels. One coordinate
// outside 16 bits, such as 32768, makes the whole record wide, since a record can't mix both
// sizes.
void Recorder::points(Emr type, std::span<const POINT> points, std::span<const INT> counts) {
    QPolygonF placed;
    bool small = true;
    for (const POINT& point : points) {
        placed.push_back(context_.map(point.x, point.y));
        small = small && point.x == static_cast<SHORT>(point.x) && point.y == static_cast<SHORT>(point.y);
    }
    touch(placed.boundingRect());
    Bytes record;
    record.add(boxOf(placed.boundingRect()));
    if (!counts.empty()) record.add(static_cast<DWORD>(counts.size()));
    record.add(static_cast<DWORD>(points.size())).addAll(counts);
    for (const POINT& point : points)
        small ? record.add(POINTS{static_cast<SHORT>(point.x), static_cast<SHORT>(point.y)})
              : record.add(point);
    // Narrow types follow the wide ones at one fixed distance, so the same sum serves each figure.
    // It holds just for types that have a narrow form in that place.
    constexpr DWORD kToSmall = static_cast<DWORD>(Emr::PolyBezier16) - static_cast<DWORD>(Emr::PolyBezier);
    writeBytes(small ? static_cast<Emr>(static_cast<DWORD>(type) + kToSmall) : type, record);
}

void Recorder::bounded(Emr type, const QRectF& area) {
    touch(area);
    writeRecord(type, boxOf(area));
}

void Recorder::fillRegion(const QRegion& area, const std::shared_ptr<Brush>& brush) {
    const QRect box = area.boundingRect();
    const QRectF placed = touchBox({box.x(), box.y(), box.x() + box.width(), box.y() + box.height()});
    // This may write the brush's creation record, so it must happen before the record that refers
    // to the number.
    const DWORD number = numberOf(brush);
    const Bytes data = regionData(area);
    writeBytes(Emr::FillRegion,
               Bytes().add(boxOf(placed)).add({static_cast<std::int64_t>(data.size()), number}), data);
}

void Recorder::selectClip(const QRegion* area, int mode) {
    // With no region the data size is 0, and in mode RGN_COPY that lifts the clip when the file is
    // played.
    if (!area) return write(Emr::SelectClipRegion, {0, mode});
    const Bytes data = regionData(*area);
    writeBytes(Emr::SelectClipRegion, Bytes().add({static_cast<std::int64_t>(data.size()), mode}), data);
}

// The characters begin at 8 + 68 = 76, and the advances follow at the next multiple of four: five
// characters take 10 bytes, padded to 12, so the advances start at 88. The pen has no part in
// text, so the bounds grow by widen and not by touch.
void Recorder::text(const TextRecord& line, const QRectF& drawn, const QTransform& world) {
    widen(drawn);
    constexpr std::size_t kBefore = 68;  // up to the characters
    const std::size_t characters = (line.text.size() * sizeof(WCHAR) + 3) & ~std::size_t{3};
    const auto& device = *context_.device;
    // Hundredths of a millimetre for a logical unit: 320 mm across 1280 pixels at scale 1 give 25.
    // The lower limit of 1 avoids a division by zero.
    const auto hundredths = [&](int millimetres, int pixels, double scale) {
        return static_cast<FLOAT>(100.0 * device.capability(millimetres) /
                                  std::max(device.capability(pixels), 1) * scale);
    };
    Bytes record;
    record.add(boxOf(drawn)).add(line.graphicsMode);
    record.add(hundredths(HORZSIZE, HORZRES, context_.scaleX()))
        .add(hundredths(VERTSIZE, VERTRES, context_.scaleY()));
    record.add(line.reference)
        .add({static_cast<std::int64_t>(line.text.size()), static_cast<std::int64_t>(kRecordHead + kBefore),
              line.options});
    record.add(line.area).add(static_cast<DWORD>(kRecordHead + kBefore + characters));
    static_assert(16 + 4 + 8 + 8 + 12 + 16 + 4 == kBefore);
    Bytes rest;
    rest.addAll(std::span(std::as_const(line.text)));
    // Characters have two bytes, so a single zero is enough to reach the multiple of four.
    if (rest.size() < characters) rest.add(WCHAR{0});
    rest.addAll(std::span(line.advances));
    // The line brings its own transform, which may differ from the context's. That is why append
    // follows: writeBytes would put toDevice() in its place.
    if (context_.state.outer) enterWorld(world);
    append(Emr::ExtTextOutW, record, rest);
}

// A monochrome source gets the text and background colours of this moment as its table, so later
// changes of the context don't alter it. Others are stored with 24 bits and lose their alpha.
void Recorder::picture(const RECT& area, const Source& source, DWORD operation) {
    const QRectF placed = touchBox(area);
    const auto colour = [&](COLORREF ref) { return pixelOf(ref); };
    const State& state = context_.state;
    Stored stored;
    if (source.monochrome)
        stored = store(colouredCopy(source.picture, colour(state.textColour), colour(state.backColour)), 1,
                       {colour(state.textColour), colour(state.backColour)});
    else
        stored = store(source.picture, 24);
    // Whichever of both is mirrored, the picture's part is written upright and its place turned round.
    QRectF part = source.part.normalized();
    // A negative source width turns the target round: an area from 10 to 60 with a part of width
    // -20 is written as x 60 and width -50. Height goes the same way, and two mirrorings cancel
    // out.
    const int width = (area.right - area.left) * (source.part.width() < 0 ? -1 : 1);
    const int height = (area.bottom - area.top) * (source.part.height() < 0 ? -1 : 1);
    const int x = source.part.width() < 0 ? area.right : area.left,
              y = source.part.height() < 0 ? area.bottom : area.top;
    constexpr std::int64_t kBefore = 72, kStart = kRecordHead + kBefore;
    const auto head = static_cast<std::int64_t>(stored.head.size());
    Bytes record;
    // The part's top is converted to a distance from the bottom, as the rows are stored bottom-up.
    // In a picture 100 high, a part at 10 with height 30 gets 100 - 10 - 30 = 60.
    const int partHeight = pixelAt(part.height());
    record.add(boxOf(placed))
        .add({x, y, pixelAt(part.x()), source.picture.height() - pixelAt(part.y()) - partHeight,
              pixelAt(part.width()), partHeight});
    record.add({kStart, head, kStart + head, static_cast<std::int64_t>(stored.bits.size()), DIB_RGB_COLORS,
                operation, width, height});
    record.addAll(std::span<const BYTE>(stored.head));
    writeBytes(Emr::StretchDibits, record, stored.bits);
}

// Keeps 32 bits so that each pixel's alpha survives; the constant alpha of 255 adds no fading.
// Unlike in picture, the part's corner is counted from the top. The fields before the bitmap's
// head must add up to kBefore: 16 + 16 + 4 + 8 + 24 + 32 = 100.
void Recorder::blended(const RECT& area, const Source& source) {
    const QRectF placed = touchBox(area);
    const Stored stored = store(source.picture, 32);
    constexpr BLENDFUNCTION function = {AC_SRC_OVER, 0, 255, AC_SRC_ALPHA};
    constexpr std::int64_t kBefore = 100, kStart = kRecordHead + kBefore;
    const auto head = static_cast<std::int64_t>(stored.head.size());
    const QRect part = pixelsWithin(source.part.normalized());
    Bytes record;
    record.add(boxOf(placed))
        .add({area.left, area.top, area.right - area.left, area.bottom - area.top})
        .add(function);
    record.add({part.x(), part.y()}).add(XFORM{1, 0, 0, 1, 0, 0});
    record.add({0xFFFFFF, DIB_RGB_COLORS, kStart, head, kStart + head,
                static_cast<std::int64_t>(stored.bits.size()), part.width(), part.height()});
    record.addAll(std::span<const BYTE>(stored.head));
    writeBytes(Emr::AlphaBlend, record, stored.bits);
}

// A transfer without a source: offsets and sizes of the bitmap are 0, which tells the player to
// work with the brush and the destination alone.
void Recorder::pattern(const RECT& area, DWORD operation) {
    const QRectF placed = touchBox(area);
    Bytes record;
    record.add(boxOf(placed))
        .add({area.left, area.top, area.right - area.left, area.bottom - area.top, operation, 0, 0});
    record.add(XFORM{1, 0, 0, 1, 0, 0}).add({0xFFFFFF, 0, 0, 0, 0, 0});
    writeBytes(Emr::BitBlt, record);
}

// Vertices are mapped only for the box and written as given. Two rectangles fill 16 of the 24
// bytes reserved in `numbers`, and the rest stays zero. `mesh` must not be longer than that room.
void Recorder::gradient(std::span<const TRIVERTEX> vertices, std::span<const BYTE> mesh, DWORD meshes,
                        DWORD mode) {
    QPolygonF placed;
    for (const TRIVERTEX& vertex : vertices) placed.push_back(context_.map(vertex.x, vertex.y));
    widen(placed.boundingRect());
    Bytes record;
    record.add(boxOf(placed.boundingRect()))
        .add({static_cast<std::int64_t>(vertices.size()), meshes, mode})
        .addAll(vertices);
    // The room for a triangle is there for rectangles as well.
    std::vector<BYTE> numbers(meshes * sizeof(GRADIENT_TRIANGLE));
    std::memcpy(numbers.data(), mesh.data(), mesh.size());
    writeBytes(Emr::GradientFill, record, numbers);
}

// Kinds other than pen, brush and font are passed over silently. The object must not be null.
void Recorder::select(const std::shared_ptr<GraphicsObject>& object) {
    const UINT type = object->type();
    if (type != OBJ_PEN && type != OBJ_BRUSH && type != OBJ_FONT) return;
    const DWORD number = numberOf(object);
    write(Emr::SelectObject, {number});
}

// Stock objects need no creation record: the top bit marks them and the rest is the stock index,
// so BLACK_PEN, index 7, gives 0x80000007. Others are numbered from 1 in order of first use,
// because 0 stands for the metafile itself. No number is given back, so each stays valid to the
// end of the file.
DWORD Recorder::numberOf(const std::shared_ptr<GraphicsObject>& object) {
    constexpr DWORD kStock = 0x80000000;
    const auto* pen = dynamic_cast<const Pen*>(object.get());
    const auto* brush = dynamic_cast<const Brush*>(object.get());
    // What takes the context's colour is written anew each time, with that colour.
    if ((pen && pen->followsContext) || (brush && brush->followsContext)) {
        // The copy is an object of its own that numbers_ doesn't hold yet, so it gets a new number
        // and a new creation record even if the colour is unchanged.
        std::shared_ptr<GraphicsObject> coloured;
        if (pen) {
            auto copy = std::make_shared<Pen>();
            copy->colour = context_.state.penColour;
            coloured = std::move(copy);
        } else {
            auto copy = std::make_shared<Brush>();
            copy->colour = context_.state.brushColour;
            coloured = std::move(copy);
        }
        return numberOf(coloured);
    }
    if (object->stock)
        for (int i = 0; i <= DEFAULT_GUI_FONT; ++i)
            if (GetStockObject(i) == object->handle) return kStock | static_cast<DWORD>(i);
    const auto [found, fresh] = numbers_.try_emplace(object, static_cast<DWORD>(numbers_.size() + 1));
    const DWORD number = found->second;
    if (fresh) create(number, *object);
    return number;
}

// Writes the record that ties the number to the object's properties. Only the number and the font
// structure are filled in for a font; the remaining bytes stay zero.
void Recorder::create(DWORD number, const GraphicsObject& object) {
    if (const auto* pen = dynamic_cast<const Pen*>(&object)) return createPen(number, *pen);
    if (const auto* brush = dynamic_cast<const Brush*>(&object)) return createBrush(number, *brush);
    if (const auto* font = dynamic_cast<const Font*>(&object)) {
        constexpr std::size_t kBytes = 324;  // the number, the font, names and features that nobody needs
        std::vector<BYTE> record(kBytes);
        std::memcpy(record.data(), &number, sizeof number);
        std::memcpy(record.data() + sizeof number, &font->font, sizeof font->font);
        writeBytes(Emr::CreateFont, record);
    }
}

// The short form has no room for dash lengths or a filling, so it serves only cosmetic pens
// without lengths of their own.
void Recorder::createPen(DWORD number, const Pen& pen) {
    if (!pen.geometric() && pen.lengths.empty())
        return write(Emr::CreatePen, {number, pen.style & PS_STYLE_MASK, pen.width, 0, pen.colour});
    const auto lengths = static_cast<std::int64_t>(pen.lengths.size());
    const Brush* const fill = pen.fill.get();
    std::int64_t start = 0, head = 0, bits = 0;
    Stored stored;
    if (fill && !fill->pattern.isNull()) {
        stored = store(fill->pattern, 24);
        // The bitmap lies behind 44 bytes of fields and the lengths: with two dashes it starts at
        // 8 + 44 + 8 = 60. Without a pattern all offsets and sizes stay 0.
        start = static_cast<std::int64_t>(kRecordHead) + 44 + 4 * lengths;
        head = static_cast<std::int64_t>(stored.head.size());
        bits = static_cast<std::int64_t>(stored.bits.size());
    }
    Bytes record;
    record.add({number, start, head, start + head, bits, pen.style, pen.width});
    record.add(
        {fill ? fill->style : BS_SOLID, fill ? fill->colour : pen.colour, fill ? fill->hatch : 0, lengths});
    record.addAll(std::span<const DWORD>(pen.lengths)).addAll(std::span<const BYTE>(stored.head));
    writeBytes(Emr::ExtCreatePen, record, stored.bits);
}

void Recorder::createBrush(DWORD number, const Brush& brush) {
    if (brush.pattern.isNull())
        return write(Emr::CreateBrush, {number, brush.style, brush.colour, brush.hatch});
    // The table here is just black and white: a player takes the colours of a monochrome brush
    // from its context's text and background colours.
    const Stored stored =
        brush.monochrome ? store(brush.pattern, 1, {0xFF000000, 0xFFFFFFFF}) : store(brush.pattern, 24);
    constexpr std::int64_t kStart = kRecordHead + 24;
    const auto head = static_cast<std::int64_t>(stored.head.size());
    Bytes record;
    record.add(
        {number, DIB_RGB_COLORS, kStart, head, kStart + head, static_cast<std::int64_t>(stored.bits.size())});
    record.addAll(std::span<const BYTE>(stored.head));
    writeBytes(brush.monochrome ? Emr::CreateMonoBrush : Emr::CreateDibPatternBrush, record, stored.bits);
}

// Appends the closing record first, so that the sizes and counts in the header include it. Its 20
// is its own size: 8 bytes of head and three values. A second call would add another closing
// record.
std::vector<BYTE> Recorder::finish() {
    write(Emr::EndOfFile, {0, 0x10, 20});
    const Device& device = *context_.device;
    const auto measure = [&](int index) { return std::max(device.capability(index), 1); };
    ENHMETAHEADER header = {};
    header.iType = static_cast<DWORD>(Emr::Header);
    const std::size_t text = description_.size() * sizeof(WCHAR);
    // A description of 5 characters takes 10 bytes; with the 108 of the header that is 118,
    // rounded up to 120. The first record follows there.
    header.nSize = static_cast<DWORD>((sizeof header + text + 3) & ~std::size_t{3});
    header.rclBounds = boxOf(bounds_);
    header.dSignature = ENHMETA_SIGNATURE;
    header.nVersion = 0x10000;
    header.nBytes = static_cast<DWORD>(header.nSize + data_.size());
    // The header counts as a record but doesn't pass through append, hence the 1. The handle count
    // likewise includes number 0.
    header.nRecords = records_ + 1;
    header.nHandles = static_cast<WORD>(numbers_.size() + 1);
    header.nDescription = static_cast<DWORD>(description_.size());
    header.offDescription = description_.empty() ? 0 : sizeof header;
    header.szlDevice = {measure(HORZRES), measure(VERTRES)};
    header.szlMillimeters = {measure(HORZSIZE), measure(VERTSIZE)};
    header.szlMicrometers = {header.szlMillimeters.cx * 1000, header.szlMillimeters.cy * 1000};
    const double perX = 100.0 * header.szlMillimeters.cx / header.szlDevice.cx,
                 perY = 100.0 * header.szlMillimeters.cy / header.szlDevice.cy;
    const RECT& bounds = header.rclBounds;
    // Without a given frame the bounds are converted and rounded outwards. At 25 hundredths a
    // pixel, pixels 0 to 99 give 0 to 2500; the + 1 is there because the last pixel lies inside
    // the bounds.
    header.rclFrame = frame_.value_or(RECT{static_cast<LONG>(std::floor(bounds.left * perX)),
                                           static_cast<LONG>(std::floor(bounds.top * perY)),
                                           static_cast<LONG>(std::ceil((bounds.right + 1) * perX)),
                                           static_cast<LONG>(std::ceil((bounds.bottom + 1) * perY))});
    std::vector<BYTE> file(header.nSize);
    std::memcpy(file.data(), &header, sizeof header);
    std::memcpy(file.data() + sizeof header, description_.data(), text);
    file.insert(file.end(), data_.begin(), data_.end());
    return file;
}

// In GM_COMPATIBLE a box from 10 to 20 is written as 10 to 19. In GM_ADVANCED the edges count as
// part of the figure already, so nothing is taken off. `more` follows the box directly.
void Context::recordBox(Emr type, RECT box, std::initializer_list<std::int64_t> more) {
    if (!recorder) return;
    recorder->touch(
        toDevice().mapRect(QRectF(QPointF(box.left, box.top), QPointF(box.right, box.bottom)).normalized()));
    // In the file the right and bottom edge are inside.
    const int less = state.graphicsMode == GM_COMPATIBLE ? 1 : 0;
    recorder->writeBytes(type,
                         Bytes().add({box.left, box.top, box.right - less, box.bottom - less}).add(more));
}

// `from` serves only the bounds: the record holds just the end, and a player draws from its
// current position. That position must therefore have been recorded before.
void Context::recordLine(POINT from, POINT to) {
    if (!recorder) return;
    recorder->touch(QRectF(map(from.x, from.y), map(to.x, to.y)).normalized());
    recorder->write(Emr::LineTo, {to.x, to.y});
}

}  // namespace platform::draw
