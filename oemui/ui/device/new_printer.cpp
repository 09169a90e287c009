/*
 * Asks a printer that is being set up for its own configuration and takes the answer into the
 * opening sheet. queryNewPrinter looks for a server first, then has the installer register it if
 * needed, and only then sends the questions. configureNewPrinter decides beforehand whether the
 * printer is worth asking, then updates or resets the rolls and falls back on the device ID.
 */
#include "device/new_printer.h"

#include "device/answer_cache.h"
#include "device/bidi_servers.h"
#include "device/roll_updates.h"
#include "owned.h"
#include "printer/printer_facts.h"
#include "rules/description/feature_xml.h"
#include "rules/setup/auto_configuration.h"
#include "rules/ui_context.h"
#include "spooler_query.h"

namespace {
/// The maker's small installer, from the driver's files. It may be missing, and so may its functions.
class MiniInstaller {
public:
    explicit MiniInstaller(HANDLE printer) : printer(printer) {
        if (const auto file = findDependentFile(printer, u"lorrimin.dll"))
            library = Library(LoadLibraryW(file->c_str()));
        // Does nothing when the library wasn't found, as call looks at it first.
        call("InitializeMiniInstaller");
    }
    // Members go after this body, so the library is still loaded here.
    ~MiniInstaller() { call("KillMiniInstaller"); }
    // A copy would shut the installer down twice.
    MiniInstaller(const MiniInstaller&) = delete;
    MiniInstaller& operator=(const MiniInstaller&) = delete;

private:
    void call(const char* function) const {
        const auto entry =
            library
                ? reinterpret_cast<BOOL (*)(HANDLE, DWORD, DWORD)>(GetProcAddress(library.get(), function))
                : nullptr;
        if (entry) entry(printer, 0, 1);
    }

    HANDLE printer;
    Library library;
};
}  // namespace

NewPrinterAnswer queryNewPrinter(HANDLE printer, const HelperXmlData* description) {
    const bool hasServer = FindBidiServer(printer);
    // Noted before the questions, so it stands even if the printer stays silent.
    noteConfiguredBy(printer, hasServer ? ConfiguredBy::Server : ConfiguredBy::Nobody);
    if (!hasServer) return NewPrinterAnswer::NoServer;
    const ComApartment apartment;
    // Declared after the apartment and thus destroyed before it. It lives until the questions
    // below are over.
    std::optional<MiniInstaller> installer;
    if (!areServersRegistered()) installer.emplace(printer);
    return UpdateDeviceFromBidi(printer, description, true) ? NewPrinterAnswer::Answered
                                                            : NewPrinterAnswer::Silent;
}

void configureNewPrinter(CZVUiContext& sheet) {
    const HANDLE printer = sheet.core->hPrinter;
    if (!isBeingSetUp(printer) || !sheet.core->pPrinterName) return;
    // One that was asked before, and kept silent, isn't waited for again.
    const AnswerCache cache(printer);
    const bool isSilent = cache.stored(u"EACStatus") && !cache.stored(kAnswersWait);
    const bool answered =
        !isSilent && queryNewPrinter(printer, sheet.description) == NewPrinterAnswer::Answered;
    answered ? VUpdateRollInfo(sheet) : VResetRollInfo(sheet);
    // The device ID is tried only when the printer gave no answer.
    if (answered || DeviceIdAutoConfigure(sheet)) noteConfiguredBy(printer, ConfiguredBy::Printer);
}
