#include "exchange/ticket_import.h"

#include "exchange/default_watermark.h"
#include "exchange/locks.h"
#include "exchange/print_quality.h"
#include "exchange/settings_applier.h"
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
        if (path && session.text(u"TicketType") == kAnnotated)
            library = Library(LoadLibraryExW(path->c_str(), nullptr, LOAD_WITH_ALTERED_SEARCH_PATH));
    }

    // Around both sheets, of which the printer's is the first when a ticket goes to both.
    void start() const {
        if (const auto call = function<TicketStartAnnotation>("StartAnnotation"))
            call(ticket.c_str(), printer.c_str());
    }
    void end() const {
        if (const auto call = function<TicketEndAnnotation>("EndAnnotation")) call(ticket.c_str());
    }
    Annotation annotation() const {
        const auto call = function<TicketAnnotate>("Annotate");
        if (!call) return {};
        return [call](const WCHAR* feature, const WCHAR* option, bool applied) {
            call(feature, option, applied ? 0 : -1);
        };
    }

private:
    template <class Function>
    Function function(const char* name) const {
        return library ? reinterpret_cast<Function>(GetProcAddress(library.get(), name)) : nullptr;
    }

    std::u16string ticket, printer;
    Library library;
};

/// A setting that would change what the administrator locked isn't applied.
void applyToDocument(CZVUiContext& context, TicketSettings& ticket, const Annotation& annotate) {
    Locks locks(context, *context.storedSettings());
    std::optional<EarlierChoices> before(std::in_place, context);
    const Annotation note = [&](const WCHAR* feature, const WCHAR* option, bool applied) {
        const bool isAllowed = !locks.broken();
        if (!isAllowed) before->putBack();
        locks.putBack();
        before.emplace(context);
        if (annotate) annotate(feature, option, applied && isAllowed);
    };
    SettingsApplier applier(*context.core, pdlOf(context), ticket, note);
    applier.applyDevmodeItems();
    applyOwnWatermark(context, ticket);
    applyStoredQuality(context, ticket, note);
    applier.applyOptionItems();
    locks.putBack();
}
}  // namespace

bool applyTicket(CZVUiContext& context, DWORD sheet) {
    const PrivateDevmode* const settings = context.storedSettings();
    const auto session = SessionKey::forSettings(settings);
    if (!session || !isConverting(settings) || isConvertingToTicket(settings)) return false;
    TicketSettings ticket(*session);
    const TicketManager manager(*session);
    if (sheet == kPrinterSheet) {
        manager.start();
        SettingsApplier(*context.core, pdlOf(context), ticket).applyPhysical();
    } else {
        const auto alone = session->read(kDocumentAlone);
        if (alone && alone->number() == DWORD{1}) manager.start();
        applyToDocument(context, ticket, manager.annotation());
        manager.end();
    }
    return true;
}

bool areSheetExtensionsOff(const PrivateDevmode* settings) {
    const auto session = SessionKey::forSettings(settings);
    const auto value = session ? session->read(u"DisableDPSExtension") : std::nullopt;
    return value && value->number() == DWORD{1};
}
