// Bitmaps: 32-bit pixels inside, whatever depth callers asked for, and memory that callers write themselves.
#pragma once

#include "draw/dib.h"
#include "draw/objects.h"

namespace platform::draw {

class Context;

class Bitmap : public GraphicsObject {
public:
    Bitmap(int width, int height, int bitsPerPixel);
    /// One whose memory callers see; the record and the colour table come from the caller.
    explicit Bitmap(const DibFormat& format);
    ~Bitmap() override;

    UINT type() const override { return OBJ_BITMAP; }
    int describe(int bytes, void* record) const override;

    /// Black and white only, whose colours a context chooses when it copies them.
    bool monochrome() const { return depth_ == 1 && !memory_; }
    int depth() const { return depth_; }
    QImage& image() { return image_; }
    BYTE* memory() const { return memory_.get(); }

    /// Before anyone uses the pixels: takes over what callers wrote into the memory.
    void takeFromMemory();
    /// After drawing.
    void putIntoMemory();

    const Context* selectedIn = nullptr;
    bool drawnFor96 = false;  // a resource: controls show it larger on a finer screen

private:
    int depth_;
    DibFormat format_;
    std::unique_ptr<BYTE[]> memory_;
    bool direct_ = false;  // the picture lies in the memory itself
    QImage image_;
};

/// A black and white picture in two other colours.
QImage colouredCopy(const QImage& picture, QRgb black, QRgb white);

}  // namespace platform::draw
