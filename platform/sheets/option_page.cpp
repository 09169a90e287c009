/*
 * Shows a tree of option items with one editor below it for the selected item, and writes what a
 * person changes straight into the caller's item array. Window messages pass through procedure to
 * answer; the editor reports back through change, pushed and extPushed, which call the caller's
 * callback and then sync, since a callback may alter the items. The vectors nodes_, lines_,
 * shown_, closed_, remembered_, chosen_ and rules_ run parallel to that array, so one index means
 * the same item in each. The remembered vectors are what isChanged compares with and what undo
 * puts back.
 */
#include "sheets/option_page.h"

#include <shellapi.h>

#include <algorithm>

#include "controls/look.h"
#include "kernel/system_texts.h"
#include "kernel/text.h"
#include "sheets/pages.h"

namespace platform::sheets {

namespace {

enum Id : int { Tree = 1001, Group, Undo, About };
constexpr LPCWSTR kUndoText = u"&Undo changes", kAboutText = u"A&bout...";
// Ties a dialog to its OptionPage. A window without this property makes refresh do nothing.
constexpr LPCWSTR kPageProperty = u"platform.optionpage";

// In dialog units.
constexpr SHORT kWidth = 262;
constexpr SHORT kHeight = 246;
constexpr int kMargin = 7;
constexpr int kEditorHeight = 69;
constexpr int kButtonHeight = 14;

// The controls get no places here; arrange gives them theirs once the dialog exists and its font
// is known.
window::DialogTemplate layout(const COMPROPSHEETUI& description) {
    const std::span items(description.pOptItem, description.cOptItem);
    const bool helps = std::any_of(items.begin(), items.end(), hasHelp);
    window::DialogTemplate result;
    // DS_CONTEXTHELP does more than mark this page: the sheet looks for it in its pages' layouts
    // and then puts the question mark in its own caption.
    result.style = WS_CHILD | DS_SHELLFONT | DS_CONTROL | (helps ? DS_CONTEXTHELP : 0);
    result.font.emplace();
    result.width = kWidth;
    result.height = kHeight;
    result.add(WC_TREEVIEWW, u"", Tree, TVS_HASBUTTONS | TVS_SHOWSELALWAYS | WS_BORDER | WS_TABSTOP);
    result.add(u"Button", systemText(kUndoText), Undo, WS_TABSTOP | WS_GROUP | WS_DISABLED);
    if (description.Flags & CPSUIF_ABOUT_CALLBACK)
        result.add(u"Button", systemText(kAboutText), About, WS_TABSTOP);
    result.add(u"Button", u"", Group, BS_GROUPBOX | WS_GROUP);
    return result;
}

}  // namespace

OptionPage::OptionPage(const COMPROPSHEETUI& description, int pageIndex, Applied applied)
    : description_(description),
      pageIndex_(pageIndex),
      applied_(std::move(applied)),
      texts_{description.hInstCaller} {
    // texts_ has to be set by now, because remember asks it for the wording of each chosen option.
    remember();
}

// The page's record keeps a bare pointer to this object, so the object must outlive the dialog
// made from it.
HPROPSHEETPAGE OptionPage::create(const std::u16string& title) {
    return createPage(layout(description_), title, &OptionPage::procedure, reinterpret_cast<LPARAM>(this));
}

// An option page is known by its dialog procedure, which all objects of this class share.
bool OptionPage::isOne(HPROPSHEETPAGE handle) {
    const auto page = objectOf<Page>(handle);
    return page && page->record.pfnDlgProc == &OptionPage::procedure;
}

void OptionPage::refresh(HWND dialog) {
    if (auto* page = static_cast<OptionPage*>(GetPropW(dialog, kPageProperty))) {
        // The remembered selections must follow the new option lists first; sync then compares
        // values with them to decide whether anything has changed.
        page->followOptions();
        page->sync();
    }
}

INT_PTR CALLBACK OptionPage::procedure(HWND dialog, UINT message, WPARAM wParam, LPARAM lParam) {
    if (message == WM_INITDIALOG) {
        // The lParam of WM_INITDIALOG is the page's record, and the record's own lParam is the
        // pointer that create put there. Messages that come earlier find no property and are
        // answered with FALSE.
        auto* page = reinterpret_cast<OptionPage*>(reinterpret_cast<const PROPSHEETPAGEW*>(lParam)->lParam);
        page->window_ = dialog;
        SetPropW(dialog, kPageProperty, page);
    }
    // Fetched before the property is removed, so that WM_NCDESTROY itself still reaches answer.
    auto* page = static_cast<OptionPage*>(GetPropW(dialog, kPageProperty));
    if (message == WM_NCDESTROY) RemovePropW(dialog, kPageProperty);
    return page ? page->answer(message, wParam, lParam) : FALSE;
}

INT_PTR OptionPage::answer(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
        case WM_INITDIALOG:
            tree_ = GetDlgItem(window_, Tree);
            editor_ = std::make_unique<ValueEditor>(
                window_, ValueEditor::Actions{[this](const ItemValue& value) { change(value); },
                                              [this] { showWhetherChanged(); }, [this] { pushed(); },
                                              [this] { extPushed(); }});
            // The editor stays empty in this first arrange, as nodes_ has no entries yet; build
            // shows it once the group box has its place.
            arrange();
            build();
            return TRUE;
        case WM_SIZE:
            if (tree_) arrange();
            return FALSE;
        case WM_NOTIFY:
            return notified(*reinterpret_cast<const NMHDR*>(lParam));
        case WM_COMMAND:
            if (LOWORD(wParam) == Undo) undo();
            if (LOWORD(wParam) == About) {
                call(CPSUICB_REASON_ABOUT, selected());
                sync();
            }
            return editor_ && editor_->command(LOWORD(wParam), HIWORD(wParam));
        case WM_HSCROLL:
        case WM_VSCROLL:
            // The cast keeps the sign: a position of -5 comes as 0xFFFB in the high word and is -5
            // again afterwards.
            return editor_ && editor_->scrolled(reinterpret_cast<HWND>(lParam), LOWORD(wParam),
                                                static_cast<SHORT>(HIWORD(wParam)));
        // Windows sends this while an owner-drawn control is being created, so it is answered
        // without an editor object.
        case WM_MEASUREITEM:
            return ValueEditor::measure(*reinterpret_cast<MEASUREITEMSTRUCT*>(lParam));
        case WM_DRAWITEM:
            return editor_ && editor_->draw(*reinterpret_cast<const DRAWITEMSTRUCT*>(lParam));
        case WM_HELP: {
            const POINT pointer = reinterpret_cast<const HELPINFO*>(lParam)->MousePos;
            // With F1 held down the question is about the selected item; otherwise it came from
            // the question mark, and the pointer tells which item is meant.
            return help(GetKeyState(VK_F1) < 0 ? selected() : itemAt(pointer));
        }
        case WM_CONTEXTMENU:
            // From the keyboard both coordinates are -1. A point that hits no entry makes itemAt
            // fall back on the selected item.
            return help(itemAt({GET_X_LPARAM(lParam), GET_Y_LPARAM(lParam)}));
        case PSM_QUERYSIBLINGS:  // a page over the same items may have taken something back
            // The sheet stops asking its pages at the first answer that isn't zero, so FALSE lets
            // the others hear of it too.
            if (!isChanged()) showWhetherChanged();
            return FALSE;
        case WM_DESTROY:
            // Child windows still exist during WM_DESTROY, so the editor goes before its controls
            // do. Messages that arrive later find editor_ null.
            editor_.reset();
            return FALSE;
        default:
            return FALSE;
    }
}

