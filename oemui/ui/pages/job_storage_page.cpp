#include "pages/job_storage_page.h"

#include "resources/job_storage_page.h"
#include "rules/job_storage.h"
#include "system_version.h"
#include "texts/typed_texts.h"
#include "windows/window_tools.h"

namespace {
using Sheet = const CZVUiContext&;
constexpr std::size_t kPinDigits = 4;
constexpr int kNameLetters = 16;

std::optional<int> readMode(Sheet sheet) {
    return sheet.workingSettings.retentionMode;
}
void storeMode(CZVUiContext& sheet, int mode) {
    chooseRetention(sheet, static_cast<Retention>(mode));
}
template <Retention mode>
bool isOffered(Sheet sheet) {
    return isRetentionOffered(sheet.workingSettings, mode);
}
constexpr SettingRow modeButton(int control, int text, Retention mode, SheetQuestion isShown, int help) {
    return {.control = control,
            .text = text,
            .kind = RowKind::Radio,
            .field = &PrivateDevmode::retentionMode,
            .read = readMode,
            .choose = storeMode,
            .value = static_cast<int>(mode),
            .isShown = isShown,
            .lock = u"JobRetentionModeChoice",
            .help = help};
}
bool isKept(Sheet sheet) {
    return retention(sheet) != Retention::Off;
}

bool isPinAsked(Sheet sheet) {
    return canHavePin(sheet) && sheet.workingSettings.pinRequired;
}
bool canChoosePin(Sheet sheet) {
    return canHavePin(sheet) && !mustHavePin(sheet);
}

template <const StoredName& name>
std::u16string readName(Sheet sheet) {
    return storedName(sheet, name);
}
template <const StoredName& name>
void storeName(CZVUiContext& sheet, const std::u16string& text) {
    typeName(sheet, name, text);
}
/// The usual name is what it is, whatever the settings hold in its place.
template <const StoredName& name>
bool hasNameChanged(Sheet sheet) {
    const PrivateDevmode* const stored = sheet.storedSettings();
    const PrivateDevmode& settings = sheet.workingSettings;
    if (!stored || stored->*name.isOwn != settings.*name.isOwn) return stored != nullptr;
    return settings.*name.isOwn && textIn(stored->*name.text) != textIn(settings.*name.text);
}
bool hasPlainLetters(Sheet sheet) {
    return !takesAllLetters(sheet);
}

bool canReplaceJobs(Sheet sheet) {
    return sheet.workingSettings.jobNameOverride && sheet.workingSettings.jobNameOverrideBySoftware;
}
bool canNotify(Sheet sheet) {
    return pdlOf(sheet) != kPostScript || isSystemAtLeast(5, 1);
}

constexpr ListChoice kJobNameExists[] = {{0, 4415}, {1, 4414}};

constexpr SettingRow kRows[] = {
    {.control = IDC_GB_JOB_RET_MODE, .text = 836, .kind = RowKind::Group},
    modeButton(IDC_RB_OFF, 837, Retention::Off, nullptr, 15125),
    modeButton(IDC_RB_PROOF_AND_HOLD, 838, Retention::ProofAndHold, isOffered<Retention::ProofAndHold>,
               15124),
    modeButton(IDC_RB_PRIVATE_JOB, 9422, Retention::PrivateJob, isOffered<Retention::PrivateJob>, 15126),
    modeButton(IDC_RB_QUICK_COPY, 9423, Retention::QuickCopy, isOffered<Retention::QuickCopy>, 15127),
    modeButton(IDC_RB_STORED_JOB, 841, Retention::StoredJob, isOffered<Retention::StoredJob>, 15128),
    {.control = IDC_STA_DETAILS, .kind = RowKind::Group},
    {.control = IDC_STA_TEXT, .kind = RowKind::Text},

    {.control = IDC_GB_PIN, .text = 9424, .kind = RowKind::Group, .isEnabled = canHavePin},
    {.control = IDC_CHK_REQ_PIN,
     .text = 3059,
     .kind = RowKind::Check,
     .field = &PrivateDevmode::pinRequired,
     .isShown = knowsPin,
     .isEnabled = canChoosePin,
     .help = 15253},
    // The page fills and reads it, since half a PIN is none.
    {.control = IDC_TXT_PIN,
     .kind = RowKind::Text,
     .field = &PrivateDevmode::pin,
     .words = {.isNumber = true},
     .isShown = knowsPin,
     .isEnabled = isPinAsked,
     .help = 15410},
    {.control = IDC_STA_PIN_NUM,
     .text = 848,
     .kind = RowKind::Text,
     .isShown = knowsPin,
     .isEnabled = isPinAsked},

    {.control = IDC_GB_USERNAME, .text = 3078, .kind = RowKind::Group, .isEnabled = isKept},
    {.control = IDC_RB_USER_AUTO,
     .text = 3056,
     .kind = RowKind::Radio,
     .field = &PrivateDevmode::customUserName,
     .value = 0,
     .isEnabled = isKept,
     .help = 15213},
    {.control = IDC_RB_USER_CUSTOM,
     .text = 3109,
     .kind = RowKind::Radio,
     .field = &PrivateDevmode::customUserName,
     .isEnabled = isKept,
     .help = 15214},
    {.control = IDC_TXT_USER_NAME,
     .kind = RowKind::Words,
     .words = {.read = readName<kStoredUser>, .write = storeName<kStoredUser>, .longest = kNameLetters},
     .isEnabled = isKept,
     .hasChanged = hasNameChanged<kStoredUser>,
     .help = 15215},
    {.control = IDC_STAT_JOBID_USER_NAME,
     .text = 847,
     .kind = RowKind::Text,
     .isShown = hasPlainLetters,
     .isEnabled = isKept},

    {.control = IDC_GB_JOBNAME, .text = 3079, .kind = RowKind::Group, .isEnabled = isKept},
    {.control = IDC_RB_JOB_AUTO,
     .text = {793, u"Automat&ic"},
     .kind = RowKind::Radio,
     .field = &PrivateDevmode::customJobName,
     .value = 0,
     .isEnabled = isKept,
     .help = 15216},
    {.control = IDC_RB_JOB_CUSTOM,
     .text = 3110,
     .kind = RowKind::Radio,
     .field = &PrivateDevmode::customJobName,
     .isEnabled = isKept,
     .help = 15217},
    {.control = IDC_TXT_JOB_NAME,
     .kind = RowKind::Words,
     .words = {.read = readName<kStoredJob>, .write = storeName<kStoredJob>, .longest = kNameLetters},
     .isEnabled = isKept,
     .hasChanged = hasNameChanged<kStoredJob>,
     .help = 15218},
    {.control = IDC_STAT_JOBID_JOB_NAME,
     .text = 847,
     .kind = RowKind::Text,
     .isShown = hasPlainLetters,
     .isEnabled = isKept},
    {.control = IDC_CBO_SOFT_FWARE,
     .label = IDC_STAT_JOBNAME_EXISTS,
     .text = 4413,
     .field = &PrivateDevmode::jobNameExists,
     .choices = kJobNameExists,
     .isShown = canReplaceJobs,
     .isEnabled = isKept,
     .help = 15467},

    {.control = IDC_GB_JOB_NOTIFICATION, .text = 3060, .kind = RowKind::Group, .isEnabled = isKept},
    {.control = IDC_CHK_DISPLAY_JOB_ID,
     .text = 3061,
     .kind = RowKind::Check,
     .field = &PrivateDevmode::showJobId,
     .isShown = canNotify,
     .isEnabled = isKept,
     .help = 15219},

};

/// Whoever goes through the buttons by arrow keys stays among them.
bool isArrowHeld() {
    for (const int key : {VK_LEFT, VK_UP, VK_RIGHT, VK_DOWN})
        if (GetKeyState(key) < 0) return true;
    return false;
}
}  // namespace

