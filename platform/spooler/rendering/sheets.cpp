/*
 * Turns sides painted in the device's pixels into pages of the job's PDF, numbered PNG files or
 * small BMP previews. For each side begin gives the canvas, the caller paints on it, and end adds
 * the finishing and stores the result; finish closes the whole. PNG files that weren't finished
 * are deleted with their object, previews in any case. Picture limits the resolution and applies
 * mirror, inks and negative to the pixels; a PDF page takes that way only for a negative or a
 * device with two resolutions.
 */
#include "spooler/rendering/sheets.h"

#include <winbase.h>

#include <malloc.h>
#include <algorithm>
#include <cmath>
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <span>

#include <QBuffer>
#include <QImage>
#include <QIODevice>
#include <QPageLayout>
#include <QPdfWriter>

#include "draw/canvas.h"
#include "draw/device.h"
#include "kernel/machine.h"
#include "kernel/text.h"
#include "spooler/jobs.h"

namespace fs = std::filesystem;

namespace platform::spooler {
namespace {

/// Metres of paper from a roll would fill the memory at the usual resolution.
int dpiWithin(double mostPixels, int usualDpi, const SheetFormat& format) {
    // The paper has mostPixels at the root of mostPixels per square inch. Within 1 << 26 pixels A4
    // would allow 833 dpi and keeps 300, while 0.9 by 5 metres from a roll gets 98.
    constexpr double kMicrometresPerInch = 25400;
    const double squareInches =
        format.paper.cx / kMicrometresPerInch * (format.paper.cy / kMicrometresPerInch);
    return static_cast<int>(std::min<double>(usualDpi, std::sqrt(mostPixels / squareInches)));
}
constexpr double kMostPixels = 1 << 26;
constexpr int kUsualDpi = 300;

/// A picture of a side that is no finer than needed. It is painted on in the device's pixels all the same.
class Picture {
public:
    // The finer of the two resolutions sets the scale, which never exceeds 1. A device of 600 dpi
    // and a limit of 300 give 0.5, so A4 with 4961 by 7016 pixels becomes an image of 2481 by
    // 3508; the pixel ratio lets painters keep the device's coordinates.
    Picture(const SheetFormat& format, int mostDpi)
        : format_(format),
          scale_(std::min(1.0, static_cast<double>(mostDpi) / std::max(format.dpiX, format.dpiY))) {
        const QSize size = format.physical();
        image_ = QImage(qCeil(size.width() * scale_), qCeil(size.height() * scale_), QImage::Format_RGB32);
        image_.setDevicePixelRatio(scale_);
        image_.fill(Qt::white);
    }
    QPaintDevice* canvas() { return &image_; }
    /// The finished picture, with square pixels.
    QImage take(const Finishing& finishing) {
        // Works once, since the image is moved out. Mirror and inks come before the scaling, while
        // the printable part can still be found by scale_; the finishing comes later, so that it
        // is neither mirrored nor inverted.
        draw::finishDrawing(&image_);
        QImage picture = std::move(image_);
        picture.setDevicePixelRatio(1);
        if (format_.mirrored || format_.negative || format_.inks.changeColours()) changePrinted(picture);
        // With 1200 by 600 dpi and a limit of 300 the image has 300 by 150, so its height is
        // doubled.
        if (format_.dpiX != format_.dpiY)
            picture = picture.scaled(picture.width(), picture.height() * format_.dpiX / format_.dpiY,
                                     Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
        const int perMetre = qRound(format_.dpiX * scale_ / 0.0254);
        if (!finishing.isNone()) {
            QPainter painter(&picture);
            finishing.draw(painter, format_.dpiX * scale_);
        }
        picture.setText(kPictureMark, kPictureMark);
        picture.setDotsPerMeterX(perMetre);
        picture.setDotsPerMeterY(perMetre);
        return picture;
    }

private:
    /// The device leaves the paper's edges as they are.
    void changePrinted(QImage& picture) const {
        // The mirror's axis is the middle of the printable part, not of the paper. Rounding may
        // reach past the image, hence the intersection before rows are touched.
        const QRect inner = format_.printable();
        const QRect printed =
            QRectF(inner.x() * scale_, inner.y() * scale_, inner.width() * scale_, inner.height() * scale_)
                .toRect() &
            picture.rect();
        for (int y = printed.top(); y <= printed.bottom(); ++y) {
            const std::span row(reinterpret_cast<QRgb*>(picture.scanLine(y)) + printed.left(),
                                static_cast<std::size_t>(printed.width()));
            if (format_.mirrored) std::ranges::reverse(row);
            if (format_.inks.changeColours())
                for (QRgb& pixel : row) pixel = format_.inks.printed(pixel);
            if (format_.negative)
                for (QRgb& pixel : row) pixel ^= 0xFFFFFF;
        }
    }

    const SheetFormat format_;
    const double scale_;
    QImage image_;
};

/// Lets the PDF writer write into the job's output.
class OutputStream : public QIODevice {
public:
    explicit OutputStream(JobOutput& output) : output_(output) { open(WriteOnly); }
    bool isSequential() const override { return true; }
    bool sound() const { return sound_; }

protected:
    qint64 readData(char*, qint64) override { return -1; }
    qint64 writeData(const char* data, qint64 bytes) override {
        // One failed write makes each later one fail without reaching the output, so PdfSheets can
        // ask for the result once a side or the job is complete.
        sound_ = sound_ && output_.write(data, static_cast<std::size_t>(bytes)) == ERROR_SUCCESS;
        return sound_ ? bytes : -1;
    }

private:
    JobOutput& output_;
    bool sound_ = true;
};

/// The PDF writer takes buffers of ten megabytes for each page. Given back to the system and asked for anew,
/// they would cost as much as drawing the page.
void keepLargeBuffers() {
    constexpr int kMegabyte = 1 << 20;
    // Holds for the whole process: blocks below 32 megabytes come from the heap instead of
    // mappings of their own, and up to 64 free megabytes at its end are kept.
    mallopt(M_MMAP_THRESHOLD, 32 * kMegabyte);
    mallopt(M_TRIM_THRESHOLD, 64 * kMegabyte);
}

class PdfSheets : public Sheets {
public:
    explicit PdfSheets(Job& job) : stream_(job.output("pdf")), writer_(&stream_) {
        keepLargeBuffers();
        writer_.setTitle(QString::fromStdU16String(job.ticket().document));
        writer_.setCreator(QString::fromStdU16String(job.ticket().printer));
    }
    ~PdfSheets() override { draw::finishDrawing(&writer_); }