/// The item that the pointer means: an entry of the tree, or else the one whose value is shown.
const OPTITEM* OptionPage::itemAt(POINT screen) const {
    TVHITTESTINFO question{};
    question.pt = screen;
    ScreenToClient(tree_, &question.pt);
    SendMessageW(tree_, TVM_HITTEST, 0, reinterpret_cast<LPARAM>(&question));
    const auto node = std::find(nodes_.begin(), nodes_.end(), question.hItem);
    // This test must come before the search result is used: nodes_ holds null for items that
    // aren't shown, and a null hItem would match the first of them.
    if (!question.hItem) return selected();
    // The entry that bears the name of the whole list stands in no place of nodes_, so it gives
    // null and has no help.
    return node == nodes_.end() ? nullptr : &items()[static_cast<std::size_t>(node - nodes_.begin())];
}

/// From the item's own file, or the page's.
bool OptionPage::help(const OPTITEM* item) {
    if (!item || !hasHelp(*item)) return false;
    // pOIExt is looked at only when the item's flag says that it is there.
    const bool own = (item->Flags & OPTIF_HAS_POIEXT) && item->pOIExt && item->pOIExt->pHelpFile;
    const LPCWSTR file = own ? item->pOIExt->pHelpFile : description_.pHelpFile;
    return file && HtmlHelpW(window_, file, HH_HELP_CONTEXT, item->HelpIndex) != nullptr;
}

