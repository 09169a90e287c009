// What the library exports to managers of tickets. They open one printer at a time, then convert as often as
// they like. Each call answers 0 or a code of its own.
#include <objbase.h>
#include <winddiui.h>
#include <algorithm>
#include <cstring>
#include <exception>

#include "exchange/convert_context.h"
#include "exchange/session_tag.h"
#include "text.h"

namespace {
// Callers get these numbers as plain int results, so renumbering one changes what they are told.
enum Result : int {
    kDone = 0,
    kNoPlaceForSession = 2,
    kNoNewSession = 4,
    kNoSession = 9,
    kNoSettings = 10,
    kNoMark = 12,
    kMarkNotCleared = 13,
    kNotConverted = 14,
    kNoPlaceForVersion = 16,
    kTicketNotRead = 17,
    kVersionWithoutSize = 18,
    kVersionNotRead = 19,
    kNotOpened = 22,
};
constexpr DWORD kVersion = 4;

// InitializeConvertAPI() fills it and KillConvertAPI() empties it. A session's GUID picks the
// registry key with the ticket, not the printer, so opening another printer replaces this one for
// all sessions.
ConvertContext context;  // for all callers of the process: one at a time

// Turns a std::exception into the failure code, since none may leave an exported function. The
// body returns codes of its own for what it checks itself.
template <class Body>
int answer(Result failure, Body body) {
    try {
        return body();
    } catch (const std::exception& error) {
        OutputDebugStringA(error.what());
        return failure;
    }
}

// The size comes from the settings' own fields, so both must be filled in: dmSize 220 and
// dmDriverExtra 1000 give 1220 bytes.
std::span<BYTE> bytesOf(DEVMODEW* settings) {
    return {reinterpret_cast<BYTE*>(settings), std::size_t{settings->dmSize} + settings->dmDriverExtra};
}
/// The caller's may lack even the fields that tell its size.
std::span<BYTE> bytesOf(DevmodeBuffer& settings) {
    return {reinterpret_cast<BYTE*>(settings.get()), settings.size()};
}

/// The settings for one conversion, marked as the session's; the empty one stands for the process.
struct MarkedCopy {
    // The sheets work on this copy, so a conversion that fails leaves the caller's settings as
    // they were.
    MarkedCopy(DEVMODEW* from, const GUID& session) : settings(bytesOf(from).size()) {
        std::ranges::copy(bytesOf(from), bytesOf(settings).begin());
        // By this mark SessionKey::forSettings() gets from the settings to the values of the
        // ticket.
        hasMark = stampSession(bytesOf(settings), session);
    }
    DevmodeBuffer settings;
    bool hasMark;
};

/// The driver may need more room than the caller has.
bool fits(DevmodeBuffer& from, DEVMODEW* to) {
    // The caller's room is read from its own size fields, so this has to be asked before
    // copyBack() overwrites them. A result of 1220 bytes doesn't fit into 1200, and an empty
    // result counts as not fitting.
    return from.get() && bytesOf(from.get()).size() <= bytesOf(to).size();
}
void copyBack(DevmodeBuffer& from, DEVMODEW* to) {
    // The length is the result's; bytes of the caller's behind it stay as they were.
    const auto result = bytesOf(from.get());
    std::memcpy(to, result.data(), result.size());
}
}  // namespace

PLATFORM_EXPORT int InitializeConvertAPI(const WCHAR* printer, const WCHAR* ticketManager, GUID* session) {
    if (!session) return kNoPlaceForSession;
    // The GUID is handed out before the printer is opened, so the caller has one even when the
    // answer is kNotOpened.
    if (FAILED(CoCreateGuid(session)) || *session == GUID{}) return kNoNewSession;
    return answer(kNotOpened, [&] { return context.open(printer, ticketManager) ? kDone : kNotOpened; });
}

PLATFORM_EXPORT int ReadTicket(DWORD ticketType, const WCHAR* ticket, GUID session) {
    if (session == GUID{}) return kNoSession;
    return answer(kTicketNotRead, [&] {
        return context.readTicket(SessionKey::forSession(session), ticketType, ticket) ? kDone
                                                                                       : kTicketNotRead;
    });
}

// Needs a ReadTicket() with the same session before it. The session's key stays, so one ticket can
// be applied to many settings.
PLATFORM_EXPORT int ConvertTicketEx(DEVMODEW* settings, GUID session, DWORD parts) {
    if (!settings) return kNoSettings;
    if (session == GUID{}) return kNoSession;
    return answer(kNotConverted, [&] {
        MarkedCopy copy(settings, session);
        if (!copy.hasMark) return kNoMark;
        DevmodeBuffer converted =
            context.applyTicket(SessionKey::forSession(session), std::move(copy.settings), parts);
        if (!fits(converted, settings)) return kNotConverted;
        // Otherwise the caller would keep settings that point to a key which KillConvertAPI()
        // removes. The mark is cleared in the converted buffer, before the caller's memory is
        // touched.
        if (!clearSession(bytesOf(converted.get()), session)) return kMarkNotCleared;
        copyBack(converted, settings);
        return kDone;
    });
}

