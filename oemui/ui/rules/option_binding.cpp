#include "rules/option_binding.h"

#include "text.h"

namespace {
constexpr int kCustomPaperText = 1018;

bool hasFlag(const OPTPARAM& option, int flags) {
    return (option.Flags & flags) != 0;
}

void addEntry(HWND combo, const WCHAR* text) {
    SendMessageW(combo, CB_ADDSTRING, 0, reinterpret_cast<LPARAM>(text));
}
}  // namespace

BoundControl::BoundControl(const CZVUiContext& shared, const OptionBinding& row, HWND window)
    : context(shared), binding(row), control(window) {
    if (!context.block) {
        found = kSyncNoParameters;
        return;
    }
    if (binding.named) binding.feature = keywordOf(*binding.named, context);
    const auto status = binding.item ? context.options().findById(binding.item, -1, item)
                                     : context.options().find(textAt(binding.feature), item);
    found = status == kOptionDone && item->pOptType ? kSyncDone : kSyncNoItem;
    if (found) item = nullptr;
}

DWORD BoundControl::hide() const {
    if (found) return found;
    return binding.item ? context.options().hideById(binding.item, -1)
                        : context.options().hide(textAt(binding.feature), binding.sheet);
}

// In the simplified interface the user's own paper size is the last entry of the papers.
bool BoundControl::isCustomPaperOffered() const {
    const OptionItems options = context.options();
    return binding.item == DMPUB_FORMNAME && options.option(u"ZVSimplifiedUI") &&
           options.option(u"ZVConsumerCustomPaper");
}

DWORD BoundControl::fill(bool availableOnly) const {
    if (found) return found;
    if (binding.kind != OptionBinding::List) return kSyncDone;
    const auto keyword = binding.item ? keywordOf(*item) : std::u16string(textAt(binding.feature));
    if (!keyword) return kSyncNoParameters;

    // A page puts entries of its own before the paper sources.
    if (binding.item != DMPUB_DEFSOURCE) SendMessageW(control, CB_RESETCONTENT, 0, 0);
    std::vector<std::u16string> keywords;
    const DWORD status = context.options().keywords(*keyword, keywords, binding.sheet);
    // Some features end with an entry that only leads to a help topic.
    const bool endsWithHelp = !status && !keywords.empty() && keywords.back() == u"HelpIndex";
    const int count = optionCount(*item) - (endsWithHelp ? 1 : 0);
    if (endsWithHelp && count <= 1) {
        EnableWindow(control, FALSE);
        ShowWindow(control, SW_HIDE);
        return kSyncNothingToChoose;
    }
    if (!availableOnly) ShowWindow(control, SW_SHOW);

    const int leftOut = availableOnly ? OPTPF_HIDE | OPTPF_OVERLAY_WARNING_ICON : OPTPF_HIDE;
    for (int i = 0; i < count; ++i) {
        const OPTPARAM* const option = optionAt(*item, i);
        if (!option || !nameOf(*option) || hasFlag(*option, leftOut)) continue;
        if (!availableOnly && binding.item == DMPUB_MEDIATYPE && textAt(nameOf(*option)) == u" ") continue;
        addEntry(control, nameOf(*option));
    }
    if (!availableOnly && isCustomPaperOffered()) addEntry(control, context.text(kCustomPaperText).c_str());
    return status;
}

DWORD BoundControl::showSelection() const {
    if (found) return found;
    if (binding.kind == OptionBinding::Check) {
        SendMessageW(control, BM_SETCHECK, item->Sel != 0 ? BST_CHECKED : BST_UNCHECKED, 0);
        return kSyncDone;
    }
    const OPTPARAM* const current = optionAt(*item, item->Sel);
    int entry = current && nameOf(*current) ? findComboText(control, nameOf(*current)) : 0;
    const DWORD result = entry < 0 ? kSyncFallbackShown : kSyncDone;
    // Entries aren't numbered like options: hidden ones have none.
    for (int i = 0; entry < 0 && i < optionCount(*item); ++i) {
        const OPTPARAM* const option = optionAt(*item, i);
        if (!option || !nameOf(*option) || hasFlag(*option, OPTPF_HIDE | OPTPF_OVERLAY_WARNING_ICON))
            continue;
        entry = findComboText(control, nameOf(*option));
        // Pages lengthen the names of this feature's options.
        if (entry < 0 && equalNoCase(textAt(binding.feature), u"ZVPrintInGrayScale"))
            entry = static_cast<int>(SendMessageW(control, CB_FINDSTRING, static_cast<WPARAM>(-1),
                                                  reinterpret_cast<LPARAM>(nameOf(*option))));
    }
    SendMessageW(control, CB_SETCURSEL, static_cast<WPARAM>(entry), 0);
    return result;
}

