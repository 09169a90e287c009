/*
 * Asks the printer for its alerts in the background and fills the lists of the sheet's pages with
 * the answer. The question is gathered from the sheet before the work starts, and the results come
 * back through a shared block and a message to the page that asked. That page then has to call
 * showAnswers, which takes the results over and redraws the lists. Nothing is asked or listed
 * unless load has found a description, so load must come before pages add their lists.
 */
#include "device/sheet_alerts.h"

#include <algorithm>
#include <atomic>

#include "device/bidi_servers.h"
#include "form_size.h"
#include "own_module.h"
#include "printer/media_codes.h"
#include "printer/printer_queries.h"
#include "rules/description/feature_xml.h"
#include "rules/paper/user_media.h"
#include "rules/ui_context.h"
#include "settings/user_locale.h"
#include "spooler_query.h"

namespace {
constexpr int kIcon = 335;

AlertLineKind kindOf(AlertSeverity severity) {
    switch (severity) {
        case AlertSeverity::Error:
            return AlertLineKind::Error;
        case AlertSeverity::ErrorWithLink:
            return AlertLineKind::ErrorLink;
        case AlertSeverity::WarningWithLink:
            return AlertLineKind::WarningLink;
        default:
            return AlertLineKind::Warning;
    }
}
}  // namespace

void SheetAlerts::load() {
    isOn = sheet.description && sheet.options().option(Feature::Alerts) &&
           description.load(sheet.description->document());
}

void SheetAlerts::add(AlertWindowHost& list) {
    if (isOn) lists.push_back(&list);
}
void SheetAlerts::remove(AlertWindowHost& list) {
    // Only the address is kept, and show() uses it, so a list must be taken back before it is
    // destroyed.
    std::erase(lists, &list);
}

// --- asking

AlertQuery SheetAlerts::question() const {
    AlertQuery query;
    const OEMCUIPPARAM& core = *sheet.core;
    if (const auto printer = printerInfo<PRINTER_INFO_2W>(core.hPrinter)) {
        query.printerName = textAt(printer->pPrinterName);
        query.portClass = portClassOf(textAt(printer->pPortName));
    }
    const int paper = core.pPublicDM ? core.pPublicDM->dmPaperSize : 0;
    if (const auto size = formSize(core.hPrinter, core.pPublicDM, paper)) query.paper = {size->cx, size->cy};
    const auto medium = sheet.options().option(Feature::MediaType);
    // A medium with a code of its own is sent as that number in text; others go by their
    // identifier in the paper list, or empty when there is none.
    if (const auto code = medium ? mediaCodeOf(*medium) : std::nullopt)
        query.medium = formatText(u"%d", {*code});
    else if (medium)
        query.medium = BGetPaperListIdForMedia(sheet, *medium).value_or(u"");
    query.locale = localeTag();
    return query;
}

/// The sheet may be gone before the printer answers.
struct SheetAlerts::Conversation {
    std::vector<AlertResult> results;
    // Set after the results are written and checked before they are read, so the two threads never
    // touch them at once.
    std::atomic<bool> isOver = false;
};

void SheetAlerts::ask(HWND page) {
    // One question at a time. A refresh during one adds no second; the answer under way fills the
    // lists.
    if (conversation) return;
    const auto talk = std::make_shared<Conversation>();
    // The work holds copies of the query and the description and a share of the block, but nothing
    // of the sheet, which may close meanwhile.
    const bool begun = runInBackground([talk, page, query = question(), alerts = description]() mutable {
        // Declared first so that it is left last, after the servers and the printer are released.
        const ComApartment apartment;
        // Setting the printer up leaves the server there; older printers may lack it.
        const Printer printer(query.printerName.c_str(), PRINTER_ACCESS_USE);
        const RegisteredServers servers(printer.get());
        alerts.evaluate(query);
        talk->results = std::move(query.results);
        talk->isOver = true;
        PostMessageW(page, kAlertsAnswered, 0, 0);
    });
    // If the work couldn't start, nothing is kept and a later call may try again.
    if (begun) conversation = talk;
}

void SheetAlerts::showAnswers() {
    if (!conversation || !conversation->isOver) return;
    results = std::move(conversation->results);
    conversation.reset();
    show();
}

void SheetAlerts::refresh(HWND page) {
    if (!isOn || !sheet.core) return;
    // Old alerts vanish at once, so that they don't pass for the new answer.
    results.clear();
    show();
    ask(page);
}

void SheetAlerts::refreshOnce(HWND page) {
    constexpr int kMostPages = 7;
    // Pages one to seven fill their lists on opening, and only the first asks the printer.
    if (!isOn || !sheet.core || openedPages == kMostPages) return;
    if (openedPages++ == 0) ask(page);
    show();
}

// --- showing

std::u16string lineOf(const AlertResult& result, const CZVUiContext& sheet) {
    constexpr int kCareProgram = 6048;
    if (result.texts.empty()) return {};
    const std::u16string last = sheet.text(result.texts.back());
    if (result.texts.size() == 1) {
        const std::u16string program = sheet.text(kCareProgram);
        return formatText(last, {program, program});
    }
    std::u16string joined;
    // Every text but the last: "A" and "B" become "A-B" for the pattern's place. Empty ones leave
    // no hyphen behind.
    for (std::size_t i = 0; i + 1 < result.texts.size(); ++i) {
        const std::u16string text = sheet.text(result.texts[i]);
        if (!text.empty()) joined += (joined.empty() ? u"" : u"-") + text;
    }
    return formatText(last, {joined});
}

void SheetAlerts::show() const {
    for (AlertWindowHost* const list : lists) {
        list->clearItems();
        for (const AlertResult& result : results)
            list->addItem(lineOf(result, sheet), kindOf(result.severity), result.commandLine);
        // Without results the list is told not to show.
        list->show(!results.empty());
    }
}

HICON SheetAlerts::icon() const {
    return isOn ? LoadIconW(sheet.pictures, MAKEINTRESOURCEW(kIcon)) : nullptr;
}