INT_PTR OptionPage::notified(const NMHDR& header) {
    // A dialog procedure can't return the answer to a notification directly: the value goes into
    // DWLP_MSGRESULT, and TRUE says that it is there.
    const auto reply = [&](LONG_PTR result) {
        SetWindowLongPtrW(window_, DWLP_MSGRESULT, result);
        return TRUE;
    };
    if (header.hwndFrom == tree_) {
        // A nonzero answer keeps the old selection, so text that the editor won't finish holds the
        // person at its item. While build works, its own changes of selection are let through.
        if (header.code == TVN_SELCHANGINGW && !building_) return reply(!editor_->finishTyping());
        if (header.code != TVN_SELCHANGEDW || building_) return FALSE;
        const auto& change = reinterpret_cast<const NMTREEVIEWW&>(header);
        // Each entry carries its item's index; the list's name carries -1, which selected turns
        // into null.
        selected_ = change.itemNew.hItem ? static_cast<int>(change.itemNew.lParam) : -1;
        showEditor();
        if (OPTITEM* item = selected()) {
            call(CPSUICB_REASON_OPTITEM_SETFOCUS, item);
            sync();
        }
        return TRUE;
    }
    switch (header.code) {
        case PSN_SETACTIVE:
            call(CPSUICB_REASON_SETACTIVE, selected());
            sync();
            // The callback may have altered what the items allow. As long as no value differs from
            // the remembered one, these newer rules are the ones that undo will restore.
            if (!isChanged()) rememberRules();
            return reply(0);
        case PSN_KILLACTIVE:
            // TRUE holds the page in front; the callback hears of the leaving only when the typed
            // text was accepted.
            if (!editor_->finishTyping()) return reply(TRUE);
            call(CPSUICB_REASON_KILLACTIVE, selected());
            sync();
            return reply(FALSE);
        case PSN_APPLY:
            return reply(apply());
        default:
            return FALSE;
    }
}

LONG_PTR OptionPage::apply() {
    ULONG_PTR result = CPSUI_OK;
    // The result starts as CPSUI_OK and comes back as the callback left it, to be handed to the
    // sheet's owner.
    const LONG action = call(CPSUICB_REASON_APPLYNOW, selected(), {}, &result);
    if (action == CPSUICB_ACTION_NO_APPLY_EXIT) return PSNRET_INVALID_NOCHANGEPAGE;
    if (!applied_(result)) return PSNRET_INVALID_NOCHANGEPAGE;
    // Only after the owner's consent: until then the items keep their change flags and the old
    // undo point, so a refused apply can still be undone.
    for (OPTITEM& item : items()) item.Flags &= ~OPTIF_CHANGED;
    remember();
    sync();
    return PSNRET_NOERROR;
}

// --- the tree

OPTITEM* OptionPage::selected() const {
    return selected_ < 0 ? nullptr : &items()[static_cast<std::size_t>(selected_)];
}

bool OptionPage::belongsHere(const OPTITEM& item) const {
    return pageIndex_ < 0 || item.DlgPageIdx == pageIndex_;
}

std::vector<bool> OptionPage::shownHere() const {
    // The whole array is judged first, because hiding works by levels across all items; those
    // meant for other pages are struck out afterwards.
    std::vector<bool> result = shownItems(items());
    for (std::size_t index = 0; index < result.size(); ++index)
        result[index] = result[index] && belongsHere(items()[index]);
    return result;
}

