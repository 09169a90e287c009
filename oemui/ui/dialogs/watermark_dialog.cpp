/*
 * Edits a pool of watermarks along with the one that the sheet uses. `place` is the pool entry on
 * show, `chosen` the one to return to on Cancel, and shown() the record that the controls change.
 * keep() writes that record back to the pool, before another entry is shown and at OK; noteShown()
 * then fits the font and the message field to the new one. Typing updates the pool, the sheet and
 * the window at each letter.
 */
#include "dialogs/watermark_dialog.h"

#include <algorithm>

#include "resources/effects_page.h"
#include "rules/feature_questions.h"
#include "texts/language_table.h"
#include "texts/paper_texts.h"
#include "windows/entry_line.h"
#include "windows/installed_fonts.h"
#include "windows/window_tools.h"

namespace {
using Sheet = const CZVUiContext&;
constexpr int kUntitled = 885;
// Kept in angleMode through the radio rows; the angle's field is enabled only for kGiven.
enum Angle : int { kDiagonal, kHorizontal, kGiven };

// Makes a plain function for one member of the record, so that a row's .field can lead straight to
// it in whichever settings it is given.
template <std::int32_t WatermarkRecord::*part>
std::int32_t& ofWatermark(PrivateDevmode& settings) {
    return settings.watermark.*part;
}

constexpr ListChoice kShades[] = {{0, 730}, {1, 731}, {2, 732}, {3, 733}, {4, 734},
                                  {5, 735}, {6, 736}, {7, 737}, {8, 738}};
constexpr ListChoice kStyles[] = {{0, 739}, {1, 740}, {2, 741}, {3, 742}};
constexpr ListChoice kColours[] = {{0, 754}, {1, 755}, {2, 756}, {3, 757}, {4, 758}, {5, 759}, {6, 760}};
// Pictures in the order of kColours. onDraw() finds them by position in the list, so both tables
// must change together.
constexpr int kSwatches[] = {112, 108, 107, 110, 114, 116, 109};

constexpr SettingRow angle(int control, int text, Angle mode, int help) {
    return {.control = control,
            .text = text,
            .kind = RowKind::Radio,
            .field = ofWatermark<&WatermarkRecord::angleMode>,
            .value = mode,
            .help = help};
}

// The rows for the watermark list and the font name have neither .field nor .choices; ownValue(),
// changeEntries() and mayChoose() serve them instead.
constexpr SettingRow kRows[] = {
    {.control = IDC_GB_CURLIST, .text = 852, .kind = RowKind::Group},
    {.control = IDC_LST_WM_NAMES, .kind = RowKind::OpenList, .help = 14017},
    {.control = IDC_BTN_NEW, .text = 853, .kind = RowKind::Button, .help = 14094},
    {.control = IDC_BTN_DEL, .text = 854, .kind = RowKind::Button, .help = 15296},
    {.control = IDC_GB_WM_MSG, .text = 855, .kind = RowKind::Group},
    {.control = IDC_TXT_WM_MSG,
     .kind = RowKind::Words,
     // With room for what makes its name another than the others'.
     .words = {.read =
                   [](Sheet sheet) { return std::u16string(textIn(sheet.workingSettings.watermark.text)); },
               .longest = 251},
     .help = 15055},
    {.control = IDC_GB_MSG_ANG, .text = 856, .kind = RowKind::Group},
    angle(IDC_RB_DIAG, 857, kDiagonal, 14018),
    angle(IDC_RB_HORZ, 858, kHorizontal, 14037),
    angle(IDC_RB_ANG, 859, kGiven, 14004),
    {.control = IDC_TXT_ANG,
     .kind = RowKind::Number,
     .field = ofWatermark<&WatermarkRecord::angle>,
     .minimum = 0,
     .maximum = 360,
     .partner = IDC_SPIN_BTN_ANGLE,
     .isEnabled = [](Sheet sheet) { return sheet.workingSettings.watermark.angleMode == kGiven; },
     .help = 14073},
    {.control = IDC_GB_FONT_ATTRIB, .text = 860, .kind = RowKind::Group},
    {.control = IDC_CBO_FONT_NAME, .label = IDC_STA_FONT_NAME, .text = 861, .help = 14093},
    {.control = IDC_CBOEX_FONT_CLR,
     .label = IDC_STA_FONT_COLOR,
     .text = 862,
     .field = ofWatermark<&WatermarkRecord::colour>,
     .choices = kColours,
     .help = 14092},
    {.control = IDC_CBO_FONT_SHADE,
     .label = IDC_STA_FONT_SHADE,
     .text = 863,
     .field = ofWatermark<&WatermarkRecord::shade>,
     .choices = kShades,
     .help = 14095},
    {.control = IDC_TXT_FONT_SIZE,
     .label = IDC_STA_FONT_SIZE,
     .text = 864,
     .kind = RowKind::Number,
     .field = ofWatermark<&WatermarkRecord::size>,
     .minimum = 1,
     .maximum = 999,
     .partner = IDC_SPIN_BTN_SIZE,
     .zeroIsEmpty = true,
     .help = 14097},
    {.control = IDC_CBO_FONT_STYLE,
     .label = IDC_STA_FONT_STYLE,
     .text = 865,
     .field = ofWatermark<&WatermarkRecord::style>,
     .choices = kStyles,
     .help = 14098},
    kOkButton,
    kCancelButton,
};
}  // namespace

