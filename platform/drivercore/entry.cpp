// The printer driver's published entry points. Nothing thrown inside passes them.
#include <winddiui.h>
#include <winsplp.h>

#include <cstring>
#include <stdexcept>
#include <utility>

#include "drivercore/capabilities.h"
#include "drivercore/document_plugin.h"
#include "drivercore/opened_printer.h"
#include "drivercore/sheet.h"
#include "drivercore/tray_table.h"
#include "kernel/text.h"

namespace platform::drivercore {
namespace {

/// The answer of the call, or of a failure when it throws: the reason goes to the debugger.
template <class Answer, class Call>
Answer guarded(Answer failure, Call call) {
    // Takes in what derives from std::exception; a call that fails without throwing sets its own
    // last error, which stays as it is.
    try {
        return call();
    } catch (const std::exception& error) {
        OutputDebugStringW((u"Printer driver: " + toUtf16(error.what()) + u"\n").c_str());
        // Set after the debugger call, so that nothing in between can replace the code that the
        // caller reads.
        SetLastError(ERROR_INVALID_DATA);
        return failure;
    }
}

/// A printer, its plug-in and a document's settings, for one question.
struct Question {
    explicit Question(HANDLE handle, const DEVMODEW* devmode = nullptr)
        : printer(printerOf(handle)),
          plugin(Plugin::load(printer)),
          document(printer, plugin.get(), devmode) {}
    // The order of these members matters: each is built from those before it, and document keeps a
    // reference to printer and a bare pointer to the plug-in, so it also has to be destroyed
    // first.
    Printer printer;
    std::unique_ptr<Plugin> plugin;
    Document document;
};

// The number of bytes is the room that the caller has. With too little room nothing is written,
// not even a part.
LONG copyOut(Document& document, PDEVMODEW out, DWORD bytes) {
    if (bytes < document.size()) {
        SetLastError(ERROR_INSUFFICIENT_BUFFER);
        return -1;
    }
    std::memcpy(out, document.devmode(), document.size());
    return 1;
}

/// Without a sheet: the size that a DEVMODE needs, or the DEVMODE.
LONG makeDevmode(DOCUMENTPROPERTYHEADER& header) {
    Question question(header.hPrinter, header.pdmIn);
    question.document.settle();
    // Mode 0 or a missing buffer asks for the size. The answer is then the number of bytes, while
    // a copy answers 1, or -1 when cbOut is too small.
    if (header.fMode != 0 && header.pdmOut) return copyOut(question.document, header.pdmOut, header.cbOut);
    header.cbOut = static_cast<DWORD>(question.document.size());
    return static_cast<LONG>(header.cbOut);
}

template <class Header>
LONG sheetStep(PROPSHEETUI_INFO* information, LPARAM parameter,
               std::unique_ptr<Sheet> (*open)(const Header&)) {
    // The sheet lives from a successful start until PROPSHEETUI_REASON_DESTROY, and UserData owns
    // it in between. The calls share nothing else.
    if (information->Reason == PROPSHEETUI_REASON_INIT) {
        auto sheet = open(*reinterpret_cast<const Header*>(information->lParamInit));
        const LONG result = sheet->handle(*information, parameter);
        // Ownership passes on only after success. When handle fails or throws, the unique_ptr
        // deletes the sheet and UserData stays as it was.
        if (result > 0) information->UserData = reinterpret_cast<ULONG_PTR>(sheet.release());
        return result;
    }
    Sheet* sheet = reinterpret_cast<Sheet*>(information->UserData);
    if (!sheet) return -1;
    if (information->Reason != PROPSHEETUI_REASON_DESTROY) return sheet->handle(*information, parameter);
    delete sheet;
    // Cleared so that a further call gets -1 instead of the deleted sheet.
    information->UserData = 0;
    return 1;
}

/// What a new printer needs before anybody opens its properties.
void initialisePrinter(HANDLE handle) {
    const Printer printer = printerOf(handle);
    Settings settings = printerSettings(printer);
    // Conflicts are resolved before storing, so that later documents don't start from defaults
    // that exclude each other.
    settings.choices.resolve();
    if (storePrinterOptions(handle, settings) != ERROR_SUCCESS)
        throw std::runtime_error("the printer's settings can't be stored");
}

void fillAttributes(Document& document, DWORD level, BYTE* place) {
    const DEVMODEW& devmode = *document.devmode();
    const Settings& settings = document.settings();
    const int sheetOption = settings.choices.description().featureWithRole(DMPUB_NUP);
    // The keyword has to begin with the number: "4" gives 4. One that begins with a letter gives
    // 0, which becomes 1 below, as does a printer without this feature.
    const int pages =
        sheetOption < 0 ? 1 : std::atoi(settings.choices.chosenOption(sheetOption).keyword.c_str());
    ATTRIBUTE_INFO_3 attributes{};
    attributes.dwJobNumberOfPagesPerSide = static_cast<DWORD>(std::max(1, pages));
    attributes.dwDrvNumberOfPagesPerSide = 1;
    attributes.dwNupBorderFlags = NO_BORDER_PRINT;
    const int order = settings.choices.description().featureWithRole(DMPUB_PAGEORDER);
    // Option number 1 of the feature stands for reverse order; with another option the flags stay
    // 0.
    if (order >= 0 && settings.choices.chosen(order) == 1) attributes.dwJobPageOrderFlags = REVERSE_PRINT;
    attributes.dwJobNumberOfCopies = static_cast<DWORD>(settings.copies);
    attributes.dwDrvNumberOfCopies = static_cast<DWORD>(settings.choices.description().maximumCopies);
    attributes.dmPrintQuality = devmode.dmPrintQuality;
    attributes.dmYResolution = devmode.dmYResolution;
    // Each level's structure begins with the fields of the level below. So the largest is filled
    // once, and only as many bytes are copied as the caller's level has room for.
    const std::size_t bytes = level == 1   ? sizeof(ATTRIBUTE_INFO_1)
                              : level == 2 ? sizeof(ATTRIBUTE_INFO_2)
                                           : sizeof(ATTRIBUTE_INFO_3);
    std::memcpy(place, &attributes, bytes);
}

}  // namespace
}  // namespace platform::drivercore