HTREEITEM OptionPage::insert(std::size_t index, HTREEITEM parent) {
    const OPTITEM& item = items()[index];
    TVINSERTSTRUCTW entry{parent, TVI_LAST, {}};
    entry.item.mask = TVIF_TEXT | TVIF_PARAM | TVIF_STATE;
    entry.item.stateMask = TVIS_EXPANDED | TVIS_BOLD | TVIS_OVERLAYMASK;
    // An entry without an option type is a heading and appears bold. The overlay's number belongs
    // in bits 8 to 11 of the state, so a sign of 2 becomes 0x200.
    entry.item.state = (closed_[index] ? 0 : TVIS_EXPANDED) | (item.pOptType ? 0 : TVIS_BOLD) |
                       (static_cast<UINT>(signOf(item)) << 8);
    // The text is kept so that sync can tell whether the entry needs to be written again.
    lines_[index] = texts_.line(item);
    entry.item.pszText = lines_[index].data();
    entry.item.lParam = static_cast<LPARAM>(index);
    return reinterpret_cast<HTREEITEM>(
        SendMessageW(tree_, TVM_INSERTITEMW, 0, reinterpret_cast<LPARAM>(&entry)));
}

/// Entries that the person opened or closed stay so when the tree is built anew.
void OptionPage::rememberOpenEntries() {
    for (std::size_t index = 0; index < nodes_.size(); ++index) {
        if (!nodes_[index]) continue;
        TVITEMW item{};
        item.mask = TVIF_STATE;
        item.hItem = nodes_[index];
        SendMessageW(tree_, TVM_GETITEMW, 0, reinterpret_cast<LPARAM>(&item));
        closed_[index] = !(item.state & TVIS_EXPANDED);
    }
}

void OptionPage::build() {
    // Deleting and selecting entries sends notifications; this flag makes notified pass over them
    // and keeps sync from starting a second build inside this one.
    building_ = true;
    // The caller's wish to collapse counts only the first time. From then on rememberOpenEntries,
    // which needs closed_ at full length, brings it up to date.
    if (closed_.empty()) {
        for (const OPTITEM& item : items()) closed_.push_back((item.Flags & OPTIF_COLLAPSE) != 0);
    }
    // The state has to be read while the old entries exist, so this comes before the deletion.
    rememberOpenEntries();
    SendMessageW(tree_, TVM_DELETEITEM, 0, reinterpret_cast<LPARAM>(TVI_ROOT));
    shown_ = shownHere();
    nodes_.assign(items().size(), nullptr);
    lines_.assign(items().size(), {});
    HTREEITEM top = TVI_ROOT;
    const std::u16string name = textOf(description_.hInstCaller, description_.pOptItemName);
    if (!name.empty()) {
        TVINSERTSTRUCTW root{TVI_ROOT, TVI_LAST, {}};
        std::u16string text = name;
        root.item.mask = TVIF_TEXT | TVIF_PARAM | TVIF_STATE;
        root.item.state = root.item.stateMask = TVIS_EXPANDED;
        root.item.pszText = text.data();
        root.item.lParam = -1;
        top = reinterpret_cast<HTREEITEM>(
            SendMessageW(tree_, TVM_INSERTITEMW, 0, reinterpret_cast<LPARAM>(&root)));
    }
    std::vector<std::size_t> above;  // the last entry of each level over the present one
    int initial = -1;
    for (std::size_t index = 0; index < items().size(); ++index) {
        if (!shown_[index]) continue;
        // Popping down to a lower level finds the parent. For levels 0, 1, 2, 1 the last item pops
        // both 2 and the first 1 and lands under the 0. Hidden items never get on the stack, so
        // what is shown hangs under the nearest shown item of a lower level.
        const OPTITEM& item = items()[index];
        while (!above.empty() && items()[above.back()].Level >= item.Level) above.pop_back();
        nodes_[index] = insert(index, above.empty() ? top : nodes_[above.back()]);
        above.push_back(index);
        // The first item with an option type is the default; a flagged item takes its place, and
        // the last flagged one wins.
        if (initial < 0 && item.pOptType) initial = static_cast<int>(index);
        if (item.Flags & OPTIF_INITIAL_TVITEM) initial = static_cast<int>(index);
    }
    // A selection that is still shown survives the rebuild. If nothing qualifies, selected_ is -1
    // and the editor shows no item.
    if (selected_ < 0 || !shown_[static_cast<std::size_t>(selected_)]) selected_ = initial;
    if (selected_ >= 0)
        SendMessageW(tree_, TVM_SELECTITEM, TVGN_CARET,
                     reinterpret_cast<LPARAM>(nodes_[static_cast<std::size_t>(selected_)]));
    building_ = false;
    // The notification that would have done this was passed over while building_ was set.
    showEditor();
    showWhetherChanged();
}

