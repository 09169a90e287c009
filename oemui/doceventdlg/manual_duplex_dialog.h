// How to put the paper back for the second sides, on a printer that can't turn it.
#pragma once

#include "dialog_blocks.h"
#include "event_dialog.h"

class ManualDuplexDialog final : public CEventDialog {
public:
    /// Waits for the user.
    static void Show(const ManualDuplexBlock& block);

private:
    explicit ManualDuplexDialog(const ManualDuplexBlock& block);
    std::span<const ControlText> captions() const override;
    void fill() override;
    void onButton(int button) override;
    bool onDraw(const DRAWITEMSTRUCT& item) override;

    const ManualDuplexBlock& job;
};