using namespace platform::drivercore;

LONG DrvDocumentPropertySheets(PPROPSHEETUI_INFO information, LPARAM header) {
    return guarded<LONG>(-1, [&] {
        // With information this is a step in the life of a sheet; without it the header asks for a
        // DEVMODE or its size.
        if (information) return sheetStep<DOCUMENTPROPERTYHEADER>(information, header, Sheet::forDocument);
        return header ? makeDevmode(*reinterpret_cast<DOCUMENTPROPERTYHEADER*>(header)) : -1;
    });
}

LONG DrvDevicePropertySheets(PPROPSHEETUI_INFO information, LPARAM header) {
    return guarded<LONG>(-1, [&]() -> LONG {
        return information ? sheetStep<DEVICEPROPERTYHEADER>(information, header, Sheet::forPrinter) : -1;
    });
}

DWORD DrvDeviceCapabilities(HANDLE printer, LPCWSTR device, WORD which, LPVOID output,
                            const DEVMODEW* devmode) {
    return guarded<DWORD>(kUnknownCapability, [&] {
        Question question(printer, devmode);
        Document& document = question.document;
        const DWORD own = capability(document, question.printer, which, output);
        // The core answers first. The plug-in gets that answer and may replace it through result;
        // when it fails, the core's own answer stands, whatever result holds by then.
        DWORD result = own;
        if (!question.plugin) return own;
        // A copy, because the plug-in's method takes the name as writable text.
        std::u16string name(platform::viewOf(device));
        const HRESULT answered =
            (*question.plugin)
                ->DeviceCapabilities(document.tree().object(), printer, name.data(), which, output,
                                     document.devmode(), document.pluginPart(), own, &result);
        return SUCCEEDED(answered) ? result : own;
    });
}

BOOL DrvConvertDevMode(LPCWSTR name, const DEVMODEW* in, PDEVMODEW out, LPDWORD bytes, DWORD mode) {
    return guarded<BOOL>(FALSE, [&]() -> BOOL {
        if (!bytes || (mode != CDM_CONVERT && mode != CDM_DRIVER_DEFAULT)) {
            SetLastError(ERROR_INVALID_PARAMETER);
            return FALSE;
        }
        const OpenedPrinter opened{std::u16string(platform::viewOf(name))};
        // Asked for the driver's defaults, it leaves the caller's DEVMODE unread.
        Question question(opened.get(), mode == CDM_CONVERT ? in : nullptr);
        question.document.settle();
        // The caller learns the size needed even when the copy fails: with room for 200 bytes and
        // a need of 1500, bytes becomes 1500 and the answer is FALSE. A null buffer counts as no
        // room, so copyOut returns before it writes.
        const DWORD given = std::exchange(*bytes, static_cast<DWORD>(question.document.size()));
        return copyOut(question.document, out, out ? given : 0) > 0;
    });
}

