// A page of the property sheet: a table of settings with the sheet's picture beside it, and the sheet's
// protocol.
#pragma once

#include <compstui.h>
#include <prsht.h>

#include "control_draw.h"
#include "preview/preview_renderer.h"
#include "rules/tab_order.h"
#include "sheets/alert_area.h"
#include "sheets/settings_dialog.h"

/// The open sheet as the common property sheets know it.
struct CommonSheet {
    PFNCOMPROPSHEET call = nullptr;
    HANDLE handle = nullptr;
    const OEMUIPSPARAM* parameters = nullptr;
};

class Page : public SettingsDialog {
public:
    Page(CZVUiContext& sheet, SheetPage kind) : SettingsDialog(sheet), kind(kind), alerts(sheet.alerts) {}

    /// For PROPSHEETPAGEW, whose lParam is the object, as a Page.
    static INT_PTR CALLBACK pageProcedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam);

    virtual DialogTemplate dialogTemplate() const = 0;
    /// The driver's items that the tree leaves out because of this page: those of its table.
    virtual std::vector<const OPTITEM*> itemsShown() const;

    const SheetPage kind;
    // Known once the page is in its sheet
    int position = 0;    // among all pages of the sheet
    int startMark = -1;  // by which the settings remember the last page
    CommonSheet common;
    LONG_PTR handle = 0;

protected:
    /// Drawn over a control that holds its place.
    virtual MaskedPicture logo() const;

    // The sheet's protocol. What the table says happens by itself.
    virtual void onActivate() {}
    /// False keeps the page.
    virtual bool onLeave() { return true; }
    /// False keeps the sheet open with this page in front.
    virtual bool onApply() { return true; }
    virtual void onReset() {}

    /// All controls of its template.
    std::vector<int> templateControls() const;
    std::vector<int> fixedControls() const override;
    std::optional<int> helpTopic(int control) const override;
    void tellWhetherChanged() const override;
    bool onCommand(int id, int code) override;
    INT_PTR onMessage(UINT message, WPARAM wParam, LPARAM lParam) override;

private:
    INT_PTR open(HWND created);
    INT_PTR notified(const NMHDR& notification);
    bool leave();
    bool apply();
    void showPageHelp() const;
    void paint();
    void fitSheet();
    void moveFoot(SIZE more);

    SIZE size{};
    AlertArea alerts;
};
