// Staples, with a band along the stapled edge. Some units staple in a corner only and have pictures of their
// own.
#include <algorithm>

#include "preview/marks.h"

namespace preview {
namespace {

constexpr Pen kStaple{kBlack, 2};

/// The sheet's edges, and figures measured from them.
class Stapled {
public:
    // Takes the edges from the sheet as it is laid out, after blank ends are cut. Keeps a
    // reference to the scene, which has to outlive this object.
    explicit Stapled(const Scene& scene)
        : scene(scene),
          L(scene.layout.sheet.left),
          T(scene.layout.sheet.top),
          R(scene.layout.sheet.right),
          B(scene.layout.sheet.bottom),
          W(R - L),
          H(B - T) {}

    void ordinary(int code, bool opposite) const;
    void inCorner(int code, bool opposite) const;
    void mailbox(int code, bool opposite) const;

private:
    void band(LONG left, LONG top, LONG right, LONG bottom) const {
        scene.add(Box{{left, top, right, bottom}, kGreen, {}});
    }
    // The bands begin one pixel inside the sheet, which leaves its outermost pixels as they are.
    void alongLeft() const { band(L + 1, T + 1, L + 7, B - 1); }
    void alongRight() const { band(R - 7, T + 1, R - 1, B - 1); }
    void alongTop() const { band(L + 1, T + 1, R - 1, T + 7); }
    void alongBottom() const { band(L + 1, B - 8, R - 1, B - 1); }
    void alongSide(bool right) const { right ? alongRight() : alongLeft(); }

    void staple(POINT from, POINT to) const { scene.add(Stroke{from, to, kStaple}); }
    // A negative length runs up from `y`, so that staples near the lower edge can be measured from
    // it; level() does the same to the left.
    void upright(LONG x, LONG y, LONG length = 4) const { staple({x, y}, {x, y + length}); }
    void level(LONG x, LONG y, LONG length = 4) const { staple({x, y}, {x + length, y}); }
    void sixStaples(LONG x) const;
    void customZone(bool right) const;

