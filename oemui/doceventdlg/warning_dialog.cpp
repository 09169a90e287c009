#include "warning_dialog.h"

#include <vector>

#include "child_area.h"
#include "resources/controls.h"
#include "text.h"

int WarningDialog::Show(const WarningBlock& block) {
    const HWND owner = block.kind == 1 ? GetForegroundWindow() : nullptr;
    return WarningDialog(block).run(owner, IDD_WARNING, IDD_WARNING_RTL);
}

WarningDialog::WarningDialog(const WarningBlock& block)
    : CEventDialog(textIn(block.textLibrary)), warning(block) {}

void WarningDialog::fill() {
    constexpr int kWarningSign = 48;
    constexpr int kInformationSign = 64;
    constexpr std::size_t kShortMessage = 150;
    constexpr int kRoomForLongMessage = 100;

    setText(window, warning.title);
    const std::u16string message(textIn(warning.message));
    show(IDC_MESSAGE, message);
    if (warning.icon == kWarningSign || warning.icon == kInformationSign)
        SendDlgItemMessageW(window, IDC_SIGN, STM_SETICON,
                            reinterpret_cast<WPARAM>(LoadIconW(
                                nullptr, warning.icon == kWarningSign ? IDI_WARNING : IDI_INFORMATION)),
                            0);
    if (message.size() > kShortMessage) {
        RECT more{0, 0, 0, kRoomForLongMessage};
        MapDialogRect(window, &more);
        stretch(IDC_MESSAGE, more.bottom);
    }
    if (warning.hasCheckBox)
        show(IDC_DO_NOT_SHOW, text(3063));
    else
        removeRow(IDC_DO_NOT_SHOW);
    fillButtons();
}

/// Those that are needed lie side by side at the dialog's edge.
void WarningDialog::fillButtons() const {
    const struct {
        int control;
        int number;
        int usual;
    } buttons[] = {{IDOK, warning.okButton, 849},
                   {IDCANCEL, warning.cancelButton, 850},
                   {IDC_THIRD_BUTTON, warning.thirdButton, 30005}};
    std::vector<RECT> places;
    for (const auto& button : buttons)
        if (const auto area = childArea(window, GetDlgItem(window, button.control))) places.push_back(*area);
    for (auto button = std::rbegin(buttons); button != std::rend(buttons) && !places.empty(); ++button) {
        if (button->number == 0) {
            hide(button->control);
            continue;
        }
        show(button->control, text(button->number, button->usual));
        SetWindowPos(GetDlgItem(window, button->control), nullptr, places.back().left, places.back().top, 0,
                     0, SWP_NOSIZE | SWP_NOZORDER);
        places.pop_back();
    }
}

void WarningDialog::onButton(int button) {
    if (button == IDOK || button == IDCANCEL || button == IDC_THIRD_BUTTON) EndDialog(window, button);
}
