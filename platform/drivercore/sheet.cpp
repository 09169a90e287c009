/*
 * Runs the property sheet of a printer or of a document's preferences, together with the driver's
 * plug-in. The constructor builds the document and one array of items that the driver, the plug-in
 * and the tree page share; handle then adds the pages and applies the result. Events of the tree
 * page reach the document first and the plug-in after it. Conflicts are settled before the pages
 * apply, and changed papers are taken in when the sheet next has an event, since notices of them
 * can come from other threads.
 */
#include "drivercore/sheet.h"

#include <algorithm>
#include <cstring>
#include <mutex>
#include <utility>

#include "drivercore/tray_table.h"
#include "drivercore/user_papers.h"
#include "kernel/system_texts.h"
#include "kernel/text.h"
#include "sheets/option_page.h"
#include "sheets/property_sheet.h"
#include "spooler/forms.h"

namespace platform::drivercore {
namespace {

constexpr WORD kOptionItemVersion = 0x0100;
constexpr BYTE kTopLevel = 1;

// Recursive, because formsChanged runs under it and can go on to call the plug-in on the same
// thread, which may bring another notice about forms before the first one is done.
std::recursive_mutex openLock;
std::vector<Sheet*> openSheets;
const bool watching = [] {
    spooler::watchForms([] {
        // Held through the whole loop, so that no sheet on another thread can leave the list and
        // be destroyed while it is being told.
        const std::lock_guard guard(openLock);
        for (Sheet* const sheet : openSheets) sheet->formsChanged();
    });
    return true;
}();

}  // namespace

std::unique_ptr<Sheet> Sheet::forDocument(const DOCUMENTPROPERTYHEADER& header) {
    std::unique_ptr<Sheet> sheet(new Sheet(header.hPrinter, header.pdmIn, OEMCUIP_DOCPROP, true));
    // The buffer stays the caller's. It is kept until apply writes the finished settings to it, so
    // it must live as long as the sheet can still be applied.
    sheet->output_ = header.pdmOut;
    sheet->outputBytes_ = header.cbOut;
    return sheet;
}

std::unique_ptr<Sheet> Sheet::forPrinter(const DEVICEPROPERTYHEADER& header) {
    return std::unique_ptr<Sheet>(
        new Sheet(header.hPrinter, nullptr, OEMCUIP_PRNPROP, !(header.Flags & DPS_NOPERMISSION)));
}

Sheet::Sheet(HANDLE printer, const DEVMODEW* wanted, DWORD mode, bool mayChange)
    : printer_(printerOf(printer)),
      plugin_(Plugin::load(printer_)),
      mode_(mode),
      mayChange_(mayChange),
      document_(printer_, plugin_.get(), wanted, mode),
      known_(document_.settings()),
      heap_(HeapCreate(0, 0, 0)),
      texts_(printer_) {
    // The plug-in gets this same block at each call. Its pointers lead into the document, the
    // printer's name and the heap, so those must stay in place while the plug-in is loaded. The
    // items still lie in the tree here; askPlugin moves them.
    block_ = {.cbSize = sizeof(OEMCUIPPARAM),
              .poemuiobj = document_.tree().object(),
              .hPrinter = printer,
              .pPrinterName = printer_.name.data(),
              .hModule = plugin_ ? plugin_->module() : nullptr,
              .hOEMHeap = heap_,
              .pPublicDM = document_.devmode(),
              .pOEMDM = document_.pluginPart(),
              .pDrvOptItems = document_.tree().items().data(),
              .cDrvOptItems = static_cast<DWORD>(document_.tree().items().size())};
    const std::u16string& help = printer_.description->helpFile.shown();
    if (!help.empty()) helpFile_ = printer_.driverFolder + help;
    title_ =
        systemText(mode == OEMCUIP_DOCPROP ? u"%1 Printing Preferences" : u"%1 Properties", {printer_.name});
    askPlugin();
    if (mode == OEMCUIP_PRNPROP && plugin_) offerFonts();
    // After askPlugin and offerFonts, so that the plug-in's items and the fonts button are
    // disabled as well.
    if (!mayChange_)
        for (OPTITEM& item : items_) item.Flags |= OPTIF_DISABLED;
    // Last of all, so that a notice about forms can't reach a sheet that is half built.
    const std::lock_guard guard(openLock);
    openSheets.push_back(this);
}

Sheet::~Sheet() {
    {
        // Off the list before anything is taken down; a notice under way on another thread is
        // finished first, as it holds the same lock.
        const std::lock_guard guard(openLock);
        std::erase(openSheets, this);
    }
    // The plug-in frees what it took from the heap before the heap goes.
    plugin_.reset();
    HeapDestroy(heap_);
}

/// The plug-in counts its items, then fills them in, even when there are none: that is when it prepares its
/// pages.
void Sheet::askPlugin() {
    // No array is set yet, which makes this the counting call. A plug-in that fails it is left out
    // of the items, though its pages may still be added.
    const bool counted = plugin_ && SUCCEEDED((*plugin_)->CommonUIProp(mode_, &block_));
    const DWORD count = counted ? std::min<DWORD>(block_.cOEMOptItems, 0x1000) : 0;
    // One more, so that the plug-in's array exists when it is empty.
    items_.resize(block_.cDrvOptItems + count + 1);
    // From here on the driver's items are the first cDrvOptItems of items_, with the plug-in's
    // right behind them. itemEvent and tellPlugin tell them apart by that place alone.
    document_.tree().moveItems(items_.data());
    block_.pDrvOptItems = items_.data();
    block_.cOEMOptItems = count;
    if (counted) {
        block_.pOEMOptItems = items_.data() + block_.cDrvOptItems;
        for (DWORD i = 0; i < count; ++i) block_.pOEMOptItems[i].cbSize = sizeof(OPTITEM);
        // A plug-in that fails now, or claims more items than it was given room for, loses all of
        // them; one that fills in fewer keeps those.
        if (!SUCCEEDED((*plugin_)->CommonUIProp(mode_, &block_)) || block_.cOEMOptItems > count)
            block_.cOEMOptItems = 0;
    }
    // With 12 driver items and 3 of the plug-in the array had 16 places and shrinks to 15.
    // Shrinking keeps the memory, so offerFonts can add one more without moving the items that the
    // block and the tree point to.
    items_.resize(block_.cDrvOptItems + block_.cOEMOptItems);
}

/// A plug-in may bring the dialog for the fonts that the printer keeps. Without FG_CANCHANGE it only answers.
void Sheet::offerFonts() {
    OEMFONTINSTPARAM question{.cbSize = sizeof question, .hPrinter = block_.hPrinter};
    if ((*plugin_)->FontInstallerDlgProc(nullptr, 0, 0, reinterpret_cast<LPARAM>(&question)) != S_OK) return;
    // Kept as members, because the item holds pointers to them for as long as the page is shown.
    // itemEvent also knows the button by the address of fontsType_. Neither count in the block
    // includes it.
    fontsButton_ = {.cbSize = sizeof(OPTPARAM), .Style = PUSHBUTTON_TYPE_CALLBACK};
    fontsType_ = {.cbSize = sizeof(OPTTYPE), .Type = TVOT_PUSHBUTTON, .Count = 1, .pOptParam = &fontsButton_};
    // There is room for it: the others stay where they are known to lie.
    items_.push_back({.cbSize = sizeof(OPTITEM),
                      .Level = kTopLevel,
                      .pName = const_cast<LPWSTR>(systemText(u"Fonts in the printer")),
                      .pOptType = &fontsType_});
}

/// At once, as with a user's papers: what was installed isn't one of the sheet's settings.
void Sheet::installFonts(HWND page) {
    OEMFONTINSTPARAM wanted{.cbSize = sizeof wanted,
                            .hPrinter = block_.hPrinter,
                            .hModule = block_.hModule,
                            .hHeap = heap_,
                            .dwFlags = FG_CANCHANGE};
    (*plugin_)->FontInstallerDlgProc(page, 0, 0, reinterpret_cast<LPARAM>(&wanted));
    if (FAILED((*plugin_)->UpdateExternalFonts(block_.hPrinter, heap_, nullptr)))
        MessageBoxW(page, systemText(u"The fonts can't be stored."), printer_.name.c_str(),
                    MB_OK | MB_ICONERROR);
}

/// A page that adds a paper on the sheet's own thread finds it at once, others with the next event.
void Sheet::formsChanged() {
    // The flag is set before the thread is compared, so a notice from another thread isn't lost:
    // the next call of takeForms on the sheet's own thread finds it.
    formsChanged_ = true;
    if (GetCurrentThreadId() == thread_) takeForms();
}

/// The driver may be another one meanwhile, and its features have other places: the sheet goes on with those
/// that it was opened with.
void Sheet::takeForms() {
    // Reading and clearing in one step means that a notice arriving during the work below sets the
    // flag again and is handled the next time.
    if (!formsChanged_.exchange(false)) return;
    const auto description = withUserPapers(printer_.driversOwn, printer_.handle);
    // Compares the pointers, not the contents: the same object means that there is nothing to take
    // over.
    if (description == printer_.description) return;
    const Choices before = document_.settings().choices;
    printer_.description = description;
    document_.takePapers();
    // known_ has to move along with the document. storeFittings compares the two by index, and a
    // paper added or removed could shift the indexes of one against the other.
    known_.adopt(printer_.description);
    const int papers = printer_.description->featureWithRole(DMPUB_FORMNAME);
    // Keywords are compared, since the same paper may have another index now. The plug-in hears of
    // it when the chosen paper itself gave way.
    if (papers >= 0 &&
        document_.settings().choices.chosenOption(papers).keyword != before.chosenOption(papers).keyword)
        tellPlugin(before);
    sheets::OptionPage::refresh(treePage_);
}

LONG Sheet::handle(PROPSHEETUI_INFO& information, LPARAM parameter) {
    switch (information.Reason) {
        case PROPSHEETUI_REASON_INIT:
            // Stands until a result is set, so a sheet that ends without one counts as cancelled.
            information.Result = CPSUI_CANCEL;
            return addPages(information) ? 1 : -1;
        case PROPSHEETUI_REASON_GET_INFO_HEADER: {
            auto& header = *reinterpret_cast<PROPSHEETUI_INFO_HEADER*>(parameter);
            header.pTitle = title_.data();
            return 1;
        }
        case PROPSHEETUI_REASON_SET_RESULT:
            information.Result =
                static_cast<ULONG_PTR>(reinterpret_cast<const SETRESULT_INFO*>(parameter)->Result);
            if (information.Result == CPSUI_OK) apply();
            return 1;
        default:
            return 0;
    }
}

/// The plug-in's pages come first in the preferences, and last in the printer's properties.
bool Sheet::addPages(PROPSHEETUI_INFO& information) {
    const DWORD hide = mode_ == OEMCUIP_DOCPROP ? OEM_HIDESTANDARDUI_DOC : OEM_HIDESTANDARDUI_PRN;
    // The plug-in may ask to have the driver's own page left out. A plug-in without the second
    // interface can't, and the page is shown.
    const bool hidden = plugin_ && plugin_->second() && plugin_->second()->HideStandardUI(hide) == S_OK;
    if (plugin_ && mode_ == OEMCUIP_DOCPROP) addPluginPages(information);
    if (!hidden && !addTree(information)) return false;
    if (plugin_ && mode_ == OEMCUIP_PRNPROP) addPluginPages(information);
    // The functions keep a pointer to this sheet, so it must outlive the property sheet that calls
    // them.
    sheets::joinSheet(information.hComPropSheet,
                      {.begin = [this](HWND sheet) { return settleConflicts(sheet); },
                       .end = {},
                       // Other programs add and delete forms without a word.
                       .turn = [this] { formsChanged(); }});
    return true;
}

/// A plug-in without pages is none the worse.
void Sheet::addPluginPages(PROPSHEETUI_INFO& information) {
    // Assigns the base part alone, which is what the plug-in may see; the members that PluginPages
    // adds keep their values. pages_ is passed on by address and has to stay where it is while the
    // pages exist.
    static_cast<OEMUIPSPARAM&>(pages_) = {.cbSize = sizeof(OEMUIPSPARAM),
                                          .poemuiobj = block_.poemuiobj,
                                          .hPrinter = block_.hPrinter,
                                          .pPrinterName = block_.pPrinterName,
                                          .hModule = block_.hModule,
                                          .hOEMHeap = heap_,
                                          .pPublicDM = block_.pPublicDM,
                                          .pOEMDM = block_.pOEMDM,
                                          .pOEMUserData = block_.pOEMUserData,
                                          .dwFlags = block_.dwFlags,
                                          .OEMCUIPCallback = block_.OEMCUIPCallback};
    pages_.sheet = this;
    information.pfnComPropSheet(information.hComPropSheet, CPSFUNC_ADD_PFNPROPSHEETUIW,
                                reinterpret_cast<LPARAM>(&onPluginPages), reinterpret_cast<LPARAM>(&pages_));
}

/// Where the texts named by number come from. The sheets want a library even when there are none.
HINSTANCE Sheet::texts() const {
    if (texts_.library()) return texts_.library();
    return plugin_ ? static_cast<HINSTANCE>(plugin_->module()) : GetModuleHandleW(nullptr);
}

bool Sheet::addTree(PROPSHEETUI_INFO& information) {
    // UserData brings onItemEvent back to this sheet. The page works on items_ itself, not on a
    // copy, so the array must not grow or move once the page is added.
    tree_ = {.cbSize = sizeof(COMPROPSHEETUI),
             .Flags = mayChange_ ? CPSUIF_UPDATE_PERMISSION : WORD{0},
             .hInstCaller = texts(),
             .pCallerName = printer_.name.data(),
             .UserData = reinterpret_cast<ULONG_PTR>(this),
             .pHelpFile = helpFile_.empty() ? nullptr : helpFile_.data(),
             .pfnCallBack = onItemEvent,
             .pOptItem = items_.data(),
             .pDlgPage = mode_ == OEMCUIP_DOCPROP ? CPSUI_PDLGPAGE_TREEVIEWONLY : CPSUI_PDLGPAGE_PRINTERPROP,
             .cOptItem = static_cast<WORD>(items_.size()),
             .pOptItemName = printer_.name.data(),
             .CallerVersion = kOptionItemVersion,
             .OptItemVersion = kOptionItemVersion};
    DWORD pages = 0;
    return information.pfnComPropSheet(information.hComPropSheet, CPSFUNC_ADD_PCOMPROPSHEETUIW,
                                       reinterpret_cast<LPARAM>(&tree_),
                                       reinterpret_cast<LPARAM>(&pages)) > 0;
}

/// Before any page applies, so that each stores what holds in the end. A person is told what gives way.
bool Sheet::settleConflicts(HWND sheet) {
    // The order matters: papers first, so that the items are read against the present list, then
    // gather, so that the check for conflicts sees what the items show.
    takeForms();
    document_.gather();
    if (!document_.settings().choices.hasConflict()) return true;
    const Choices now = document_.settings().choices;
    // Tried on a copy first, to word the question. The document itself is settled after the person
    // agrees; with Cancel the conflict stays and the answer is false. An empty question is settled
    // without asking.
    Choices settled = now;
    settled.resolve(document_.tree().lastChosen());
    const std::u16string question = texts_.question(now, settled, mode_ == OEMCUIP_PRNPROP);
    if (!question.empty() &&
        MessageBoxW(sheet, question.c_str(), printer_.name.c_str(), MB_OKCANCEL | MB_ICONWARNING) != IDOK)
        return false;
    document_.settle(document_.tree().lastChosen());
    // Gets the choices from before the settling, as tellPlugin finds the changed items by
    // comparing with them.
    tellPlugin(now);
    return true;
}

/// Of the items that have another option than before, without anybody's choice.
void Sheet::tellPlugin(const Choices& before) {
    if (!block_.OEMCUIPCallback) return;
    // Goes through the driver's items alone, and skips those that stand for no feature. The
    // plug-in's callback is called directly, not through itemEvent, so the document isn't updated
    // a second time.
    for (OPTITEM& item : std::span(items_).first(block_.cDrvOptItems)) {
        const int feature = document_.tree().featureOf(item);
        if (feature < 0 || item.Sel == before.chosen(feature)) continue;
        CPSUICBPARAM event{.cbSize = sizeof(CPSUICBPARAM),
                           .Reason = CPSUICB_REASON_UNDO_CHANGES,
                           .hDlg = treePage_,
                           .pOptItem = items_.data(),
                           .cOptItem = static_cast<WORD>(items_.size()),
                           .pCurItem = &item,
                           .OldSel = before.chosen(feature),
                           .UserData = tree_.UserData};
        block_.OEMCUIPCallback(&event, &block_);
    }
}

/// Can happen several times: each page that confirms, and the Apply button.
bool Sheet::apply() {
    document_.settle(document_.tree().lastChosen());
    if (mode_ == OEMCUIP_DOCPROP) {
        // Preferences go back to the caller and nothing is stored in the printer. A null output
        // means that no copy is wanted.
        if (output_ && outputBytes_ >= document_.size())
            std::memcpy(output_, document_.devmode(), document_.size());
        return true;
    }
    // A sheet that may not change the printer stores nothing and still answers true, so that
    // closing it with OK brings no error.
    return !mayChange_ || storeFittings();
}

/// Only what was changed here: another sheet may have changed something else meanwhile.
bool Sheet::storeFittings() {
    const Settings& now = document_.settings();
    // Read afresh from the printer data. If this sheet changed a feature from 0 to 1 while another
    // one stored a different feature, the first is laid over the second's result and both remain.
    // Indexes fit, because stored, now and known_ follow the same description.
    Settings stored = printerSettings(printer_);
    for (int i = 0; i < static_cast<int>(printer_.description->features.size()); ++i)
        if (now.choices.chosen(i) != known_.choices.chosen(i))
            stored.choices.choose(i, now.choices.chosen(i));
    for (std::size_t i = 0; i < now.trayForms.size(); ++i)
        if (now.trayForms[i] != known_.trayForms[i]) stored.trayForms[i] = now.trayForms[i];
    // Two sheets can each be free of conflicts and their mixture not, so the mixture is resolved
    // again before it is stored.
    stored.choices.resolve(document_.tree().lastChosen());
    if (storePrinterOptions(printer_.handle, stored) != ERROR_SUCCESS ||
        storeTrayTable(printer_.handle, stored) != ERROR_SUCCESS)
        return false;
    // Only after both stores succeeded. Had one failed, the differences would remain and the next
    // Apply would write them again.
    known_ = now;
    return true;
}

LONG Sheet::onItemEvent(PCPSUICBPARAM event) {
    return reinterpret_cast<Sheet*>(event->UserData)->itemEvent(*event);
}

LONG Sheet::itemEvent(CPSUICBPARAM& event) {
    LONG action = CPSUICB_ACTION_NONE;
    treePage_ = event.hDlg;
    // Before the event is looked at, so that it is handled against the present papers.
    takeForms();
    OptionTree& tree = document_.tree();
    OPTITEM* item = event.pCurItem;
    // The button is the sheet's own, so neither the document nor the plug-in's callback hears of
    // it.
    if (event.Reason == CPSUICB_REASON_PUSHBUTTON && item && item->pOptType == &fontsType_) {
        installFonts(event.hDlg);
        return action;
    }
    // An event may come without a current item, and the item may be the plug-in's; both leave the
    // driver's document alone.
    const bool isDrivers = item && item >= items_.data() && item < items_.data() + block_.cDrvOptItems;
    const bool chosen =
        event.Reason == CPSUICB_REASON_SEL_CHANGED || event.Reason == CPSUICB_REASON_ECB_CHANGED;
    // The document is updated before the plug-in is called below, so the plug-in finds the new
    // state in the block's public and private settings.
    if ((chosen || event.Reason == CPSUICB_REASON_UNDO_CHANGES) && isDrivers) {
        tree.update(*item, event.OldSel, mode_);
        // Marks may have come or gone on any item.
        action = CPSUICB_ACTION_REINIT_ITEMS;
    }
    if (event.Reason == CPSUICB_REASON_ITEMS_REVERTED) {
        // A revert can touch many items at once, so all are read back instead of the current one.
        document_.takeItems();
        action = CPSUICB_ACTION_REINIT_ITEMS;
    }
    // The actions are ordered by number, so the stronger one wins: a redraw asked for above (2)
    // survives a plug-in that answers none (0), while its refusal to apply (3) outranks the
    // redraw.
    if (block_.OEMCUIPCallback) action = std::max(action, block_.OEMCUIPCallback(&event, &block_));
    if (chosen && isDrivers) tree.noteChoice(*item);
    // The plug-in has been asked by now, and its refusal keeps apply from running. If storing
    // fails, the person is told and the sheet stays open with the changes.
    if (event.Reason == CPSUICB_REASON_APPLYNOW && action != CPSUICB_ACTION_NO_APPLY_EXIT) {
        if (apply()) {
            event.Result = CPSUI_OK;
            return CPSUICB_ACTION_ITEMS_APPLIED;
        }
        MessageBoxW(event.hDlg, systemText(u"The settings of this printer can't be stored."),
                    printer_.name.c_str(), MB_OK | MB_ICONERROR);
        return CPSUICB_ACTION_NO_APPLY_EXIT;
    }
    return action;
}

/// The property sheets keep one value for this part of the sheet. It is ours; the plug-in sees its own there.
LONG Sheet::onPluginPages(PPROPSHEETUI_INFO information, LPARAM parameter) {
    // At the first call UserData isn't set yet, and the address of pages_ comes in lParamInit
    // instead. Later calls find it in UserData, where the end of this function puts it.
    const bool first = information->Reason == PROPSHEETUI_REASON_INIT;
    PluginPages& pages = *reinterpret_cast<PluginPages*>(
        first ? static_cast<ULONG_PTR>(information->lParamInit) : information->UserData);
    // Until the plug-in puts something of its own there, it finds its OEMUIPSPARAM in UserData.
    if (first) pages.pluginData = reinterpret_cast<ULONG_PTR>(static_cast<OEMUIPSPARAM*>(&pages));
    information->UserData = pages.pluginData;
    const Plugin& plugin = *pages.sheet->plugin_;
    const HRESULT result = pages.sheet->mode_ == OEMCUIP_DOCPROP
                               ? plugin->DocumentPropertySheets(information, parameter)
                               : plugin->DevicePropertySheets(information, parameter);
    // Whatever the plug-in left in UserData is kept for its next call, and our pointer goes back
    // in its place. This happens on failure too; without it the next call would take the plug-in's
    // value for a PluginPages.
    pages.pluginData = std::exchange(information->UserData, reinterpret_cast<ULONG_PTR>(&pages));
    return SUCCEEDED(result) ? 1 : -1;
}

}  // namespace platform::drivercore