DialogTemplate JobStoragePage::dialogTemplate() const {
    return {IDD_DLG_JOBSTORAGEPAGE, IDD_DLG_JOBSTORAGEPAGE_RTL};
}
std::span<const SettingRow> JobStoragePage::rows() const {
    return kRows;
}

void JobStoragePage::onOpen() {
    SendMessageW(control(IDC_TXT_PIN), EM_LIMITTEXT, kPinDigits, 0);
    userName.attach(control(IDC_TXT_USER_NAME));
    userName.replaceOnly(kStoredUser.usual(sheet));
}

void JobStoragePage::onActivate() {
    showPin();
}

void JobStoragePage::onShow() {
    constexpr int kDescriptions = 175;  // in the order of the buttons
    SetWindowTextW(control(IDC_STA_TEXT),
                   sheet.text(kDescriptions + sheet.workingSettings.retentionMode).c_str());
    if (next) moveTo(std::exchange(next, 0));
}

void JobStoragePage::moveTo(int field) {
    SetFocus(control(field));
    SendMessageW(control(field), EM_SETSEL, 0, -1);
}

void JobStoragePage::onChosen(const SettingRow& row) {
    switch (row.control) {
        case IDC_RB_OFF:
            showPin();
            break;
        case IDC_RB_PRIVATE_JOB:
        case IDC_RB_STORED_JOB:
        case IDC_CHK_REQ_PIN:
            if (isPinAsked(sheet)) next = IDC_TXT_PIN;
            break;
        case IDC_RB_USER_CUSTOM:
            copyText(sheet.workingSettings.userName, kStoredUser.usual(sheet));  // to be changed
            break;
        case IDC_RB_JOB_CUSTOM:
            sheet.workingSettings.jobName[0] = 0;
            break;
        default:
            break;
    }
    if (isArrowHeld()) next = 0;
}

