// One dialog for all exceptions, and the function by which the driver's page opens it.
#include <algorithm>
#include <iterator>

#include "controls.h"
#include "dialog.h"
#include "own_module.h"
#include "page_exceptions_call.h"
#include "text.h"

namespace {
constexpr int kPagesRoom = sizeof(PageExceptionsRecord::text) / sizeof(WCHAR);
constexpr int kFront = 1, kBack = 2, kBoth = 4;  // PageExceptionsRecord::covers

struct Insertion {
    int control, code;
};
constexpr Insertion kInsertions[] = {{IDC_PRINTED_SHEETS, kPrintedInsertion},
                                     {IDC_BLANK_SHEETS, kBlankInsertion},
                                     {IDC_CHAPTERS, kChapterPages}};

class ExceptionsDialog : public Dialog {
public:
    explicit ExceptionsDialog(const PageExceptionsCallBlock& block) : call(block), record(*block.records) {}
    bool open() { return showModal(ownModule(), call.page, IDD_EXCEPTIONS, IDD_EXCEPTIONS) == IDOK; }

private:
    void setText(HWND, int) const override {}  // the template has them

    BOOL onInit() override {
        check(IDC_FRONT_COVER, record.covers & (kFront | kBoth));
        check(IDC_BACK_COVER, record.covers & (kBack | kBoth));
        // The printer counts sides, so each must be a page. What is on can be switched off all the same.
        const bool isPossible = !call.bothSidesByHand && !call.pagesPerSheet && !call.booklet;
        for (const Insertion& insertion : kInsertions) {
            const bool isOn = record.inUse & insertion.code;
            check(insertion.control, isOn);
            EnableWindow(GetDlgItem(window, insertion.control), isPossible || isOn);
        }
        SendDlgItemMessageW(window, IDC_PAGES, EM_LIMITTEXT, kPagesRoom - 1, 0);
        SetDlgItemTextW(window, IDC_PAGES, std::u16string(textIn(record.text)).c_str());
        const auto* const first = std::find_if(std::begin(kInsertions), std::end(kInsertions),
                                               [&](const Insertion& each) { return each.code == call.code; });
        SetFocus(GetDlgItem(window, first == std::end(kInsertions) ? IDC_FRONT_COVER : first->control));
        askForPages();
        return FALSE;
    }

    /// What comes between pages comes nowhere until some are named.
    void askForPages() const {
        const bool needed = std::any_of(std::begin(kInsertions), std::end(kInsertions),
                                        [&](const Insertion& each) { return isChecked(each.control); });
        EnableWindow(GetDlgItem(window, IDC_PAGES), needed);
        EnableWindow(GetDlgItem(window, IDOK),
                     !needed || pages().find_first_of(u"123456789") != std::u16string::npos);
    }

    bool onCommand(int control, int) override {
        askForPages();
        if (control != IDOK && control != IDCANCEL) return false;
        if (control == IDOK) store();
        EndDialog(window, control);
        return true;
    }

    void store() const {
        const bool front = isChecked(IDC_FRONT_COVER), back = isChecked(IDC_BACK_COVER);
        record.covers = front && back ? kBoth : front ? kFront : back ? kBack : 0;
        record.inUse = front || back ? kCoverInsertion : 0;
        for (const Insertion& insertion : kInsertions)
            if (isChecked(insertion.control)) record.inUse |= insertion.code;
        copyText(record.text, pages());
    }

    std::u16string pages() const {
        WCHAR typed[kPagesRoom] = {};
        GetDlgItemTextW(window, IDC_PAGES, typed, kPagesRoom);
        return typed;
    }

    bool isChecked(int control) const { return IsDlgButtonChecked(window, control) == BST_CHECKED; }
    void check(int control, int bits) const {
        CheckDlgButton(window, control, bits ? BST_CHECKED : BST_UNCHECKED);
    }

    const PageExceptionsCallBlock& call;
    PageExceptionsRecord& record;
};
}  // namespace

PLATFORM_EXPORT BOOL WINAPI EditPageExceptions(PageExceptionsCallBlock* call) {
    return call && call->records && call->recordCount > 0 && ExceptionsDialog(*call).open();
}
