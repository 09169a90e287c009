// Plain text, drawn line by line in a fixed-pitch font.
#include <algorithm>
#include <cstring>
#include <vector>

#include "job_reader.h"
#include "print_jobs.h"
#include "printer_data.h"
#include "text_formatter.h"

namespace {

using Font = Owned<HFONT, DeleteObject>;

Font fixedFont() {
    CHARSETINFO set{};
    // With TCI_SRCCODEPAGE the code page travels as a number in the pointer argument; nothing is
    // read through it.
    const auto codePage = reinterpret_cast<DWORD*>(static_cast<std::uintptr_t>(GetACP()));
    if (!TranslateCharsetInfo(codePage, &set, TCI_SRCCODEPAGE)) return {};
    return Font(
        CreateFontW(0, 0, 0, 0, FW_NORMAL, 0, 0, 0, set.ciCharset, 0, 0, 0, FIXED_PITCH | FF_DONTCARE, u""));
}

/// What the printer's data says about line ends.
struct LineEnds {
    bool lineFeedReturns = true;
    bool returnFeedsLine = true;
    bool transparent = false;
};

LineEnds readLineEnds(HANDLE printer) {
    // A value that can't be read counts as not set.
    const auto isSet = [&](const WCHAR* name) {
        return readPrinterNumber(printer, nullptr, name).value_or(0) != 0;
    };
    LineEnds ends;
    if (isSet(u"Winprint_TextNoTranslation")) ends.lineFeedReturns = ends.returnFeedsLine = false;
    if (isSet(u"Winprint_TextNoCRTranslation")) {
        ends.returnFeedsLine = false;
        ends.transparent = isSet(u"Transparency");
    }
    return ends;
}

/// Characters and lines on the printer's page.
class TextPage {
public:
    explicit TextPage(HDC context) : context(context) {
        TEXTMETRICW metrics{};
        // On failure columns and lines stay 0, HasRoom says no, and the job ends before a document
        // is started.
        if (!GetTextMetricsW(context, &metrics)) return;
        lineHeight = metrics.tmHeight + metrics.tmExternalLeading;
        characterWidth = metrics.tmAveCharWidth;
        if (lineHeight <= 0 || characterWidth <= 0) return;
        columns = GetDeviceCaps(context, DESKTOPHORZRES) / characterWidth;
        lines = GetDeviceCaps(context, DESKTOPVERTRES) / lineHeight;
    }
    bool HasRoom() const { return columns > 0 && lines > 0; }
    int Columns() const { return columns; }

    bool Begin() {
        line = 0;
        return StartPage(context) > 0;
    }
    bool End() { return EndPage(context) > 0; }
    bool Draw(const TextRun& run) {
        if (!run.text.empty()) {
            for (; line >= lines; line -= lines)
                if (!End() || StartPage(context) <= 0) return false;
            if (!TextOutA(context, run.column * characterWidth, line * lineHeight, run.text.data(),
                          static_cast<int>(run.text.size())))
                return false;
        }
        if (run.endsLine) ++line;
        // The next page begins with the next text: form feeds in a row leave no blank pages.
        if (run.endsPage) line = std::max(1, (line + lines - 1) / lines) * lines;
        return true;
    }

private:
    const HDC context;
    int lineHeight = 0;
    int characterWidth = 0;
    int columns = 0;
    int lines = 0;
    int line = 0;  // of the next text; may lie on a page to come
};

/// False when the text can't be read or drawn, or when the job is cancelled.
bool drawCopy(ProcessorRecord& record, JobReader& reader, const TextRules& rules, TextPage& page) {
    std::vector<char> buffer(JobReader::kPiece);
    TextFormatter formatter(rules);
    TextRun run;
    std::size_t kept = 0;
    if (!page.Begin()) return false;
    for (;;) {
        // Reads behind the byte kept from the last piece, so that both halves of a double-byte
        // character stand together.
        const auto read = reader.Read(std::span(buffer).subspan(kept));
        if (!read) return false;
        // The page begun above is ended even if no text came, so an empty job still gives one
        // page.
        if (*read == 0) return page.End();
        std::string_view data(buffer.data(), kept + *read);
        while (formatter.FormatTextLine(data, run))
            if (!record.MayContinue() || !page.Draw(run)) return false;
        // At most one byte is left, the first half of a double-byte character. It moves to the
        // front for the next piece.
        kept = data.size();
        std::memmove(buffer.data(), data.data(), kept);
    }
}

bool drawCopies(ProcessorRecord& record, const WCHAR* jobName, TextPage& page) {
    for (DWORD copy = 0; copy < record.copies; ++copy) {
        // Each copy opens the job anew, since the last one has read it to its end.
        JobReader reader(jobName);
        if (!reader) return false;
        const LineEnds ends = readLineEnds(reader.Handle());
        // The mode stays with the context after this; PrintTextJob puts the old one back.
        if (ends.transparent) SetBkMode(record.textContext.get(), TRANSPARENT);
        const TextRules rules = {page.Columns(), static_cast<int>(record.tabStop), GetACP(),
                                 ends.lineFeedReturns, ends.returnFeedsLine};
        if (!drawCopy(record, reader, rules, page)) return false;
    }
    return true;
}

}  // namespace

bool PrintTextJob(ProcessorRecord& record, const WCHAR* jobName) {
    if (record.copies == 0) return false;
    const HDC context = record.textContext.get();
    const Font font = fixedFont();
    const SelectedObject selected(context, font ? font.get() : GetCurrentObject(context, OBJ_FONT));
    // Measures the font that is selected now, so it has to come after the selection.
    TextPage page(context);
    const DOCINFOW document = {sizeof document, record.documentName.c_str(), nullptr, nullptr, 0};
    if (!page.HasRoom() || StartDocW(context, &document) <= 0) return false;
    const int background = GetBkMode(context);
    const bool drawn = drawCopies(record, jobName, page);
    // Saved because the calls that tidy up may change it before the caller can ask.
    const DWORD error = GetLastError();
    SetBkMode(context, background);
    if (drawn) return EndDoc(context) > 0;
    AbortDoc(context);
    SetLastError(error);
    // A cancelled job counts as done, though its document is aborted; other failures give false.
    return record.IsCancelled();
}
