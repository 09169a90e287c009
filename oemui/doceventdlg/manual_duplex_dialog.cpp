#include "manual_duplex_dialog.h"

#include "control_draw.h"
#include "own_module.h"
#include "resources/controls.h"
#include "text.h"

void ManualDuplexDialog::Show(const ManualDuplexBlock& block) {
    ManualDuplexDialog(block).run(nullptr, IDD_MANUAL_DUPLEX, IDD_MANUAL_DUPLEX_RTL);
}

ManualDuplexDialog::ManualDuplexDialog(const ManualDuplexBlock& block)
    : CEventDialog(textIn(block.textLibrary), textIn(block.secondTextLibrary)), job(block) {}

std::span<const ControlText> ManualDuplexDialog::captions() const {
    static constexpr ControlText kTexts[] = {{IDC_MARK_1, 3084}, {IDC_MARK_2, 3085}, {IDC_MARK_3, 3086}};
    return kTexts;
}

void ManualDuplexDialog::fill() {
    constexpr int kIntoInTray = 3140;  // the text speaks of a picture
    constexpr int kPrinterAsks = 5022, kAfterPreview = 30012, kPrinting = 3314;
    setText(window, 3144);
    show(IDC_OVERVIEW, text(job.devicePrompts == 1  ? kPrinterAsks
                            : job.previewFirst == 1 ? kAfterPreview
                                                    : kPrinting));
    show(IDC_STEP_1, text(job.step1, 30007));
    show(IDC_STEP_2, text(job.step2, 30008));
    show(IDC_STEP_3, text(job.step3, 30009));
    show(IDOK, text(job.modal ? 30006 : 849));
    setBold({IDC_MARK_1, IDC_MARK_2, IDC_MARK_3});
    for (const int control : {IDC_OVERVIEW, IDC_STEP_1, IDC_STEP_2, IDC_STEP_3}) fitText(control);
    if (job.modal || job.step3 != kIntoInTray) removeRow(IDC_STACK);
}

void ManualDuplexDialog::onButton(int button) {
    if (button == IDOK || button == IDCANCEL) EndDialog(window, IDOK);
}

bool ManualDuplexDialog::onDraw(const DRAWITEMSTRUCT& item) {
    const bool mirrored = (GetWindowLongPtrW(window, GWL_EXSTYLE) & WS_EX_RTLREADING) != 0;
    paintBitmap(item.hDC, item.rcItem, ownModule(), IDB_STACK_INTO_TRAY, mirrored);
    return true;
}
