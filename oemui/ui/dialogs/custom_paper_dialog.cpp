/*
 * Lets a person name a paper size, save it as a form of the printer system or delete it, and
 * choose it by leaving with OK. The member size holds the length and width in thousandths of a
 * millimetre, whatever unit is shown; the fields are only its text. Typing changes size, and
 * leaving a field brings it within the printer's limits. After each change offer compares name and
 * size with the known forms, and onShow sets the buttons by its answer. A successful save or
 * deletion settles the dialog until something is typed or ticked again.
 */
#include "dialogs/custom_paper_dialog.h"

#include <cmath>

#include "options/feature_tests.h"
#include "resources/option_dialogs.h"
#include "rules/description/feature_xml.h"
#include "rules/feature_questions.h"
#include "settings/user_forms.h"
#include "texts/length_unit.h"
#include "texts/typed_texts.h"
#include "windows/window_tools.h"

namespace {
// Lengths are kept in thousandths of a millimetre, as Windows forms have them.
constexpr double kMillimetre = 1000;
constexpr int kDefaultName = 1018, kOversize = 5064;

/// A form for sheets that are larger than they seem has the name of the plain one, with this behind it.
std::u16string withoutSuffix(std::u16string name, const std::u16string& suffix) {
    const std::size_t place = name.find(suffix);
    if (place != name.npos) name.erase(place, suffix.size());
    return name;
}

/// An own size of that name would lead to the printer's.
bool isPrintersPaper(const CZVUiContext& sheet, std::u16string_view name) {
    // Without a list of papers nothing is found, so the name counts as not the printer's.
    const OPTITEM* const papers = sheet.options().findById(DMPUB_FORMNAME);
    for (int i = 0; papers && i < optionCount(*papers); ++i)
        if (equalNoCase(textAt(nameOf(*optionAt(*papers, i))), name)) return true;
    return false;
}
}  // namespace

// Width comes first and length second; the callers of correct rely on these places. The member
// pointers let one loop serve both sides.
const CZVCustomPaperDlg::Side CZVCustomPaperDlg::kSides[2] = {
    {IDC_TXT_WIDTH, IDC_STA_WIDTH2, &SIZEL::cx, &SizeLimits::minWidth, &SizeLimits::maxWidth},
    {IDC_TXT_LENGTH, IDC_STA_LENGTH2, &SIZEL::cy, &SizeLimits::minLength, &SizeLimits::maxLength},
};

bool CZVCustomPaperDlg::open(HWND owner) {
    return showModal(owner, {IDD_DLG_CUSTOM_PAPER, IDD_DLG_CUSTOM_PAPER_RTL}) == IDOK;
}

std::span<const SettingRow> CZVCustomPaperDlg::rows() const {
    // The name and the two lengths are plain text rows without a setting behind them; onCommand
    // reads what is typed. The value of each unit button is what metric becomes when it is
    // pressed.
    static constexpr SettingRow kRows[] = {
        {.control = IDC_GB_CUSTOMPAPER_EDIT1, .text = 4245, .kind = RowKind::Group},
        {.control = IDC_TXT_PAPER_NAME, .kind = RowKind::Text, .help = 15730},
        {.control = IDC_BTN_SAVE, .kind = RowKind::Button, .help = 15552},
        {.control = IDC_GB_CUSTOMPAPER_SIZE, .text = 3022, .kind = RowKind::Group},
        {.control = IDC_TXT_WIDTH,
         .label = IDC_STA_WIDTH,
         .text = 4247,
         .kind = RowKind::Text,
         .words = {.isNumber = true},
         .help = 15463},
        {.control = IDC_TXT_LENGTH,
         .label = IDC_STA_LENGTH,
         .text = 4248,
         .kind = RowKind::Text,
         .words = {.isNumber = true},
         .help = 15460},
        {.control = IDC_CHK_BORDERLESS,
         .text = 4246,
         .kind = RowKind::Button,
         .isShown =
             [](const CZVUiContext& sheet) { return exists(sheet.options(), Feature::CustomBorderless); },
         .help = 15458},
        {.control = IDC_GB_CUSTOMPAPER_UNIT, .text = 4249, .kind = RowKind::Group},
        {.control = IDC_RB_INCHES, .text = 4250, .kind = RowKind::Radio, .value = false, .help = 15459},
        {.control = IDC_RB_MILLIMETERS, .text = 4251, .kind = RowKind::Radio, .value = true, .help = 15461},
        {.control = IDC_STA_CUST_WARN_TEXT, .text = 4625, .kind = RowKind::Text},
        kOkButton,
        kCancelButton,
    };
    return kRows;
}

