#include "control_layout.h"

#include <algorithm>
#include <numeric>

#include "child_area.h"
#include "text.h"

namespace {
constexpr LONG kTouching = 2;  // pixels by which neighbours may overlap

class Arrangement {
public:
    explicit Arrangement(std::span<PlacedControl> all) : controls(all), moved(all.size()) {
        for (std::size_t i = 0; i < all.size(); ++i) moved[i] = all[i].area;
        arrange(membersOf(kPage), 0);
    }
    std::vector<RECT> places() && { return std::move(moved); }

private:
    using Members = std::vector<std::size_t>;
    static constexpr std::size_t kPage = static_cast<std::size_t>(-1);

    Members membersOf(std::size_t container) const;
    std::size_t boxAround(std::size_t control) const;
    std::vector<Members> columnsOf(const Members& members) const;
    std::vector<Members> rowsOf(Members column) const;
    LONG bottomOf(const Members& row) const;
    void arrange(const Members& members, LONG lift);
    void place(std::size_t control, LONG lift);

    std::span<PlacedControl> controls;
    std::vector<RECT> moved;
};

std::size_t Arrangement::boxAround(std::size_t control) const {
    const RECT& area = controls[control].area;
    const POINT middle{(area.left + area.right) / 2, (area.top + area.bottom) / 2};
    std::size_t smallest = kPage;
    for (std::size_t i = 0; i < controls.size(); ++i) {
        const RECT& box = controls[i].area;
        const bool isAround = i != control && controls[i].isBox && PtInRect(&box, middle) &&
                              box.bottom - box.top > area.bottom - area.top;
        if (isAround && (smallest == kPage ||
                         box.bottom - box.top < controls[smallest].area.bottom - controls[smallest].area.top))
            smallest = i;
    }
    return smallest;
}

Arrangement::Members Arrangement::membersOf(std::size_t container) const {
    Members members;
    for (std::size_t i = 0; i < controls.size(); ++i)
        if (boxAround(i) == container) members.push_back(i);
    return members;
}

std::vector<Arrangement::Members> Arrangement::columnsOf(const Members& members) const {
    std::vector<Members> columns;
    for (const std::size_t member : members) {
        const RECT& area = controls[member].area;
        const auto overlaps = [&](const Members& column) {
            return std::any_of(column.begin(), column.end(), [&](std::size_t other) {
                const RECT& place = controls[other].area;
                return area.left + kTouching < place.right && place.left + kTouching < area.right;
            });
        };
        Members joined{member};
        std::erase_if(columns, [&](const Members& column) {
            if (!overlaps(column)) return false;
            joined.insert(joined.end(), column.begin(), column.end());
            return true;
        });
        columns.push_back(std::move(joined));
    }
    return columns;
}

LONG Arrangement::bottomOf(const Members& row) const {
    LONG bottom = 0;
    for (const std::size_t member : row) bottom = std::max(bottom, controls[member].area.bottom);
    return bottom;
}

std::vector<Arrangement::Members> Arrangement::rowsOf(Members column) const {
    std::sort(column.begin(), column.end(),
              [&](std::size_t a, std::size_t b) { return controls[a].area.top < controls[b].area.top; });
    std::vector<Members> rows;
    for (const std::size_t member : column) {
        if (rows.empty() || controls[member].area.top + kTouching >= bottomOf(rows.back()))
            rows.emplace_back();
        rows.back().push_back(member);
    }
    return rows;
}

void Arrangement::place(std::size_t control, LONG lift) {
    OffsetRect(&moved[control], 0, -lift);
    moved[control].bottom -= controls[control].spare;
    if (!controls[control].isBox) return;
    const Members inside = membersOf(control);
    if (inside.empty()) return;
    LONG before = 0, after = 0;
    arrange(inside, lift);
    for (const std::size_t member : inside) {
        before = std::max(before, controls[member].area.bottom);
        if (!controls[member].isGone) after = std::max(after, moved[member].bottom + lift);
    }
    if (after == 0)
        controls[control].isGone = true;
    else
        moved[control].bottom -= before - after;
}

void Arrangement::arrange(const Members& members, LONG lift) {
    for (const Members& column : columnsOf(members)) {
        LONG lifted = lift, above = -1;
        const auto rows = rowsOf(column);
        for (std::size_t i = 0; i < rows.size(); ++i) {
            for (const std::size_t member : rows[i]) place(member, lifted);
            const bool isGone = std::all_of(rows[i].begin(), rows[i].end(),
                                            [&](std::size_t member) { return controls[member].isGone; });
            const LONG bottom = bottomOf(rows[i]);
            const LONG top = controls[rows[i].front()].area.top;
            if (isGone) {
                // The gap above goes with it, the one below stays, or there is none if the two overlapped.
                const LONG next = i + 1 < rows.size() ? controls[rows[i + 1].front()].area.top : bottom;
                const LONG end = std::min(bottom, next);
                lifted += above >= 0 ? end - above : next - top;
                above = end;
            } else {
                LONG now = 0;
                for (const std::size_t member : rows[i])
                    if (!controls[member].isGone) now = std::max(now, moved[member].bottom + lifted);
                // Only what became lower by itself takes the rest along.
                const bool isLower = std::any_of(rows[i].begin(), rows[i].end(), [&](std::size_t member) {
                    return controls[member].isBox || controls[member].spare > 0;
                });
                if (isLower) lifted += bottom - now;
                above = bottom;
            }
        }
    }
}

bool isGroupBox(HWND window) {
    WCHAR name[16] = {};
    GetClassNameW(window, name, static_cast<int>(std::size(name)));
    return textIn(name) == u"Button" && (GetWindowLongPtrW(window, GWL_STYLE) & BS_TYPEMASK) == BS_GROUPBOX;
}

bool isShown(HWND window) {
    return (GetWindowLongPtrW(window, GWL_STYLE) & WS_VISIBLE) != 0;
}

LONG bottomOf(std::span<const RECT> places, std::span<const PlacedControl> controls, bool withGone) {
    LONG bottom = 0;
    for (std::size_t i = 0; i < places.size(); ++i)
        if (withGone || !controls[i].isGone) bottom = std::max(bottom, places[i].bottom);
    return bottom;
}
}  // namespace

