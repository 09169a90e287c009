// Pictures on a document's pages: which of them may lose detail, and one copy of those that come again.
#pragma once

#include <QCache>
#include <QImage>

class QPainter;

namespace platform::draw {

class PaperPictures {
public:
    /// Fills an area with a part of the picture. Anything but a document is painted on as usual.
    void paint(QPainter& painter, const QRectF& area, const QImage& picture, const QRectF& part);

private:
    struct Known {
        QImage picture;
        bool exact;  // letters, edges or single pixels would suffer from what packs photographs
    };
    /// The document knows a picture again by its object, not by what it shows.
    Known known(const QImage& picture);

    static constexpr int kKilobytes = 128 << 10;
    QCache<std::size_t, Known> known_{kKilobytes};
};

}  // namespace platform::draw
