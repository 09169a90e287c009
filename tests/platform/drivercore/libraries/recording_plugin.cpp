// A small user-interface plug-in that says what it is asked, through the debugger's texts.
#include <prcomoem.h>

#include <algorithm>
#include <cstring>
#include <string>

#include "com/object.h"

namespace {

// Given as the answer in GetInfo and written into the header of the private part; the two must
// agree for the part to be known as this plug-in's.
constexpr DWORD kSignature = 0x54534554;

// The header has to come first, as this is the start of the plug-in's part of a DEVMODE. The level
// shows where a part has been: 7 is a fresh one, 9 one that went through CommonUIProp.
struct Part {
    OEM_DMEXTRAHEADER header;
    DWORD level;
};

void say(std::u16string text) {
    OutputDebugStringW(text.c_str());
}

/// Turns the driver's own item back: the core must take the plug-in's word in the same event.
LONG onItem(PCPSUICBPARAM event, OEMCUIPPARAM* block) {
    // Only a new selection in the plug-in's first item counts; other events are left to the
    // driver.
    if (event->Reason != CPSUICB_REASON_SEL_CHANGED || event->pCurItem != block->pOEMOptItems) return 0;
    for (DWORD i = 0; i < block->cDrvOptItems; ++i) {
        OPTITEM& item = block->pDrvOptItems[i];
        if (item.DMPubID != DMPUB_DUPLEX) continue;
        // Kept before it is overwritten, because the driver wants to know the selection it
        // replaces.
        const LONG previous = item.Sel;
        item.Sel = event->pCurItem->Sel;
        block->poemuiobj->pOemUIProcs->DrvUpdateUISetting(block->poemuiobj, &item,
                                                          static_cast<DWORD>(previous), OEMCUIP_DOCPROP);
    }
    // Asks for the items to be shown anew, since one changed that the user didn't touch.
    return CPSUICB_ACTION_REINIT_ITEMS;
}

class RecordingPlugin final : public platform::Counted<IPrintOemUI2> {
public:
    bool answersTo(REFIID id) const override { return id == IID_IPrintOemUI || id == IID_IPrintOemUI2; }