/// Brings tree and editor in line with the items. Callbacks change them as they like, whatever they answer.
void OptionPage::sync() {
    if (!tree_ || building_) return;
    // Entries can't appear or vanish singly here, so a different set of shown items means a new
    // tree. Otherwise just the lines whose text or mark differs are written.
    if (shownHere() != shown_) {
        build();
        return;
    }
    for (std::size_t index = 0; index < items().size(); ++index) {
        if (!nodes_[index]) continue;
        const UINT mark = static_cast<UINT>(signOf(items()[index])) << 8;
        TVITEMW item{};
        item.mask = TVIF_STATE;
        item.hItem = nodes_[index];
        SendMessageW(tree_, TVM_GETITEMW, 0, reinterpret_cast<LPARAM>(&item));
        std::u16string line = texts_.line(items()[index]);
        if (line == lines_[index] && (item.state & TVIS_OVERLAYMASK) == mark) continue;
        lines_[index] = std::move(line);
        item.mask = TVIF_TEXT | TVIF_STATE;
        item.stateMask = TVIS_OVERLAYMASK;
        item.state = mark;
        item.pszText = lines_[index].data();
        SendMessageW(tree_, TVM_SETITEMW, 0, reinterpret_cast<LPARAM>(&item));
    }
    showEditor();
    showWhetherChanged();
}

void OptionPage::arrange() {
    RECT client{};
    GetClientRect(window_, &client);
    // The rectangle serves as a carrier for sizes: left is the margin, right the least button
    // width and bottom the button height. MapDialogRect turns them all into pixels at once.
    RECT units{kMargin, kMargin, 64, kButtonHeight};
    RECT editor{0, 0, 0, kEditorHeight};
    MapDialogRect(window_, &units);
    MapDialogRect(window_, &editor);
    const int gap = units.left;
    const int width = client.right - 2 * gap;
    // Counted from the bottom up, and the tree takes what is left. At one pixel per unit and a
    // height of 246, the buttons start at 225, the group at 149, and the tree is 135 high.
    const int buttonTop = client.bottom - gap - units.bottom;
    const int groupTop = buttonTop - gap - editor.bottom;
    const auto place = [&](int id, int x, int y, int wide, int high) {
        if (const HWND control = GetDlgItem(window_, id))
            SetWindowPos(control, nullptr, x, y, wide, high, SWP_NOZORDER | SWP_NOACTIVATE);
    };
    place(Tree, gap, gap, width, groupTop - 2 * gap);
    place(Group, gap, groupTop, width, editor.bottom);
    // Translated texts differ in length, so a button is as wide as its text and one gap, but at
    // least 64 units.
    const auto buttonWidth = [&](LPCWSTR english) {
        const auto font = reinterpret_cast<HFONT>(SendMessageW(window_, WM_GETFONT, 0, 0));
        const int text = controls::textSize(controls::fontOf(font), viewOf(systemText(english))).width();
        return std::max<int>(units.right, text + gap);
    };
    place(Undo, gap, buttonTop, buttonWidth(kUndoText), units.bottom);
    const int about = buttonWidth(kAboutText);
    place(About, client.right - gap - about, buttonTop, about, units.bottom);
    showEditor();
}

