// Printing preferences, printer properties and capabilities: the spooler's way into the printer's driver.
#include <compstui.h>
#include <winddiui.h>
#include <winsplp.h>

#include <algorithm>
#include <optional>

#include "kernel/system_texts.h"
#include "kernel/text.h"
#include "registry/store.h"
#include "sheets/property_sheet.h"
#include "spooler/answer.h"
#include "spooler/opened_printer.h"
#include "spooler/rendering/print_log.h"
#include "spooler/scripted_answers.h"
#include "spooler/user_settings.h"
#include "window/unattended.h"

namespace platform::spooler {
namespace {

constexpr LONG kFailed = -1;
constexpr LONG kOk = 1;  // as the buttons of that name
constexpr LONG kCancel = 2;

/// Shows property sheets; without an owner nobody sits before them, and they confirm themselves.
LONG showSheets(HWND owner, PFNPROPSHEETUI sheets, const void* header) {
    std::optional<window::Unattended> nobody;
    if (!owner) nobody.emplace();
    DWORD result = 0;
    if (CommonPropertySheetUIW(owner, sheets, reinterpret_cast<LPARAM>(header), &result) < 0) return kFailed;
    return result == static_cast<DWORD>(CPSUI_CANCEL) ? kCancel : kOk;
}

/// The preferences that a sheet is to change. Each apply counts at once, whatever ends the sheet later.
struct Preferences : DOCUMENTPROPERTYHEADER {
    std::vector<BYTE> written;  // by the driver, while pages may still refuse
    std::function<void(bool hasChanged)> keep;
};

LONG preferencesSheet(PPROPSHEETUI_INFO information, LPARAM parameter) {
    const bool first = information->Reason == PROPSHEETUI_REASON_INIT;
    const auto& preferences = *reinterpret_cast<const Preferences*>(information->lParamInit);
    const LONG answer = DrvDocumentPropertySheets(information, parameter);
    const auto keep = [&preferences](HWND sheet, bool hasChanged) {
        try {
            return preferences.keep(hasChanged), true;
        } catch (const StoreError&) {
            MessageBoxW(sheet, systemText(u"The settings of this printer can't be stored."),
                        preferences.pszPrinterName, MB_OK | MB_ICONERROR);
            return false;
        }
    };
    if (first && answer > 0) sheets::joinSheet(information->hComPropSheet, {.begin = {}, .end = keep});
    return answer;
}

/// A printer without a driver keeps what it is given.
LONG plainProperties(const Printer& printer, PDEVMODEW out, PDEVMODEW in, DWORD mode) {
    const LONG size = static_cast<LONG>(printer.devmode.size());
    if (mode == 0 || !out) return size;
    const std::vector<BYTE> chosen = mode & DM_IN_BUFFER && in ? copyDevmode(in) : printer.devmode;
    const std::size_t bytes = std::min(chosen.size(), printer.devmode.size());
    std::memmove(out, chosen.data(), bytes);
    // Those of another printer may be longer. What is left of them says so.
    if (bytes < chosen.size()) {
        out->dmSize = static_cast<WORD>(std::min<std::size_t>(out->dmSize, bytes));
        out->dmDriverExtra = static_cast<WORD>(bytes - out->dmSize);
    }
    return kOk;
}

LONG driverProperties(HWND owner, HANDLE handle, std::u16string name, PDEVMODEW out, PDEVMODEW in,
                      DWORD mode) {
    Preferences header{};
    header.cbSize = sizeof(DOCUMENTPROPERTYHEADER);
    header.hPrinter = handle;
    header.pszPrinterName = name.data();
    const LONG size = DrvDocumentPropertySheets(nullptr, reinterpret_cast<LPARAM>(&header));
    if (size <= 0) return kFailed;
    if (mode == 0 || ((mode & DM_OUT_BUFFER) && !out)) return size;

    std::vector<BYTE> own = userDevmode(name);  // where the user's documents start
    std::vector<BYTE> last = own;               // as this sheet knows them
    header.written.resize(static_cast<std::size_t>(size));
    if ((mode & DM_IN_BUFFER) && in)
        header.pdmIn = in;
    else if (!own.empty())
        header.pdmIn = reinterpret_cast<PDEVMODEW>(own.data());
    header.pdmOut = reinterpret_cast<PDEVMODEW>(header.written.data());
    header.cbOut = static_cast<DWORD>(size);
    header.fMode = mode;
    header.keep = [&](bool hasChanged) {
        // Who only looked takes nothing back that was chosen in another sheet meanwhile.
        if ((mode & DM_OUT_DEFAULT) && (hasChanged || userDevmode(name) == last)) {
            keepUserDevmode(name, header.written);
            last = header.written;
        }
        if (mode & DM_OUT_BUFFER) std::memcpy(out, header.written.data(), header.written.size());
    };
    if (mode & DM_IN_PROMPT) return showSheets(owner, preferencesSheet, &header);
    if (DrvDocumentPropertySheets(nullptr, reinterpret_cast<LPARAM>(&header)) < 0) return kFailed;
    header.keep(true);
    return kOk;
}

/// Without a driver everything stays as the document has it.
ATTRIBUTE_INFO_3 plainAttributes(const DEVMODEW* devmode) {
    ATTRIBUTE_INFO_3 attributes{};
    attributes.dwJobNumberOfPagesPerSide = attributes.dwDrvNumberOfPagesPerSide = 1;
    attributes.dwNupBorderFlags = NO_BORDER_PRINT;
    attributes.dwDrvNumberOfCopies = 1;
    attributes.dwJobNumberOfCopies =
        devmode && devmode->dmCopies > 0 ? static_cast<DWORD>(devmode->dmCopies) : 1;
    if (devmode) attributes.dmPrintQuality = devmode->dmPrintQuality;
    if (devmode) attributes.dmYResolution = devmode->dmYResolution;
    return attributes;
}

/// The caller's handle, or one of our own for the length of the call.
class HandleFor {
public:
    HandleFor(HANDLE given, LPCWSTR name) : handle_(given) {
        std::u16string text(viewOf(name));
        if (!given && OpenPrinterW(text.data(), &own_, nullptr)) handle_ = own_;
    }
    ~HandleFor() {
        if (own_) ClosePrinter(own_);
    }
    HandleFor(const HandleFor&) = delete;
    HandleFor& operator=(const HandleFor&) = delete;
    HANDLE get() const { return handle_; }

private:
    HANDLE handle_;
    HANDLE own_ = nullptr;
};

}  // namespace
}  // namespace platform::spooler

