// Shared use of what is painted on: one painter for each canvas, however many contexts are open on it.
#pragma once

#include <memory>

#include <QPainter>

#include "draw/paper_pictures.h"

class QImage;

namespace platform::draw {

/// Exclusive use of a canvas while this lives. It may be nested on one thread, then all share one painter.
class Painting {
public:
    explicit Painting(QPaintDevice* canvas);
    ~Painting();
    Painting(const Painting&) = delete;
    Painting& operator=(const Painting&) = delete;

    QPainter& painter();
    /// How pictures get onto a document's pages.
    PaperPictures& pictures();
    /// The canvas's pixels, 32 bits each; null when it has none (a page of a document).
    QImage* image() const;

private:
    struct Shared;
    friend void finishDrawing(QPaintDevice* canvas);
    std::shared_ptr<Shared> shared_;
};

}  // namespace platform::draw
