/*
 * Translates settings between the words of tickets, the keywords of drivers and the numbers kept
 * in the settings. Each feature leads to a table whose rows hold a ticket's word, a driver's
 * keyword or null, and sometimes a number; the lookup functions all search that table, in one
 * direction or the other. The order of rows counts: from a keyword the first match is taken, from
 * a number the last. Further functions tell in which settings tree a feature lies and under which
 * name and id the printer's driver has it.
 */
#include "exchange/feature_tables.h"

#include <algorithm>

#include "options/option_items.h"
#include "text.h"

namespace {
// The driver's words here are in capitals, and toDriver returns them just as they are written:
// "on" for RetChoice becomes "TRUE".
constexpr OptionRow kSwitched[] = {{u"ON", u"TRUE"}, {u"OFF", u"FALSE"}};
constexpr OptionRow kRasterization[] = {{u"RasterizationAuto", u"Automatic"},
                                        {u"RasterizationVector", u"ZVGL2MODE"},
                                        {u"RasterizationGRaster", u"RASTERMODE"},
                                        {u"RasterizationRaster", u"Send Page as Raster"}};
// B4 and B5 stand in both columns with different meanings: a ticket's B4 is the driver's B4_ISO,
// and a ticket's B4_JIS is the driver's B4. A name must therefore be translated once only; B4_JIS
// put through toDriver twice would end as B4_ISO. Papers that aren't listed get no answer, and the
// caller has to decide what to do with their names.
constexpr OptionRow kPapers[] = {{u"DBL_JAPANESE_POSTCARD", u"DBL_JAPANESE_POSTCARD_ROTATED"},
                                 {u"B4", u"B4_ISO"},
                                 {u"B4_JIS", u"B4"},
                                 {u"B5", u"B5_ISO"},
                                 {u"B5_JIS", u"B5"},
                                 {u"A6_CARD", u"A6"},
                                 {u"A4_BANNER", u"ZV_BANNER_A4"},
                                 {u"LETTER_BANNER", u"ZV_BANNER_LETTER"},
                                 {u"CUSTOMIZE", u"Custom"}};
// Some words are the same on both sides. They are listed all the same, because a word without a
// row gets no answer from toDriver or toTicket.
constexpr OptionRow kOutputBins[] = {{u"Auto", u"Auto"},
                                     {u"Top", u"Upper"},
                                     {u"Left", u"Left"},
                                     {u"Mailbox1", u"OutputBin1"},
                                     {u"Mailbox2", u"OutputBin2"},
                                     {u"Mailbox3", u"OutputBin3"},
                                     {u"Mailbox4", u"OutputBin4"},
                                     {u"Mailbox5", u"OutputBin5"},
                                     {u"Mailbox6", u"OutputBin6"},
                                     {u"Mailbox7", u"OutputBin7"},
                                     {u"Mailbox8", u"OutputBin8"},
                                     {u"Stapler", u"Stapler"},
                                     {u"Stacker", u"Stacker"},
                                     {u"Collator", u"Collator"},
                                     {u"Separator", u"Seperator"},  // as drivers spell it
                                     {u"Stacker-Stapled", u"StackerStapled"}};
// isMediaFeature knows the media features by the address of this array, so it must stay a table of
// its own that no other kind of feature uses.
constexpr OptionRow kMedia[] = {{u"ZV_PREMIUM_PAPER", u"ZV_PREM_INKJET_PAPER"}};
// Tickets tell how much a tray holds.
constexpr OptionRow kTrays[] = {{u"AutomaticallySelect", u"AUTO"}, {u"Tray3_500", u"Tray3"},
                                {u"Tray3_1500", u"Tray3"},         {u"Tray4_500", u"Tray4"},
                                {u"Tray4_1500", u"Tray4"},         {u"Tray5_500", u"Tray5"},
                                {u"Tray5_1500", u"Tray5"}};
constexpr OptionRow kStaples[] = {{u"FALSE", u"None"}};  // "TRUE" doesn't tell where
// These rows serve both ways of storing: BackToFront is the keyword "1" for toDriver and the
// number 1 for valueOf.
constexpr OptionRow kPageOrder[] = {{u"FrontToBack", u"0", 0}, {u"BackToFront", u"1", 1}};
// The numbers are 2 and 3, so neither may be tested as true or false.
constexpr OptionRow kTonerSaving[] = {{u"FALSE", u"OFF", 2}, {u"TRUE", u"ON", 3}};

// Only in the settings
constexpr OptionRow kOrientation[] = {{u"Portrait", nullptr, DMORIENT_PORTRAIT},
                                      {u"Landscape", nullptr, DMORIENT_LANDSCAPE},
                                      {u"Landscape_CC90", nullptr, DMORIENT_LANDSCAPE},
                                      {u"Landscape_CC270", nullptr, DMORIENT_LANDSCAPE | kUpsideDown},
                                      {u"RotatedPortrait", nullptr, DMORIENT_PORTRAIT | kUpsideDown},
                                      {u"RotatedLandscape", nullptr, DMORIENT_LANDSCAPE | kUpsideDown}};
// With null as the keyword, toDriver and ticketRow pass over these rows, and only valueOf and
// optionOf use them. DMDUP_VERTICAL is the Windows constant for binding at the long edge,
// DMDUP_HORIZONTAL for the short one.
constexpr OptionRow kDuplexEdge[] = {{u"OFF", nullptr, DMDUP_SIMPLEX},
                                     {u"LongEdge", nullptr, DMDUP_VERTICAL},
                                     {u"ShortEdge", nullptr, DMDUP_HORIZONTAL}};
constexpr OptionRow kJobStorage[] = {{u"OFF", nullptr, 0},
                                     {u"ProofNHold", nullptr, 1},
                                     {u"PrivatePrint", nullptr, 2},
                                     {u"QuickCopy", nullptr, 3},
                                     {u"StoreJob", nullptr, 4}};
constexpr OptionRow kOtherPaper[] = {{u"PrintActualSize", nullptr, 0}, {u"FitToOtherSize", nullptr, 1}};
constexpr OptionRow kScaling[] = {{u"FitWithoutScaling", nullptr, 0}, {u"ScaleToFit", nullptr, 1}};
constexpr OptionRow kWatermarkColours[] = {
    {u"Gray", nullptr, 0}, {u"Red", nullptr, 1},  {u"Yellow", nullptr, 2}, {u"Green", nullptr, 3},
    {u"Cyan", nullptr, 4}, {u"Blue", nullptr, 5}, {u"Magenta", nullptr, 6}};
// The numbers rise with the darkness, from 0 to 8.
constexpr OptionRow kShades[] = {
    {u"Lightest", nullptr, 0},    {u"VeryLight", nullptr, 1}, {u"Light", nullptr, 2},
    {u"MediumLight", nullptr, 3}, {u"Medium", nullptr, 4},    {u"MediumDark", nullptr, 5},
    {u"Dark", nullptr, 6},        {u"VeryDark", nullptr, 7},  {u"Darkest", nullptr, 8}};
// Vertical and Custom share the number 2. On the way back optionOf takes the later row, so 2 is
// always written as Custom.
constexpr OptionRow kDirections[] = {{u"Diagonal", nullptr, 0},
                                     {u"Horizontal", nullptr, 1},
                                     {u"Vertical", nullptr, 2},
                                     {u"Custom", nullptr, 2}};
constexpr OptionRow kFontStyles[] = {
    {u"Regular", nullptr, 0}, {u"Bold", nullptr, 1}, {u"Italic", nullptr, 2}, {u"BoldItalic", nullptr, 3}};
// The number tells only whether the watermark is limited to the first page. NoPages and AllPages
// therefore both give 0, and 0 goes back as AllPages; that there is no watermark at all can't be
// seen from it.
constexpr OptionRow kWatermarkPages[] = {
    {u"NoPages", nullptr, 0}, {u"AllPages", nullptr, 0}, {u"FirstPageOnly", nullptr, 1}};
// The numbers are places in the list, not counts of pages: SixUp is 4 and SixteenUp is 6.
constexpr OptionRow kPagesPerSheet[] = {{u"OneUp", nullptr, 1},  {u"TwoUp", nullptr, 2},
                                        {u"FourUp", nullptr, 3}, {u"SixUp", nullptr, 4},
                                        {u"NineUp", nullptr, 5}, {u"SixteenUp", nullptr, 6}};
constexpr OptionRow kBorders[] = {{u"NoBorders", nullptr, 0}, {u"PrintBorders", nullptr, 1}};
constexpr OptionRow kOrderOnSheet[] = {{u"RightThenDown", nullptr, 0},
                                       {u"DownThenRight", nullptr, 1},
                                       {u"LeftThenDown", nullptr, 2},
                                       {u"DownThenLeft", nullptr, 3}};
// The later words are those that are written.
constexpr OptionRow kBooklet[] = {{u"ON", nullptr, 1},
                                  {u"Reverse", nullptr, 2},
                                  {u"Off", nullptr, 0},
                                  {u"LeftEdge", nullptr, 1},
                                  {u"RightEdge", nullptr, 2}};
// PostScript drivers have words of their own.
constexpr OptionRow kColours[] = {{u"Gray", nullptr, DMCOLOR_MONOCHROME},
                                  {u"CMYK", nullptr, DMCOLOR_COLOR},
                                  {u"Mono", nullptr, DMCOLOR_MONOCHROME},
                                  {u"24bpp", nullptr, DMCOLOR_COLOR}};

// How the printer is fitted
constexpr OptionRow kFitted[] = {{u"NotInstalled", u"FALSE"}, {u"Installed", u"TRUE"}};
// This can't be joined with kFitted: there Installed is the ticket's word, here it is the
// driver's.
constexpr OptionRow kAllowed[] = {{u"Enabled", u"Installed"}, {u"Disabled", u"NotInstalled"}};
constexpr OptionRow kLargePaper[] = {{u"FALSE", u"NotInstalled"}, {u"TRUE", u"Installed"}};
// The driver's words are spelled True and False here, unlike the capitals in kFitted, and callers
// receive that spelling.
constexpr OptionRow kByHand[] = {{u"Enabled", u"True"}, {u"Disabled", u"False"}};
constexpr OptionRow kShortcutPage[] = {{u"Enable", u"True"}, {u"Disable", u"False"}};
// Numbers of accessories
constexpr OptionRow kAccessories[] = {{u"NotInstalled", u"NotInstalled"},
                                      {u"AX101", u"500Stacker"},
                                      {u"AX102", u"500Stacker"},
                                      {u"AX103", u"500Stapler"},
                                      {u"AX104", u"500Stapler"},
                                      {u"AX105", u"QBX5S"},
                                      {u"AX106", u"3000Stacker"},
                                      {u"AX107", u"3000Stacker"},
                                      {u"AX108", u"3000Stapler"},
                                      {u"AX109", u"3000Stapler"},
                                      {u"AX110A", u"3000Stapler"},
                                      {u"AX111A", u"MultiFunctionFinisher"},
                                      {u"AX112", u"QBX7"},
                                      {u"AX113", u"QBX8"},
                                      {u"AX114", u"MultiFunctionFinisher"},
                                      {u"AX115A", u"500Stapler"},
                                      {u"MAILBOX", u"QBX3Mailbox"},
                                      {u"STACKER", u"QBX3Stacker"},
                                      {u"FUNCTION SEPARATOR", u"QBX3FunctionSeparator"},
                                      {u"AX116", u"750Stapler"},
                                      {u"AX115", u"500Stapler"}};

// The rows are only a view of one of the arrays above, which last as long as the program, so spans
// may be handed out freely.
struct FeatureRows {
    std::u16string_view feature;
    std::span<const OptionRow> rows;
};
// Features that take the same words share a table, as PaperSize, TargetSizeChoice and
// BookletTargetSize do. The first entry for a feature is the one used, so a second entry for the
// same name would have no effect.
constexpr FeatureRows kFeatures[] = {
    {u"RetChoice", kSwitched},
    {u"MetChoice", kSwitched},
    {u"RasterizationChoice", kRasterization},
    {u"PaperSize", kPapers},
    {u"TargetSizeChoice", kPapers},
    {u"BookletTargetSize", kPapers},
    {u"OutputBin", kOutputBins},
    {u"MediaType", kMedia},
    {u"MediaTypeRest", kMedia},
    {u"BackCoverMediaTypeSetting", kMedia},
    {u"InputBin", kTrays},
    {u"InputBinRest", kTrays},
    {u"BackCoverTrayChoice", kTrays},
    {u"StaplerChoice", kStaples},
    {u"PageOrder", kPageOrder},
    {u"Thriftmode", kTonerSaving},
    {u"Orientation", kOrientation},
    {u"DuplexEdge", kDuplexEdge},
    {u"JobRetentionModeChoice", kJobStorage},
    {u"FitToOtherSizeChoice", kOtherPaper},
    {u"ScalePageChoice", kScaling},
    {u"WMColor", kWatermarkColours},
    {u"WMShadeLevel", kShades},
    {u"WMFontEscapement", kDirections},
    {u"WMFontStyle", kFontStyles},
    {u"WMFirstPageOnly", kWatermarkPages},
    {u"NUpChoice", kPagesPerSheet},
    {u"NUpBordersChoice", kBorders},
    {u"NUpPageOrderChoice", kOrderOnSheet},
    {u"BookletPrintingChoice", kBooklet},
    {u"ColorMode", kColours},
    {u"BinderUnit", kFitted},
    {u"ScannerChoice", kFitted},
    {u"CollationUnit", kFitted},
    {u"JobRetention", kAllowed},
    {u"ScaleFromLargePaper", kLargePaper},
    {u"ManualDuplex", kByHand},
    {u"ZVDisplayDocUITab", kShortcutPage},
    {u"AccessoryOutputBins", kAccessories},
    {u"ZVPunchUnitType", kAccessories},
    {u"ZVPostInsertionKit", kAccessories},
    {u"OptionalPaperSources", kAccessories},
};

bool isAmong(std::span<const std::u16string_view> names, std::u16string_view name) {
    return std::any_of(names.begin(), names.end(),
                       [&](std::u16string_view candidate) { return equalNoCase(candidate, name); });
}
}  // namespace