// --- opening

void CZVCustomPaperDlg::onOpen() {
    constexpr int kTitle = 4244;
    setText(window, kTitle);
    metric = sheet.workingSettings.metric != 0;
    const bool hasShortNames = BIsPlotvanePrinter(sheet) && sheet.workingSettings.pdl == kPlotterLanguage;
    // This limits only typing. A longer name of an existing form is still shown whole.
    SendMessageW(control(IDC_TXT_PAPER_NAME), EM_LIMITTEXT, hasShortNames ? 17 : 31, 0);
    paperName.attach(control(IDC_TXT_PAPER_NAME));
    paperName.ask(sheet.text(kDefaultName));
    // The limits must be known before the paper is shown, because showSizes writes the ranges too.
    limits = ownSizeLimits(sheet);
    showSelectedPaper();
}

void CZVCustomPaperDlg::showSelectedPaper() {
    constexpr LONG kThousandthsInTenth = 100;
    const auto selected = sheet.options().selectedName(DMPUB_FORMNAME);
    const auto form = selected ? findForm(sheet.core->hPrinter, *selected) : std::nullopt;
    const bool isUsers = form && form->isUsers;
    // Writing to a field sends EN_CHANGE just as typing does. The flag keeps onCommand from taking
    // it for input; showSizes clears it at its end.
    isWriting = true;
    SetWindowTextW(control(IDC_TXT_PAPER_NAME),
                   isUsers ? form->name.c_str() : sheet.text(kDefaultName).c_str());
    const DEVMODEW* const devmode = sheet.core->pPublicDM;
    const auto listed = devmode && sheet.papers ? sheet.papers->sizeOf(devmode->dmPaperSize) : std::nullopt;
    // A form of the user's brings its exact size. For another paper the listed size is only a
    // start: a width of 2100 tenths of a millimetre becomes 210000. With neither, the size is 0
    // and offer refuses it.
    if (isUsers)
        size = form->size;
    else
        size = listed ? SIZEL{listed->x * kThousandthsInTenth, listed->y * kThousandthsInTenth} : SIZEL{};
    SendMessageW(control(IDC_CHK_BORDERLESS), BM_SETCHECK,
                 isUsers && isBorderlessForm(form->name.c_str()) ? BST_CHECKED : BST_UNCHECKED, 0);
    showSizes();
    isSettled = false;
}

// --- sizes

std::u16string CZVCustomPaperDlg::asText(LONG thousandths) const {
    // 210000 is handed over as 210 millimetres; LengthUnit does the conversion when inches are
    // shown.
    return LengthUnit(!metric).textOf(static_cast<double>(thousandths) / kMillimetre);
}

void CZVCustomPaperDlg::showSizes() {
    isWriting = true;
    // The text is made from size, never the other way round, so switching between units doesn't
    // wear the value down by rounding.
    for (const Side& side : kSides) SetWindowTextW(control(side.field), asText(size.*side.length).c_str());
    isWriting = false;
    showRanges();
}
void CZVCustomPaperDlg::showRanges() const {
    for (const Side& side : kSides) {
        const int most = limits.*side.most;
        const std::u16string range = u'(' + asText(limits.*side.least) + u" - " + asText(most) + u')';
        // A greatest length of 0 means there is no limit, and then no range is shown.
        SetWindowTextW(control(side.range), most > 0 ? range.c_str() : u"");
    }
}

// Brings one side within the limits and tells whether that changed it. With a greatest width of
// 329000, a typed 400000 becomes 329000 and the answer is true.
bool CZVCustomPaperDlg::correct(const Side& side) {
    LONG& length = size.*side.length;
    const LONG typed = length;
    if (limits.*side.most > 0) length = std::min<LONG>(length, limits.*side.most);
    // The lower limit is applied last and wins should the two ever contradict each other.
    length = std::max<LONG>(length, limits.*side.least);
    // The text is also replaced when it isn't a number although the size fits. That alone doesn't
    // count as a change of size.
    if (length != typed || !isDecimalNumber(withFullStop(windowText(control(side.field))))) {
        showSizes();
        SendMessageW(control(side.field), EM_SETSEL, 0, -1);  // the next digit replaces it
    }
    return length != typed;
}

