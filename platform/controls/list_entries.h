// The entries of lists: their order, and how texts are looked up among them.
#pragma once

#include <windef.h>

#include <string>
#include <string_view>
#include <vector>

namespace platform::controls {

struct ListEntry {
    std::u16string text;
    ULONG_PTR data = 0;
    bool selected = false;
    int height = 0;  // 0: as high as all
};

/// The order of a sorted list: case doesn't matter, a blank comes before every letter.
bool comesBefore(std::u16string_view first, std::u16string_view second);

enum class Match { Start, Whole };
/// The first entry after `after` that matches, going round to `after` itself; -1 when there is none. Case
/// doesn't matter.
int findEntry(const std::vector<ListEntry>& entries, std::u16string_view text, int after, Match match);

/// Letters typed one soon after another are the beginning of one entry; the same letter again goes on to the
/// next entry.
class TypedSearch {
public:
    struct Wanted {
        std::u16string start;
        bool mayStay;  // the present entry may be meant
    };
    Wanted add(char16_t letter);

private:
    std::u16string typed_;
    DWORD last_ = 0;
};

}  // namespace platform::controls