// A feature without a table gives an empty span. The lookups below then loop over nothing and
// answer nothing, without a test of their own.
std::span<const OptionRow> optionRows(std::u16string_view feature) {
    for (const FeatureRows& row : kFeatures)
        if (equalNoCase(row.feature, feature)) return row.rows;
    return {};
}

bool isMediaFeature(std::u16string_view feature) {
    // Addresses are compared, not words. This holds for MediaType, MediaTypeRest and
    // BackCoverMediaTypeSetting; a feature without a table has a null address and gives false.
    return optionRows(feature).data() == std::data(kMedia);
}

std::optional<std::u16string> toDriver(std::u16string_view feature, std::u16string_view option) {
    // Rows without a keyword have to be skipped, since no string can be made from null. No answer
    // thus means that there is no translation, not that the option is wrong.
    for (const OptionRow& row : optionRows(feature))
        if (row.driver && equalNoCase(row.ticket, option)) return row.driver;
    return {};
}

// Gives the place of a row within optionRows(feature), so that a caller can go on behind it when
// several ticket words share a keyword. For InputBin, Tray3 is found at row 1, Tray3_500; a search
// from row 2 finds Tray3_1500, and one from row 3 finds nothing.
std::optional<std::size_t> ticketRow(std::u16string_view feature, std::u16string_view option,
                                     std::size_t firstRow) {
    const auto rows = optionRows(feature);
    for (std::size_t i = firstRow; i < rows.size(); ++i)
        if (rows[i].driver && equalNoCase(rows[i].driver, option)) return i;
    return {};
}

