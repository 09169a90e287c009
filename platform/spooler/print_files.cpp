#include "spooler/print_files.h"

#include <winbase.h>
#include <winerror.h>
#include <wingdi.h>

#include <algorithm>
#include <atomic>
#include <cerrno>
#include <fstream>
#include <iterator>
#include <stdexcept>

#include "draw/device.h"
#include "draw/player.h"
#include "kernel/paths.h"
#include "kernel/temp_folder.h"
#include "kernel/text.h"
#include "spooler/job_output.h"
#include "spooler/printable_files.h"
#include "spooler/text_pages.h"
#include "spooler/user_output.h"

namespace fs = std::filesystem;

namespace platform::spooler {
namespace {

/// Tells the caller how far the job is, and whether it still wants it.
class Progress {
public:
    Progress(const FilesToPrint& wanted, DWORD job) : call_(wanted.progress), job_(job) {}
    bool goOn() const {
        if (!call_) return true;
        const auto job = findJob(job_);
        if (call_({job_, job ? job->state() : JobState{}})) return true;
        controlJob(job_, JOB_CONTROL_CANCEL);
        return false;
    }

private:
    const std::function<bool(const PrintProgress&)>& call_;
    const DWORD job_;
};

/// Why a document can't be started.
[[noreturn]] void refuse(DWORD error) {
    if (error == ERROR_DISK_FULL) throw std::runtime_error(toUtf8(whyNotWritten(ENOSPC)));
    throw std::runtime_error("The printer takes no such document");
}

/// A program's printer context with an open document.
class Document {
public:
    Document(const FilesToPrint& wanted, const std::u16string& title, const std::u16string& output) {
        auto* const devmode = reinterpret_cast<const DEVMODEW*>(wanted.devmode.data());
        context_ = CreateDCW(u"WINSPOOL", wanted.printer.c_str(), nullptr, devmode);
        const DOCINFOW information{sizeof information, title.c_str(),
                                   output.empty() ? nullptr : output.c_str()};
        job_ = context_ ? StartDocW(context_, &information) : 0;
        if (job_ <= 0) {
            const DWORD error = GetLastError();
            DeleteDC(context_);
            refuse(error);
        }
    }
    ~Document() { DeleteDC(context_); }  // a document that isn't ended is taken back
    Document(const Document&) = delete;
    Document& operator=(const Document&) = delete;

