#include "dialogs/option_dialog.h"

#include <vector>

namespace {
/// All that choices may change: macros and constraints reach further than a dialog's own settings.
class Before {
public:
    explicit Before(CZVUiContext& shared) : sheet(shared), settings(shared.workingSettings) {
        for (DWORD i = 0; sheet.core && i < sheet.core->cDrvOptItems; ++i)
            items.push_back({sheet.core->pDrvOptItems[i].Sel, sheet.core->pDrvOptItems[i].Flags & kState});
    }

    void putBack() const {
        sheet.workingSettings = settings;
        const OptionItems options = sheet.options();
        for (std::size_t i = 0; i < items.size(); ++i) {
            OPTITEM& item = sheet.core->pDrvOptItems[i];
            const auto& [selection, state] = items[i];
            if (item.Sel == selection && (item.Flags & kState) == state) continue;
            options.apply(item,
                          {.select = selection, .set = state | OPTIF_CHANGED, .clear = kState & ~state});
        }
    }

private:
    static constexpr DWORD kState = OPTIF_HIDE | OPTIF_DISABLED;
    struct Item {
        LONG selection;
        DWORD state;
    };
    CZVUiContext& sheet;
    const PrivateDevmode settings;
    std::vector<Item> items;
};
}  // namespace

bool OptionDialog::open(HWND owner) {
    const Before before(sheet);
    if (showModal(owner, dialogTemplate()) == IDOK) return true;
    before.putBack();
    return false;
}
