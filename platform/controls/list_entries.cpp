/*
 * Orders the texts of sorted lists, searches them in a circle, and gathers letters typed in quick
 * succession. TypedSearch::add() yields a beginning and a flag, from which a list box chooses the
 * text and starting point for findEntry().
 */
#include "controls/list_entries.h"

#include <winuser.h>

#include <algorithm>

#include <QCollator>

#include "kernel/text.h"

namespace platform::controls {

bool comesBefore(std::u16string_view first, std::u16string_view second) {
    // One collator per thread saves building it for each comparison and avoids sharing it.
    thread_local const QCollator order = [] {
        QCollator collator(QLocale(QLocale::English, QLocale::UnitedStates));
        collator.setCaseSensitivity(Qt::CaseInsensitive);
        return collator;
    }();
    return order.compare(QStringView(first.data(), static_cast<qsizetype>(first.size())),
                         QStringView(second.data(), static_cast<qsizetype>(second.size()))) < 0;
}

int findEntry(const std::vector<ListEntry>& entries, std::u16string_view text, int after, Match match) {
    const int count = static_cast<int>(entries.size());
    // With five entries, an `after` of 3 tests 4, then 0 to 3. An index outside the list starts at
    // 0.
    const int start = after < 0 || after >= count ? 0 : after + 1;
    const std::u16string wanted = foldCase(text);
    for (int step = 0; step < count; ++step) {
        const int index = (start + step) % count;
        const std::u16string candidate = foldCase(entries[static_cast<std::size_t>(index)].text);
        if (match == Match::Whole ? candidate == wanted : candidate.starts_with(wanted)) return index;
    }
    return -1;
}

TypedSearch::Wanted TypedSearch::add(char16_t letter) {
    constexpr DWORD pause = 1000;  // milliseconds after which a new word begins
    const DWORD now = GetTickCount();
    // The unsigned difference stays right when the tick count wraps round.
    if (now - last_ > pause) typed_.clear();
    last_ = now;
    typed_ += letter;
    const std::u16string first = foldCase({&letter, 1});
    const bool repeats = std::all_of(typed_.begin(), typed_.end(), [&](char16_t one) {
        return foldCase({&one, 1}) == first;
    });
    // A lone first letter counts as repeated too, so it also moves on.
    if (repeats) return {{letter}, false};
    return {typed_, true};
}

}  // namespace platform::controls
