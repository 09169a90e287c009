#include "pages/document_parts.h"

#include <algorithm>

#include "resources/paper_page.h"
#include "rules/description/feature_xml.h"
#include "rules/feature_questions.h"
#include "rules/paper/page_exceptions.h"
#include "rules/paper/page_papers.h"
#include "rules/paper/paper_choice.h"

namespace {
using Sheet = const CZVUiContext&;
constexpr int kChangedMark = 226;
constexpr int kUsePaper = 828;  // where there are no covers

bool areCoversShown(Sheet sheet) {
    return havePagesOwnPaper(sheet) && shownPages(sheet).isOn;
}
template <PageKind kind>
bool isFeederShown(Sheet sheet) {
    const PagePaper& pages = shownPages(sheet);
    return pages.kind == kind && takePaper(sheet, pages);
}
bool hasConflict(Sheet sheet) {
    return std::ranges::any_of(pageExceptions(sheet),
                               [](const PageException& each) { return !each.possible; });
}
bool isNoSetting(Sheet) {
    return false;
}

constexpr SettingRow kRows[] = {
    {.control = IDC_CHK_MEDIA_PAPER_DIFF,
     .text = 3998,
     .kind = RowKind::Check,
     .field = &PrivateDevmode::useDifferentPaper,
     .isShown = canPagesDiffer,
     .lock = u"UseDiffFirstPageChoice",
     .help = 15314},
    {.control = IDC_LB_MEDIA_PAPER_OPTIONS,
     .kind = RowKind::OpenList,
     .feature = Feature::Covers,
     .mark = kChangedMark,
     .isShown = canPagesDiffer,
     .applies = havePagesOwnPaper,
     .hasChanged = isNoSetting},
    {.control = IDC_CHK_MEDIA_BACK_COVER,
     .text = 3999,
     .kind = RowKind::Check,
     .applies = areCoversShown,
     .lock = u"BackCoverChoice",
     .help = 15315},
    {.control = IDC_CBO_FRONT_FEEDER,
     .label = IDC_STA_FRONT_FEEDER,
     .text = 6192,
     .feature = Feature::Front_Cover_from_Feeder_InputBin,
     .onlyPossible = true,
     .isShown = canPagesDiffer,
     .applies = isFeederShown<PageKind::FrontFeederCover>,
     .lock = u"InputBin",
     .hasChanged = isNoSetting,
     .help = 14025},
    {.control = IDC_CBO_BACK_FEEDER,
     .label = IDC_STA_BACK_FEEDER,
     .text = 6192,
     .feature = Feature::Back_Cover_from_Feeder_InputBin,
     .onlyPossible = true,
     .isShown = canPagesDiffer,
     .applies = isFeederShown<PageKind::BackFeederCover>,
     .lock = u"InputBin",
     .hasChanged = isNoSetting,
     .help = 14025},
    {.control = IDC_LB_PAGE_EXCEPTIONS_OPTIONS,
     .label = IDC_STA_PAGE_EXCEPTIONS,
     .text = 5533,
     .kind = RowKind::OpenList,
     .isShown = BHasPageExceptions,
     .hasChanged = havePageExceptionsChanged,
     .help = 15666},
    {.control = IDC_BTN_CONSTRAINT_PAGE_EXCEPTIONS, .kind = RowKind::Button, .isShown = hasConflict},
    {.control = IDC_BTN_PAGE_EXCEPTIONS_SETTINGS,
     .text = 5535,
     .kind = RowKind::Button,
     .isShown = BHasPageExceptions,
     .help = 15667},
};
}  // namespace

DocumentParts::DocumentParts(Page& page)
    : SettingsGroup(page), common(page.common), table(std::begin(kRows), std::end(kRows)) {
    if (!sheet.options().keywords(Feature::NoBackCover).empty()) table.front().text = kUsePaper;
}

void DocumentParts::onOpen() {
    conflict.attach(control(IDC_BTN_CONSTRAINT_PAGE_EXCEPTIONS));
    conflict.loadConflictSign(sheet.pictures, sheet.rightToLeft);
}

