#include "dialogs/option_dialog.h"

#include "rules/earlier_choices.h"

bool OptionDialog::open(HWND owner) {
    const EarlierChoices before(sheet);
    if (showModal(owner, dialogTemplate()) == IDOK) return true;
    before.putBack();
    return false;
}
