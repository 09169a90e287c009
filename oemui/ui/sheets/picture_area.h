// The sheet's picture with the sizes below it, on each page or dialog whose template has the controls. One of
// two buttons shows the sheet, the one that lies as the sheet does; a click turns it.
#pragma once

#include "preview/preview_settings.h"
#include "rules/ui_context.h"

class PictureArea {
public:
    explicit PictureArea(CZVUiContext& shared) : sheet(shared) {}

    void open(HWND dialog);
    /// The template has it.
    bool isOpen() const;
    /// Whether the control is one of the two buttons.
    static bool isPicture(int id);

    /// What all settings say; the page may know better.
    PreviewSettings describe() const;
    void show(const PreviewSettings& settings);
    void draw(const DRAWITEMSTRUCT& button) const;
    /// For who draws it in another way: the renderer serves all pages.
    void useRenderer() const;
    /// A click on the picture or the sizes. True when everything is to be shown anew.
    bool onClick(int id);
    /// Since the sheet was opened or applied.
    bool hasTurned() const;
    bool isBelowPointer() const;

private:
    void showSizes() const;

    CZVUiContext& sheet;
    HWND window = nullptr;
    PreviewSettings shown;
};