std::vector<RECT> closeGaps(std::span<PlacedControl> controls) {
    return Arrangement(controls).places();
}

ControlPlaces::ControlPlaces(HWND window, std::span<const int> fixed) : dialog(window) {
    for (HWND child = GetWindow(dialog, GW_CHILD); child; child = GetWindow(child, GW_HWNDNEXT)) {
        const auto area = childArea(dialog, child);
        if (area && std::find(fixed.begin(), fixed.end(), GetDlgCtrlID(child)) == fixed.end())
            children.push_back({child, *area, isGroupBox(child)});
    }
}

void ControlPlaces::setNeeded(HWND control, int height) {
    const auto child = std::ranges::find(children, control, &Child::window);
    if (child != children.end())
        child->spare = std::max<LONG>(child->area.bottom - child->area.top - height, 0);
}

void ControlPlaces::restore() {
    for (const Child& child : children) {
        if (child.wasEmptied) ShowWindow(child.window, SW_SHOWNA);
        setWindowBounds(child.window, child.area.left, child.area.top, child.area.right - child.area.left,
                        child.area.bottom - child.area.top);
    }
}

int ControlPlaces::closeGaps() {
    std::vector<PlacedControl> controls;
    std::vector<RECT> before;
    for (const Child& child : children) {
        controls.push_back(
            {child.area, child.isBox, !isShown(child.window) && !child.wasEmptied, child.spare});
        before.push_back(child.area);
    }
    const LONG bottom = bottomOf(before, controls, true);
    const auto places = ::closeGaps(controls);
    for (std::size_t i = 0; i < places.size(); ++i) {
        const RECT& place = places[i];
        Child& child = children[i];
        if (isShown(child.window) == controls[i].isGone) {
            ShowWindow(child.window, controls[i].isGone ? SW_HIDE : SW_SHOWNA);
            child.wasEmptied = controls[i].isGone;
        }
        if (const auto now = childArea(dialog, child.window); !now || !EqualRect(&*now, &place))
            setWindowBounds(child.window, place.left, place.top, place.right - place.left,
                            place.bottom - place.top);
    }
    return static_cast<int>(bottom - bottomOf(places, controls, false));
}
