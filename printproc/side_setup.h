// The settings with which each side is printed: those of its first page, brought in line with the job.
#pragma once

#include "job_state.h"

enum class PageKind { First, Other, Last };

/// Where a sheet is on its way through the printer, when both sides are printed by hand.
enum class HandPass { None, FirstSides, SecondSides };

class SideSetup {
public:
    explicit SideSetup(CJobState& job) : job(job), spool(*job.spool) {}

    /// How many the device makes of each side from now on.
    void SetCopies(DWORD copies) { deviceCopies = static_cast<SHORT>(copies); }
    void SetHandPass(HandPass pass) {
        handPass = pass;
        onFirstSheet = true;
    }
    HandPass Pass() const { return handPass; }

    /// Sets the device context up for a side. The page's own settings stay as they are.
    void PreparePage(DWORD page, PageKind kind, int repetition);
    void PrepareCover(bool front);
    /// Those that come to lie on other paper than their own, before their side begins.
    void MeasurePages(const std::vector<DWORD>& pages);
    /// Whether the device prints both pages on one sheet, when one comes after the other.
    bool ShareSheet(DWORD front, DWORD back);
    /// The paper goes through the unit that turns it for its sake alone: an empty back must follow.
    bool NeedsEmptyBack() const { return turnedForMedia; }

private:
    void applyPaper(DevmodeCopy& side);
    void scalePaper(DevmodeCopy& side);
    void applyOverrides(DevmodeCopy& side) const;
    void applySources(DevmodeCopy& side, PageKind kind) const;
    SHORT handSource(SHORT source) const;
    bool turnsLikeFirstSheet() const;
    void applyDuplex(DevmodeCopy& side);
    SIZE paperOf(const DEVMODEW* page);
    void applyCommon(DevmodeCopy& side) const;
    void markRepetition(DevmodeCopy& side, int repetition) const;
    void sizeToEdges(DevmodeCopy& side);
    SIZE findEdgeSize(DevmodeCopy& side);

    CJobState& job;
    SpoolFile& spool;
    SHORT deviceCopies = 1;
    HandPass handPass = HandPass::None;
    bool onFirstSheet = true;  // of the hand pass
    bool turnedForMedia = false;
    struct {
        DevmodeCopy page;
        SIZE size{};
    } edges;  // as last found
};
