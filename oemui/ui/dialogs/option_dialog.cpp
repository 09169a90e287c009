/*
 * Runs the dialog modally, undoing its choices unless OK came and locks were kept.
 */
#include "dialogs/option_dialog.h"

#include "rules/earlier_choices.h"

bool OptionDialog::open(HWND owner) {
    EarlierChoices before(sheet);
    if (showModal(owner, dialogTemplate()) == IDOK && before.areLocksKept(owner)) return true;
    before.putBack();
    return false;
}