DWORD BoundControl::shown(int& option) const {
    if (found) return found;
    if (binding.kind == OptionBinding::Check) {
        option = SendMessageW(control, BM_GETCHECK, 0, 0) == BST_CHECKED ? 1 : 0;
        return kSyncDone;
    }
    const auto entry = static_cast<int>(SendMessageW(control, CB_GETCURSEL, 0, 0));
    option = CZVCommon::IGetComboOptionIndex(entry, control, item);
    return option < 0 ? kSyncNoSuchOption : kSyncDone;
}

DWORD BoundControl::store() const {
    int option = -1;
    if (const DWORD status = shown(option)) return status;
    if (binding.item)
        context.options().selectById(binding.item, -1, option);
    else
        context.options().select(textAt(binding.feature), option, binding.sheet);
    return kSyncDone;
}

// --- a page's table

void BoundControls::hideItems() const {
    for (const OptionBinding& row : rows) BoundControl(context, row, nullptr).hide();
}

void BoundControls::fill() const {
    for (const OptionBinding& row : rows) {
        const BoundControl control(context, row, GetDlgItem(dialog, row.control));
        if (control.fill() != kSyncNothingToChoose) control.showSelection();
    }
}

void BoundControls::showSelections() const {
    for (const OptionBinding& row : rows)
        BoundControl(context, row, GetDlgItem(dialog, row.control)).showSelection();
}

void BoundControls::store() const {
    for (const OptionBinding& row : rows) BoundControl(context, row, GetDlgItem(dialog, row.control)).store();
}

std::vector<int> BoundControls::selections() const {
    std::vector<int> result;
    for (const OptionBinding& row : rows) {
        int option = -1;
        BoundControl(context, row, GetDlgItem(dialog, row.control)).shown(option);
        result.push_back(option);
    }
    return result;
}

bool BoundControls::changed(std::span<const int> since) const {
    const auto now = selections();
    return !std::equal(now.begin(), now.end(), since.begin(), since.end());
}

int BoundControls::helpIndex(int control) const {
    for (const OptionBinding& row : rows)
        if (row.control == control) return BoundControl(context, row, nullptr).helpIndex();
    return -1;
}

// --- the same by numbers

DWORD CZVUiContext::ISyncOptionControl(BYTE item, const WCHAR* feature, HWND control, BOOL* changed,
                                       DWORD mode, int action, BOOL isCheckBox, int previous,
                                       int* helpIndex) const {
    if (helpIndex) *helpIndex = -1;
    const OptionBinding row{.control = 0,
                            .item = item,
                            .feature = feature,
                            .kind = isCheckBox ? OptionBinding::Check : OptionBinding::List,
                            .sheet = mode};
    const BoundControl bound(*this, row, control);
    if (bound.status()) return bound.status();
    switch (static_cast<SyncAction>(action)) {
        case SyncAction::Hide:
            return bound.hide();
        case SyncAction::Fill:
            return bound.fill();
        case SyncAction::ShowSelection:
            return bound.showSelection();
        case SyncAction::Store:
            return bound.store();
        case SyncAction::TestChanged: {
            int option = previous;
            const DWORD status = bound.shown(option);
            if (changed) *changed = !status && option != previous;
            return status;
        }
        case SyncAction::FillAvailable:
            return bound.fillAvailable();
        case SyncAction::GetHelpIndex:
            if (helpIndex) *helpIndex = bound.helpIndex();
            return kSyncDone;
    }
    return kSyncDone;
}