DialogTemplate WatermarkDialog::dialogTemplate() const {
    return {IDD_DLG_WATER_MARK, IDD_DLG_WATER_MARK_RTL};
}
std::span<const SettingRow> WatermarkDialog::rows() const {
    return kRows;
}
/// The list keeps its height, however many there are.
std::vector<int> WatermarkDialog::fixedControls() const {
    return {IDC_LST_WM_NAMES};
}

bool WatermarkDialog::open(HWND owner) {
    if (OptionDialog::open(owner)) return true;
    // `added` is set only while the newest entry is still on show, since show() clears it.
    // Removing the entry can shift the others, and removeFrom() corrects `chosen` for that before
    // the next line uses it.
    if (added) removeFrom(*added);
    // If the watermark chosen at the start was deleted meanwhile, `chosen` is empty and the sheet
    // gets none.
    if (chosen != WatermarkPool::kNone) chooseWatermark(sheet, chosen.value_or(WatermarkPool::kNone));
    return false;
}

void WatermarkDialog::onOpen() {
    OptionDialog::onOpen();
    // Needed before noteShown(), which looks for the watermark's font among them.
    faces = installedFonts();
    message.attach(control(IDC_TXT_WM_MSG));
    chosen = place = chosenWatermark(sheet);
    if (isNone()) chooseWatermark(sheet, place);
    noteShown();
    moveToMessage();
}

/// The sheet has another one now.
void WatermarkDialog::noteShown() {
    const auto isInstalled = [&](std::u16string_view face) {
        return std::ranges::find(faces, face) != faces.end();
    };
    // A font that isn't installed is replaced in the record, by the usual one if that is there,
    // else by the first in the list. With no fonts listed the record stays as it is, so front()
    // always has an element.
    if (!faces.empty() && !isInstalled(textIn(shown().face))) {
        const std::u16string usual = watermarkFontName(sheet.texts.get());
        copyText(shown().face, isInstalled(usual) ? usual : faces.front());
    }
    // What typed() puts back when the message is erased or can't be used.
    textBefore = textIn(shown().text);
    message.ask(isNone() ? textBefore : sheet.text(kUntitled));
    // This can send EN_CHANGE; typed() then ends at once, since the field matches the record.
    SetWindowTextW(control(IDC_TXT_WM_MSG), textBefore.c_str());
}

void WatermarkDialog::moveToMessage() {
    // Posted, so that the focus moves only after the present message is done. WM_NEXTDLGCTL also
    // keeps the default button right, which SetFocus wouldn't.
    PostMessageW(window, WM_NEXTDLGCTL, reinterpret_cast<WPARAM>(control(IDC_TXT_WM_MSG)), TRUE);
}

// --- the list

void WatermarkDialog::show(std::size_t other) {
    // Must come before `place` changes, since it writes the record to the entry at the old place,
    // and before chooseWatermark() gives the sheet another one.
    keep();
    added.reset();
    place = other;
    chooseWatermark(sheet, place);
    noteShown();
}

void WatermarkDialog::keep() {
    // Only entries marked isOwn are written back.
    if (!isNone() && pool.entries()[place].isOwn) pool.change(place, {shown()});
}

void WatermarkDialog::addNew() {
    constexpr int kFull = 3827, kTitle = 851;
    if (pool.isFull()) {
        MessageBoxW(window, sheet.text(kFull).c_str(), sheet.text(kTitle).c_str(),
                    MB_OK | MB_ICONWARNING | MB_TASKMODAL);
        return;
    }
    // Starts as a copy of the one on show, so font, colour and angle carry over; only name and
    // text are new.
    Watermark watermark{shown()};
    copyText(watermark.name, sheet.text(kUntitled));
    copyText(watermark.text, sheet.text(kUntitled));
    show(pool.add(watermark));
    // After show(), which clears it.
    added = place;
    moveToMessage();
}

