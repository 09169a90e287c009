#include "spooler/rendering/sheet_printer.h"

#include <algorithm>
#include <cstring>

#include "spooler/rendering/escape_answers.h"
#include "spooler/rendering/layout_wishes.h"
#include "spooler/rendering/print_log.h"
#include "spooler/rendering/roll.h"

namespace platform::spooler {
namespace {

template <class Block>
Block blockIn(std::span<const std::byte> bytes) {
    Block block{};
    std::memcpy(&block, bytes.data(), std::min(bytes.size(), sizeof block));
    return block;
}

}  // namespace

SheetPrinter::SheetPrinter(std::shared_ptr<Job> job, const DEVMODEW* devmode)
    : job_(std::move(job)), settings_(sheetSettings(job_->ticket().printer, devmode)) {}

int SheetPrinter::fail(std::u16string problem) {
    if (!cancelled_ && !job_->cancelled()) job_->report(std::move(problem));
    return -1;
}

int SheetPrinter::startDocument(const DOCINFOW&) {
    if (sheets_) return -1;
    sheets_ = printedSheets(*job_);
    sheet_ = page_ = frontPage_ = 0;
    backIsFree_ = false;
    turnsOfFirstPage_.reset();
    writePrintLog(job_->ticket().id, [](PrintLog& log) { ++log.documentsStarted; });
    return static_cast<int>(job_->ticket().id);
}

int SheetPrinter::endDocument() {
    if (!sheets_ || isOpen()) return -1;
    writePrintLog(job_->ticket().id, [](PrintLog& log) { ++log.documentsEnded; });
    if (previewPass_) {  // the user looked, and chose not to print
        job_->change([](JobState& state) { state.stage = JobStage::Cancelled; });
        return abortDocument();
    }
    const bool printed = (sheet_ == 0 || insertCover(isLastPageFirst())) && copiesOfSheet_.print(*sheets_) &&
                         copiesOfDocument_.print(*sheets_) && sheets_->finish();
    sheets_.reset();
    preview_.reset();
    return printed ? 1
                   : fail(sheet_ == 0 ? u"The document has no pages." : u"The output file can't be written.");
}

int SheetPrinter::abortDocument() {
    if (!sheets_) return -1;
    close();
    sheets_.reset();
    preview_.reset();
    job_->dropOutput();
    return 1;
}

/// The preview shows the sheets that a person turns with both sides.
bool SheetPrinter::hasBacks() const {
    return settings_.twoSided() || (previewPass_ && byHand_);
}

/// Whether the next side is the back of the sheet in work.
bool SheetPrinter::backFollows() const {
    return sheet_ > 0 && backIsFree_ && hasBacks() && settings_.format.samePaper(sideFormat());
}

void SheetPrinter::takeNextSide() {
    const bool sameSheet = backFollows();
    back_ = sameSheet;
    backIsFree_ = !sameSheet && hasBacks();
    if (!sameSheet) ++sheet_;
}

/// The processor tells of the second way when its first side has begun.
bool SheetPrinter::printsBack() const {
    if (previewPass_) return back_;
    if (!byHand_) return back_ != beginsWithInnerSides(settings_);
    return secondSides_ != (driverJobSettings(settings_).evenSidesFirst != 0);
}

/// Who reads the sheets, where a person turned them in the printer.
bool SheetPrinter::turnsOverLongEdge() const {
    if (settings_.block && settings_.block->booklet) return false;
    return flipsPagesUp_ == (beginsWide_ != pagesLie(settings_));
}

void SheetPrinter::setFirstPage(const DEVMODEW& devmode) {
    if (!turnsOfFirstPage_) turnsOfFirstPage_ = sheetSettings(job_->ticket().printer, &devmode).format.turns;
}

/// Of the stack, from how it is fed. All sides of a booklet are read alike, whatever its first page is.
int SheetPrinter::turnsToRead() const {
    const bool booklet = settings_.block && settings_.block->booklet;
    const int turns = booklet ? settings_.format.turns : turnsOfFirstPage_.value_or(settings_.format.turns);
    return turns + pagesLie(settings_);
}

int SheetPrinter::startPage() {
    if (!sheets_ || isOpen() || cancelled_ || job_->cancelled()) return -1;
    const bool backwards = isLastPageFirst();
    if (sheet_ == 0 && !insertCover(!backwards)) return -1;
    // Backwards, sheets are inserted behind the page that they come before.
    if (!insertBefore(!backwards ? page_ + 1 : backIsFree_ ? 0 : frontPage_)) return -1;
    return startSide(settings_.format);
}

/// The preview shows sheets as they are read.
bool SheetPrinter::isLastPageFirst() const {
    return !previewPass_ && !byHand_ && spooler::isLastPageFirst(settings_);
}

// Nothing to insert is fine.

bool SheetPrinter::insertCover(bool front) {
    // The last sheet to come may have some before it.
    if (front && sheet_ > 0 && !insertBefore(frontPage_)) return false;
    return !insertsCover(settings_, front) || insertSheet();
}

bool SheetPrinter::insertBefore(int page) {
    if (beginsSheet(settings_, page) && !endSheet()) return false;
    for (int sheets = sheetsBefore(settings_, page); sheets > 0; --sheets)
        if (!insertSheet()) return false;
    return true;
}

bool SheetPrinter::insertSheet() {
    return endSheet() && printEmptySide() && endSheet();
}

/// What comes next is another one. An empty back counts among the sides that come out.
bool SheetPrinter::endSheet() {
    if (backFollows() && !printEmptySide()) return false;
    backIsFree_ = false;
    return true;
}

/// The preview has no more sides than the document, or its last pages wouldn't be seen.
bool SheetPrinter::printEmptySide() {
    if (previewPass_) return true;
    SheetFormat blank = settings_.format;
    blank.negative = false;  // nothing prints on it
    return startSide(blank) > 0 && finishSide({}) > 0 &&
           (copies_ == 1 || (settings_.collated() ? copiesOfDocument_ : copiesOfSheet_)
                                .keep(sheets(), sideFormat(), copies_, {}));
}

/// Paper lies behind each transparency where a person wants that, empty or with the same print.
bool SheetPrinter::separate(const std::vector<BYTE>& recorded) {
    const bool printed = settings_.chosen("OHTInterleave", "Printed");
    if (previewPass_ || (!printed && !settings_.chosen("OHTInterleave", "Blank"))) return true;
    separates_ = true;
    const bool separated =
        printed ? startSide(settings_.format) > 0 && finishSide(recorded) > 0 : printEmptySide();
    separates_ = false;
    return separated;
}

int SheetPrinter::startSide(const SheetFormat& format) {
    if (previewPass_ && !preview_) preview_ = previewSheets(job_->ticket().id);
    takeNextSide();
    if (!back_ && !previewPass_ && !separates_ && !copiesOfSheet_.print(*sheets_))
        return fail(u"The copies can't be printed.");
    copies_ = previewPass_ ? 1 : settings_.copies();
    SheetFormat side = withoutMarginsBetween(settings_, format);
    side.place = sidePlace(settings_, false);
    cutsBlankEnds_ = cutsBlankEnds(settings_);
    changesSides_ = settings_.chosen("OHTInterleave", "Printed") || cutsBlankEnds_ || side.drawnWhole ||
                    !side.place.isUsual() || !sidePlace(settings_, true).isUsual();
    open(side, cutsBlankEnds_ ? nullptr : sheets().begin(side.onPaper()));
    writePrintLog(job_->ticket().id, [&](PrintLog& log) {
        PrintedSide& side = log.sides.emplace_back();
        side.sheet = sheet_;
        side.back = back_;
        side.preview = previewPass_;
        side.devmode = settings_.devmode;
        side.devmode.resize(std::max(side.devmode.size(), sizeof(DEVMODEW)));
        side.paper = sideFormat().onPaper().paper;
        side.dotsPerInch = {settings_.format.dpiX, settings_.format.dpiY};
        side.copies = copies_;
    });
    return 1;
}

void SheetPrinter::beginPlaying(DWORD page) {
    playing_ = true;
    page_ = static_cast<int>(page);
    if (!back_) frontPage_ = page_;
}

bool SheetPrinter::takesText(std::u16string_view text, POINT place, const LOGFONTW& font) {
    if (playing_) return false;
    writePrintLog(job_->ticket().id, [&](PrintLog& log) {
        if (!log.sides.empty()) log.sides.back().texts.push_back({std::u16string(text), place, font});
    });
    return textHandedOver_;
}

/// It goes onto the sheet in work as well as onto its copies.
bool SheetPrinter::printRecorded(const std::vector<BYTE>& recorded) {
    SheetFormat side = sideFormat();
    if (cutsBlankEnds_) {
        if (!recorded.empty()) side.place.cut = blankEnds(settings_, side, recorded);
        open(side, sheets().begin(side.onPaper()));
        writePrintLog(job_->ticket().id,
                      [&](PrintLog& log) { log.sides.back().paper = side.onPaper().paper; });
    }
    if (recorded.empty()) return true;
    paintSide(side, canvas(), recorded);
    return copies_ == 1 || (settings_.collated() ? copiesOfDocument_ : copiesOfSheet_)
                               .keep(sheets(), side, copies_, recorded);
}

int SheetPrinter::endPage(std::vector<BYTE> recorded) {
    if (!isOpen()) return -1;
    const int ended = finishSide(recorded);
    return ended > 0 && !separate(recorded) ? -1 : ended;
}

int SheetPrinter::finishSide(const std::vector<BYTE>& recorded) {
    textHandedOver_ = false;
    // Whether it is a back was perhaps told since it began.
    SheetFormat side = sideFormat();
    side.place = sidePlace(settings_, printsBack());
    side.finishing = finishingOf(settings_, side.onPaper().paper, turnsToRead(), printsBack());
    open(side, canvas());
    writePrintLog(job_->ticket().id, [&](PrintLog& log) { log.sides.back().finishing = side.finishing; });
    const bool kept = printRecorded(recorded) && sheets().end(side.finishing);
    close();
    if (!kept) return fail(u"The output file can't be written.");
    if (!previewPass_) job_->countPrintedPage();
    return 1;
}

bool SheetPrinter::reset(const DEVMODEW& devmode) {
    // Sheets are prepared with many calls, most of which change nothing.
    const auto* const bytes = reinterpret_cast<const BYTE*>(&devmode);
    const std::size_t size = std::size_t{devmode.dmSize} + devmode.dmDriverExtra;
    if (!std::equal(bytes, bytes + size, settings_.devmode.begin(), settings_.devmode.end()))
        settings_ = sheetSettings(job_->ticket().printer, &devmode);
    return true;
}

int SheetPrinter::escape(int code, std::span<const std::byte> in, std::span<std::byte> out) {
    const auto real = [&](int, std::span<const std::byte> block, std::span<std::byte> answer) {
        switch (code) {
            case escape::kSheetCount: {
                const auto notice = blockIn<SheetCountNotice>(block);
                const bool preview = notice.previewMode == 1 && notice.printPass == 0;
                if (std::exchange(previewPass_, preview) != preview) sheet_ = page_ = frontPage_ = 0;
                byHand_ = notice.manualDuplex != 0;
                secondSides_ = notice.secondSides != 0;
                flipsPagesUp_ = flipsPagesUp(settings_);
                beginsWide_ = notice.firstPageOrientation == DMORIENT_LANDSCAPE;
                return block.size() >= sizeof notice ? 1 : 0;
            }
            case escape::kSheetLayout:
                return block.size() >= sizeof(SheetLayoutNotice) ? 1 : 0;
            case escape::kWatermarkText:
            case escape::kNoWatermark:
                textHandedOver_ = code == escape::kWatermarkText;
                textRefused_ = !textHandedOver_;
                return 1;
            default:
                return answerQuestion(settings_, code, block, answer);
        }
    };
    return answerEscape(job_->ticket().id, code, in, out, real);
}

/// The processor hands the text over once a side; it goes behind each page there.
bool SheetPrinter::watermarkDue(DWORD page) const {
    const auto& block = settings_.block;
    return block && block->watermarkOn != 0 && !textRefused_ && (block->firstPageOnly == 0 || page == 1);
}

}  // namespace platform::spooler
