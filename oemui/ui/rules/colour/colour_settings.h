// The printer's own adjustment of colours, "ZVHueloom": automatic, or by settings for text, graphics and
// photos, which the driver describes in features "ZVHueloom_GROUP_SETTING".
#pragma once

#include "rules/ui_context.h"

struct ColourSetting {
    std::u16string feature;                 // keyword
    std::u16string group, groupText, text;  // the group's name, and what people read
    DWORD groupHelp = 0, help = 0;          // topics
    std::vector<std::u16string> choices;
    int chosen = 0, usual = 0;  // places among them

    /// Before the choices stand options that only tell numbers.
    static constexpr int kFirstOption = 3;
};
/// A group's settings follow each other.
std::vector<ColourSetting> colourSettings(const CZVUiContext& sheet);
std::vector<const OPTITEM*> colourSettingItems(const CZVUiContext& sheet);

void adjustColoursAutomatically(CZVUiContext& sheet);
void adjustColoursByHand(CZVUiContext& sheet);
/// Settings that are all as usual are the automatic ones.
void followColourSettings(CZVUiContext& sheet);
