// Warns of something about the job; the user decides with up to three buttons.
#pragma once

#include "dialog_blocks.h"
#include "event_dialog.h"

class WarningDialog final : public CEventDialog {
public:
    /// Waits for the user. Answers IDOK, IDCANCEL (also when the window is closed) or 285 for the third
    /// button.
    static int Show(const WarningBlock& block);

private:
    explicit WarningDialog(const WarningBlock& block);
    void fill() override;
    void fillButtons() const;
    void onButton(int button) override;

    const WarningBlock& warning;
};