void WatermarkDialog::removeFrom(std::size_t removed) {
    pool.remove(removed);
    // `chosen` is a place in the pool and has to follow the shift: with 5 chosen, removing 3 makes
    // it 4, removing 5 empties it, and removing 7 leaves it.
    if (chosen == removed)
        chosen.reset();
    else if (chosen && *chosen > removed)
        --*chosen;
}

void WatermarkDialog::remove() {
    constexpr int kQuestion = 877, kWarning = 876;
    if (MessageBoxW(window, sheet.text(kQuestion).c_str(), sheet.text(kWarning).c_str(),
                    MB_OKCANCEL | MB_ICONWARNING | MB_TASKMODAL) != IDOK)
        return;
    // `place` becomes kNone before the entry goes. Else keep(), which show() calls first, would
    // write the deleted watermark over the entry that moved to its place.
    removeFrom(std::exchange(place, WatermarkPool::kNone));
    show(place);
    moveToMessage();
}

// --- its message, which also gives the name

/// At each letter, so that the list and the picture show it.
void WatermarkDialog::typed() {
    const std::u16string text = windowText(control(IDC_TXT_WM_MSG));
    // Neither an empty message nor the words that stand for no watermark can be one.
    const bool isUsable = !text.empty() && !isNoneText(sheet.texts.get(), text);
    // Nothing to do if the field matches the record, or if none is on show and nothing usable was
    // typed.
    if (text == textIn(shown().text) || (isNone() && !isUsable)) return;
    Watermark watermark{shown()};
    // Without a message of its own, it is what it was.
    copyText(watermark.text, isUsable ? text : textBefore);
    // Taken from the record rather than from the field, so that the name matches the text as it
    // was stored.
    copyText(watermark.name, textIn(watermark.text));
    // The first usable letter typed over none makes a new entry. From then on, erasing the message
    // brings back the untitled text, not the one for none.
    if (isNone()) {
        place = pool.add(watermark);
        textBefore = sheet.text(kUntitled);
        message.ask(textBefore);
    } else {
        pool.change(place, watermark);
    }
    // The sheet is given only a place, so the pool must have the change by now.
    chooseWatermark(sheet, place);
    refresh();
    // What stands there again is replaced by the next letter.
    if (!isUsable) SendMessageW(control(IDC_TXT_WM_MSG), EM_SETSEL, 0, -1);
}

void WatermarkDialog::leftMessage() {
    constexpr int kReserved = 875, kWarning = 876;
    if (isNone()) return refresh();  // who erased it sees again what stands for none
    if (!isNoneText(sheet.texts.get(), windowText(control(IDC_TXT_WM_MSG)))) return;
    MessageBoxW(window, sheet.text(kReserved).c_str(), sheet.text(kWarning).c_str(),
                MB_OK | MB_ICONWARNING | MB_TASKMODAL);
}

// --- what the table can't say

/// Locks disable nothing here, since a new watermark needs its name. What they hold of the document's comes
/// back after the choice.
std::optional<int> WatermarkDialog::helpTopic(int control) const {
    constexpr std::pair<int, const WCHAR*> kLocks[] = {
        {IDC_TXT_WM_MSG, u"WMText"},          {IDC_CBO_FONT_NAME, u"WMFont"},
        {IDC_CBOEX_FONT_CLR, u"WMColor"},     {IDC_CBO_FONT_SHADE, u"WMShadeLevel"},
        {IDC_TXT_FONT_SIZE, u"WMFontSize"},   {IDC_SPIN_BTN_SIZE, u"WMFontSize"},
        {IDC_CBO_FONT_STYLE, u"WMFontStyle"},
    };
    for (const auto& [locked, name] : kLocks)
        if (locked == control && BIsSettingLocked(sheet.core->hPrinter, name)) return kLockedHelpTopic;
    return OptionDialog::helpTopic(control);
}

bool WatermarkDialog::isEnabled(const SettingRow& row) const {
    // Read before any test for none, so `place` must be an index into the entries even then.
    const bool isOwn = pool.entries()[place].isOwn;
    switch (row.control) {
        case IDC_LST_WM_NAMES:
        case IDC_BTN_NEW:
        case IDOK:
        case IDCANCEL:
            return true;
        case IDC_BTN_DEL:
            return isOwn && !isNone();
        case IDC_TXT_WM_MSG:
            // With none on show, a letter would add an entry, so the pool must have room for one.
            return isNone() ? !pool.isFull() : isOwn;
        default:
            return isOwn;
    }
}

