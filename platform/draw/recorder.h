// Writes what is drawn into a metafile's context as records.
#pragma once

#include <wingdi.h>

#include <initializer_list>
#include <map>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include <QRectF>

#include "draw/metafile_records.h"
#include "draw/objects.h"

namespace platform::draw {

class Context;
struct Source;

class Recorder {
public:
    /// `frame` in hundredths of a millimetre; none: as large as what gets drawn.
    Recorder(const Context& context, const RECT* frame, std::u16string_view path, std::u16string description);

    /// A record of 32-bit values.
    void write(Emr type, std::initializer_list<std::int64_t> values);
    template <class Record>
    void writeRecord(Emr type, const Record& record) {
        writeBytes(type, {reinterpret_cast<const BYTE*>(&record), sizeof record});
    }
    /// The record proper and what follows it.
    void writeBytes(Emr type, std::span<const BYTE> record, std::span<const BYTE> rest = {});

    /// Figures of points; `counts` only where there are several. Wide forms are written when they must be.
    void points(Emr type, std::span<const POINT> points, std::span<const INT> counts = {});
    /// A record that holds the box of what it draws, given in device coordinates.
    void bounded(Emr type, const QRectF& area);
    void fillRegion(const QRegion& area, const std::shared_ptr<Brush>& brush);
    void selectClip(const QRegion* area, int mode);
    /// `drawn` in device coordinates. While another metafile plays, `world` leads there from the line's own.
    void text(const TextRecord& line, const QRectF& drawn, const QTransform& world);
    /// Transfers become pictures of their own: the other context is gone when the file is played.
    void picture(const RECT& area, const Source& source, DWORD operation);
    void blended(const RECT& area, const Source& source);
    void pattern(const RECT& area, DWORD operation);
    void gradient(std::span<const TRIVERTEX> vertices, std::span<const BYTE> mesh, DWORD meshes, DWORD mode);

    void select(const std::shared_ptr<GraphicsObject>& object);
    /// What the context was set to before the recording began.
    void writeState();

    /// Around another metafile that plays into this one. Its coordinates are more than records can tell: each
    /// figure gets a world transform of its own, on a page that counts the device's pixels.
    void beginPlaying();
    void endPlaying();

    /// Widens the picture by what the pen draws along an area; device coordinates.
    void touch(const QRectF& area);
    bool hasDrawn() const { return !bounds_.isEmpty(); }
    /// The whole file.
    std::vector<BYTE> finish();
    const std::u16string& path() const { return path_; }

private:
    void writeLook();
    DWORD numberOf(const std::shared_ptr<GraphicsObject>& object);
    void create(DWORD number, const GraphicsObject& object);
    void createPen(DWORD number, const Pen& pen);
    void createBrush(DWORD number, const Brush& brush);
    QRectF touchBox(const RECT& area);
    void append(Emr type, std::span<const BYTE> record, std::span<const BYTE> rest);
    void widen(QRectF area);
    void enterWorld(const QTransform& world);

    const Context& context_;
    std::vector<BYTE> data_;
    DWORD records_ = 0;
    // Objects are kept, so that no later one can take the place of another at its address.
    std::map<std::shared_ptr<GraphicsObject>, DWORD> numbers_;
    QRectF bounds_;
    std::optional<QTransform> written_;  // the last one while playing
    std::optional<RECT> frame_;
    std::u16string path_;
    std::u16string description_;
};

}  // namespace platform::draw
