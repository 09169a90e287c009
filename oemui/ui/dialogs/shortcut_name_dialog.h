// Asks under which name settings are kept.
#pragma once

#include "sheets/settings_dialog.h"

class ShortcutNameDialog final : public SettingsDialog {
public:
    struct Texts {
        int title, prompt;
        int reserved;  // what stands in place of a name elsewhere
    };
    ShortcutNameDialog(CZVUiContext& shared, Texts shown) : SettingsDialog(shared), texts(shown) {}

    /// Nothing when the person gives it up.
    std::optional<std::u16string> ask(HWND owner);

protected:
    std::span<const SettingRow> rows() const override;
    void onOpen() override;
    void onShow() override;
    bool onCommand(int id, int code) override;
    bool onAccept() override;

private:
    const Texts texts;
    std::u16string name;
};