std::optional<std::u16string> toTicket(std::u16string_view feature, std::u16string_view option) {
    // The first row wins where the driver has one keyword for several accessories: 500Stapler
    // becomes AX103, though AX104, AX115A and AX115 lead to it as well.
    const auto row = ticketRow(feature, option);
    if (!row) return {};
    return optionRows(feature)[*row].ticket;
}

// Only for features whose rows have numbers. For one with keywords alone, such as PaperSize, a
// known option still gives an answer, but just the number that a row has by default.
std::optional<int> valueOf(std::u16string_view feature, std::u16string_view option) {
    for (const OptionRow& row : optionRows(feature))
        if (equalNoCase(row.ticket, option)) return row.value;
    return {};
}

std::optional<std::u16string> optionOf(std::u16string_view feature, int value) {
    // The search goes on to the end, so the last row with the number counts. Plain
    // DMORIENT_LANDSCAPE fits Landscape and then Landscape_CC90, and the latter is returned.
    // Moving rows in a table changes what is written.
    const WCHAR* last = nullptr;
    for (const OptionRow& row : optionRows(feature))
        if (row.value == value) last = row.ticket;
    if (!last) return {};
    return last;
}

const WCHAR* keyOf(SettingsTree tree) {
    switch (tree) {
        case SettingsTree::Physical:
            return u"Physical";
        case SettingsTree::DevmodeItems:
            return u"Printing\\DevModeItems";
        // Whatever isn't named above lands among the option items, so a new tree needs a case of
        // its own here.
        default:
            return u"Printing\\OptItems";
    }
}

