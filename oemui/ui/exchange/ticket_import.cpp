/*
 * Takes over a ticket's settings into the sheets while a conversion runs, and afterwards tells the
 * ticket's library which of them hold. applyTicket() works on one sheet at a time;
 * annotateTicket() compares the finished settings with the ticket through SettingsReader. Nothing
 * is kept in memory between the two: each finds the session again from the settings. The library
 * hears StartAnnotation from the first sheet of a conversion, and Annotate and EndAnnotation from
 * annotateTicket().
 */
#include "exchange/ticket_import.h"

#include "exchange/locks.h"
#include "exchange/settings_applier.h"
#include "exchange/settings_reader.h"
#include "kfg_exports.h"
#include "rules/earlier_choices.h"
#include "settings/user_store.h"

namespace {
/// The library that the ticket belongs to. It may want to note in it what the printer could take.
class TicketManager {
public:
    explicit TicketManager(const SessionKey& session)
        : ticket(session.text(u"TicketPath").value_or(std::u16string())),
          printer(session.text(u"PrinterName").value_or(std::u16string())) {
        constexpr WCHAR kAnnotated[] = u"2";
        const auto path = session.text(u"TicketManager");
        // Only tickets of type "2" load the library; without it the calls below do nothing.
        if (path && session.text(u"TicketType") == kAnnotated)
            library = Library(LoadLibraryExW(path->c_str(), nullptr, LOAD_WITH_ALTERED_SEARCH_PATH));
    }

    bool wantsToKnow() const { return static_cast<bool>(library); }
    // Around both sheets, of which the printer's is the first when a ticket goes to both.
    void start() const {
        if (const auto call = function<TicketStartAnnotation>("StartAnnotation"))
            call(ticket.c_str(), printer.c_str());
    }
    void end() const {
        if (const auto call = function<TicketEndAnnotation>("EndAnnotation")) call(ticket.c_str());
    }
    void annotate(const NamedText& setting, bool holds) const {
        if (const auto call = function<TicketAnnotate>("Annotate"))
            call(setting.name.c_str(), setting.text.c_str(), holds ? 0 : -1);
    }

private:
    // Gives null when the library isn't loaded or doesn't export the name, and the callers then
    // skip the call.
    template <class Function>
    Function function(const char* name) const {
        return library ? reinterpret_cast<Function>(GetProcAddress(library.get(), name)) : nullptr;
    }

    std::u16string ticket, printer;
    Library library;
};

/// A setting that would change what the administrator locked isn't applied.
void applyToDocument(CZVUiContext& context, TicketSettings& ticket) {
    Locks locks(context, *context.storedSettings());
    std::optional<EarlierChoices> before(std::in_place, context);
    // The order matters: if a lock is broken, the choices first go back to those noted before,
    // then the locks are put back, and only then is a new state noted. Noted earlier, it would
    // hold the broken choices.
    const AfterSetting keepLocks = [&] {
        if (locks.broken()) before->putBack();
        locks.putBack(context.options());
        before.emplace(context);
    };
    SettingsApplier(context, ticket, keepLocks).applyToDocument();
    locks.putBack(context.options());
}
}  // namespace

bool applyTicket(CZVUiContext& context, DWORD sheet) {
    const PrivateDevmode* const settings = context.storedSettings();
    const auto session = SessionKey::forSettings(settings);
    if (!session || !isConverting(settings) || isConvertingToTicket(settings)) return false;
    TicketSettings ticket(*session);
    if (sheet == kPrinterSheet) {
        TicketManager(*session).start();
        SettingsApplier(context, ticket).applyPhysical();
    } else {
        const auto alone = session->read(kDocumentAlone);
        // The document's sheet starts the annotation only if the printer's doesn't come before it.
        if (alone && alone->number() == DWORD{1}) TicketManager(*session).start();
        applyToDocument(context, ticket);
    }
    return true;
}

void annotateTicket(const CZVUiContext& context) {
    const auto session = SessionKey::forSettings(context.storedSettings());
    if (!session) return;
    const TicketManager manager(*session);
    if (!manager.wantsToKnow()) return;
    const TicketSettings ticket(*session);
    SettingsReader reader(context);
    for (const SettingsTree tree : {SettingsTree::DevmodeItems, SettingsTree::OptionItems})
        for (const NamedText& setting : ticket.list(tree))
            if (!setting.text.empty()) manager.annotate(setting, reader.has(setting.name, setting.text));
    manager.end();
}

// Only a DWORD of 1 turns them off; without a session they stay on.
bool areSheetExtensionsOff(const PrivateDevmode* settings) {
    const auto session = SessionKey::forSettings(settings);
    const auto value = session ? session->read(u"DisableDPSExtension") : std::nullopt;
    return value && value->number() == DWORD{1};
}
