/*
 * Shows the colour settings as a tree in the platform's common property sheet and takes over the
 * choices when it is confirmed. The constructor lays out the settings as the arrays the platform
 * wants, and open starts the sheet with this object as its parameter. The sheet then calls back:
 * first to have the page inserted, then for its header, and later for events of single items. The
 * platform works on the arrays in place, so they and the strings behind them must neither move nor
 * change size while the sheet is open.
 */
#include "dialogs/colour_settings_sheet.h"

#include "components/resource_files.h"

namespace {
// Numbers from DMPUB_USER up are left to the driver. These two tell headings from settings: only
// items with kSetting are marked as changed and stored.
constexpr BYTE kGroup = DMPUB_USER + 1, kSetting = DMPUB_USER + 2;
}

CZVColorSettingsSheet::CZVColorSettingsSheet(CZVUiContext& shared)
    : sheet(shared), settings(colourSettings(shared)) {
    constexpr int kTitle = 882, kIcon = 224;
    // Title and help file are kept as members because the platform is given pointers to their
    // characters.
    title = sheet.text(kTitle);
    if (sheet.core)
        helpFile = helpFilePath(sheet.core->hPrinter, HelpFile::PopUps).value_or(std::u16string());
    icon = Icon(LoadIconW(sheet.pictures, MAKEINTRESOURCEW(kIcon)));
    // Comes after the settings are complete, since the items point into their strings.
    buildItems();
}

void CZVColorSettingsSheet::open(HWND over) {
    owner = over;
    DWORD result = 0;
    // Returns once the sheet is closed. The result isn't needed, because store has already run if
    // the choices were confirmed.
    CommonPropertySheetUIW(owner, ColorSettingsSheetCallback, reinterpret_cast<LPARAM>(this), &result);
}

/// Each level of the three points into the next.
void CZVColorSettingsSheet::buildItems() {
    // All choices are collected before a pointer to them is taken, as a growing vector would move
    // them.
    for (ColourSetting& setting : settings)
        for (std::u16string& choice : setting.choices)
            choices.push_back({.cbSize = sizeof(OPTPARAM), .pData = choice.data()});
    lists.reserve(settings.size());
    OPTPARAM* first = choices.data();
    for (const ColourSetting& setting : settings) {
        lists.push_back({.cbSize = sizeof(OPTTYPE),
                         .Type = TVOT_COMBOBOX,
                         .Count = static_cast<WORD>(setting.choices.size()),
                         .pOptParam = first});
        // Walks through the common array: with lists of 3 and 2 choices the first begins at 0, the
        // second at 3.
        first += setting.choices.size();
    }
    for (std::size_t i = 0; i < settings.size(); ++i) {
        ColourSetting& setting = settings[i];
        // A heading starts wherever the group differs from that of the setting before. Groups 1,
        // 1, 2 give two headings, so the settings of a group must stand together or its heading
        // would appear twice.
        if (i == 0 || settings[i - 1].group != setting.group)
            items.push_back({.cbSize = sizeof(OPTITEM),
                             .Level = 1,
                             .pName = setting.groupText.data(),
                             .HelpIndex = setting.groupHelp,
                             .DMPubID = kGroup});
        // Headings shift the items against the settings, so UserData keeps the place of the
        // setting. Without OPTIF_CALLBACK the platform wouldn't report a change of this item.
        items.push_back({.cbSize = sizeof(OPTITEM),
                         .Level = 2,
                         .Flags = OPTIF_CALLBACK,
                         .UserData = i,
                         .pName = setting.text.data(),
                         .Sel = setting.chosen,
                         .pOptType = &lists[i],
                         .HelpIndex = setting.help,
                         .DMPubID = kSetting});
    }
}

// --- what the platform's sheet asks

