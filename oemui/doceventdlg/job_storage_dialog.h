// Tells the user under which names a job is kept at the printer.
#pragma once

#include "dialog_blocks.h"
#include "event_dialog.h"

class JobStorageDialog final : public CEventDialog {
public:
    /// Waits for the user.
    static void Show(const JobStorageBlock& block);

private:
    explicit JobStorageDialog(const JobStorageBlock& block);
    std::span<const ControlText> captions() const override;
    std::span<const ControlHelp> helpTopics() const override;
    std::u16string helpFile() const override { return help; }
    void fill() override;
    void onButton(int button) override;

    const JobStorageBlock& job;
    const std::u16string help;
};