using namespace platform;
using namespace platform::spooler;

LONG DocumentPropertiesW(HWND owner, HANDLE printer, LPWSTR device, PDEVMODEW out, PDEVMODEW in, DWORD mode) {
    LONG result = kFailed;
    answer([&]() -> DWORD {
        const HandleFor handle(printer, device);
        const auto opened = openedPrinter(handle.get());
        const auto found = opened ? findPrinter(opened->printer) : std::nullopt;
        if (!found) return GetLastError();
        result = findDriver(found->driver) ? driverProperties(owner, handle.get(), found->name, out, in, mode)
                                           : plainProperties(*found, out, in, mode);
        return ERROR_SUCCESS;
    });
    return result;
}

BOOL PrinterProperties(HWND owner, HANDLE printer) {
    bool shown = false;
    const BOOL found = answer([&]() -> DWORD {
        const auto opened = openedPrinter(printer);
        if (!opened) return ERROR_INVALID_HANDLE;
        const auto known = findPrinter(opened->printer);
        if (!known || !findDriver(known->driver)) return ERROR_UNKNOWN_PRINTER_DRIVER;
        std::u16string name = known->name;
        DEVICEPROPERTYHEADER header{};
        header.cbSize = sizeof header;
        header.Flags = mayChange(*opened) == ERROR_SUCCESS ? 0 : DPS_NOPERMISSION;
        header.hPrinter = printer;
        header.pszPrinterName = name.data();
        shown = showSheets(owner, DrvDevicePropertySheets, &header) != kFailed;
        return ERROR_SUCCESS;
    });
    return found && shown;
}

int DeviceCapabilitiesW(LPCWSTR device, LPCWSTR, WORD capability, LPWSTR output, const DEVMODEW* devmode) {
    int result = -1;
    answer([&]() -> DWORD {
        const HandleFor handle(nullptr, device);
        const auto opened = handle.get() ? openedPrinter(handle.get()) : nullptr;
        if (!opened) return GetLastError();
        if (scriptedCapability(opened->printer, capability, output, result)) return ERROR_SUCCESS;
        const auto found = findPrinter(opened->printer);
        if (!found || !findDriver(found->driver)) return ERROR_UNKNOWN_PRINTER_DRIVER;
        result = static_cast<int>(
            DrvDeviceCapabilities(handle.get(), found->name.c_str(), capability, output, devmode));
        return ERROR_SUCCESS;
    });
    return result;
}

BOOL GetJobAttributes(LPWSTR printer, LPDEVMODEW devmode, ATTRIBUTE_INFO_3* attributes) {
    return answer([&]() -> DWORD {
        if (!attributes) return ERROR_INVALID_PARAMETER;
        const HandleFor handle(nullptr, printer);
        const auto opened = handle.get() ? openedPrinter(handle.get()) : nullptr;
        const auto found = opened ? findPrinter(opened->printer) : std::nullopt;
        if (!found) return ERROR_INVALID_PRINTER_NAME;
        if (!findDriver(found->driver))
            *attributes = plainAttributes(devmode);
        else if (!DrvQueryJobAttributes(handle.get(), devmode, 3, reinterpret_cast<LPBYTE>(attributes)))
            return GetLastError();
        changeJobAttributes(*attributes);
        return ERROR_SUCCESS;
    });
}
