// Prints a job once, for the preview or on paper: each sheet, its copies and the covers. Paper that a person
// turns goes through the printer twice meanwhile.
#pragma once

#include <functional>

#include "job_state.h"
#include "placement/page_placer.h"
#include "side_setup.h"

class PrintPass {
public:
    explicit PrintPass(CJobState& job);
    /// Throws PassEnded when it can't be finished.
    void Run();

private:
    /// One way of the whole stack through the printer.
    struct Route {
        bool fronts = true;
        bool backs = false;
        bool ascending = true;  // the first sheet comes first
    };
    using Work = std::function<void()>;
    using Repeat = std::function<void(const Work&)>;

    void showSides();
    void printStack(const Route& route);
    void inBatches(const Work& work);
    void printDocument(const Route& route, const Repeat& repeated);
    bool hasBack(DWORD sheet);
    DWORD sheetAfter(DWORD sheet);
    void printSheet(DWORD sheet, const Route& route);
    void printEmptyBack(DWORD sheet);
    void closeSheet(DWORD next);
    void endStack(const Route& route);
    void printSide(const Side& side, DWORD sheet, bool second);
    void playPages(const Side& side, bool second, bool lastRepetition);
    void tellNeighbours(const Side& side, const DEVMODEW* page);
    void printCover(bool front);
    void printEmptySide();

    PageKind kindOf(DWORD sheet);
    PageOrder orderOf(const DEVMODEW* page) const;
    Rotation rotationOf(bool second) const;
    bool turnsFirstSides() const;

    CJobState& job;
    SpoolFile& spool;
    SideSetup setup;
    CPagePlacer placer;
    Imposition imposition;
    DWORD openSheet = 0;            // whose back is still free; 0 for none
    SHORT orientationBefore = 0;    // of the page placed before on the sheet; 0 for none
    bool secondPassUntold = false;  // the rendering side doesn't know yet that the paper was put back
};