LONG CALLBACK CZVColorSettingsSheet::ColorSettingsSheetCallback(PROPSHEETUI_INFO* information,
                                                                LPARAM parameter) {
    // The parameter given to CommonPropertySheetUIW comes back here as lParamInit.
    auto* const self =
        information ? reinterpret_cast<CZVColorSettingsSheet*>(information->lParamInit) : nullptr;
    if (!self) return -1;
    switch (information->Reason) {
        case PROPSHEETUI_REASON_INIT:
            return self->insertPage(*information);
        case PROPSHEETUI_REASON_GET_INFO_HEADER:
            self->describeSheet(*reinterpret_cast<PROPSHEETUI_INFO_HEADER*>(parameter));
            return 1;
        case PROPSHEETUI_REASON_SET_RESULT: {
            const auto& result = *reinterpret_cast<const SETRESULT_INFO*>(parameter);
            // Only the result of the page that insertPage added is accepted and passed on to the
            // sheet.
            if (reinterpret_cast<LONG_PTR>(result.hSetResult) != self->page) return -1;
            information->Result = static_cast<ULONG_PTR>(result.Result);
            return 1;
        }
        case PROPSHEETUI_REASON_DESTROY:
            return 1;
        default:
            return -1;
    }
}

LONG CZVColorSettingsSheet::insertPage(PROPSHEETUI_INFO& information) {
    // The description and what it points to belong to this object and so outlive the call.
    // UserData brings the object back in each item event, and IconID holds a handle instead of a
    // resource number because of its flag.
    description = {.cbSize = sizeof description,
                   .Flags = CPSUIF_UPDATE_PERMISSION | CPSUIF_ICONID_AS_HICON,
                   .hInstCaller = sheet.module,
                   .pCallerName = title.data(),
                   .UserData = reinterpret_cast<ULONG_PTR>(this),
                   .pHelpFile = helpFile.data(),
                   .pfnCallBack = ColorSettingsItemCallback,
                   .pOptItem = items.data(),
                   .pDlgPage = CPSUI_PDLGPAGE_TREEVIEWONLY,
                   .cOptItem = static_cast<WORD>(items.size()),
                   .IconID = reinterpret_cast<ULONG_PTR>(icon.get())};
    INSERTPSUIPAGE_INFO place{.cbSize = sizeof place,
                              .Type = PSUIPAGEINSERT_PCOMPROPSHEETUI,
                              .Mode = INSPSUIPAGE_MODE_INDEX,
                              .dwData1 = reinterpret_cast<ULONG_PTR>(&description)};
    page = information.pfnComPropSheet(information.hComPropSheet, CPSFUNC_INSERT_PSUIPAGEW, 0,
                                       reinterpret_cast<LPARAM>(&place));
    // The handle of an inserted page is positive; anything else is reported as a failure.
    return page > 0 ? 1 : -1;
}

void CZVColorSettingsSheet::describeSheet(PROPSHEETUI_INFO_HEADER& header) {
    header.pTitle = title.data();
    // There is no Apply button, the icon is given as a handle, and the title is shown without
    // additions.
    header.Flags = PSUIHDRF_NOAPPLYNOW | PSUIHDRF_USEHICON | PSUIHDRF_EXACT_PTITLE;
    header.hWndParent = owner;
    header.hInst = sheet.module;
    header.hIcon = icon.get();
}

LONG CALLBACK CZVColorSettingsSheet::ColorSettingsItemCallback(CPSUICBPARAM* event) {
    // Comes when the sheet is confirmed; after Cancel the choices in the items are simply dropped.
    if (event->Reason == CPSUICB_REASON_APPLYNOW)
        reinterpret_cast<CZVColorSettingsSheet*>(event->UserData)->store();
    if (event->Reason != CPSUICB_REASON_SEL_CHANGED || event->pCurItem->DMPubID != kSetting)
        return CPSUICB_ACTION_NONE;
    // The flag marks the item, and the returned action makes the platform look for marked items
    // and show them anew.
    event->pCurItem->Flags |= OPTIF_CHANGED;
    return CPSUICB_ACTION_OPTIF_CHANGED;
}

void CZVColorSettingsSheet::store() {
    // The platform has kept Sel up to date in these very items. It counts from 0 within the list,
    // so the first option's number is added. What depends on the settings follows once, after the
    // last of them.
    for (const OPTITEM& item : items)
        if (item.DMPubID == kSetting)
            sheet.options().select(settings[item.UserData].feature, item.Sel + ColourSetting::kFirstOption);
    followColourSettings(sheet);
}
