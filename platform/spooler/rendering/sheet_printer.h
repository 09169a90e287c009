// The device behind a print processor's context: what is drawn or played on its pages becomes sheets of the
// job's output.
#pragma once

#include <atomic>

#include "spooler/jobs.h"
#include "spooler/rendering/sheets.h"
#include "spooler/rendering/side_copies.h"
#include "spooler/rendering/side_device.h"

namespace platform::spooler {

class SheetPrinter : public SideDevice {
public:
    SheetPrinter(std::shared_ptr<Job> job, const DEVMODEW* devmode);

    Job& job() { return *job_; }
    const SheetSettings& settings() const { return settings_; }
    /// Whether the watermark goes behind the document's page, which is about to be played.
    bool watermarkDue(DWORD page) const;
    /// While a page of the document plays, its texts are no talk between processor and printer.
    void beginPlaying(DWORD page);
    void endPlaying() { playing_ = false; }
    /// The side in work is read the other way up than it comes out.
    bool turnsRound() const { return byHand_ && !secondSides_ && !previewPass_ && turnsOverLongEdge(); }
    /// Of the document, whatever comes out first.
    void setFirstPage(const DEVMODEW& devmode);

    int capability(int index) const override { return settings_.format.capability(index); }
    int startDocument(const DOCINFOW&) override;
    int endDocument() override;
    int abortDocument() override;
    int startPage() override;
    int endPage(std::vector<BYTE> recorded) override;
    /// For copies, and where the side changes as a whole.
    bool recordsPages() const override { return copies_ > 1 || changesSides_; }
    bool takesText(std::u16string_view text, POINT place, const LOGFONTW& font) override;
    bool reset(const DEVMODEW& devmode) override;
    int escape(int code, std::span<const std::byte> in, std::span<std::byte> out) override;
    void cancel() override { cancelled_ = true; }

private:
    Sheets& sheets() { return previewPass_ ? *preview_ : *sheets_; }
    bool hasBacks() const;
    bool backFollows() const;
    void takeNextSide();
    bool printsBack() const;
    bool turnsOverLongEdge() const;
    int turnsToRead() const;
    int startSide(const SheetFormat& format);
    bool isLastPageFirst() const;
    bool insertCover(bool front);
    bool insertBefore(int page);
    bool insertSheet();
    bool endSheet();
    bool printEmptySide();
    bool separate(const std::vector<BYTE>& recorded);
    int finishSide(const std::vector<BYTE>& recorded);
    bool printRecorded(const std::vector<BYTE>& recorded);
    int fail(std::u16string problem);

    const std::shared_ptr<Job> job_;
    SheetSettings settings_;
    std::unique_ptr<Sheets> sheets_;   // while a document is open
    std::unique_ptr<Sheets> preview_;  // its pictures stay until the document ends
    std::atomic<bool> cancelled_ = false;

    // The side in work and its sheet.
    int sheet_ = 0;
    bool back_ = false;
    bool backIsFree_ = false;
    int copies_ = 1;
    bool changesSides_ = false;
    bool cutsBlankEnds_ = false;
    bool separates_ = false;               // the side in work belongs to the transparency ahead of it
    int page_ = 0;                         // of the document, the last one that was played
    int frontPage_ = 0;                    // and the last one on a front
    std::optional<int> turnsOfFirstPage_;  // SheetFormat::turns
    bool playing_ = false;
    SideCopies copiesOfSheet_, copiesOfDocument_;

    // What the print processor said.
    bool previewPass_ = false;
    bool byHand_ = false;          // somebody turns the sheets between their two ways through the printer
    bool secondSides_ = false;     // they are on the second one
    bool flipsPagesUp_ = false;    // whoever reads them
    bool beginsWide_ = false;      // the first page is a landscape one
    bool textHandedOver_ = false;  // the text that comes is the watermark's; it isn't drawn where it stands
    bool textRefused_ = false;     // it couldn't be written
};

}  // namespace platform::spooler