void DocumentParts::changeEntries(const SettingRow& row, ListEntries& entries) const {
    switch (row.control) {
        case IDC_LB_MEDIA_PAPER_OPTIONS: {
            const ListEntries options = std::exchange(entries, {});
            for (const PartEntry& entry : pageEntries(sheet)) {
                const auto option = std::ranges::find(options, entry.option, &ListEntry::value);
                if (option != options.end())
                    entries.push_back({option->text, entry.option, hasMark(sheet, *entry.pages)});
            }
            break;
        }
        case IDC_LB_PAGE_EXCEPTIONS_OPTIONS:
            entries.clear();
            for (const PageException& each : pageExceptions(sheet))
                entries.push_back({each.name, each.code, each.inUse, each.possible});
            break;
        case IDC_CBO_FRONT_FEEDER:
        case IDC_CBO_BACK_FEEDER:
            std::erase_if(entries, [](const ListEntry& entry) { return entry.value == 0; });  // no feeder
            break;
        default:
            break;
    }
}

/// What a cover is made of says nothing about the document.
bool DocumentParts::hasMacros(const SettingRow& row) const {
    return row.item != DMPUB_MEDIATYPE || shownPages(sheet).kind == PageKind::Other;
}

void DocumentParts::onChosen(const SettingRow& row) {
    const PageKind shown = shownPages(sheet).kind;
    const auto feeder = [&](Feature feature) { return sheet.options().find(feature)->Sel; };
    switch (row.control) {
        case IDC_CHK_MEDIA_PAPER_DIFF: {
            const bool differ = sheet.workingSettings.useDifferentPaper != 0;
            const std::int32_t medium = sheet.workingSettings.otherPages.media;
            letPagesDiffer(sheet, differ);
            // All have that of the first page now.
            if (sheet.workingSettings.otherPages.media != medium) runNodeMacros(sheet, Feature::MediaType);
            if (!differ) {
                applySourceChoice(sheet);
                applyMediaChoice(sheet, {});
            }
            // The list isn't there yet.
            const HWND list = control(IDC_LB_MEDIA_PAPER_OPTIONS);
            if (differ) PostMessageW(window(), WM_NEXTDLGCTL, reinterpret_cast<WPARAM>(list), TRUE);
            break;
        }
        case IDC_LB_MEDIA_PAPER_OPTIONS:
            showPages(sheet, shown);
            break;
        case IDC_CHK_MEDIA_BACK_COVER:
            addCover(sheet, shown, IsDlgButtonChecked(window(), row.control) == BST_CHECKED);
            showPages(sheet, shown);
            applyOwnPaper(sheet);
            break;
        case IDC_CBO_FRONT_FEEDER:
            chooseFeeder(sheet, shown, feeder(Feature::Front_Cover_from_Feeder_InputBin));
            break;
        case IDC_CBO_BACK_FEEDER:
            chooseFeeder(sheet, shown, feeder(Feature::Back_Cover_from_Feeder_InputBin));
            break;
        default:
            break;
    }
}

void DocumentParts::onButton(int id) {
    if (id == IDC_BTN_CONSTRAINT_PAGE_EXCEPTIONS) return tellConflict();
    if (id != IDC_BTN_PAGE_EXCEPTIONS_SETTINGS && id != IDC_LB_PAGE_EXCEPTIONS_OPTIONS) return;
    const auto exceptions = pageExceptions(sheet);
    const LRESULT entry = SendMessageW(control(IDC_LB_PAGE_EXCEPTIONS_OPTIONS), LB_GETCURSEL, 0, 0);
    const auto place = static_cast<std::size_t>(std::max<LRESULT>(entry, 0));
    const int code = place < exceptions.size() ? exceptions[place].code : 0;
    editPageExceptions(sheet, common.parameters, window(), code);
}

void DocumentParts::tellConflict() const {
    MessageBoxW(window(), sheet.text(6038).c_str(), sheet.text(6037).c_str(), MB_OK | MB_ICONINFORMATION);
}

void DocumentParts::onShow() {
    const PagePaper& pages = shownPages(sheet);
    CheckDlgButton(window(), IDC_CHK_MEDIA_BACK_COVER,
                   pages.isOn && takePaper(sheet, pages) ? BST_CHECKED : BST_UNCHECKED);
}

bool DocumentParts::onDraw(const DRAWITEMSTRUCT& item) {
    if (item.CtlID != IDC_BTN_CONSTRAINT_PAGE_EXCEPTIONS) return false;
    conflict.draw(item);
    return true;
}

void DocumentParts::onActivate() {
    if (havePagesOwnPaper(sheet)) showPagesAgain(sheet, left);
}

void DocumentParts::onLeave() {
    left = shownPages(sheet).kind;
    leavePagePapers(sheet);
}