void OptionPage::showEditor() {
    if (!editor_ || nodes_.empty()) return;
    OPTITEM* item = selected();
    // An item with an extra check box but no option type still has something to edit, so it isn't
    // treated as a heading.
    const bool isHeading = !item || (!item->pOptType && !item->pExtChkBox);
    ShowWindow(GetDlgItem(window_, Group), isHeading ? SW_HIDE : SW_SHOWNA);
    SetDlgItemTextW(window_, Group,
                    item && !(item->Flags & OPTIF_NO_GROUPBOX_NAME) ? texts_.name(*item).c_str() : u"");
    RECT area{};
    GetWindowRect(GetDlgItem(window_, Group), &area);
    MapWindowPoints(nullptr, window_, reinterpret_cast<POINT*>(&area), 2);
    // In a mirrored dialog x runs from the right, so the two edges can come out exchanged.
    if (area.left > area.right) std::swap(area.left, area.right);
    // Leaves room for the frame and its title: of the group's 69 units in height, 12 go above and
    // 6 below, and 51 remain for the editor. The left inset serves for the right side too.
    RECT inset{6, 12, 0, 6};
    MapDialogRect(window_, &inset);
    area = {area.left + inset.left, area.top + inset.top, area.right - inset.left,
            area.bottom - inset.bottom};
    editor_->show(item, texts_, area, changeable());
}

// --- changes

LONG OptionPage::call(WORD reason, OPTITEM* item, const ItemValue& before, ULONG_PTR* result,
                      CPSUICALLBACK other) {
    const CPSUICALLBACK callback = other ? other : description_.pfnCallBack;
    // Without a callback the result stays as the caller of this method set it.
    if (!callback) return CPSUICB_ACTION_NONE;
    // The record wants writable text, while the earlier value is constant. The copy lives only as
    // long as this call.
    std::u16string oldText = before.text;
    CPSUICBPARAM record{};
    record.cbSize = sizeof record;
    record.Reason = reason;
    record.hDlg = window_;
    record.pOptItem = description_.pOptItem;
    record.cOptItem = description_.cOptItem;
    record.Flags = description_.Flags;
    record.pCurItem = item;
    // OldSel and pOldSel share their storage, so the item's kind decides which one is filled in.
    if (item && isText(*item)) {
        record.pOldSel = oldText.data();
    } else {
        record.OldSel = before.selection;
    }
    record.UserData = description_.UserData;
    record.Result = result ? *result : 0;
    const LONG action = callback(&record);
    if (result) *result = record.Result;
    return action;
}

void OptionPage::change(const ItemValue& value) {
    OPTITEM* item = selected();
    if (!item || !changeable()) return;
    // Taken before the item is overwritten, because the callback is told the old value.
    const ItemValue before = valueOf(*item);
    setValue(*item, value);
    item->Flags |= OPTIF_CHANGED;
    // One call reports one reason: if the check box differs, that is the reason given, whatever
    // else changed.
    const bool box = before.checked != value.checked;
    if (item->Flags & OPTIF_CALLBACK)
        call(box ? CPSUICB_REASON_ECB_CHANGED : CPSUICB_REASON_SEL_CHANGED, item, before);
    sync();
}

/// An item that is a push button opens its own dialog or calls back.
void OptionPage::pushed() {
    OPTITEM* item = selected();
    if (!item || !item->pOptType->pOptParam) return;
    const OPTPARAM& button = *item->pOptType->pOptParam;
    // For this style pData is a dialog procedure and lParam the number of its template; the dialog
    // receives the item as its parameter.
    if (button.Style == PUSHBUTTON_TYPE_DLGPROC && button.pData) {
        DialogBoxParamW(texts_.moduleOf(*item), MAKEINTRESOURCEW(static_cast<int>(button.lParam)), window_,
                        reinterpret_cast<DLGPROC>(button.pData), reinterpret_cast<LPARAM>(item));
        call(CPSUICB_REASON_DLGPROC, item);
        sync();
        return;
    }
    // Here pData is taken for a callback of the button's own; if it is null, call uses the page's.
    call(CPSUICB_REASON_PUSHBUTTON, item, {}, nullptr, reinterpret_cast<CPSUICALLBACK>(button.pData));
    sync();
}

void OptionPage::extPushed() {
    OPTITEM* item = selected();
    if (!item || !item->pExtPush) return;
    const EXTPUSH& button = *item->pExtPush;
    if ((button.Flags & EPF_PUSH_TYPE_DLGPROC) && button.DlgProc) {
        DialogBoxParamW(texts_.moduleOf(*item), MAKEINTRESOURCEW(button.DlgTemplateID), window_,
                        button.DlgProc, reinterpret_cast<LPARAM>(item));
        call(CPSUICB_REASON_DLGPROC, item);
        sync();
        return;
    }
    // DlgProc and pfnCallBack share their storage. A button of the dialog kind without a procedure
    // therefore goes to the page's callback.
    const auto own =
        button.Flags & EPF_PUSH_TYPE_DLGPROC ? nullptr : reinterpret_cast<CPSUICALLBACK>(button.pfnCallBack);
    // No item's value need differ after such a button, so the answer itself is kept as a change
    // until the next undo or apply.
    changedByButton_ |= call(CPSUICB_REASON_EXTPUSH, item, {}, nullptr, own) == CPSUICB_ACTION_OPTIF_CHANGED;
    sync();
}