    QPaintDevice* begin(const SheetFormat& format) override {
        constexpr double kMicrometresPerPoint = 25400.0 / 72;
        // A4 gives 595.28 by 841.89 points, and ExactMatch keeps Qt from choosing a standard size
        // close by. The layout is portrait even for landscape formats, whose width and height are
        // already exchanged. It must be set before the page begins.
        const QSizeF points(format.paper.cx / kMicrometresPerPoint, format.paper.cy / kMicrometresPerPoint);
        writer_.setPageLayout(QPageLayout(QPageSize(points, QPageSize::Point, {}, QPageSize::ExactMatch),
                                          QPageLayout::Portrait, QMarginsF(), QPageLayout::Point));
        writer_.setResolution(format.dpiX);
        // The painter makes the first page, even when nothing gets drawn on it.
        if (pages_++ == 0)
            draw::Painting(&writer_).painter();
        else
            writer_.newPage();
        // A page has one resolution: where the device has two, a picture takes their difference. Nor does the
        // writer know negatives.
        if (format.dpiX != format.dpiY || format.negative)
            return picture_.emplace(format, dpiWithin(kMostPixels, kUsualDpi, format)).canvas();
        // Needed without a mirror too, as it also switches off the one of the page before.
        mirrorPage(format);
        return &writer_;
    }
    bool end(const Finishing& finishing) override {
        if (!picture_ && finishing.isNone()) return stream_.sound();
        draw::Painting painting(&writer_);
        QPainter& painter = painting.painter();
        // Takes away the mirror and any transformation that the drawing left, as the clip goes
        // below, so that picture and finishing land on the whole page the right way round.
        painter.resetTransform();
        painter.setClipping(false);
        if (picture_) {
            const QImage picture = picture_->take(finishing);
            painting.pictures().paint(painter, QRectF(0, 0, writer_.width(), writer_.height()), picture,
                                      picture.rect());
            picture_.reset();
        } else {
            finishing.draw(painter, writer_.resolution());
        }
        return stream_.sound();
    }
    bool finish() override {
        draw::finishDrawing(&writer_);
        return pages_ > 0 && stream_.sound();
    }

private:
    /// The page that begins is painted on through a mirror, so that its letters stay letters.
    void mirrorPage(const SheetFormat& format) {
        draw::Painting painting(&writer_);
        QPainter& painter = painting.painter();
        const QRect whole({}, format.physical()), inner = format.printable();
        painter.setWindow(whole);
        // The negative width counts x backwards from left + right + 1. For a printable part from
        // 100 with a width of 4700, right is 4799, so x = 100 lands on 4800 and 4800 on 100.
        painter.setViewport(inner.left() + inner.right() + 1, 0, -whole.width(), whole.height());
        painter.setViewTransformEnabled(format.mirrored);
    }

