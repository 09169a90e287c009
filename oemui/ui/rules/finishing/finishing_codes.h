// The numbers that stand for the driver's options about finished sheets. What isn't chosen is 0.
#pragma once

struct Staples {
    enum Code : int {
        None,
        OneParallel,  // to the edge; the others of one staple are diagonal
        Two,          // on the left, as all that name no side
        Three,
        Six = 6,
        Custom,
        OneDiagonal,
        Stitching,
        OneRight,
        TwoRight,
        TwoTop,
        ThreeTop
    };
};

struct PunchEdge {
    enum Code : int { None, Left, Right, Top };
};

struct SheetFold {
    enum Code : int {
        None,
        ThirdsInward,
        ThirdsOutward,
        ZFold,
        HalfInward = 6,
        HalfOutward,
        HalfAndStitched,
        Half,
        HalfLengthwise,
        Letter,  // in three
        LetterZFold
    };
};

// --- what the printer is fitted with

struct PunchUnit {
    enum Code : int { None, TwoHoles, ThreeHoles, FourHoles };
};

struct OutputAccessory {
    enum Code : int {
        None = 1,
        FiveBinMailbox = 3,  // staples too
        EightBinMailbox,
        SevenBinMailbox,
        LargeStapler,
        LargeStacker,
        SmallStapler,
        SmallStacker,
        MultiFunctionFinisher,
        ThreeBinMailbox,
        MediumStapler,
        StapleStackMailbox,  // one unit, by the way it is used
        StapleStackStacker,
        BookletMaker,
        InLineFolder
    };
};