std::optional<int> WatermarkDialog::ownValue(const SettingRow& row) const {
    if (row.control == IDC_LST_WM_NAMES) return static_cast<int>(place);
    if (row.control != IDC_CBO_FONT_NAME) return {};
    // Values in the font list are positions in `faces`, as changeEntries() gives them out. A face
    // that isn't found gives faces.size(), which no entry has.
    return static_cast<int>(std::ranges::find(faces, textIn(shown().face)) - faces.begin());
}

void WatermarkDialog::changeEntries(const SettingRow& row, ListEntries& entries) const {
    constexpr int kBlackAndWhite = 1;
    // In black and white, only the first colour stays in the list.
    if (row.control == IDC_CBOEX_FONT_CLR && sheet.workingSettings.colourMode == kBlackAndWhite)
        entries.resize(1);
    if (row.control == IDC_CBO_FONT_NAME)
        for (const std::u16string& face : faces) entries.push_back({face, static_cast<int>(entries.size())});
    // What follows numbers the watermarks by the list's size as it grows, which gives their places
    // in the pool as long as the list starts empty.
    if (row.control != IDC_LST_WM_NAMES) return;
    for (const WatermarkPool::Entry& entry : pool.entries())
        entries.push_back({std::u16string(textIn(entry.watermark.name)), static_cast<int>(entries.size())});
    // Sorted by name, with ASCII letters alike in either case. The values were given out before,
    // so they are still places in the pool; positions in the list no longer are.
    std::ranges::sort(entries, {}, [](const ListEntry& entry) { return upperAscii(entry.text); });
}

bool WatermarkDialog::mayChoose(const SettingRow& row, int value) {
    // These two rows have no .field, so the choice is carried out here; it is never refused.
    if (row.control == IDC_LST_WM_NAMES) show(static_cast<std::size_t>(value));
    if (row.control == IDC_CBO_FONT_NAME) copyText(shown().face, faces[static_cast<std::size_t>(value)]);
    return true;
}

void WatermarkDialog::onChosen(const SettingRow& row) {
    // Without paper data there is no diagonal to work out, and the angle stays as it was.
    if (row.control == IDC_RB_DIAG && sheet.papers)
        shown().angle = diagonalAngle({sheet.workingSettings, sheet.publicPart, *sheet.papers});
    if (row.control == IDC_RB_HORZ) shown().angle = 0;
}

void WatermarkDialog::onButton(int id) {
    if (id == IDC_BTN_NEW) addNew();
    if (id == IDC_BTN_DEL) remove();
}

bool WatermarkDialog::onAccept() {
    // The pool gets the last changes first, since the sheet is then given the entry by its place.
    keep();
    chooseWatermark(sheet, place);
    return true;
}

bool WatermarkDialog::onCommand(int id, int code) {
    // typed() refreshes the window itself, so the base doesn't get this notification.
    if (id == IDC_TXT_WM_MSG && code == EN_CHANGE) return typed(), true;
    if (id == IDC_TXT_WM_MSG && code == EN_KILLFOCUS) leftMessage();
    const bool isMine = OptionDialog::onCommand(id, code);
    // The base has made the choice by now, and the sheet may hold another watermark than the one
    // clicked.
    if (id == IDC_LST_WM_NAMES) followSheet();
    return isMine;
}

/// The document keeps its watermark where the other one would change what an administrator locked.
void WatermarkDialog::followSheet() {
    if (place == chosenWatermark(sheet)) return;
    // Not through show(): its keep() would write the sheet's present record over the entry that
    // was asked for.
    place = chosenWatermark(sheet);
    noteShown();
    refresh();
}

bool WatermarkDialog::onDraw(const DRAWITEMSTRUCT& item) {
    const auto text = item.CtlID == IDC_CBOEX_FONT_CLR
                          ? comboText(item.hwndItem, static_cast<int>(item.itemID))
                          : std::nullopt;
    // itemID is unsigned, so the -1 of an empty box is also past the table and goes to the base.
    if (!text || item.itemID >= std::size(kSwatches)) return OptionDialog::onDraw(item);
    // Twice as wide as the line is high: 32 for a line of 16. The text starts three units further
    // on, which leaves a gap after the picture.
    const int width = 2 * (item.rcItem.bottom - item.rcItem.top);
    drawEntryLine(item, {.text = *text, .room = width + 3 * entryUnit()});
    drawEntryBitmap(item, sheet.pictures, kSwatches[item.itemID], width);
    return true;
}