// --- what people type

bool JobStoragePage::onCommand(int id, int code) {
    if (id == IDC_TXT_PIN && code == EN_CHANGE) return takePin(), true;
    // Whoever clicks a name of his own once more wants another one.
    if (code == BN_CLICKED && !isArrowHeld()) {
        if (id == IDC_RB_USER_CUSTOM) next = IDC_TXT_USER_NAME;
        if (id == IDC_RB_JOB_CUSTOM) next = IDC_TXT_JOB_NAME;
    }
    const bool isMine = Page::onCommand(id, code);
    if (id != IDC_TXT_USER_NAME && id != IDC_TXT_JOB_NAME) return isMine;
    if (id == IDC_TXT_JOB_NAME && code == EN_SETFOCUS) beginJobName();
    // The buttons follow while a name is typed.
    if (code == EN_CHANGE) followTyping();
    if (code == EN_KILLFOCUS) finishName(id);
    return isMine;
}

/// The usual name is none to go on with. It comes back when nothing is typed.
void JobStoragePage::beginJobName() {
    if (std::exchange(sheet.workingSettings.customJobName, 1)) return;
    sheet.workingSettings.jobName[0] = 0;
    refresh();
}

void JobStoragePage::finishName(int field) {
    constexpr int kReplaced = 1123, kTitle = 1124;
    const StoredName& name = field == IDC_TXT_USER_NAME ? kStoredUser : kStoredJob;
    const bool replaced = cleanName(sheet, name);
    refresh();
    if (!replaced) return;
    MessageBoxW(window, sheet.text(kReplaced).c_str(), sheet.text(kTitle).c_str(),
                MB_OK | MB_ICONINFORMATION);
    moveTo(field);
}

void JobStoragePage::showPin() {
    const int pin = sheet.workingSettings.pin;
    SetWindowTextW(control(IDC_TXT_PIN), pin ? formatText(u"%04d", {pin}).c_str() : u"");
}

void JobStoragePage::takePin() {
    const std::u16string typed = windowText(control(IDC_TXT_PIN));
    const bool isComplete = typed.size() == kPinDigits && isAllDigits(typed);
    sheet.workingSettings.pin = isComplete ? leadingNumber(typed).value_or(0) : 0;
    refresh();
}

/// A job without the PIN that somebody wanted would lie open to all. Whoever never saw the page may have
/// chosen it by a shortcut, or an administrator did. Four zeros are stored like none.
bool JobStoragePage::acceptsPin() {
    constexpr int kTooShort = 5443, kFourZeros = 9428, kTitle = 3889;
    // Nobody sits before a sheet that a program drives.
    if (!isPinAsked(sheet) || sheet.workingSettings.pin != 0 || !IsWindowVisible(GetParent(window)))
        return true;
    const int reason = windowText(control(IDC_TXT_PIN)) == u"0000" ? kFourZeros : kTooShort;
    MessageBoxW(window, sheet.text(reason).c_str(), sheet.text(kTitle).c_str(), MB_OK | MB_ICONERROR);
    // The sheet may yet turn to this page, to its first field.
    PostMessageW(window, WM_NEXTDLGCTL, reinterpret_cast<WPARAM>(control(IDC_TXT_PIN)), TRUE);
    return false;
}

// --- the sheet

bool JobStoragePage::onLeave() {
    if (!acceptsPin()) return false;
    cleanName(sheet, kStoredUser);
    cleanName(sheet, kStoredJob);
    return true;
}

bool JobStoragePage::onApply() {
    return acceptsPin();
}
