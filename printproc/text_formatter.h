// Breaks plain 8-bit text into the runs of characters that are drawn on a page.
#pragma once

#include <windows.h>

#include <bitset>
#include <string>
#include <string_view>

struct TextRules {
    int columns = 80;
    int tabStop = 8;
    UINT codePage = CP_ACP;
    bool lineFeedReturns = true;  // to the first column
    bool returnFeedsLine = true;
};

/// Characters that stand side by side, and where the next ones go.
struct TextRun {
    int column = 0;
    std::string text;
    bool endsLine = false;
    bool endsPage = false;
};

class TextFormatter {
public:
    explicit TextFormatter(const TextRules& rules);

    /// Takes the next run off the front of the data. False when the data is used up; the first half of a
    /// double-byte character may be left in it then and belongs in front of what comes next.
    bool FormatTextLine(std::string_view& data, TextRun& run);

private:
    /// Both false when the byte ended nothing.
    void takeControl(char control, TextRun& run);
    bool placeSpaces(TextRun& run);
    void wrap(TextRun& run);

    const TextRules rules;
    std::bitset<256> leadBytes;
    int column = 0;
    int lineColumn = 0;  // of the line as it was written, for tab stops: goes on where a line is wrapped
    int owedSpaces = 0;  // of a tab that crosses the end of the line
    bool afterReturn = false;  // which has fed the line already
};
