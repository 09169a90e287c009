// The numbers of the font installer's dialog.
#pragma once

// Gives the font installer's two dialog templates and its controls their numbers. The controls run
// from 1001 to 1009 without a gap, as plain int constants.
inline constexpr int IDD_DLG_FONTINSTALL = 141;
inline constexpr int IDD_DLG_FONTINSTALL_RTL = 167;
inline constexpr int IDC_FONT_FOLDER = 1001;
inline constexpr int IDC_FONTS_FOUND = 1002;
inline constexpr int IDC_FONTS_INSTALLED = 1003;
inline constexpr int IDC_ADD_FONTS = 1004;
inline constexpr int IDC_REMOVE_FONTS = 1005;
inline constexpr int IDC_FONTS_SIZE = 1006;
inline constexpr int IDC_STA_FONT_FOLDER = 1007;
inline constexpr int IDC_STA_FONTS_FOUND = 1008;
inline constexpr int IDC_STA_FONTS_INSTALLED = 1009;