    const Scene& scene;
    // The order matters: members are initialised as declared here, and W and H are calculated from
    // the four before them.
    const LONG L, T, R, B, W, H;
};

// `opposite` moves staples and band to the other side, and a single staple to the corner
// diagonally across. Codes without a case draw nothing.
void Stapled::ordinary(int code, bool opposite) const {
    const LONG side = opposite ? R - 4 : L + 4;  // where staples along a side stand
    switch (code) {
        case Staples::OneParallel:
            opposite ? band(R - 7, B - 9, R - 1, B - 1) : band(L + 1, T + 1, L + 7, T + 9);
            return opposite ? upright(side, B - 3, -4) : upright(side, T + 3);
        case Staples::Two:
            alongSide(opposite);
            // A quarter of the height from either end: on a sheet 140 high, from 35 to 39 and from
            // 101 to 105.
            upright(side, T + H / 4);
            return upright(side, B - H / 4, -4);
        case Staples::Three:
            alongSide(opposite);
            upright(side, T + 3);
            // The middle staple is centred: with a height of 140 it starts at 68 and ends at 72.
            upright(side, T + (H - 12) / 2 + 4);
            return upright(side, B - 3, -4);
        case Staples::Six:
            alongSide(opposite);
            return sixStaples(side);
        case Staples::Custom:
            alongSide(opposite);
            return customZone(opposite);
        case Staples::OneDiagonal:
            opposite ? band(R - 7, B - 9, R - 1, B - 1) : band(L + 1, T + 1, L + 7, T + 9);
            return opposite ? staple({R - 4, B - 6}, {R - 7, B - 4}) : staple({L + 3, T + 5}, {L + 6, T + 3});
        case Staples::OneRight:
            // This code starts from the right side, so `opposite` leads to the left one, the
            // reverse of the cases above.
            opposite ? band(L + 1, B - 9, L + 7, B - 1) : band(R - 7, T + 1, R - 1, T + 9);
            return opposite ? upright(L + 3, B - 3, -4) : upright(R - 3, T + 3);
        case Staples::TwoRight:
            alongSide(!opposite);
            upright(opposite ? L + 3 : R - 3, T + H / 4);
            return upright(opposite ? L + 3 : R - 3, B - H / 4, -4);
        case Staples::TwoTop:
        case Staples::ThreeTop: {
            opposite ? alongBottom() : alongTop();
            const LONG y = opposite ? B - 3 : T + 3;
            if (code == Staples::ThreeTop) level(L + (W - 12) / 2 + 7, y);
            // Two staples stand a quarter of the width further in, three reach the corners. With a
            // width of 100, two lie at 28 to 32 and 68 to 72; the outer ones of three at 3 to 7
            // and 93 to 97.
            const LONG inwards = code == Staples::TwoTop ? W / 4 : 0;
            level(L + inwards + 3, y);
            return level(R - inwards - 3, y, -4);
        }
        default:
            return;
    }
}

void Stapled::sixStaples(LONG x) const {
    // 28 is six staples of 4 and 2 pixels at either end, which leaves five gaps. A height of 140
    // gives gaps of 22, and the last staple ends at 136. At 60 the gap is held at 8, and the loop
    // stops after five staples, before the sheet's edge.
    const LONG gap = std::max<LONG>(8, (H - 28) / 5);
    for (LONG i = 0, y = T + 2; i < 6 && y + 4 <= B - 2; ++i, y += gap + 4) upright(x, y);
}

/// Staples where the user's own setting puts them.
void Stapled::customZone(bool right) const {
    for (LONG i = 0; i < 3; ++i) {
        // Three lines side by side, each a pixel further in and a pixel lower than the one before.
        const LONG x = right ? R - 2 - i : L + 2 + i;
        scene.add(Stroke{{x, T + 1 + i}, {x, B - 3 + i}, Pen{kGrey, 1, true}});
    }
}

void Stapled::inCorner(int code, bool opposite) const {
    const bool portrait = scene.layout.portrait;
    // The corner depends on how the sheet is read: upper left for portrait, upper right for
    // landscape. `opposite` matters only to the diagonal staple below, which has no band.
    if (code == Staples::OneParallel) {
        portrait ? band(L + 1, T + 1, L + 9, T + 11) : band(R - 9, T + 1, R, T + 9);
        return portrait ? upright(L + 4, T + 3, 6) : level(R - 3, T + 4, -6);
    }
    if (code != Staples::OneDiagonal) return;
    if (portrait)
        opposite ? staple({R - 4, B - 8}, {R - 9, B - 4}) : staple({L + 3, T + 7}, {L + 8, T + 3});
    else
        opposite ? staple({L + 3, B - 9}, {L + 8, B - 4}) : staple({R - 1, T + 10}, {R - 9, T + 2});
}

void Stapled::mailbox(int code, bool opposite) const {
    // The mailbox has a picture for this code only, without a band. `opposite` moves the staple to
    // the corner diagonally across.
    if (code != Staples::OneParallel) return;
    if (scene.layout.portrait)
        opposite ? level(R - 3, B - 4, -6) : level(L + 3, T + 4, 6);
    else
        opposite ? upright(L + 4, B - 3, -6) : upright(R - 4, T + 3, 6);
}

}  // namespace

void addStaples(const Scene& scene) {
    const PreviewSettings& settings = scene.settings;
    const Stapled sheet(scene);
    // Stitching comes before the choice of unit, so it looks the same for each of them.
    if (settings.stapleCode == Staples::Stitching) return addSaddleStitches(scene);
    if (settings.stapler == Stapler::CornerStapler)
        return sheet.inCorner(settings.stapleCode, settings.oppositeEdge);
    if (settings.stapler == Stapler::Other) return sheet.ordinary(settings.stapleCode, settings.oppositeEdge);
    sheet.mailbox(settings.stapleCode, settings.oppositeEdge);
}

// Goes by the code alone, not by the unit: it is also true for a diagonal staple with a mailbox,
// where mailbox() draws nothing.
bool hasStapleInCorner(const PreviewSettings& settings) {
    const int code = settings.stapleCode;
    return code == Staples::OneParallel || code == Staples::OneDiagonal || code == Staples::OneRight;
}

}  // namespace preview
