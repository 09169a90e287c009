// The parts of a document on the page Paper/Quality: which pages and covers have paper of their own, and on
// other printers the exceptions for single pages. The lists for source and medium are those of the page.
#pragma once

#include "rules/page_papers.h"
#include "sheets/page.h"
#include "windows/picture_button.h"

class DocumentParts {
public:
    explicit DocumentParts(CZVUiContext& shared) : sheet(shared) {}

    static std::vector<SettingRow> rows(const CZVUiContext& sheet);
    void open(HWND window);
    void changeEntries(const SettingRow& row, ListEntries& entries) const;
    void onChosen(int control);
    void onButton(int control, const CommonSheet& common);
    void onShow() const;
    bool onDraw(const DRAWITEMSTRUCT& item) const;
    void onActivate();
    void onLeave();

private:
    void tellConflict() const;

    CZVUiContext& sheet;
    HWND page = nullptr;
    PictureButton conflict;
    std::optional<PageKind> left;  // whose paper was shown before another page came
};
