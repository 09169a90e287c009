/*
 * Cuts text into runs that each lie within one line, turning tabs into spaces and reporting line
 * and page ends as flags. Column, owed spaces and a return just taken are kept between calls, so
 * the text may arrive in pieces.
 */
#include "text_formatter.h"

#include <algorithm>
#include <utility>

TextFormatter::TextFormatter(const TextRules& given) : rules(given) {
    for (int byte = 0x80; byte < 0x100; ++byte)
        leadBytes[byte] = IsDBCSLeadByteEx(rules.codePage, static_cast<BYTE>(byte)) != FALSE;
}

bool TextFormatter::FormatTextLine(std::string_view& data, TextRun& run) {
    run.text.clear();
    run.endsLine = run.endsPage = false;
    run.column = column;
    while (!data.empty()) {
        if (!placeSpaces(run)) return true;
        const char byte = data.front();
        if (byte == '\t' || byte == '\n' || byte == '\f' || byte == '\r') {
            data.remove_prefix(1);
            const int before = column;
            takeControl(byte, run);
            // A return that feeds no line still ends the run, since the next text starts again at
            // column 0.
            if (run.endsLine || run.endsPage || column < before) return true;
            continue;
        }
        afterReturn = false;
        const int size = leadBytes[static_cast<BYTE>(byte)] ? 2 : 1;
        if (data.size() < static_cast<std::size_t>(size)) break;
        // At column 0 even a character wider than the line is placed; wrapping there would go on
        // forever.
        if (column > 0 && column + size > rules.columns) {
            wrap(run);
            return true;
        }
        run.text.append(data.substr(0, size));
        data.remove_prefix(size);
        column += size;
        lineColumn += size;
    }
    return !run.text.empty();
}

void TextFormatter::takeControl(char control, TextRun& run) {
    const bool fedAlready = std::exchange(afterReturn, false);
    switch (control) {
        case '\t':
            // With stops every 8 columns, column 10 owes 8 - 10 % 8 = 6 spaces.
            owedSpaces = rules.tabStop - lineColumn % rules.tabStop;
            return;
        case '\n':
            // The return before it has fed the line, so the pair counts as one line end.
            if (fedAlready) return;
            run.endsLine = true;
            if (!rules.lineFeedReturns) return;
            break;
        case '\f':
            run.endsPage = true;
            break;
        case '\r':
            run.endsLine = afterReturn = rules.returnFeedsLine;
            break;
    }
    column = lineColumn = 0;
}

bool TextFormatter::placeSpaces(TextRun& run) {
    // With 78 columns, a tab at column 76 owes 4 spaces: 2 go here and 2 begin the next line.
    const int placed = std::min(owedSpaces, rules.columns - column);
    run.text.append(placed, ' ');
    column += placed;
    lineColumn += placed;
    owedSpaces -= placed;
    if (owedSpaces > 0) wrap(run);
    return owedSpaces == 0;
}

void TextFormatter::wrap(TextRun& run) {
    run.endsLine = true;
    column = 0;
}