    HRESULT GetInfo(DWORD mode, PVOID buffer, DWORD, PDWORD needed) override {
        // Both questions are answered with one DWORD; any other is refused without touching the
        // buffer.
        if (mode != OEMGI_GETSIGNATURE && mode != OEMGI_GETREQUESTEDHELPERINTERFACES) return E_FAIL;
        const DWORD answer = mode == OEMGI_GETSIGNATURE ? kSignature : OEMPUBLISH_IPRINTCOREHELPER;
        std::memcpy(buffer, &answer, sizeof(answer));
        *needed = sizeof(answer);
        return S_OK;
    }
    HRESULT DevMode(DWORD mode, POEMDMPARAM parameters) override {
        // Here just the size is wanted, so this returns before the pointers to the parts are used,
        // and nothing is recorded.
        if (mode == OEMDM_SIZE) {
            parameters->cbBufSize = sizeof(Part);
            return S_OK;
        }
        Part& out = *static_cast<Part*>(parameters->pOEMDMOut);
        const Part* in = static_cast<const Part*>(parameters->pOEMDMIn);
        say(mode == OEMDM_DEFAULT ? u"default" : mode == OEMDM_MERGE ? u"merge" : u"convert");
        // Merging keeps the level of the part passed in, so a 9 set by CommonUIProp survives.
        // Default and convert start again at 7.
        out = {{sizeof(Part), kSignature, 1}, mode == OEMDM_MERGE && in ? in->level : 7};
        return S_OK;
    }
    HRESULT PublishDriverInterface(IUnknown* core) override {
        void* helper = nullptr;
        say(SUCCEEDED(core->QueryInterface(IID_IPrintCoreHelper, &helper)) ? u"core" : u"no core");
        // Just the answer matters, so the reference gained by asking is given back at once.
        if (helper) static_cast<IPrintCoreHelper*>(helper)->Release();
        return S_OK;
    }
    // Called twice: first without items, to learn how many to make room for, then to fill them.
    // There is one item for a document and none for a printer, so the second call has nothing to
    // fill in the latter case.
    HRESULT CommonUIProp(DWORD mode, POEMCUIPPARAM block) override {
        say(block->pOEMOptItems ? u"fill" : u"count");
        if (!block->pOEMOptItems) {
            block->cOEMOptItems = mode == OEMCUIP_DOCPROP ? 1 : 0;
            return S_OK;
        }
        if (mode != OEMCUIP_DOCPROP) return S_OK;
        OPTITEM& item = block->pOEMOptItems[0];
        item.pName = const_cast<LPWSTR>(u"The plug-in's own");
        item.DMPubID = DMPUB_USER + 3;
        // DocumentPropertySheets compares this pointer later to see whether it was handed the same
        // user data.
        block->pOEMUserData = this;
        block->OEMCUIPCallback = onItem;
        static_cast<Part*>(block->pOEMDM)->level = 9;
        return S_OK;
    }
    HRESULT DocumentPropertySheets(PPROPSHEETUI_INFO information, LPARAM) override {
        // The first call carries the parameters and leaves 42 behind. Later calls record whether
        // that value came back.
        if (information->Reason == PROPSHEETUI_REASON_INIT) {
            const auto* block = reinterpret_cast<const OEMUIPSPARAM*>(information->lParamInit);
            say(block->pOEMUserData == this ? u"pages" : u"pages of somebody else");
            information->UserData = 42;
        } else {
            say(information->UserData == 42 ? u"still mine" : u"lost");
        }
        return S_OK;
    }
    HRESULT DevicePropertySheets(PPROPSHEETUI_INFO, LPARAM) override { return S_OK; }
    HRESULT DevQueryPrintEx(POEMUIOBJ, DEVQUERYPRINT_INFO*, PDEVMODEW, PVOID) override { return S_OK; }
    HRESULT DeviceCapabilities(POEMUIOBJ object, HANDLE, LPWSTR, WORD capability, PVOID, PDEVMODEW, PVOID,
                               DWORD old, DWORD* result) override {
        // Answers from the document's options: the core's object must know them here as well.
        char option[32] = {};
        DWORD needed = 0, options = 0;
        // The option starts out as zeros, so if nothing is written it is an empty text and not
        // "None". The answer is 5 copies when Duplex is None, otherwise what was found before.
        object->pOemUIProcs->DrvGetDriverSetting(object, "Duplex", option, sizeof(option), &needed, &options);
        *result = capability == DC_COPIES && std::string(option) == "None" ? 5 : old;
        return S_OK;
    }
    HRESULT UpgradePrinter(DWORD level, PBYTE information) override {
        const auto* const upgrade = reinterpret_cast<const DRIVER_UPGRADE_INFO_2W*>(information);
        // The name after "to" is read at level 2 only; at other levels a question mark stands in
        // its place.
        say(u"upgrade " + std::u16string(upgrade->pPrinterName) + u" to " +
            (level == 2 ? upgrade->pName : u"?"));
        return S_OK;
    }
    HRESULT PrinterEvent(LPWSTR printer, INT event, DWORD, LPARAM) override {
        // The event becomes a single digit, which holds for 0 to 9.
        say(u"event " + std::u16string(1, static_cast<char16_t>(u'0' + event)) + u" " + printer);
        return S_OK;
    }
    HRESULT DriverEvent(DWORD, DWORD, LPBYTE, LPARAM) override { return E_NOTIMPL; }
    HRESULT QueryColorProfile(HANDLE, POEMUIOBJ, PDEVMODEW, PVOID, ULONG, PVOID, ULONG*, ULONG*) override {
        return E_NOTIMPL;
    }
    HRESULT FontInstallerDlgProc(HWND, UINT, WPARAM, LPARAM) override { return E_NOTIMPL; }
    HRESULT UpdateExternalFonts(HANDLE, HANDLE, LPWSTR) override { return E_NOTIMPL; }
    HRESULT QueryJobAttributes(HANDLE, PDEVMODEW, DWORD, LPBYTE) override { return E_NOTIMPL; }
    HRESULT HideStandardUI(DWORD) override { return E_NOTIMPL; }
    HRESULT DocumentEvent(HANDLE, HDC, INT event, ULONG, PVOID, ULONG, PVOID out, INT* result) override {
        // The filter names the end of a page as the one event wanted, so whatever else arrives
        // here is recorded as a page.
        if (event == DOCUMENTEVENT_QUERYFILTER) {
            auto* const filter = static_cast<DOCEVENT_FILTER*>(out);
            filter->cElementsReturned = 1;
            filter->aDocEventCall[0] = DOCUMENTEVENT_ENDPAGE;
        } else {
            say(u"page");
        }
        *result = DOCUMENTEVENT_SUCCESS;
        return S_OK;
    }
};

// There is one factory, static and never deleted, so the counts are constants and nothing is kept.
// It hands itself out for whatever interface is asked.
class Factory final : public IClassFactory {
public:
    HRESULT QueryInterface(REFIID, void** object) override {
        *object = this;
        return S_OK;
    }
    ULONG AddRef() override { return 2; }
    ULONG Release() override { return 1; }
    HRESULT CreateInstance(IUnknown*, REFIID id, void** object) override {
        auto* plugin = new RecordingPlugin;
        const HRESULT result = plugin->QueryInterface(id, object);
        // Gives up the creator's own reference. On success the caller's remains; if the interface
        // was refused, the plug-in is destroyed here.
        plugin->Release();
        return result;
    }
    HRESULT LockServer(BOOL) override { return S_OK; }
};

}  // namespace

// The class and interface asked for aren't looked at, since the library has just one class to
// offer.
PLATFORM_EXPORT HRESULT DllGetClassObject(REFCLSID, REFIID, void** object) {
    static Factory factory;
    *object = &factory;
    return S_OK;
}