// The section decides first. Everything in the physical section goes to one tree, whatever the
// feature, and an unknown section gives nothing. The printing section is divided by the list:
// Duplex goes to the devmode items, while PaperSize, which isn't in it, goes to the option items.
std::optional<SettingsTree> treeOf(std::u16string_view section, std::u16string_view feature) {
    constexpr std::u16string_view kDevmodeItems[] = {u"Watermarks",
                                                     u"WMColor",
                                                     u"WMShadeLevel",
                                                     u"WMFontStyle",
                                                     u"WMFontEscapement",
                                                     u"WMCustomAngle",
                                                     u"WMFont",
                                                     u"WMFontSize",
                                                     u"Duplex",
                                                     u"DuplexEdge",
                                                     u"NUpBordersChoice",
                                                     u"NUpPageOrderChoice",
                                                     u"JobRetentionModeChoice",
                                                     u"FitToOtherSizeChoice",
                                                     u"ScalePageChoice",
                                                     u"ScaleChoice",
                                                     u"UseDiffFirstPageChoice",
                                                     u"BackCoverChoice",
                                                     u"BookletPrintingChoice",
                                                     u"ZVHueloom",
                                                     u"WMFirstPageOnly",
                                                     u"PrintQuality"};
    if (equalNoCase(section, kPhysicalSection)) return SettingsTree::Physical;
    if (!equalNoCase(section, kPrintingSection)) return {};
    return isAmong(kDevmodeItems, feature) ? SettingsTree::DevmodeItems : SettingsTree::OptionItems;
}