    HDC context() const { return context_; }
    DWORD job() const { return static_cast<DWORD>(job_); }
    int measure(int index) const { return GetDeviceCaps(context_, index); }

private:
    HDC context_;
    int job_;
};

/// A picture of the paper's size is the page itself, margins and all. Any other one stands in the middle at
/// its own size, or as large as fits.
RECT placeOf(const Document& document, HENHMETAFILE picture) {
    ENHMETAHEADER header{};
    GetEnhMetaFileHeader(picture, sizeof header, &header);
    const QSizeF inches = draw::inchesOf(header);
    const double width = std::max(inches.width() * document.measure(LOGPIXELSX), 1.0);
    const double height = std::max(inches.height() * document.measure(LOGPIXELSY), 1.0);
    const int paperWidth = document.measure(PHYSICALWIDTH), paperHeight = document.measure(PHYSICALHEIGHT);
    const double tolerance = document.measure(LOGPIXELSX) / 12.0;  // two millimetres
    if (std::abs(width - paperWidth) < tolerance && std::abs(height - paperHeight) < tolerance) {
        const int left = -document.measure(PHYSICALOFFSETX), top = -document.measure(PHYSICALOFFSETY);
        return {left, top, left + paperWidth, top + paperHeight};
    }
    const int roomX = document.measure(HORZRES), roomY = document.measure(VERTRES);
    const double scale = std::min({1.0, roomX / width, roomY / height});
    const int left = static_cast<int>((roomX - width * scale) / 2),
              top = static_cast<int>((roomY - height * scale) / 2);
    return {left, top, left + static_cast<int>(width * scale), top + static_cast<int>(height * scale)};
}

/// What a metafile's page lacks, for people; empty: nothing.
std::string lackOf(bool sound, bool empty, const std::string& data) {
    if (!sound) return empty ? "is damaged: its page is empty" : "is damaged: parts of it are missing";
    if (!empty) return {};
    const bool newer = data.find("EMF+") != data.npos;  // records of later systems
    return newer ? "is drawn in a newer way that can't be printed: its page is empty"
                 : "shows nothing: its page is empty";
}

bool printMetafile(const Document& document, const fs::path& path, std::vector<std::u16string>& lacks) {
    std::ifstream file = openFile(path);
    const std::string data(std::istreambuf_iterator<char>(file), {});
    const HENHMETAFILE picture =
        SetEnhMetaFileBits(static_cast<UINT>(data.size()), reinterpret_cast<const BYTE*>(data.data()));
    if (!picture) throw std::runtime_error("\"" + path.string() + "\" is a damaged metafile");
    const RECT place = placeOf(document, picture);
    bool printed = StartPage(document.context()) > 0;
    const bool sound = PlayEnhMetaFile(document.context(), picture, &place) != FALSE;
    const std::string lack = lackOf(sound, !draw::hasDrawn(document.context()), data);
    if (printed && !lack.empty()) lacks.push_back(toUtf16("\"" + path.string() + "\" " + lack));
    printed = printed && EndPage(document.context()) > 0;
    DeleteEnhMetaFile(picture);
    return printed;
}

bool printFile(const Document& document, const Progress& progress, const fs::path& path,
               std::vector<std::u16string>& lacks) {
    if (kindOf(path) == FileKind::Metafile) return progress.goOn() && printMetafile(document, path, lacks);
    return printText(document.context(), TextFile(path), [&] { return progress.goOn(); });
}

DWORD sendPages(const FilesToPrint& wanted, const std::u16string& title, const std::u16string& output,
                std::vector<std::u16string>& lacks) {
    const Document document(wanted, title, output);
    const Progress progress(wanted, document.job());
    bool sound = true;
    for (const fs::path& file : wanted.files) sound = sound && printFile(document, progress, file, lacks);
    if (sound) EndDoc(document.context());
    return document.job();
}

class Queue {
public:
    explicit Queue(std::u16string printer) {
        if (!OpenPrinterW(printer.data(), &handle_, nullptr))
            throw std::runtime_error("There is no such printer");
    }
    ~Queue() { ClosePrinter(handle_); }
    Queue(const Queue&) = delete;
    Queue& operator=(const Queue&) = delete;
    operator HANDLE() const { return handle_; }

private:
    HANDLE handle_ = nullptr;
};

DWORD sendBytes(const FilesToPrint& wanted, std::u16string title, std::u16string output) {
    const Queue printer(wanted.printer);
    std::u16string datatype = wanted.datatype;
    DOC_INFO_1W information{title.data(), output.empty() ? nullptr : output.data(), datatype.data()};
    const DWORD job = StartDocPrinterW(printer, 1, reinterpret_cast<LPBYTE>(&information));
    if (job == 0) refuse(GetLastError());
    const Progress progress(wanted, job);
    std::vector<char> piece(1 << 20);
    for (const fs::path& path : wanted.files) {
        std::ifstream file(path, std::ios::binary);
        DWORD written = 0;
        while (file.read(piece.data(), static_cast<std::streamsize>(piece.size())), file.gcount() > 0)
            if (!progress.goOn() ||
                !WritePrinter(printer, piece.data(), static_cast<DWORD>(file.gcount()), &written))
                return job;
    }
    EndDocPrinter(printer);
    return job;
}

JobResult waitFor(DWORD job, const Progress& progress) {
    constexpr std::chrono::milliseconds kStep(100);
    for (;;) {
        JobResult result = waitForJob(job, kStep);
        if (result.stage == JobStage::Failed) controlJob(job, JOB_CONTROL_DELETE);
        if (result.stage != JobStage::Waiting && result.stage != JobStage::Printing) return result;
        progress.goOn();
    }
}

/// Where the job prints to first: the platform has no names for the caller's files.
std::u16string placeFor(const fs::path& output) {
    static std::atomic<unsigned> count = 0;
    const std::string name = "print-" + std::to_string(++count) + output.extension().string();
    return joinPath(tempFolder(), toUtf16(name));
}

/// Before anything is printed: what is wrong with the files shall cost no paper.
void checkFiles(const FilesToPrint& wanted) {
    if (wanted.files.empty()) throw std::runtime_error("There is nothing to print");
    for (const fs::path& file : wanted.files) {
        openFile(file);
        if (wanted.datatype.empty()) kindOf(file);
    }
}

JobResult printChecked(const FilesToPrint& wanted, const std::u16string& output) {
    const std::u16string title =
        wanted.document.empty() ? wanted.files.front().filename().u16string() : wanted.document;
    std::vector<std::u16string> lacks;
    const DWORD job =
        wanted.datatype.empty() ? sendPages(wanted, title, output, lacks) : sendBytes(wanted, title, output);
    JobResult result = waitFor(job, Progress(wanted, job));
    result.lacks = std::move(lacks);
    // A document that couldn't be sent whole is taken back, but nobody wanted that.
    if (result.stage == JobStage::Cancelled && !result.problem.empty()) result.stage = JobStage::Failed;
    return result;
}

}  // namespace

JobResult printFiles(const FilesToPrint& given) {
    FilesToPrint wanted = given;
    if (wanted.printer.empty()) wanted.printer = defaultPrinter();
    if (wanted.devmode.empty()) wanted.devmode = printingPreferences(wanted.printer);
    try {
        checkFiles(wanted);
        if (wanted.output.empty()) return printChecked(wanted, {});
        const UserOutput output(wanted.output, wanted.files);
        JobResult result = printChecked(wanted, placeFor(wanted.output));
        if (result.stage != JobStage::Printed) return result;
        output.take(result.output);
        result.output = wanted.output;
        return result;
    } catch (const std::exception& error) {
        return {JobStage::Failed, toUtf16(error.what()), {}};
    }
}

std::vector<BYTE> printingPreferences(std::u16string printer, const DEVMODEW* wanted) {
    const LONG size = DocumentPropertiesW(nullptr, nullptr, printer.data(), nullptr, nullptr, 0);
    if (size <= 0) return {};
    std::vector<BYTE> devmode(std::max<std::size_t>(static_cast<std::size_t>(size), sizeof(DEVMODEW)));
    auto* const place = reinterpret_cast<PDEVMODEW>(devmode.data());
    const DWORD mode = wanted ? DM_IN_BUFFER | DM_OUT_BUFFER : DM_OUT_BUFFER;
    if (DocumentPropertiesW(nullptr, nullptr, printer.data(), place, const_cast<DEVMODEW*>(wanted), mode) < 0)
        return {};
    return devmode;
}

std::u16string defaultPrinter() {
    WCHAR name[256] = {};
    DWORD characters = static_cast<DWORD>(std::size(name));
    return GetDefaultPrinterW(name, &characters) ? name : u"";
}

}  // namespace platform::spooler