// --- the name, and what can be done with it

std::u16string CZVCustomPaperDlg::name() const {
    std::u16string typed = windowText(control(IDC_TXT_PAPER_NAME));
    // For a name of blanks only, nothing is found and npos + 1 wraps to 0, so the whole text is
    // erased.
    typed.erase(typed.find_last_not_of(u' ') + 1);
    return typed;
}
std::u16string CZVCustomPaperDlg::savedName() const {
    return withoutSuffix(name(), sheet.text(kOversize));
}
/// An own size may replace another one, but none of the printer's.
bool CZVCustomPaperDlg::isFree(std::u16string_view wanted) const {
    if (wanted.empty()) return false;
    const auto form = findForm(sheet.core->hPrinter, wanted);
    // With no such form yet, the name must be neither the default one nor that of a paper the
    // printer lists.
    return form ? form->isUsers
                : !equalNoCase(wanted, sheet.text(kDefaultName)) && !isPrintersPaper(sheet, wanted);
}
bool CZVCustomPaperDlg::isBorderless() const {
    // Where nobody is asked it stays as another printer's user decided.
    return exists(sheet.options(), Feature::CustomBorderless)
               ? IsDlgButtonChecked(window, IDC_CHK_BORDERLESS) == BST_CHECKED
               : isBorderlessForm(name().c_str());
}

CZVCustomPaperDlg::Offer CZVCustomPaperDlg::offer() const {
    // The order matters: a settled dialog offers nothing, even though the form just saved would
    // otherwise be offered for deletion.
    if (isSettled) return Offer::None;
    if (size.cx <= 0 || size.cy <= 0 || !isFree(name())) return Offer::Refused;
    // Looks for the name exactly as typed, suffix included, so that the form of that very name can
    // be deleted.
    const auto form = findForm(sheet.core->hPrinter, name());
    // A person sees two decimals.
    const bool isSame = form && asText(form->size.cx) == asText(size.cx) &&
                        asText(form->size.cy) == asText(size.cy) &&
                        isBorderlessForm(form->name.c_str()) == isBorderless();
    if (isSame) return Offer::Delete;
    // Saving uses the name without the suffix, which may belong to something else than the typed
    // one and so needs its own test.
    return isFree(savedName()) ? Offer::Save : Offer::Refused;
}

void CZVCustomPaperDlg::onShow() {
    constexpr int kSave = 3006, kDelete = 854;
    const Offer now = offer();
    // With nothing to offer the button keeps its last caption and is only disabled. OK is barred
    // just when the name or size is refused.
    if (now != Offer::None) setText(control(IDC_BTN_SAVE), now == Offer::Delete ? kDelete : kSave);
    EnableWindow(control(IDC_BTN_SAVE), now == Offer::Save || now == Offer::Delete);
    EnableWindow(control(IDOK), now != Offer::Refused);
}

bool CZVCustomPaperDlg::save() {
    // If this fails the dialog stays unsettled, so the same offer remains.
    if (!saveUserForm(sheet.core->hPrinter, savedName(), size, isBorderless())) {
        explainFailure();
        return false;
    }
    settle();
    return true;
}

void CZVCustomPaperDlg::remove() {
    constexpr int kQuestion = 3011, kWarning = 876;
    if (MessageBoxW(window, sheet.text(kQuestion).c_str(), sheet.text(kWarning).c_str(),
                    MB_OKCANCEL | MB_ICONWARNING) != IDOK)
        return;
    const HANDLE printer = sheet.core->hPrinter;
    const std::u16string deleted = name(), suffix = sheet.text(kOversize);
    const std::u16string plain = withoutSuffix(deleted, suffix);
    // A size may have two forms, with and without the suffix. Deleting the plain one looks for the
    // other by adding the suffix; deleting the one with the suffix looks for the plain one.
    const std::u16string companion = plain == deleted ? deleted + suffix : plain;
    // A missing companion is no failure. If deleting it fails, that is explained and the named
    // form is still tried.
    if (findForm(printer, companion) && !deleteUserForm(printer, companion)) explainFailure();
    if (deleteUserForm(printer, deleted))
        settle();
    else
        explainFailure();
}

