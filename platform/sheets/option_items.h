// What an option item says to a person: its name, its value, its marks. No windows here.
#pragma once

#include <compstui.h>

#include <span>
#include <string>
#include <vector>

#include "controls/signs.h"

namespace platform::sheets {

/// The items of one page with what is needed to read them.
struct ItemTexts {
    HINSTANCE module = nullptr;  // for texts given by number

    std::u16string name(const OPTITEM& item) const;
    std::u16string option(const OPTITEM& item, int index) const;
    /// "A4", "80 %", "2, collated"; empty for an item without a value.
    std::u16string value(const OPTITEM& item) const;
    /// What the tree shows: "Paper size: A4".
    std::u16string line(const OPTITEM& item) const;
    HINSTANCE moduleOf(const OPTITEM& item) const;
};

bool hasValue(const OPTITEM& item);
bool hasHelp(const OPTITEM& item);
bool isChoice(const OPTITEM& item);  // one of several options
bool isNumber(const OPTITEM& item);  // a number within a range
bool isText(const OPTITEM& item);
/// Text of an edit box and the room it has, its end included.
std::span<WCHAR> textRoom(const OPTITEM& item);
struct Range {
    LONG low;
    LONG high;
};
Range rangeOf(const OPTITEM& item);
controls::Sign signOf(BYTE optionFlags);
/// The item's own mark, else that of the chosen option.
controls::Sign signOf(const OPTITEM& item);

/// Which items are shown: hidden ones hide what stands below them, and a heading goes with its last entry.
std::vector<bool> shownItems(std::span<const OPTITEM> items);

/// What an item held at some time.
struct ItemValue {
    LONG selection = 0;
    std::u16string text;
    bool checked = false;  // its check box
    friend bool operator==(const ItemValue&, const ItemValue&) = default;
};
ItemValue valueOf(const OPTITEM& item);
void setValue(OPTITEM& item, const ItemValue& value);

/// What rules allow of an item: whether it is shown and can be changed, and its options as well.
struct ItemRules {
    DWORD flags = 0;
    std::vector<BYTE> options;
};
ItemRules rulesOf(const OPTITEM& item);
void setRules(OPTITEM& item, const ItemRules& rules);

}  // namespace platform::sheets
