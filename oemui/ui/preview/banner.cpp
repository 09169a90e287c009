// Continuous paper as it comes out: three panels, folded to and fro, with their pages.
#include <algorithm>
#include <array>

#include "preview/colours.h"
#include "preview/special_pages.h"

namespace preview {
namespace {

constexpr Pen kDots{kBlack, 1, true};

/// Its corners, from the first one on along the upper edge.
using Panel = std::array<POINT, 4>;

// Divides the page into thirds, stacked in portrait and side by side otherwise. The order of
// adding is the order of painting, so a panel comes before its pages, its crease and the shadows.
class Banner {
public:
    // The scene is held by reference and has to outlive this object; addBanner() uses it up within
    // one statement.
    explicit Banner(const Scene& scene)
        : scene(scene),
          portrait(scene.layout.portrait),
          L(scene.layout.page.left),
          T(scene.layout.page.top),
          W(widthOf(scene.layout.page)),
          H(heightOf(scene.layout.page)) {}

    void add() {
        for (int number = 1; number <= 3; ++number) {
            const Panel panel = panelAt(number);
            scene.add(Shape{{panel.begin(), panel.end()}, kWhite, Pen{}});
            addPages(panel, number);
            if (number > 1) {
                // The edge shared with the panel before: the upper one in portrait, the left one
                // otherwise.
                const POINT end = portrait ? panel[1] : panel[3];
                // White goes first, so that the outline already drawn there doesn't fill the gaps
                // between the dots.
                scene.add(Stroke{panel[0], end, Pen{kWhite}});
                scene.add(Stroke{panel[0], end, kDots});
            }
            addShadows();
        }
    }

private:
    /// The middle one leans the other way.
    Panel panelAt(int number) const {
        // In portrait, a page of 90 by 120 at 0, 0 gives w = 30 and h = 40. Panel 1 runs from (30,
        // 0) and (89, 0) down to (60, 39) and (0, 39), panel 2 from there to (89, 80) and (30,
        // 80), and panel 3 leans like the first. The - 1 keeps the far edges inside the page,
        // whose right and bottom lie just outside it.
        const LONG w = W / 3, h = H / 3, before = number - 1;
        if (portrait && number == 2)
            return {{{L, T - 1 + h}, {L + 2 * w, T - 1 + h}, {L - 1 + W, T + 2 * h}, {L + w, T + 2 * h}}};
        if (portrait)
            return {{{L + w, T + h * before},
                     {L - 1 + W, T + h * before},
                     {L + 2 * w, T - 1 + h * number},
                     {L, T - 1 + h * number}}};
        if (number == 2)
            return {{{L + w, T + h}, {L + 2 * w, T}, {L + 2 * w, T - 1 + 2 * h}, {L + w, T - 1 + H}}};
        return {{{L + w * before, T},
                 {L + w * number, T + h},
                 {L + w * number, T - 1 + H},
                 {L + w * before, T - 1 + 2 * h}}};
    }

    /// Where something lies, in parts of the panel: along its first edge and away from that.
    static POINT at(const Panel& p, double along, double below) {
        // The panels are parallelograms, so the first, second and fourth corners are enough. Along
        // 0 and below 0 is the first corner, 1 and 1 the third.
        return {static_cast<LONG>(p[0].x + along * (p[1].x - p[0].x) + below * (p[3].x - p[0].x)),
                static_cast<LONG>(p[0].y + along * (p[1].y - p[0].y) + below * (p[3].y - p[0].y))};
    }

    void addPages(const Panel& panel, int number) const {
        constexpr int kPages = 5, kLines = 4, kSlants[] = {-35, 35, -20};
        // Three or four pixels as a part of the panel's height, because at() takes parts: 39
        // pixels in portrait give 3 / 39, which at() turns back into 3. The panel must therefore
        // have some height.
        const double step = (portrait ? 3.0 : 4.0) / (panel[3].y - panel[0].y);
        Label label;
        label.degrees = portrait ? kSlants[number - 1] : number == 2 ? 5 : -5;
        label.face = u"Arial";
        label.weight = FW_SEMIBOLD;
        label.height = -kDotsPerInch / 6;
        label.colour = kBlue;
        label.outlined = true;
        label.within = scene.layout.page;
        for (int half = 0; half < 2; ++half) {
            // Panel 1 gets pages 1 and 2, panel 2 gets 3 and 4. Panel 3 gets 5 and leaves its
            // second half empty, as 6 is more than kPages.
            const int page = 2 * number - 1 + half;
            if (page > kPages) return;
            const double top = (portrait ? 0.18 : 0.2) + half * 0.45;
            // One character is enough as long as kPages stays below 10.
            label.text.assign(1, static_cast<WCHAR>(u'0' + page));
            label.middle = at(panel, 0.2, top + 2 * step);
            scene.add(label);
            for (int i = 0; i < kLines; ++i)
                scene.add(Stroke{at(panel, 0.45, top + i * step), at(panel, 0.9, top + i * step), Pen{}});
        }
    }

    void addShadows() const {
        const COLORREF colour = inked(scene.settings, kGrey);
        const LONG w = W / 3, h = H / 3;
        const auto shadow = [&](std::vector<POINT> corners) {
            scene.add(Shape{std::move(corners), colour, Pen{}});
        };
        // The shadow lies under the lower edge of the middle panel, which rises to the right.
        if (!portrait)
            return shadow({{L + w, T - 2 + H},
                           {L + 2 * w, T + 2 * h},
                           {L + 6 + 2 * w, T + 3 + 2 * h},
                           {L + 9 + w, T - 2 + H}});
        // In portrait the first shadow fills the notch at the right where panels 1 and 2 meet, and
        // the second follows the right edge of panel 3.
        shadow({{L - 1 + W, T}, {L + 2 * w, T + h}, {L - 1 + W, T + 2 * h}, {L + 5 + 2 * w, T + h}});
        shadow({{L - 1 + W, T + 2 * h}, {L + 5 + 2 * w, T - 5 + 3 * h}, {L + 8 + 2 * w, T - 5 + 3 * h}});
    }

    const Scene& scene;
    const bool portrait;
    const LONG L, T, W, H;
};

}  // namespace

void addBanner(const Scene& scene) {
    Banner(scene).add();
}

}  // namespace preview
