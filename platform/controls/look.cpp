/*
 * Gives controls one shared Qt style, a palette from the system colours, and fonts and measures
 * fitting the screen. Painting goes through paintStyled() and questions through askStyle(); both
 * hold the same lock while their callback uses the style. The style, the palette and the measuring
 * image are each built at first use and then kept.
 */
#include "controls/look.h"

#include <mutex>

#include <QPainter>
#include <QStyle>
#include <QStyleFactory>
#include <QStyleOption>

#include "draw/device.h"
#include "draw/fonts.h"
#include "kernel/text.h"

namespace platform::controls {

namespace {

// The style is one object for all threads, and none of its calls expects company.
std::recursive_mutex styleInUse;

// Callers must hold styleInUse for as long as they use the reference. Graphics are set up before
// the factory is asked for a style.
QStyle& style() {
    static QStyle* const fusion = [] {
        draw::ensureGraphics();
        return QStyleFactory::create("Fusion");
    }();
    return *fusion;
}

QPalette makePalette() {
    const auto system = [](int index) { return colourOf(GetSysColor(index)); };
    // Qt derives the remaining shades from this button colour. Setting a role without a group
    // covers all groups, so the disabled colours have to be set after the general ones.
    QPalette colours(system(COLOR_BTNFACE));
    colours.setColor(QPalette::Window, system(COLOR_BTNFACE));
    colours.setColor(QPalette::Base, system(COLOR_WINDOW));
    colours.setColor(QPalette::Highlight, system(COLOR_HIGHLIGHT));
    colours.setColor(QPalette::HighlightedText, system(COLOR_HIGHLIGHTTEXT));
    for (const auto role : {QPalette::Text, QPalette::WindowText, QPalette::ButtonText}) {
        colours.setColor(role, system(COLOR_WINDOWTEXT));
        colours.setColor(QPalette::Disabled, role, system(COLOR_GRAYTEXT));
    }
    colours.setColor(QPalette::Disabled, QPalette::Base, system(COLOR_BTNFACE));
    // What is chosen there stays readable.
    colours.setColor(QPalette::Disabled, QPalette::Highlight, system(COLOR_BTNFACE).darker(110));
    colours.setColor(QPalette::Disabled, QPalette::HighlightedText, system(COLOR_GRAYTEXT));
    return colours;
}

}  // namespace

QColor colourOf(COLORREF colour) {
    return {GetRValue(colour), GetGValue(colour), GetBValue(colour)};
}

QString shown(std::u16string_view text) {
    return QString::fromUtf16(text.data(), static_cast<qsizetype>(text.size()));
}

const QPalette& palette() {
    static const QPalette colours = makePalette();
    return colours;
}

QFont fontOf(HFONT font) {
    LOGFONTW record{};
    // A null handle, or one GetObjectW can't read, ends at the stock dialog font.
    if (!font || !GetObjectW(font, sizeof record, &record)) {
        GetObjectW(GetStockObject(DEFAULT_GUI_FONT), sizeof record, &record);
    }
    return draw::realFont(record, 1, false)->font;
}

QFontMetrics metricsOf(const QFont& font) {
    // The single pixel only carries the screen's resolution, by which Qt turns point sizes into
    // pixels. At 96 dots per inch, 96 / 0.0254 rounds to 3780 dots per metre.
    static const QImage screen = [] {
        QImage pixel(1, 1, QImage::Format_RGB32);
        const double perMetre = draw::screenCapability(LOGPIXELSX) / 0.0254;
        pixel.setDotsPerMeterX(qRound(perMetre));
        pixel.setDotsPerMeterY(qRound(perMetre));
        return pixel;
    }();
    return QFontMetrics(font, &screen);
}

void paintStyled(HDC context, const std::function<void(QPainter&, QStyle&)>& paint) {
    draw::paintWith(context, [&](QPainter& painter) {
        // The mutex is recursive, so the callback may itself call askStyle() or metric() on this
        // thread. Saving the painter keeps the callback's pen, font and transformation from
        // reaching later painting.
        const std::lock_guard alone(styleInUse);
        painter.save();
        paint(painter, style());
        painter.restore();
    });
}

void askStyle(const std::function<void(QStyle&)>& ask) {
    const std::lock_guard alone(styleInUse);
    ask(style());
}

int metric(int pixelMetric) {
    int result = 0;
    QStyleOption option;
    // Style measures can depend on the font, so they are asked for with the dialog font at screen
    // resolution.
    option.fontMetrics = metricsOf(fontOf(nullptr));
    askStyle([&](QStyle& style) {
        result = style.pixelMetric(static_cast<QStyle::PixelMetric>(pixelMetric), &option);
    });
    return result;
}

QSize textSize(const QFont& font, std::u16string_view text, int width) {
    const QFontMetrics metrics(font);
    // Empty text has no width but keeps the height of a line.
    if (text.empty()) return {0, metrics.height()};
    // An ampersand that marks a mnemonic isn't measured as a character. Without a positive width
    // nothing wraps, and 0x7FFF serves as ample room.
    const int flags = Qt::TextShowMnemonic | (width > 0 ? Qt::TextWordWrap : 0);
    const QSize size =
        metrics.boundingRect(QRect(0, 0, width > 0 ? width : 0x7FFF, 0x7FFF), flags, shown(text)).size();
    return {size.width() + 1, size.height()};
}

void drawLine(QPainter& painter, const QRect& area, const QFont& font, std::u16string_view text,
              bool rightToLeft) {
    painter.setFont(font);
    painter.setLayoutDirection(rightToLeft ? Qt::RightToLeft : Qt::LeftToRight);
    // AlignAbsolute below is needed because Qt would otherwise swap left and right again under a
    // right-to-left layout.
    const Qt::Alignment side = rightToLeft ? Qt::AlignRight : Qt::AlignLeft;
    const QString line = QFontMetrics(font).elidedText(shown(text), Qt::ElideRight, area.width());
    painter.drawText(area, static_cast<int>(side | Qt::AlignAbsolute | Qt::AlignVCenter) | Qt::TextSingleLine,
                     line);
}

}  // namespace platform::controls
