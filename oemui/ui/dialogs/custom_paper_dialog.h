// A paper size with a name of its own, for this and all other programs.
#pragma once

#include "rules/paper/custom_limits.h"
#include "settings/user_forms.h"
#include "sheets/settings_dialog.h"
#include "windows/typed_fields.h"

class CZVCustomPaperDlg : public SettingsDialog {
public:
    using SettingsDialog::SettingsDialog;
    /// Over a page. What was saved or deleted stays so; false: left with Cancel.
    bool open(HWND owner);
    /// The place among the papers of the size that was left with OK; nothing for one that was deleted, or
    /// that this printer can't take.
    std::optional<int> paper() const { return chosen; }

protected:
    std::span<const SettingRow> rows() const override;
    void onOpen() override;
    std::optional<int> ownValue(const SettingRow& row) const override;
    void onChosen(const SettingRow& unit) override;
    void onButton(int control) override;
    void onShow() override;
    bool onAccept() override;
    bool onCommand(int id, int code) override;

private:
    struct Side {
        int field, range;
        LONG SIZEL::*length;
        int SizeLimits::*least;
        int SizeLimits::*most;
    };
    static const Side kSides[2];
    /// What the button beside the name does. OK saves first what it offers to save.
    enum class Offer {
        Save,
        Delete,
        None,    // done already
        Refused  // the name can't be used
    };

    void showSelectedPaper();
    void showSizes();
    void showRanges() const;
    std::u16string asText(LONG thousandths) const;
    /// True when the size had to change.
    bool correct(const Side& side);
    std::u16string name() const;
    std::u16string savedName() const;
    bool isFree(std::u16string_view wanted) const;
    bool isBorderless() const;
    Offer offer() const;
    bool save();
    void remove();
    void settle();
    void explainFailure() const;

    SizeLimits limits;  // 0: none
    SIZEL size{};
    std::optional<int> chosen;
    bool metric = false;
    AskingField paperName;
    bool isSettled = false;
    bool isWriting = false;
};
