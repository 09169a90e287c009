// One open property sheet: of a document's settings, or of the printer's.
#pragma once

#include <atomic>

#include "drivercore/choice_texts.h"
#include "drivercore/document.h"

namespace platform::drivercore {

class Sheet {
public:
    /// Throws std::runtime_error when the printer's driver can't be used.
    static std::unique_ptr<Sheet> forDocument(const DOCUMENTPROPERTYHEADER& header);
    static std::unique_ptr<Sheet> forPrinter(const DEVICEPROPERTYHEADER& header);
    ~Sheet();
    Sheet(const Sheet&) = delete;
    Sheet& operator=(const Sheet&) = delete;

    /// One step of the sheet's life, as the property sheets ask for it.
    LONG handle(PROPSHEETUI_INFO& information, LPARAM parameter);

    /// Users added or removed papers.
    void formsChanged();

private:
    /// What the plug-in's pages are told, and whatever the plug-in keeps with its part of the sheet.
    struct PluginPages : OEMUIPSPARAM {
        Sheet* sheet;
        ULONG_PTR pluginData;
    };

    Sheet(HANDLE printer, const DEVMODEW* wanted, DWORD mode, bool mayChange);
    void askPlugin();
    void offerFonts();
    void installFonts(HWND page);
    HINSTANCE texts() const;
    bool addPages(PROPSHEETUI_INFO& information);
    void addPluginPages(PROPSHEETUI_INFO& information);
    bool addTree(PROPSHEETUI_INFO& information);
    bool settleConflicts(HWND sheet);
    void takeForms();
    void tellPlugin(const Choices& before);
    bool apply();
    bool storeFittings();
    LONG itemEvent(CPSUICBPARAM& event);

    static LONG onItemEvent(PCPSUICBPARAM event);
    static LONG onPluginPages(PPROPSHEETUI_INFO information, LPARAM parameter);

    Printer printer_;
    std::unique_ptr<Plugin> plugin_;
    DWORD mode_;
    bool mayChange_;
    Document document_;
    Settings known_;  // of the printer, as this sheet last read or stored them
    std::u16string title_;
    HANDLE heap_;
    ChoiceTexts texts_;
    std::u16string helpFile_;
    std::vector<OPTITEM> items_;  // the driver's, the plug-in's, and the one for fonts
    OPTPARAM fontsButton_{};
    OPTTYPE fontsType_{};
    OEMCUIPPARAM block_{};
    PluginPages pages_{};
    COMPROPSHEETUI tree_{};
    HWND treePage_ = nullptr;  // once it was shown
    const DWORD thread_ = GetCurrentThreadId();
    std::atomic<bool> formsChanged_ = false;
    PDEVMODEW output_ = nullptr;
    DWORD outputBytes_ = 0;
};

}  // namespace platform::drivercore
