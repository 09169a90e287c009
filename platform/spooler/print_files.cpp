#include "spooler/print_files.h"

#include <winbase.h>
#include <wingdi.h>

#include <algorithm>
#include <atomic>
#include <fstream>
#include <iterator>
#include <stdexcept>

#include <unistd.h>

#include "kernel/machine.h"
#include "kernel/text.h"
#include "spooler/rendering/sheets.h"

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

std::ifstream openFile(const fs::path& path) {
    std::ifstream file(path, std::ios::binary);
    if (!file || fs::is_directory(path)) throw std::runtime_error("\"" + path.string() + "\" can't be read");
    return file;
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
            DeleteDC(context_);
            throw std::runtime_error("The printer takes no document");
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
RECT placeOf(const Document& document, const ENHMETAHEADER& header) {
    const auto pixels = [&](LONG from, LONG to, int resolution) {
        return static_cast<double>(to - from) / 2540 * document.measure(resolution);
    };
    const double width = std::max(pixels(header.rclFrame.left, header.rclFrame.right, LOGPIXELSX), 1.0);
    const double height = std::max(pixels(header.rclFrame.top, header.rclFrame.bottom, LOGPIXELSY), 1.0);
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

bool printPicture(const Document& document, HENHMETAFILE picture) {
    ENHMETAHEADER header{};
    GetEnhMetaFileHeader(picture, sizeof header, &header);
    const RECT place = placeOf(document, header);
    if (StartPage(document.context()) <= 0) return false;
    PlayEnhMetaFile(document.context(), picture, &place);  // what is sound of a damaged one is printed
    return EndPage(document.context()) > 0;
}

/// Text as an editor prints it: lines of a font with equal widths, broken where the page ends.
class TextPages {
public:
    TextPages(const Document& document, const Progress& progress) : document_(document), progress_(progress) {
        constexpr int kPoints = 10;
        font_ = CreateFontW(-kPoints * document.measure(LOGPIXELSY) / 72, 0, 0, 0, FW_NORMAL, 0, 0, 0,
                            DEFAULT_CHARSET, 0, 0, 0, FIXED_PITCH, u"Courier New");
        old_ = SelectObject(document.context(), font_);
        SetBkMode(document.context(), TRANSPARENT);  // leaves a watermark behind the text as it is
        TEXTMETRICW metrics{};
        GetTextMetricsW(document.context(), &metrics);
        lineHeight_ = std::max<int>(metrics.tmHeight + metrics.tmExternalLeading, 1);
        margin_ = document.measure(LOGPIXELSX) / 2;
        columns_ = std::max<int>(
            (document.measure(HORZRES) - 2 * margin_) / std::max<int>(metrics.tmAveCharWidth, 1), 1);
        bottom_ = document.measure(VERTRES) - margin_ - lineHeight_;
    }
    ~TextPages() {
        SelectObject(document_.context(), old_);
        DeleteObject(font_);
    }
    TextPages(const TextPages&) = delete;
    TextPages& operator=(const TextPages&) = delete;

    bool print(std::istream& text) {
        for (std::string line; std::getline(text, line);) {
            if (!line.empty() && line.back() == '\r') line.pop_back();
            if (!printBetweenFormFeeds(line)) return false;
        }
        return endPage();
    }

private:
    /// Nothing between two form feeds, or behind the last one, is no page.
    bool printBetweenFormFeeds(std::string_view line) {
        for (bool first = true;; first = false) {
            const std::size_t end = line.find('\f');
            const std::string_view part = line.substr(0, end);
            const bool whole = first && end == line.npos;
            if ((whole || !part.empty()) && !printLine(withoutTabs(toUtf16(part)))) return false;
            if (end == line.npos) return true;
            if (!endPage()) return false;
            line.remove_prefix(end + 1);
        }
    }
    static std::u16string withoutTabs(const std::u16string& text) {
        constexpr std::size_t kTab = 8;
        std::u16string plain;
        for (const char16_t character : text)
            if (character == u'\t')
                plain.append(kTab - plain.size() % kTab, u' ');
            else if (character >= u' ')
                plain += character;
        return plain;
    }
    /// Broken at a blank, unless a word is longer than half the line.
    std::size_t lengthOfPart(std::u16string_view rest) const {
        const auto width = static_cast<std::size_t>(columns_);
        if (rest.size() <= width) return rest.size();
        const std::size_t blank = rest.rfind(u' ', width);
        return blank != rest.npos && blank > width / 2 ? blank + 1 : width;
    }
    bool printLine(std::u16string_view line) {
        do {
            if (pageOpen_ && y_ > bottom_ && !endPage()) return false;
            if (!pageOpen_ && !beginPage()) return false;
            const std::size_t length = lengthOfPart(line);
            if (length > 0) TextOutW(document_.context(), margin_, y_, line.data(), static_cast<int>(length));
            line.remove_prefix(length);
            y_ += lineHeight_;
        } while (!line.empty());
        return true;
    }
    bool beginPage() {
        y_ = margin_;
        return pageOpen_ = progress_.goOn() && StartPage(document_.context()) > 0;
    }
    bool endPage() { return !std::exchange(pageOpen_, false) || EndPage(document_.context()) > 0; }

    const Document& document_;
    const Progress& progress_;
    HFONT font_;
    HGDIOBJ old_;
    int lineHeight_, margin_, columns_, bottom_;
    int y_ = 0;
    bool pageOpen_ = false;
};

bool printFile(const Document& document, const Progress& progress, const fs::path& path) {
    std::ifstream file = openFile(path);
    char head[44] = {};  // a metafile's mark stands at its end
    file.read(head, sizeof head);
    if (std::string_view(head + 40, 4) != " EMF") {
        file.clear();
        file.seekg(0);
        return TextPages(document, progress).print(file);
    }
    file.seekg(0);
    const std::string data(std::istreambuf_iterator<char>(file), {});
    const HENHMETAFILE picture =
        SetEnhMetaFileBits(static_cast<UINT>(data.size()), reinterpret_cast<const BYTE*>(data.data()));
    if (!picture) throw std::runtime_error("\"" + path.string() + "\" is no sound metafile");
    const bool printed = progress.goOn() && printPicture(document, picture);
    DeleteEnhMetaFile(picture);
    return printed;
}

DWORD sendPages(const FilesToPrint& wanted, const std::u16string& title, const std::u16string& output) {
    const Document document(wanted, title, output);
    const Progress progress(wanted, document.job());
    bool sound = true;
    for (const fs::path& file : wanted.files) sound = sound && printFile(document, progress, file);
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
    if (job == 0) throw std::runtime_error("The printer doesn't take documents of this kind");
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
    const std::string name = "print-" + std::to_string(::getpid()) + '-' + std::to_string(++count);
    return output.empty() ? u"" : u"C:\\WINDOWS\\Temp\\" + toUtf16(name + output.extension().string());
}

/// The file appears under its name at once and whole.
void moveFile(const fs::path& from, const fs::path& to) {
    std::error_code error;
    fs::rename(from, to, error);
    if (!error) return;
    fs::path partial = to;
    partial += ".partial";
    fs::copy_file(from, partial, fs::copy_options::overwrite_existing);
    fs::rename(partial, to);
    fs::remove(from);
}

void moveOutput(JobResult& result, const fs::path& to) {
    if (result.stage != JobStage::Printed) return;
    for (int side = 1; fs::exists(fileOfSide(result.output, side)); ++side)
        moveFile(fileOfSide(result.output, side), fileOfSide(to, side));
    result.output = to;
}

}  // namespace

JobResult printFiles(const FilesToPrint& given) {
    FilesToPrint wanted = given;
    if (wanted.printer.empty()) wanted.printer = defaultPrinter();
    if (wanted.devmode.empty()) wanted.devmode = printingPreferences(wanted.printer);
    try {
        if (wanted.files.empty()) throw std::runtime_error("There is nothing to print");
        for (const fs::path& file : wanted.files) openFile(file);  // before anything is printed
        const std::u16string title =
            wanted.document.empty() ? wanted.files.front().filename().u16string() : wanted.document;
        const std::u16string output = placeFor(wanted.output);
        const DWORD job =
            wanted.datatype.empty() ? sendPages(wanted, title, output) : sendBytes(wanted, title, output);
        JobResult result = waitFor(job, Progress(wanted, job));
        if (!wanted.output.empty()) moveOutput(result, wanted.output);
        return result;
    } catch (const std::exception& error) {
        return {JobStage::Failed, toUtf16(error.what()), {}};
    }
}

std::vector<BYTE> printingPreferences(std::u16string printer) {
    const LONG size = DocumentPropertiesW(nullptr, nullptr, printer.data(), nullptr, nullptr, 0);
    if (size <= 0) return {};
    std::vector<BYTE> devmode(std::max<std::size_t>(static_cast<std::size_t>(size), sizeof(DEVMODEW)));
    auto* const place = reinterpret_cast<PDEVMODEW>(devmode.data());
    if (DocumentPropertiesW(nullptr, nullptr, printer.data(), place, nullptr, DM_OUT_BUFFER) < 0) return {};
    return devmode;
}

std::u16string defaultPrinter() {
    WCHAR name[256] = {};
    DWORD characters = static_cast<DWORD>(std::size(name));
    return GetDefaultPrinterW(name, &characters) ? name : u"";
}

}  // namespace platform::spooler