PLATFORM_EXPORT int ConvertDevModeEx(const WCHAR* ticket, DEVMODEW* settings, GUID session, DWORD parts) {
    if (!settings) return kNoSettings;
    if (session == GUID{}) return kNoSession;
    return answer(kNotConverted, [&] {
        // The printer's own sheet can't be told another session than the process's, so both use that.
        MarkedCopy copy(settings, GUID{});
        if (!copy.hasMark) return kNoMark;
        return context.writeTicket(ticket, std::move(copy.settings), parts) ? kDone : kNotConverted;
    });
}

PLATFORM_EXPORT int KillConvertAPI(GUID session) {
    if (session == GUID{}) return kNoSession;
    // With kDone as the failure code, an exception is answered with 0 too.
    return answer(kDone, [&] {
        SessionKey::forSession(session).remove();
        // From here on conversions fail until InitializeConvertAPI() opens a printer again.
        context.close();
        return kDone;
    });
}

// --- a whole conversion in one call

PLATFORM_EXPORT void ConvertTicket(const WCHAR* printer, const WCHAR* ticket, DEVMODEW* settings,
                                   const WCHAR* ticketManager, DWORD ticketType) {
    if (!settings) return;
    // The code is dropped, as the function returns nothing; after a failure the caller's settings
    // are unchanged.
    answer(kNotConverted, [&] {
        // A context of its own leaves the printer alone that InitializeConvertAPI() has opened.
        ConvertContext once;
        const SessionKey session = SessionKey::forProcess();
        MarkedCopy copy(settings, GUID{});
        // A failed readTicket() removes the key itself, so this way out needs no cleaning up.
        if (!once.open(printer, ticketManager) || !once.readTicket(session, ticketType, ticket))
            return kTicketNotRead;
        DevmodeBuffer converted =
            once.applyTicket(session, std::move(copy.settings), kPrinterPart | kDocumentPart);
        // Comes before the check, so that the key goes whether or not the result fits.
        session.remove();
        if (!fits(converted, settings)) return kNotConverted;
        copyBack(converted, settings);
        return kDone;
    });
}

PLATFORM_EXPORT void ConvertDevmode(const WCHAR* printer, const WCHAR* ticket, DEVMODEW* settings,
                                    const WCHAR* ticketManager, DWORD) {
    if (!settings) return;
    answer(kNotConverted, [&] {
        ConvertContext once;
        MarkedCopy copy(settings, GUID{});
        // writeTicket() needs the library that open() loads, so it comes second.
        return once.open(printer, ticketManager) &&
                       once.writeTicket(ticket, std::move(copy.settings), kPrinterPart | kDocumentPart)
                   ? kDone
                   : kNotConverted;
    });
}

// --- which of these calls there are

PLATFORM_EXPORT int GetConvertAPIVersion(DWORD* version) {
    if (!version) return kNoPlaceForVersion;
    *version = kVersion;
    return kDone;
}

/// An installation may name another version for one printer.
PLATFORM_EXPORT int GetConvertAPIVersionEx(DWORD* version, const WCHAR* printerName) {
    if (!version) return kNoPlaceForVersion;
    return answer(kVersionNotRead, [&] {
        WCHAR name[] = u"ZVConvertAPIVersionOverride";
        const Printer printer(printerName, PRINTER_ALL_ACCESS);
        DWORD needed = 0;
        // Without a buffer this asks for the size alone, and a value with content answers
        // ERROR_MORE_DATA. A printer that can't be opened is treated like one without the value:
        // both get version 4.
        const DWORD size = printer ? GetPrinterDataW(printer.get(), name, nullptr, nullptr, 0, &needed)
                                   : DWORD{ERROR_FILE_NOT_FOUND};
        if (size == ERROR_FILE_NOT_FOUND) {
            *version = kVersion;
            return kDone;
        }
        // A value of zero bytes ends here too, like any other error.
        if (size != ERROR_MORE_DATA || needed == 0) return kVersionWithoutSize;
        // A text in which leadingNumber() finds no number gives version 0, not 4.
        const auto text = readPrinterText(printer.get(), nullptr, name);
        if (!text) return kVersionNotRead;
        *version = static_cast<DWORD>(leadingNumber(*text).value_or(0));
        return kDone;
    });
}
