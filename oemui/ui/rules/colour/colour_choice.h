// In colour, in shades of gray or in brown. What can't go with the newest choice gives way to it.
#pragma once

#include "rules/ui_context.h"

enum class ColourChoice { Colour, Grayscale, Sepia };
ColourChoice colourChoice(const CZVUiContext& sheet);
void chooseColour(CZVUiContext& sheet, ColourChoice choice);
/// When a sheet opens. Programs and earlier versions may have chosen grayscale or sepia by one item alone.
void readColourChoice(CZVUiContext& sheet);
/// Colours that are matched outside the printer stay colours.
bool canChooseColour(const CZVUiContext& sheet, ColourChoice choice);
/// The settings' choice, in the driver's own items of colour.
void showColourChoice(CZVUiContext& sheet);

// --- ways of printing in grayscale: options of "ZVPrintInGrayScale", of which the first one is "off"
/// The one in use, or that would be.
std::optional<int> grayscaleMode(const CZVUiContext& sheet);
/// Black ink alone suits neither every paper nor both of its sides.
bool isGrayscaleModePossible(const CZVUiContext& sheet, std::u16string_view mode);
/// One that isn't possible any more gives way to high quality: after a choice of paper or of both sides.
void VReplaceBlackOnlyGrayscale(CZVUiContext& sheet);

// --- brightness, saturation, tone, and the amount of each ink
bool canAdjustColours(const CZVUiContext& sheet);
void clearColourAdjustments(CZVUiContext& sheet);
/// The settings' amounts, in the driver's options.
void storeInkAmounts(CZVUiContext& sheet);

// --- what the driver's items of colour and of quality mean for each other
/// Has the core judge the paper type or the quality anew that conflicts with the colour space.
void BRefreshConstrainedColorItems(CZVUiContext& sheet);
void VSetBppForPrintQualityGroup(CZVUiContext& sheet);
