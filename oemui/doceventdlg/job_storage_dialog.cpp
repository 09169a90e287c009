#include "job_storage_dialog.h"

#include "registry_value.h"
#include "resources/controls.h"
#include "text.h"

void JobStorageDialog::Show(const JobStorageBlock& block) {
    JobStorageDialog(block).run(nullptr, IDD_JOB_STORAGE, IDD_JOB_STORAGE_RTL);
}

JobStorageDialog::JobStorageDialog(const JobStorageBlock& block)
    : CEventDialog(textIn(block.textLibrary)), job(block), help(textIn(block.helpFile)) {}

std::span<const ControlText> JobStorageDialog::captions() const {
    static constexpr ControlText kTexts[] = {{IDC_STORED_AT, 30002}, {IDC_USER_LABEL, 30003},
                                             {IDC_JOB_LABEL, 30004}, {IDC_NOT_AGAIN, 3063},
                                             {IDC_JOB_HELP, 30005},  {IDOK, 849}};
    return kTexts;
}

std::span<const ControlHelp> JobStorageDialog::helpTopics() const {
    static constexpr ControlHelp kTopics[] = {{IDC_JOB_HELP, 15220}};
    return kTopics;
}

void JobStorageDialog::fill() {
    setText(window, 30001);
    show(IDC_USER_NAME, std::u16string(textIn(job.userName)));
    std::u16string name(textIn(job.jobName));
    if (job.numbersJobs[0] == 1 && job.numbersJobs[1] == 1) name += u"(1-99)";
    show(IDC_JOB_NAME, name);
    setBold({IDC_STORED_AT, IDC_USER_NAME, IDC_JOB_NAME});

    constexpr int kPlaces[] = {IDC_PRINTER, IDC_PORT, IDC_LOCATION};
    for (int i = 2; i >= 0; --i) {
        const std::u16string place(textIn(job.texts[i]));
        show(kPlaces[i], place);
        if (place.empty()) removeRow(kPlaces[i]);
    }
    if (help.empty()) hide(IDC_JOB_HELP);
}

void JobStorageDialog::onButton(int button) {
    if (button == IDC_JOB_HELP) {
        showControlHelp(GetDlgItem(window, button), helpTopics().front().topic, help);
    } else if (button == IDOK || button == IDCANCEL) {
        const DWORD again = IsDlgButtonChecked(window, IDC_NOT_AGAIN) == BST_CHECKED ? 0 : 1;
        writeMakerUserValue(std::u16string(textIn(job.settingsKey)).c_str(), u"ShowJobStorageDlg", &again,
                            sizeof again);
        EndDialog(window, IDOK);
    }
}
