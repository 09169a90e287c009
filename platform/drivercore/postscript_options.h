// What the core itself offers for documents of a PostScript printer, in the words of a description. Plug-ins
// count these features, from 1 on behind the layout functions, so their order stays; a printer may continue
// them with a default of its own.
#pragma once

#include <string_view>

namespace platform::drivercore {

inline constexpr std::string_view kPostScriptOptions = R"gpd(
*Group: "PostScript options" {
  *Feature: PostScriptCustomPageSize "Custom page size" { *Hidden: TRUE *Option: Off "Off" *Option: On "On" *DefaultOption: On }
  *Feature: OutputFormat "PostScript is made for" {
    *Option: Speed "Fast printing" *Option: Portability "Any printer"
    *Option: EPS "Pictures in documents (EPS)" *Option: Archive "Keeping" }
  *Feature: TTDownloadFormat "TrueType fonts are sent as" {
    *Option: Automatic "What suits them" *Option: Outline "Outlines" *Option: Bitmap "Bitmaps" *Option: TrueType "TrueType" }
  *Feature: OutputPSLevel "Language level" { *Option: 1 "1" *Option: 2 "2" *Option: 3 "3" *DefaultOption: 3 }
  *Feature: PSErrorHandler "Print PostScript errors" { *Option: Yes "Yes" *Option: No "No" }
  *Feature: MirrorPrint "Mirrored output" { *Option: Yes "Yes" *Option: No "No" *DefaultOption: No }
  *Feature: NegativePrint "Negative output" { *Option: Yes "Yes" *Option: No "No" *DefaultOption: No }
}
)gpd";

}  // namespace platform::drivercore
