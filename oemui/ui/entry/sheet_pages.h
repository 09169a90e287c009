// The driver's own pages in one property sheet, from their making to the sheet's end.
#pragma once

#include "entry/page_table.h"
#include "entry/services_page.h"

class SheetPages {
public:
    explicit SheetPages(CZVUiContext& shared) : sheet(shared) {}

    /// Makes the pages of the preferences before the tree of options is built, which leaves out what they
    /// show.
    void create(IPrintOemDriverUI* core);
    bool has(SheetPage kind) const;
    /// Answers what the property sheets ask about their part of the sheet: below 0 when it failed.
    LONG PropertySheetDispatcher(PROPSHEETUI_INFO* information, LPARAM parameter, DWORD kind,
                                 IPrintOemDriverUI* core);

private:
    Page* make(SheetPage kind, int position);
    LONG open(PROPSHEETUI_INFO& information, OEMUIPSPARAM* parameters, DWORD kind, IPrintOemDriverUI* core);
    void add(Page& page, const CommonSheet& common, const OEMUIPSPARAM& parameters);
    LONG_PTR add(PROPSHEETPAGEW& record, SheetPage kind, const CommonSheet& common) const;
    void chooseStart(const CommonSheet& common);
    void close(DWORD kind);

    CZVUiContext& sheet;
    std::vector<std::unique_ptr<Page>> pages;
    ServicesPage services;
    bool hasServices = false;  // in the preferences
};