/// Everybody learns of the change. Only OK is left to press.
void CZVCustomPaperDlg::settle() {
    isSettled = true;
    if (sheet.papersChanged) sheet.papersChanged();
    // The focus has to leave the save button, which onShow disables once nothing is offered; a
    // disabled button would leave the keyboard without a target.
    SetFocus(control(IDOK));
}

void CZVCustomPaperDlg::explainFailure() const {
    runMacro(sheet, u"macro_pop_up_CustomPaper");
}

// --- what a person does

std::optional<int> CZVCustomPaperDlg::ownValue(const SettingRow& row) const {
    // The unit is kept in this dialog and not in a setting, so the radio rows get their state from
    // here.
    return row.kind == RowKind::Radio ? std::optional<int>(metric) : std::nullopt;
}

void CZVCustomPaperDlg::onChosen(const SettingRow& unit) {
    metric = unit.value != 0;
    showSizes();
}

void CZVCustomPaperDlg::onButton(int id) {
    switch (id) {
        case IDC_CHK_BORDERLESS:
            isSettled = false;
            // Runs only when the box has just been ticked, not when it is cleared.
            if (isBorderless()) runNodeMacros(sheet, Feature::CustomBorderless);
            return;
        case IDC_BTN_SAVE:
            // Both sides are corrected before either answer is tested, so both fields end up
            // right. If a size had to change, nothing is saved yet: the person sees the new size
            // and presses again.
            if (offer() == Offer::Delete)
                remove();
            else if (const bool wide = correct(kSides[0]), high = correct(kSides[1]); !wide && !high)
                save();
            return;
        default:
            return;
    }
}

bool CZVCustomPaperDlg::onAccept() {
    const bool wide = correct(kSides[0]), high = correct(kSides[1]);
    // Asked only after the corrections, since the answer depends on the size.
    const Offer now = offer();
    // Something unsaved is saved first, but only if no side was corrected. An unchanged form or a
    // settled dialog needs no saving, and a refused name keeps the dialog open.
    const bool done = now == Offer::Save ? !wide && !high && save() : now != Offer::Refused;
    if (!done) refresh();
    const OPTITEM* const papers = done ? sheet.options().findById(DMPUB_FORMNAME) : nullptr;
    // Looked up after saving, when the list of papers may have gained the new size.
    if (papers) chosen = optionNamed(*papers, savedName());
    return done;
}

bool CZVCustomPaperDlg::onCommand(int id, int code) {
    const bool isChanged = code == EN_CHANGE && !isWriting;
    if (id == IDC_TXT_PAPER_NAME && code == EN_SETFOCUS) {
        // Start and end are the same, so the caret goes behind the name and nothing is selected.
        const auto end = static_cast<WPARAM>(GetWindowTextLengthW(control(id)));
        SendMessageW(control(id), EM_SETSEL, end, static_cast<LPARAM>(end));
        return true;
    }
    for (const Side& side : kSides) {
        if (id != side.field || (!isChanged && code != EN_KILLFOCUS)) continue;
        // While typing, only the size follows. Applying the limits here would replace the 2 of
        // "210" before the rest is typed, so they wait until the field is left.
        if (isChanged) {
            constexpr double kMost = 2e9;
            const double typed =
                LengthUnit(!metric).lengthIn(windowText(control(id))).value_or(0) * kMillimetre;
            // "210" millimetres become 210000, and 8.5 inches, being 215.9 millimetres, become
            // 215900. Text that isn't a length counts as 0, and the upper bound keeps the result
            // within a LONG.
            size.*side.length = static_cast<LONG>(std::lround(std::clamp(typed, 0.0, kMost)));
        } else {
            correct(side);
        }
    }
    // Only real typing makes the dialog unsettled again. Leaving a field just refreshes it, and
    // all else goes to the base class.
    if (isChanged && (id == IDC_TXT_PAPER_NAME || id == IDC_TXT_WIDTH || id == IDC_TXT_LENGTH))
        isSettled = false;
    else if (code != EN_KILLFOCUS)
        return SettingsDialog::onCommand(id, code);
    refresh();
    return true;
}