void OptionPage::remember() {
    remembered_.clear();
    chosen_.clear();
    for (const OPTITEM& item : items()) {
        remembered_.push_back(valueOf(item));
        // An index alone loses its meaning when options come or go; the wording lets followOptions
        // find the choice again.
        chosen_.push_back(isChoice(item) ? texts_.option(item, item.Sel) : std::u16string());
    }
    changedByButton_ = false;
    rememberRules();
}

void OptionPage::rememberRules() {
    rules_.clear();
    for (const OPTITEM& item : items()) rules_.push_back(rulesOf(item));
}

/// Papers come and go while the page is open: what an undo goes back to may have another place, or none.
void OptionPage::followOptions() {
    for (std::size_t index = 0; index < remembered_.size(); ++index) {
        const OPTITEM& item = items()[index];
        LONG& kept = remembered_[index].selection;
        if (!isChoice(item) || texts_.option(item, kept) == chosen_[index]) continue;
        const std::vector<BYTE> options = rulesOf(item).options;
        const int count = static_cast<int>(options.size());
        // If "A4" was remembered at place 2 and a new paper now stands before it, the search ends
        // at 3, and undo will select 3.
        int place = 0;
        while (place < count && texts_.option(item, place) != chosen_[index]) ++place;
        // If the wording is gone and the number of options differs, the present selection becomes
        // the one to go back to. With an equal number the old place is kept.
        if (place < count)
            kept = place;
        else if (options.size() != rules_[index].options.size())
            kept = item.Sel;
        // These bytes go by place as well, so they have to come from the same list as the
        // selection.
        rules_[index].options = options;
    }
}

/// Puts every item back, and with it what the rules allowed then. The callback hears of each when all are
/// back, and of the whole at the end.
void OptionPage::undo() {
    std::vector<std::pair<OPTITEM*, ItemValue>> reverted;
    for (std::size_t index = 0; index < items().size(); ++index) {
        OPTITEM& item = items()[index];
        if (!belongsHere(item)) continue;
        // Rules are restored even where the value is unchanged, and before the value is compared
        // and put back.
        setRules(item, rules_[index]);
        if (valueOf(item) == remembered_[index]) continue;
        reverted.emplace_back(&item, valueOf(item));
        setValue(item, remembered_[index]);
        item.Flags |= OPTIF_CHANGED;
    }
    for (const auto& [item, before] : reverted)
        if (item->Flags & OPTIF_CALLBACK) call(CPSUICB_REASON_UNDO_CHANGES, item, before);
    changedByButton_ = false;
    call(CPSUICB_REASON_ITEMS_REVERTED, selected());
    sync();
}

// Values decide, not OPTIF_CHANGED: an item set from 1 to 2 and back to 1 counts as unchanged,
// though its flag stays until the next apply.
bool OptionPage::isChanged() const {
    if (changedByButton_) return true;
    for (std::size_t index = 0; index < items().size(); ++index)
        if (!(valueOf(items()[index]) == remembered_[index])) return true;
    return false;
}

void OptionPage::showWhetherChanged() {
    // Text still being typed isn't in the item yet, but it already counts as a change.
    const bool changed = isChanged() || editor_->isTyping();
    const HWND undo = GetDlgItem(window_, Undo);
    const bool mayUndo = changed && changeable();
    // A disabled button that keeps the focus would leave the keyboard without effect, so the focus
    // moves first.
    if (!mayUndo && GetFocus() == undo) SetFocus(tree_);
    EnableWindow(undo, mayUndo);
    SendMessageW(GetParent(window_), changed ? PSM_CHANGED : PSM_UNCHANGED, reinterpret_cast<WPARAM>(window_),
                 0);
}

}  // namespace platform::sheets