    // Declared before writer_, which writes into it and therefore must be destroyed first.
    OutputStream stream_;
    QPdfWriter writer_;
    std::optional<Picture> picture_;
    int pages_ = 0;
};

/// Pictures in files of their own.
class PictureSheets : public Sheets {
public:
    explicit PictureSheets(int dpi, double mostPixels = kMostPixels) : dpi_(dpi), mostPixels_(mostPixels) {}
    QPaintDevice* begin(const SheetFormat& format) override {
        // Counted as soon as the side begins, so that removeAll also covers one that never ends.
        ++sides_;
        return picture_.emplace(format, dpiWithin(mostPixels_, dpi_, format)).canvas();
    }
    bool end(const Finishing& finishing) override {
        const QImage picture = picture_->take(finishing);
        picture_.reset();
        return save(picture, fileOf(sides_));
    }

protected:
    virtual fs::path fileOf(int side) const = 0;
    virtual bool save(const QImage& picture, const fs::path& file) = 0;
    // Has to be called by the destructors of the derived classes: in this class's own, their
    // fileOf would be gone.
    void removeAll() const {
        std::error_code ignored;
        for (int side = 1; side <= sides_; ++side) fs::remove(fileOf(side), ignored);
    }
    int sides_ = 0;

private:
    const int dpi_;
    const double mostPixels_;
    std::optional<Picture> picture_;
};

class PngSheets : public PictureSheets {
    // At 300 dpi A0 has about 140 million pixels; within kMostPixels it would get only 208 dpi.
    static constexpr double kMostPrinted = 1.6e8;  // the largest single sheets keep the usual resolution

public:
    explicit PngSheets(JobOutput& output)
        : PictureSheets(kUsualDpi, kMostPrinted),
          output_(output),
          partial_(output.partialFile()),
          final_(output.finalFile()) {}
    ~PngSheets() override {
        if (!finished_) removeAll();
    }
    int repeatable() const override { return sides_; }
    // Copies the bytes of a completed file as a new side at the end: with three sides so far, a
    // repeated side 2 becomes file 4. A file that is empty or can't be read adds no side.
    bool repeat(int side) override {
        std::ifstream file(fileOf(side), std::ios::binary);
        const std::string whole{std::istreambuf_iterator<char>(file), {}};
        return !whole.empty() &&
               output_.writeFile(fileOf(++sides_), whole.data(), whole.size()) == ERROR_SUCCESS;
    }
    bool finish() override {
        // The first side's file is the job's own, which the job names when it is done.
        std::error_code error;
        // Stops at the first name that can't be given; finished_ then stays false, and the
        // destructor removes the partial files that are left.
        for (int side = 2; side <= sides_ && !error; ++side)
            fs::rename(fileOf(side), fileOfSide(final_, side), error);
        finished_ = !error && sides_ > 0;
        return finished_;
    }

protected:
    fs::path fileOf(int side) const override { return fileOfSide(partial_, side); }
    /// By way of memory: the picture's writer can't say what the disk lacks.
    bool save(const QImage& picture, const fs::path& file) override {
        QBuffer whole;
        return picture.save(&whole, "PNG") &&
               output_.writeFile(file, whole.data().constData(), static_cast<std::size_t>(whole.size())) ==
                   ERROR_SUCCESS;
    }

private:
    JobOutput& output_;
    const fs::path partial_, final_;
    bool finished_ = false;
};

class PreviewSheets : public PictureSheets {
public:
    explicit PreviewSheets(DWORD job) : PictureSheets(96), job_(job) {}
    ~PreviewSheets() override { removeAll(); }
    bool finish() override { return true; }

protected:
    fs::path fileOf(int side) const override {
        char name[64];
        // Job 7 and side 3 give [j0007]-[p03].bmp; the folder already ends in a backslash.
        std::snprintf(name, sizeof name, "[j%04u]-[p%02d].bmp", job_, side);
        WCHAR folder[MAX_PATH + 1] = {};
        GetTempPathW(MAX_PATH, folder);
        return hostPath(folder + toUtf16(name));
    }
    bool save(const QImage& picture, const fs::path& file) override {
        return picture.save(QString::fromStdString(file.string()), "BMP");
    }

private:
    const DWORD job_;
};

}  // namespace

QImage finishedSide(const SheetFormat& format, int mostDpi, const std::function<void(QPaintDevice*)>& paint) {
    Picture picture(format, mostDpi);
    paint(picture.canvas());
    return picture.take({});
}

fs::path fileOfSide(const fs::path& first, int side) {
    if (side == 1) return first;
    // Only the last extension is split off: plan.v1.png becomes plan.v1-2.png.
    fs::path name = first.stem();
    name += "-" + std::to_string(side);
    name += first.extension();
    return first.parent_path() / name;
}

std::unique_ptr<Sheets> printedSheets(Job& job) {
    const std::u16string& name = job.ticket().outputFile;
    // The length is tested first, since substr would throw for a name of fewer than four
    // characters; one that is only ".png" gets a PDF.
    if (name.size() > 4 && equalNoCase(std::u16string_view(name).substr(name.size() - 4), u".png"))
        return std::make_unique<PngSheets>(job.output("png"));
    return std::make_unique<PdfSheets>(job);
}

std::unique_ptr<Sheets> previewSheets(DWORD job) {
    return std::make_unique<PreviewSheets>(job);
}

}  // namespace platform::spooler
