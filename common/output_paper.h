// The paper that pages are brought to, when somebody named its size. Such papers are numbered in the order of
// the spooler's forms, so that they move up when an earlier one is deleted. Settings keep a mark of the name.
#pragma once

#include <optional>
#include <span>
#include <string>

#include "private_devmode.h"

/// Pages stay on their own paper, at their own size.
inline void dropFit(PrivateDevmode& settings) {
    settings.fitToPaper = settings.fitPaperManualTwoSided = 0;
    settings.largestWidth = settings.largestLength = 0;
    settings.documentScale = 100;
    settings.scaleFactor = 1;
}

/// Where there is no such paper, because somebody deleted its size, pages stay on the document's. Those of a
/// booklet are brought to that.
inline void bringToPaper(PrivateDevmode& settings, std::optional<int> number, int documentPaper) {
    settings.fitPaperSize = number.value_or(documentPaper);
    if (!number && settings.fitToPaper && !settings.booklet) dropFit(settings);
}

/// For settings that may have been kept for long. The names are those of all forms, empty for built-in ones.
inline void followOutputPaper(PrivateDevmode& settings, std::span<const std::u16string> names,
                              int documentPaper) {
    NamedMedium& noted = settings.namedFitPaper;
    if (!noted.name || !settings.fitToPaper || noted.number != settings.fitPaperSize) return;
    std::optional<int> number;
    for (std::size_t i = 0; i < names.size() && !number; ++i)
        if (!names[i].empty() && markOfForm(names[i]) == noted.name) number = static_cast<int>(i) + 1;
    bringToPaper(settings, number, documentPaper);
    noted = number ? NamedMedium{*number, noted.name} : NamedMedium{};
}
