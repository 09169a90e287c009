// A button that shows one picture, and another one while it is pressed. The dialog hands on what is to be
// drawn. The pointer becomes a hand over it.
#pragma once

#include "owned.h"
#include "windows/subclassed_control.h"

class PictureButton final : public SubclassedControl {
public:
    /// False when one of them is missing.
    bool load(HMODULE module, int normal, int pressed);
    /// For a setting that others forbid: a click tells which.
    bool loadConflictSign(HMODULE module, bool mirrored);
    void draw(const DRAWITEMSTRUCT& item) const;

private:
    std::optional<LRESULT> onMessage(UINT message, WPARAM wParam, LPARAM lParam) override;

    Bitmap pictures[2];
};
