// Where people make watermarks of their own, and change them. The open sheet shows the one that is chosen
// here. What becomes of the others stays, also after Cancel; all are stored when the sheet is applied.
#pragma once

#include "dialogs/option_dialog.h"
#include "rules/watermark_pool.h"
#include "windows/typed_fields.h"

class WatermarkDialog : public OptionDialog {
public:
    explicit WatermarkDialog(CZVUiContext& sheet) : OptionDialog(sheet), pool(*sheet.watermarks) {}
    bool open(HWND owner);

protected:
    DialogTemplate dialogTemplate() const override;
    int title() const override { return 851; }
    std::span<const SettingRow> rows() const override;
    std::vector<int> fixedControls() const override;
    std::optional<int> helpTopic(int control) const override;
    void onOpen() override;
    bool isEnabled(const SettingRow& row) const override;
    std::optional<int> ownValue(const SettingRow& row) const override;
    void changeEntries(const SettingRow& row, ListEntries& entries) const override;
    bool mayChoose(const SettingRow& row, int value) override;
    void onChosen(const SettingRow& row) override;
    void onButton(int control) override;
    bool onAccept() override;
    bool onCommand(int id, int code) override;
    bool onDraw(const DRAWITEMSTRUCT& item) override;

private:
    WatermarkRecord& shown() const { return sheet.workingSettings.watermark; }
    bool isNone() const { return place == WatermarkPool::kNone; }
    void show(std::size_t other);
    void noteShown();
    void followSheet();
    void moveToMessage();
    /// What was changed of the shown one.
    void keep();
    void addNew();
    void remove();
    void removeFrom(std::size_t removed);
    void typed();
    void leftMessage();

    WatermarkPool& pool;
    std::vector<std::u16string> faces;
    std::size_t place = WatermarkPool::kNone;  // of the shown one
    std::optional<std::size_t> chosen;         // as the dialog was opened
    std::optional<std::size_t> added;          // by the button, and untouched since
    std::u16string textBefore;                 // since it is shown
    AskingField message;
};
