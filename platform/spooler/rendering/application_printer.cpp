#include "spooler/rendering/application_printer.h"

#include <winddiui.h>

#include <algorithm>
#include <cstring>

#include "kernel/text.h"
#include "spooler/jobs.h"
#include "spooler/opened_printer.h"
#include "spooler/print_files.h"
#include "spooler/rendering/escape_answers.h"
#include "spooler/rendering/print_log.h"
#include "spooler/rendering/sheet_printer.h"

namespace platform::spooler {
namespace {

constexpr int kPassThrough = 19;  // the escape by which programs send bytes of their own

/// Programs name pages of any version, or nothing.
bool meansPages(std::u16string_view datatype) {
    return datatype.empty() || equalNoCase(datatype, u"EMF") || equalNoCase(datatype.substr(0, 6), u"NT EMF");
}

/// Programs bring the settings of other printers, public ones alone, or some that they kept while people and
/// administrators changed what counts, and ask for what this printer can't do together. The driver takes over
/// what means something here. Without any, what the user prefers counts.
SheetSettings settingsFor(const std::u16string& printer, const DEVMODEW* devmode) {
    const std::vector<BYTE> own = printingPreferences(printer, devmode);
    if (own.empty()) return sheetSettings(printer, devmode);
    SheetSettings taken = sheetSettings(printer, reinterpret_cast<const DEVMODEW*>(own.data()));
    if (taken.block) return taken;
    // A driver without a plug-in drops what only that one knows.
    SheetSettings asked = sheetSettings(printer, devmode);
    return asked.block ? asked : taken;
}

}  // namespace

ApplicationPrinter::ApplicationPrinter(std::u16string printer, const DEVMODEW* devmode)
    : printer_(std::move(printer)), settings_(settingsFor(printer_, devmode)), events_(printer_) {
    events_.tell(nullptr, DOCUMENTEVENT_CREATEDCPRE);
}

ApplicationPrinter::~ApplicationPrinter() {
    if (document_) close(AbortPrinter);
}

void ApplicationPrinter::opened(HDC context) {
    context_ = context;
    events_.tell(context, DOCUMENTEVENT_CREATEDCPOST);
}

int ApplicationPrinter::startDocument(const DOCINFOW& info) {
    if (document_) return -1;
    DOCINFOW copy = info;
    if (!events_.tell(context_, DOCUMENTEVENT_STARTDOC, &copy, sizeof copy)) return -1;
    const std::u16string_view asked = viewOf(info.lpszDatatype);
    bytes_ = !meansPages(asked);
    std::u16string name = printer_, datatype(bytes_ ? asked : kSpooledPages);
    std::u16string title(viewOf(info.lpszDocName)), file(viewOf(info.lpszOutput));
    auto* const devmode =
        settings_.devmode.empty() ? nullptr : reinterpret_cast<PDEVMODEW>(settings_.devmode.data());
    PRINTER_DEFAULTSW defaults{datatype.data(), devmode, PRINTER_ACCESS_USE};
    if (!OpenPrinterW(name.data(), &document_, &defaults)) return -1;
    DOC_INFO_1W record{title.data(), file.empty() ? nullptr : file.data(), datatype.data()};
    job_ = StartDocPrinterW(document_, 1, reinterpret_cast<LPBYTE>(&record));
    if (job_ == 0) {
        ClosePrinter(std::exchange(document_, nullptr));
        return -1;
    }
    pages_ = std::make_unique<PageWriter>(
        [this](const void* data, std::size_t bytes) { return write(data, bytes); });
    LONG id = static_cast<LONG>(job_.load());
    events_.tell(context_, DOCUMENTEVENT_STARTDOCPOST, &id, sizeof id);
    return id;
}

bool ApplicationPrinter::write(const void* data, std::size_t bytes) const {
    constexpr std::size_t kMost = 1 << 30;
    const auto* next = static_cast<const BYTE*>(data);
    while (bytes > 0) {
        DWORD written = 0;
        if (!WritePrinter(document_, const_cast<BYTE*>(next), static_cast<DWORD>(std::min(bytes, kMost)),
                          &written))
            return false;
        next += written;
        bytes -= written;
    }
    return true;
}

int ApplicationPrinter::close(BOOL (*end)(HANDLE)) {
    const bool ended = end(document_) != FALSE;
    ClosePrinter(std::exchange(document_, nullptr));
    pages_.reset();
    pageOpen_ = false;
    job_ = 0;
    return ended ? 1 : -1;
}

int ApplicationPrinter::endDocument() {
    if (!document_ || pageOpen_) return -1;
    events_.tell(context_, DOCUMENTEVENT_ENDDOC);
    return close(EndDocPrinter);
}

int ApplicationPrinter::abortDocument() {
    if (!document_) return -1;
    events_.tell(context_, DOCUMENTEVENT_ABORTDOC);
    return close(AbortPrinter);
}

int ApplicationPrinter::startPage() {
    if (!document_ || pageOpen_) return -1;
    events_.tell(context_, DOCUMENTEVENT_STARTPAGE);
    pageOpen_ = StartPagePrinter(document_) != FALSE;
    return pageOpen_ ? 1 : -1;
}

int ApplicationPrinter::endPage(std::vector<BYTE> recorded) {
    if (!pageOpen_) return -1;
    events_.tell(context_, DOCUMENTEVENT_ENDPAGE);
    pageOpen_ = false;
    const bool written = bytes_ || (pages_->devmode(settings_.devmode) && pages_->page(recorded));
    return written && EndPagePrinter(document_) ? 1 : -1;
}

bool ApplicationPrinter::reset(const DEVMODEW& devmode) {
    if (pageOpen_) return false;
    events_.tell(context_, DOCUMENTEVENT_RESETDCPRE);
    settings_ = settingsFor(printer_, &devmode);
    events_.tell(context_, DOCUMENTEVENT_RESETDCPOST);
    return true;
}

int ApplicationPrinter::escape(int code, std::span<const std::byte> in, std::span<std::byte> out) {
    return answerEscape(job_, code, in, out,
                        [&](int, std::span<const std::byte> given, std::span<std::byte> answer) {
                            if (code != kPassThrough) return answerQuestion(settings_, code, given, answer);
                            WORD count = 0;  // the bytes follow their number
                            if (!document_ || !bytes_ || given.size() < sizeof count) return 0;
                            std::memcpy(&count, given.data(), sizeof count);
                            if (count > given.size() - sizeof count) return -1;
                            return write(given.data() + sizeof count, count) ? static_cast<int>(count) : -1;
                        });
}

/// From any thread, while the program may be writing.
void ApplicationPrinter::cancel() {
    if (const DWORD job = job_) controlJob(job, JOB_CONTROL_CANCEL);
}

namespace {

/// A printer's name makes jobs; the name of a job's way to the device prints them.
std::shared_ptr<draw::Device> deviceFor(std::u16string_view text, const DEVMODEW* devmode) {
    const PrinterName name = PrinterName::parse(text);
    const auto printer = findPrinter(name.printer);
    if (!printer || name.use == PrinterName::Use::Job) return nullptr;
    if (name.use == PrinterName::Use::Queue)
        return std::make_shared<ApplicationPrinter>(printer->name, devmode);
    auto job = findJob(name.job);
    return job ? std::make_shared<SheetPrinter>(std::move(job), devmode) : nullptr;
}

const bool registered = (draw::setPrinterDeviceFactory(deviceFor), true);

}  // namespace
}  // namespace platform::spooler