// --- the driver's items

namespace {
// One name that a feature may have in a driver. Rows for the same feature stand in order of
// preference, and a feature can be listed with its own name to put that first, as ColorMode is
// before ColorModel.
struct Alias {
    const WCHAR* feature;
    const WCHAR* driver;
};
// A feature may have several names among drivers; the first that the printer has counts.
constexpr Alias kAliases[] = {{u"ZVHueloom_Photo_SRGBColor", u"ZVHueloom_Photo_RGBColor"},
                              {u"ZVHueloom_Text_SRGBColor", u"ZVHueloom_Text_RGBColor"},
                              {u"ZVHueloom_Graphics_SRGBColor", u"ZVHueloom_Graphics_RGBColor"},
                              {u"PrintColorAsGray", u"ColorMode"},
                              {u"PrintColorAsGray", u"ColorModel"},
                              {u"ColorMode", u"ColorMode"},
                              {u"ColorMode", u"ColorModel"},
                              {u"Option", u"ZVPrintInGrayScale"},
                              {u"Option", u"JCLZVPrintInGrayScale"},
                              {u"RetChoice", u"RETChoice"},
                              {u"RetChoice", u"JCLRETChoice"},
                              {u"TextAsBlack", u"PrintAllTextAsBlack"},
                              {u"TTAsBitmapSetting", u"TTAsBitmapsSetting"},
                              {u"MetChoice", u"MEt"},
                              {u"RasterizationChoice", u"GraphicsMode"},
                              {u"StaplerChoice", u"Stapling"},
                              {u"Stapling", u"Stapling"},
                              {u"Stapling", u"StapleLocation"},
                              {u"MirrorPrint", u"Mirrored Output"},
                              {u"Thriftmode", u"Thriftmode"},
                              {u"Thriftmode", u"JCLThriftmode"},
                              {u"ZVEmulateTVMargins", u"ZVEmulateTonvrelMargins"},
                              {u"ZVSymmetricalMargins", u"ZVSymmetricMargins"},
                              {u"DryTime", u"ZVDryTime"},
                              {u"DryTime", u"JCLZVDryTime"},
                              {u"InkVolume", u"ZVInkVolume"},
                              {u"InkVolume", u"JCLZVInkVolume"}};

// An option that Windows knows by a DMPUB number. The id is a byte, like the field for it in
// OPTITEM.
struct StandardItem {
    const WCHAR* feature;
    BYTE id;
};
constexpr StandardItem kStandardItems[] = {{u"PaperSize", DMPUB_FORMNAME},   {u"NUpChoice", DMPUB_NUP},
                                           {u"PageOrder", DMPUB_PAGEORDER},  {u"Duplex", DMPUB_DUPLEX},
                                           {u"MediaType", DMPUB_MEDIATYPE},  {u"InputBin", DMPUB_DEFSOURCE},
                                           {u"Copies", DMPUB_COPIES_COLLATE}};
}  // namespace

