// Controls come and go with what a printer has. This closes the gaps that they leave.
#pragma once

#include <windows.h>
#include <span>
#include <vector>

struct PlacedControl {
    RECT area;
    bool isBox = false;  // a frame around others
    bool isGone = false;
    LONG spare = 0;  // of its height, at the bottom
};

/// New places, in the same order. What lies below a row that is gone moves up, each column and each box by
/// itself; a box becomes as much lower, or goes with the last control in it (isGone is set). Controls side by
/// side make a row.
std::vector<RECT> closeGaps(std::span<PlacedControl> controls);

/// The controls of a dialog where its template has them, so that closing gaps again and again starts afresh.
class ControlPlaces {
public:
    ControlPlaces() = default;
    /// The fixed ones neither move nor leave a gap.
    explicit ControlPlaces(HWND dialog, std::span<const int> fixed = {});

    /// For a control that may be lower than its template has it, as a list with few entries.
    void setNeeded(HWND control, int height);
    /// Everything is where the template has it, so that controls can be added to it.
    void restore();
    /// By what is visible now. Answers how many pixels at the dialog's bottom came free.
    int closeGaps();

private:
    struct Child {
        HWND window;
        RECT area;
        bool isBox;
        bool wasEmptied = false;  // a box that is hidden for want of controls
        LONG spare = 0;
    };
    HWND dialog = nullptr;
    std::vector<Child> children;
};