BOOL DrvQueryJobAttributes(HANDLE printer, PDEVMODEW devmode, DWORD level, LPBYTE attributes) {
    return guarded<BOOL>(FALSE, [&]() -> BOOL {
        if (!attributes || level < 1 || level > 3) {
            SetLastError(ERROR_INVALID_LEVEL);
            return FALSE;
        }
        Question question(printer, devmode);
        // The plug-in's answer is final when it succeeds. Without a second interface, or when the
        // call fails, the attributes come from the document's settings.
        if (question.plugin && question.plugin->second() &&
            SUCCEEDED(question.plugin->second()->QueryJobAttributes(printer, devmode, level, attributes)))
            return TRUE;
        fillAttributes(question.document, level, attributes);
        return TRUE;
    });
}

BOOL DrvPrinterEvent(LPWSTR name, int event, DWORD flags, LPARAM parameter) {
    return guarded<BOOL>(FALSE, [&]() -> BOOL {
        const bool isNew = event == PRINTER_EVENT_INITIALIZE;
        // Only a new printer gets anything stored here, so other events ask for no more than the
        // right to use it.
        const OpenedPrinter opened(std::u16string(platform::viewOf(name)),
                                   isNew ? PRINTER_ALL_ACCESS : PRINTER_ACCESS_USE);
        // Stored before printerOf and the plug-in, so that both find a printer that already has
        // its options.
        if (isNew) initialisePrinter(opened.get());
        const Printer printer = printerOf(opened.get());
        const auto plugin = Plugin::load(printer);
        // No plug-in counts like one that doesn't implement the event, and both end in TRUE.
        const HRESULT result = plugin ? (*plugin)->PrinterEvent(name, event, flags, parameter) : E_NOTIMPL;
        // The settings are read after the plug-in had its turn, so the tray table takes in what it
        // stored. This happens even when the plug-in's call failed.
        if (isNew && storeTrayTable(opened.get(), printerSettings(printer)) != ERROR_SUCCESS) return FALSE;
        return SUCCEEDED(result) || result == E_NOTIMPL;
    });
}

BOOL DrvDriverEvent(DWORD event, DWORD level, LPBYTE information, LPARAM parameter) {
    return guarded<BOOL>(FALSE, [&]() -> BOOL {
        if (!information || level < 1 || level > 3) {
            SetLastError(ERROR_INVALID_LEVEL);
            return FALSE;
        }
        // The first level has a name alone, which says nothing of where the driver lies.
        const auto* driver = reinterpret_cast<const DRIVER_INFO_2W*>(information);
        // Levels 2 and 3 begin with the same fields, so one cast finds the data file in both.
        if (level == 1 || !driver->pDataFile) return TRUE;
        const auto plugin = Plugin::load(driverAt(driver->pDataFile));
        if (!plugin) return TRUE;
        const HRESULT result = (*plugin)->DriverEvent(event, level, information, parameter);
        return SUCCEEDED(result) || result == E_NOTIMPL;
    });
}

BOOL DrvUpgradePrinter(DWORD level, LPBYTE information) {
    return guarded<BOOL>(FALSE, [&]() -> BOOL {
        if (!information || (level != 1 && level != 2)) {
            SetLastError(ERROR_INVALID_LEVEL);
            return FALSE;
        }
        // Both levels begin with the printer's name, the only field read here; the plug-in gets
        // the whole record with its level.
        const auto* upgraded = reinterpret_cast<const DRIVER_UPGRADE_INFO_1W*>(information);
        const OpenedPrinter opened{std::u16string(platform::viewOf(upgraded->pPrinterName))};
        const auto plugin = Plugin::load(printerOf(opened.get()));
        if (!plugin) return TRUE;
        const HRESULT result = (*plugin)->UpgradePrinter(level, information);
        return SUCCEEDED(result) || result == E_NOTIMPL;
    });
}

int DrvDocumentEvent(HANDLE printer, HDC context, int event, ULONG inBytes, PVOID in, ULONG outBytes,
                     PVOID out) {
    // The plug-in is loaded for this one event and released after it. A printer that can't be read
    // throws in the constructor, which ends in DOCUMENTEVENT_FAILURE.
    return guarded(DOCUMENTEVENT_FAILURE,
                   [&] { return DocumentPlugin(printer).tell(context, event, inBytes, in, outBytes, out); });
}