// Starts from the feature's own name and replaces it by an alias only if the printer has an item
// of that name. A printer with just JCLThriftmode gets that for Thriftmode. When no alias fits,
// the name stays as it came, and nothing here checks that the printer has it.
DriverItemName driverItemOf(const OEMCUIPPARAM& block, std::u16string_view feature) {
    const OptionItems items(&block);
    DriverItemName result{std::u16string(feature)};
    for (const Alias& alias : kAliases) {
        if (!equalNoCase(alias.feature, feature) || !items.find(textAt(alias.driver))) continue;
        result.feature = alias.driver;
        // Without this stop a later alias would replace the preferred one: a printer with both
        // ColorMode and ColorModel would get ColorModel.
        break;
    }
    // The name is compared after the aliases were tried, so the id belongs to the name that is
    // returned. For a name that isn't in the table the id keeps its initial value.
    for (const StandardItem& item : kStandardItems)
        if (equalNoCase(item.feature, result.feature)) result.id = item.id;
    return result;
}

bool tellsOfGrayscale(std::u16string_view feature) {
    // These are the names from both columns of kAliases that concern grayscale, so the answer is
    // the same for a ticket's name and a driver's. An alias added there for this choice has to be
    // added here too.
    constexpr std::u16string_view kWords[] = {u"PrintColorAsGray",   u"ColorMode",
                                              u"ColorModel",         u"Option",
                                              u"ZVPrintInGrayScale", u"JCLZVPrintInGrayScale"};
    return isAmong(kWords, feature);
}

// True for the same name, and for two names out of one group, where setting one also settles the
// other. ColorMode and Option are one choice; ScaleChoice and ScalePageChoice are not, because the
// latter isn't among the sizes.
bool areOneChoice(std::u16string_view feature, std::u16string_view other) {
    constexpr std::u16string_view kSizes[] = {u"FitToOtherSizeChoice", u"ScaleChoice"};
    return equalNoCase(feature, other) || (tellsOfGrayscale(feature) && tellsOfGrayscale(other)) ||
           (isAmong(kSizes, feature) && isAmong(kSizes, other));
}
