// Drawing: device contexts, objects, shapes, text, bitmaps, transforms, metafiles, printing through a
// context.
#pragma once

#include <winbase.h>

// Declares drawing through a device context, to a screen, a memory bitmap, a metafile or a
// printer. A context holds the current pen, brush, font, bitmap, clip region and transform; calls
// select or set these, and the drawing calls that follow use them. A DEVMODE chooses the settings
// of a printer context, on which StartDocW, pages and EndDoc frame the output. Colours travel as a
// COLORREF with red in the lowest byte, which the helpers here pack and split: RGB(255, 128, 0) is
// 0x000080FF. Each component is cut to 8 bits, so 256 becomes 0.
constexpr COLORREF RGB(int red, int green, int blue) {
    return static_cast<COLORREF>((red & 0xFF) | ((green & 0xFF) << 8) | ((blue & 0xFF) << 16));
}
constexpr BYTE GetRValue(COLORREF colour) {
    return static_cast<BYTE>(colour & 0xFF);
}
constexpr BYTE GetGValue(COLORREF colour) {
    return static_cast<BYTE>((colour >> 8) & 0xFF);
}
constexpr BYTE GetBValue(COLORREF colour) {
    return static_cast<BYTE>((colour >> 16) & 0xFF);
}
// RGB leaves the top byte 0, so no colour made by it can equal this failure value of GetPixel and
// the colour setters.
inline constexpr COLORREF CLR_INVALID = 0xFFFFFFFF;

// --- the DEVMODE
inline constexpr int CCHDEVICENAME = 32;
inline constexpr int CCHFORMNAME = 32;
// A public part of fixed layout, followed in memory by dmDriverExtra bytes private to the driver.
// Copy and allocate dmSize + dmDriverExtra bytes: with 220 and 500 that is 720, and a plain
// assignment would leave the last 500 behind.
struct DEVMODEW {
    WCHAR dmDeviceName[CCHDEVICENAME];
    WORD dmSpecVersion;
    WORD dmDriverVersion;
    WORD dmSize;
    WORD dmDriverExtra;
    // A setting below counts only if its DM_ bit is set here. Filling in dmCopies without
    // DM_COPIES leaves the choice to the driver, and a reader that skips the test may take up
    // leftover values.
    DWORD dmFields;
    SHORT dmOrientation;
    SHORT dmPaperSize;
    SHORT dmPaperLength;  // tenths of a millimetre
    SHORT dmPaperWidth;
    SHORT dmScale;
    SHORT dmCopies;
    SHORT dmDefaultSource;
    // Negative values are the DMRES_ grades, positive ones dots per inch. With DM_YRESOLUTION set
    // this is the horizontal resolution and dmYResolution the vertical.
    SHORT dmPrintQuality;
    SHORT dmColor;
    SHORT dmDuplex;
    SHORT dmYResolution;
    SHORT dmTTOption;
    SHORT dmCollate;
    WCHAR dmFormName[CCHFORMNAME];
    WORD dmLogPixels;
    DWORD dmBitsPerPel;
    DWORD dmPelsWidth;
    DWORD dmPelsHeight;
    DWORD dmNup;  // shares its place with the display flags
    DWORD dmDisplayFrequency;
    DWORD dmICMMethod;
    DWORD dmICMIntent;
    DWORD dmMediaType;
    DWORD dmDitherType;
    DWORD dmReserved1;
    DWORD dmReserved2;
    DWORD dmPanningWidth;
    DWORD dmPanningHeight;
};
// The layout is shared with drivers and stored settings, so it must not move. The fields up to
// dmLogPixels come to 64 + 8 + 4 + 26 + 64 + 2 = 168 bytes, then seven DWORDs reach dmMediaType at
// 196; six more end at 220.
static_assert(sizeof(DEVMODEW) == 220 && offsetof(DEVMODEW, dmMediaType) == 196);
using PDEVMODEW = DEVMODEW*;
using LPDEVMODEW = DEVMODEW*;
inline constexpr WORD DM_SPECVERSION = 0x0401;
inline constexpr DWORD DM_ORIENTATION = 0x00000001;
inline constexpr DWORD DM_PAPERSIZE = 0x00000002;
inline constexpr DWORD DM_PAPERLENGTH = 0x00000004;
inline constexpr DWORD DM_PAPERWIDTH = 0x00000008;
inline constexpr DWORD DM_SCALE = 0x00000010;
inline constexpr DWORD DM_NUP = 0x00000040;
inline constexpr DWORD DM_COPIES = 0x00000100;
inline constexpr DWORD DM_DEFAULTSOURCE = 0x00000200;
inline constexpr DWORD DM_PRINTQUALITY = 0x00000400;
inline constexpr DWORD DM_COLOR = 0x00000800;
inline constexpr DWORD DM_DUPLEX = 0x00001000;
inline constexpr DWORD DM_YRESOLUTION = 0x00002000;
inline constexpr DWORD DM_TTOPTION = 0x00004000;
inline constexpr DWORD DM_COLLATE = 0x00008000;
inline constexpr DWORD DM_FORMNAME = 0x00010000;
inline constexpr DWORD DM_ICMMETHOD = 0x00800000;
inline constexpr DWORD DM_ICMINTENT = 0x01000000;
inline constexpr DWORD DM_MEDIATYPE = 0x02000000;
inline constexpr DWORD DM_DITHERTYPE = 0x04000000;
inline constexpr SHORT DMORIENT_PORTRAIT = 1;
inline constexpr SHORT DMORIENT_LANDSCAPE = 2;
inline constexpr SHORT DMCOLOR_MONOCHROME = 1;
inline constexpr SHORT DMCOLOR_COLOR = 2;
inline constexpr SHORT DMDUP_SIMPLEX = 1;
inline constexpr SHORT DMDUP_VERTICAL = 2;
inline constexpr SHORT DMDUP_HORIZONTAL = 3;
inline constexpr SHORT DMCOLLATE_FALSE = 0;
inline constexpr SHORT DMCOLLATE_TRUE = 1;
inline constexpr SHORT DMRES_DRAFT = -1;
inline constexpr SHORT DMRES_LOW = -2;
inline constexpr SHORT DMRES_MEDIUM = -3;
inline constexpr SHORT DMRES_HIGH = -4;
inline constexpr SHORT DMTT_BITMAP = 1;
inline constexpr SHORT DMTT_DOWNLOAD = 2;
inline constexpr DWORD DMICMMETHOD_NONE = 1;
inline constexpr DWORD DMICMMETHOD_SYSTEM = 2;
inline constexpr DWORD DMICM_SATURATE = 1;
inline constexpr DWORD DMICM_CONTRAST = 2;
inline constexpr DWORD DMICM_COLORIMETRIC = 3;
inline constexpr DWORD DMICM_ABS_COLORIMETRIC = 4;
inline constexpr DWORD DMMEDIA_USER = 256;
inline constexpr SHORT DMPAPER_LETTER = 1;
inline constexpr SHORT DMPAPER_TABLOID = 3;
inline constexpr SHORT DMPAPER_LEGAL = 5;
inline constexpr SHORT DMPAPER_A3 = 8;
inline constexpr SHORT DMPAPER_A4 = 9;
inline constexpr SHORT DMPAPER_A5 = 11;
// From 256 up the numbers belong to the driver and mean something only with the driver that gave
// them; DMBIN_USER and DMMEDIA_USER draw the same line.
inline constexpr SHORT DMPAPER_USER = 256;
inline constexpr SHORT DMBIN_UPPER = 1;
inline constexpr SHORT DMBIN_MANUAL = 4;
inline constexpr SHORT DMBIN_AUTO = 7;
inline constexpr SHORT DMBIN_FORMSOURCE = 15;
inline constexpr SHORT DMBIN_USER = 256;

// --- contexts
PLATFORM_API HDC CreateDCW(LPCWSTR driver, LPCWSTR device, LPCWSTR port, const DEVMODEW* devmode);
// The new context holds a monochrome bitmap of 1 by 1 pixel, so select one made with
// CreateCompatibleBitmap before drawing. Make that bitmap from the original context; from this one
// it would be monochrome too.
PLATFORM_API HDC CreateCompatibleDC(HDC context);
PLATFORM_API BOOL DeleteDC(HDC context);
PLATFORM_API BOOL CancelDC(HDC context);
PLATFORM_API int SaveDC(HDC context);
// saved is a number from SaveDC, or a negative count back from the latest: -1 undoes the last
// save. States saved after the restored one are dropped with it.
PLATFORM_API BOOL RestoreDC(HDC context, int saved);
PLATFORM_API HDC ResetDCW(HDC context, const DEVMODEW* devmode);
PLATFORM_API int GetDeviceCaps(HDC context, int index);
PLATFORM_API int ExtEscape(HDC context, int code, int inBytes, LPCSTR in, int outBytes, LPSTR out);
inline constexpr int DRIVERVERSION = 0;
inline constexpr int TECHNOLOGY = 2;
inline constexpr int HORZSIZE = 4;  // millimetres
inline constexpr int VERTSIZE = 6;
inline constexpr int HORZRES = 8;
inline constexpr int VERTRES = 10;
inline constexpr int BITSPIXEL = 12;
inline constexpr int PLANES = 14;
inline constexpr int NUMCOLORS = 24;
inline constexpr int RASTERCAPS = 38;
inline constexpr int LOGPIXELSX = 88;
inline constexpr int LOGPIXELSY = 90;
// Measures the whole sheet in device units, whereas HORZRES covers the printable part. Device x 0
// lies PHYSICALOFFSETX units in from the paper's edge: with an offset of 100, a mark 300 units
// from the edge goes to x 200.
inline constexpr int PHYSICALWIDTH = 110;
inline constexpr int PHYSICALHEIGHT = 111;
inline constexpr int PHYSICALOFFSETX = 112;
inline constexpr int PHYSICALOFFSETY = 113;
inline constexpr int DESKTOPVERTRES = 117;
inline constexpr int DESKTOPHORZRES = 118;
inline constexpr int DT_RASDISPLAY = 1;
inline constexpr int DT_RASPRINTER = 2;
inline constexpr int QUERYESCSUPPORT = 8;

// --- objects
inline constexpr UINT OBJ_PEN = 1;
inline constexpr UINT OBJ_BRUSH = 2;
inline constexpr UINT OBJ_PAL = 5;
inline constexpr UINT OBJ_FONT = 6;
inline constexpr UINT OBJ_BITMAP = 7;
inline constexpr UINT OBJ_REGION = 8;
inline constexpr UINT OBJ_ENHMETAFILE = 13;
inline constexpr int WHITE_BRUSH = 0;
inline constexpr int LTGRAY_BRUSH = 1;
inline constexpr int GRAY_BRUSH = 2;
inline constexpr int DKGRAY_BRUSH = 3;
inline constexpr int BLACK_BRUSH = 4;
inline constexpr int NULL_BRUSH = 5;
inline constexpr int WHITE_PEN = 6;
inline constexpr int BLACK_PEN = 7;
inline constexpr int NULL_PEN = 8;
inline constexpr int ANSI_FIXED_FONT = 11;
inline constexpr int ANSI_VAR_FONT = 12;
inline constexpr int SYSTEM_FONT = 13;
inline constexpr int DEVICE_DEFAULT_FONT = 14;
inline constexpr int DEFAULT_PALETTE = 15;
inline constexpr int DEFAULT_GUI_FONT = 17;
inline constexpr int DC_BRUSH = 18;
inline constexpr int DC_PEN = 19;
// Stock objects are shared and need no DeleteObject. DC_BRUSH and DC_PEN take their colour from
// the context, through SetDCBrushColor and SetDCPenColor, which saves making an object for each
// colour.
PLATFORM_API HGDIOBJ GetStockObject(int index);
// Returns the object it displaced. Keep that and select it again before deleting your own, since
// an object can't be deleted properly while a context holds it. For a region the result is a
// region code instead.
PLATFORM_API HGDIOBJ SelectObject(HDC context, HGDIOBJ object);
PLATFORM_API BOOL DeleteObject(HGDIOBJ object);
PLATFORM_API HGDIOBJ GetCurrentObject(HDC context, UINT type);
PLATFORM_API int GetObjectW(HGDIOBJ object, int bytes, LPVOID record);
PLATFORM_API COLORREF SetDCPenColor(HDC context, COLORREF colour);
PLATFORM_API COLORREF SetDCBrushColor(HDC context, COLORREF colour);

inline constexpr UINT PS_SOLID = 0;
inline constexpr UINT PS_DASH = 1;
inline constexpr UINT PS_DOT = 2;
inline constexpr UINT PS_DASHDOT = 3;
inline constexpr UINT PS_DASHDOTDOT = 4;
inline constexpr UINT PS_NULL = 5;
inline constexpr UINT PS_INSIDEFRAME = 6;
inline constexpr UINT PS_USERSTYLE = 7;
// A pen style packs several choices, split by these masks: 0x00010201 is PS_GEOMETRIC with
// PS_ENDCAP_FLAT and PS_DASH. Mask before comparing, since PS_SOLID is 0 and the styles are
// numbers, not bits.
inline constexpr UINT PS_STYLE_MASK = 0x0000000F;
inline constexpr UINT PS_ENDCAP_FLAT = 0x00000200;
inline constexpr UINT PS_ENDCAP_MASK = 0x00000F00;
inline constexpr UINT PS_JOIN_MASK = 0x0000F000;
inline constexpr UINT PS_GEOMETRIC = 0x00010000;
inline constexpr UINT PS_TYPE_MASK = 0x000F0000;
inline constexpr UINT BS_SOLID = 0;
inline constexpr UINT BS_NULL = 1;
inline constexpr UINT BS_HATCHED = 2;
inline constexpr UINT BS_PATTERN = 3;
struct LOGPEN {
    UINT lopnStyle;
    POINT lopnWidth;
    COLORREF lopnColor;
};
struct LOGBRUSH {
    UINT lbStyle;
    COLORREF lbColor;
    ULONG_PTR lbHatch;
};
PLATFORM_API HPEN CreatePen(int style, int width, COLORREF colour);
PLATFORM_API HPEN ExtCreatePen(DWORD style, DWORD width, const LOGBRUSH* brush, DWORD count,
                               const DWORD* lengths);
PLATFORM_API HBRUSH CreateSolidBrush(COLORREF colour);
PLATFORM_API HBRUSH CreateHatchBrush(int hatch, COLORREF colour);
PLATFORM_API HBRUSH CreateBrushIndirect(const LOGBRUSH* brush);

// --- text
inline constexpr int LF_FACESIZE = 32;
struct LOGFONTW {
    // Negative asks for a character height, positive for a cell height that includes internal
    // leading. The usual way from points is -MulDiv(12, 600, 72), here -100 for 12 points at 600
    // dots per inch.
    LONG lfHeight;
    LONG lfWidth;
    LONG lfEscapement;  // tenths of a degree
    LONG lfOrientation;
    LONG lfWeight;
    BYTE lfItalic;
    BYTE lfUnderline;
    BYTE lfStrikeOut;
    BYTE lfCharSet;
    BYTE lfOutPrecision;
    BYTE lfClipPrecision;
    BYTE lfQuality;
    BYTE lfPitchAndFamily;
    WCHAR lfFaceName[LF_FACESIZE];
};
static_assert(sizeof(LOGFONTW) == 92);
struct TEXTMETRICW {
    LONG tmHeight;
    LONG tmAscent;
    LONG tmDescent;
    LONG tmInternalLeading;
    LONG tmExternalLeading;
    LONG tmAveCharWidth;
    LONG tmMaxCharWidth;
    LONG tmWeight;
    LONG tmOverhang;
    LONG tmDigitizedAspectX;
    LONG tmDigitizedAspectY;
    WCHAR tmFirstChar;
    WCHAR tmLastChar;
    WCHAR tmDefaultChar;
    WCHAR tmBreakChar;
    BYTE tmItalic;
    BYTE tmUnderlined;
    BYTE tmStruckOut;
    // The lowest bit reads the other way round from lfPitchAndFamily: here a set bit means
    // variable pitch, though it equals FIXED_PITCH.
    BYTE tmPitchAndFamily;
    BYTE tmCharSet;
};
inline constexpr int FW_NORMAL = 400;
inline constexpr int FW_MEDIUM = 500;
inline constexpr int FW_SEMIBOLD = 600;
inline constexpr int FW_BOLD = 700;
inline constexpr BYTE ANSI_CHARSET = 0;
inline constexpr BYTE DEFAULT_CHARSET = 1;
inline constexpr BYTE SYMBOL_CHARSET = 2;
inline constexpr BYTE SHIFTJIS_CHARSET = 128;
inline constexpr BYTE HANGUL_CHARSET = 129;
inline constexpr BYTE GB2312_CHARSET = 134;
inline constexpr BYTE CHINESEBIG5_CHARSET = 136;
inline constexpr BYTE DEFAULT_PITCH = 0;
inline constexpr BYTE FIXED_PITCH = 1;
inline constexpr BYTE VARIABLE_PITCH = 2;
inline constexpr BYTE FF_DONTCARE = 0x00;
inline constexpr BYTE FF_ROMAN = 0x10;
inline constexpr BYTE FF_SWISS = 0x20;
inline constexpr BYTE FF_MODERN = 0x30;
inline constexpr DWORD TRUETYPE_FONTTYPE = 4;
inline constexpr UINT TA_LEFT = 0;
inline constexpr UINT TA_UPDATECP = 1;
inline constexpr UINT TA_RIGHT = 2;
// Contains the bit of TA_RIGHT, as TA_BASELINE contains that of TA_BOTTOM. Compare the masked
// group, (mode & 6) == 2 for right alignment; testing mode & TA_RIGHT would accept centred text
// too.
inline constexpr UINT TA_CENTER = 6;
inline constexpr UINT TA_TOP = 0;
inline constexpr UINT TA_BOTTOM = 8;
inline constexpr UINT TA_BASELINE = 24;
inline constexpr int TRANSPARENT = 1;
inline constexpr int OPAQUE = 2;
inline constexpr UINT ETO_OPAQUE = 0x0002;
inline constexpr UINT ETO_CLIPPED = 0x0004;
inline constexpr UINT ETO_GLYPH_INDEX = 0x0010;
inline constexpr UINT ETO_RTLREADING = 0x0080;
// Makes ExtTextOutW read advances as pairs of x and y, so the array needs twice as many entries as
// characters: 20 for 10.
inline constexpr UINT ETO_PDY = 0x2000;
struct CHARSETINFO {
    UINT ciCharset;
    UINT ciACP;
    DWORD fs[6];
};
inline constexpr DWORD TCI_SRCCHARSET = 1;
inline constexpr DWORD TCI_SRCCODEPAGE = 2;
using FONTENUMPROCW = int(CALLBACK*)(const LOGFONTW* font, const TEXTMETRICW* metrics, DWORD type,
                                     LPARAM parameter);
PLATFORM_API HFONT CreateFontW(int height, int width, int escapement, int orientation, int weight,
                               DWORD italic, DWORD underline, DWORD strikeOut, DWORD charSet,
                               DWORD outPrecision, DWORD clipPrecision, DWORD quality, DWORD pitchAndFamily,
                               LPCWSTR face);
PLATFORM_API HFONT CreateFontIndirectW(const LOGFONTW* font);
PLATFORM_API int EnumFontsW(HDC context, LPCWSTR face, FONTENUMPROCW visit, LPARAM parameter);
PLATFORM_API int EnumFontFamiliesExW(HDC context, LOGFONTW* font, FONTENUMPROCW visit, LPARAM parameter,
                                     DWORD flags);
PLATFORM_API BOOL TranslateCharsetInfo(DWORD* source, CHARSETINFO* information, DWORD flags);
PLATFORM_API BOOL GetTextMetricsW(HDC context, TEXTMETRICW* metrics);
PLATFORM_API BOOL GetTextExtentPoint32W(HDC context, LPCWSTR text, int characters, LPSIZE size);
PLATFORM_API BOOL TextOutA(HDC context, int x, int y, LPCSTR text, int bytes);
PLATFORM_API BOOL TextOutW(HDC context, int x, int y, LPCWSTR text, int characters);
PLATFORM_API BOOL ExtTextOutW(HDC context, int x, int y, UINT options, const RECT* area, LPCWSTR text,
                              UINT characters, const INT* advances);
PLATFORM_API UINT SetTextAlign(HDC context, UINT mode);
PLATFORM_API COLORREF SetTextColor(HDC context, COLORREF colour);
PLATFORM_API COLORREF GetTextColor(HDC context);
PLATFORM_API COLORREF SetBkColor(HDC context, COLORREF colour);
PLATFORM_API int SetBkMode(HDC context, int mode);
PLATFORM_API int GetBkMode(HDC context);

// --- shapes
inline constexpr int ALTERNATE = 1;
inline constexpr int WINDING = 2;
inline constexpr int AD_COUNTERCLOCKWISE = 1;
inline constexpr int AD_CLOCKWISE = 2;
inline constexpr UINT FLOODFILLBORDER = 0;
inline constexpr UINT FLOODFILLSURFACE = 1;
inline constexpr int R2_NOT = 6;
inline constexpr int R2_XORPEN = 7;
inline constexpr int R2_NOP = 11;
inline constexpr int R2_COPYPEN = 13;
PLATFORM_API int SetROP2(HDC context, int operation);
PLATFORM_API BOOL MoveToEx(HDC context, int x, int y, LPPOINT previous);
PLATFORM_API BOOL LineTo(HDC context, int x, int y);
PLATFORM_API BOOL Polyline(HDC context, const POINT* points, int count);
PLATFORM_API BOOL Polygon(HDC context, const POINT* points, int count);
// The figures lie one after another in points, and counts splits them: {4, 3} takes points 0 to 3,
// then 4 to 6. Too large a count reads past the array.
PLATFORM_API BOOL PolyPolygon(HDC context, const POINT* points, const INT* counts, int polygons);
// The first point starts the curve and each segment takes three more, so count must be 3n + 1: 7
// points make two segments. PolyBezierTo starts from the current position and needs 3n.
PLATFORM_API BOOL PolyBezier(HDC context, const POINT* points, DWORD count);
PLATFORM_API int SetPolyFillMode(HDC context, int mode);
PLATFORM_API BOOL Rectangle(HDC context, int left, int top, int right, int bottom);
PLATFORM_API BOOL RoundRect(HDC context, int left, int top, int right, int bottom, int width, int height);
PLATFORM_API BOOL Ellipse(HDC context, int left, int top, int right, int bottom);
PLATFORM_API BOOL Arc(HDC context, int left, int top, int right, int bottom, int startX, int startY, int endX,
                      int endY);
PLATFORM_API BOOL ArcTo(HDC context, int left, int top, int right, int bottom, int startX, int startY,
                        int endX, int endY);
PLATFORM_API BOOL Pie(HDC context, int left, int top, int right, int bottom, int startX, int startY, int endX,
                      int endY);
PLATFORM_API int SetArcDirection(HDC context, int direction);
PLATFORM_API BOOL ExtFloodFill(HDC context, int x, int y, COLORREF colour, UINT type);
PLATFORM_API COLORREF GetPixel(HDC context, int x, int y);
PLATFORM_API COLORREF SetPixel(HDC context, int x, int y, COLORREF colour);

// --- paths and figures of several parts
inline constexpr BYTE PT_CLOSEFIGURE = 0x01;
inline constexpr BYTE PT_LINETO = 0x02;
inline constexpr BYTE PT_BEZIERTO = 0x04;
// Equals PT_LINETO | PT_BEZIERTO, so the kinds can't be told apart by single bits. Strip
// PT_CLOSEFIGURE and compare the rest: 0x03 is a line that closes its figure.
inline constexpr BYTE PT_MOVETO = 0x06;
PLATFORM_API BOOL BeginPath(HDC context);
PLATFORM_API BOOL EndPath(HDC context);
PLATFORM_API BOOL AbortPath(HDC context);
PLATFORM_API BOOL CloseFigure(HDC context);
PLATFORM_API BOOL FlattenPath(HDC context);
PLATFORM_API BOOL WidenPath(HDC context);
// Uses up the path: filling and then calling StrokePath draws no outline, hence StrokeAndFillPath
// for both.
PLATFORM_API BOOL FillPath(HDC context);
PLATFORM_API BOOL StrokePath(HDC context);
PLATFORM_API BOOL StrokeAndFillPath(HDC context);
PLATFORM_API BOOL SelectClipPath(HDC context, int mode);
PLATFORM_API BOOL SetMiterLimit(HDC context, FLOAT limit, FLOAT* previous);
PLATFORM_API BOOL PolylineTo(HDC context, const POINT* points, DWORD count);
PLATFORM_API BOOL PolyBezierTo(HDC context, const POINT* points, DWORD count);
PLATFORM_API BOOL PolyPolyline(HDC context, const POINT* points, const DWORD* counts, DWORD polylines);
PLATFORM_API BOOL PolyDraw(HDC context, const POINT* points, const BYTE* types, int count);
PLATFORM_API BOOL AngleArc(HDC context, int x, int y, DWORD radius, FLOAT startAngle, FLOAT sweepAngle);
PLATFORM_API BOOL Chord(HDC context, int left, int top, int right, int bottom, int startX, int startY,
                        int endX, int endY);

// --- bitmaps
inline constexpr DWORD SRCCOPY = 0x00CC0020;
// Bits 16 to 23 are the truth table for pattern, source and destination, which stand there as
// 0xF0, 0xCC and 0xAA. SRCPAINT is 0xCC | 0xAA = 0xEE, SRCAND 0xCC & 0xAA = 0x88, SRCINVERT 0xCC ^
// 0xAA = 0x66.
inline constexpr DWORD SRCPAINT = 0x00EE0086;
inline constexpr DWORD SRCAND = 0x008800C6;
inline constexpr DWORD SRCINVERT = 0x00660046;
inline constexpr DWORD PATCOPY = 0x00F00021;
inline constexpr DWORD PATINVERT = 0x005A0049;
inline constexpr DWORD DSTINVERT = 0x00550009;
inline constexpr DWORD BLACKNESS = 0x00000042;
inline constexpr DWORD WHITENESS = 0x00FF0062;
inline constexpr UINT DIB_RGB_COLORS = 0;
inline constexpr UINT DIB_PAL_COLORS = 1;
inline constexpr DWORD BI_RGB = 0;
inline constexpr DWORD BI_RLE8 = 1;
inline constexpr DWORD BI_RLE4 = 2;
inline constexpr DWORD BI_BITFIELDS = 3;
inline constexpr int STRETCH_ANDSCANS = 1;
inline constexpr int COLORONCOLOR = 3;
inline constexpr int HALFTONE = 4;
struct BITMAP {
    LONG bmType;
    LONG bmWidth;
    LONG bmHeight;
    LONG bmWidthBytes;
    WORD bmPlanes;
    WORD bmBitsPixel;
    LPVOID bmBits;
};
struct RGBQUAD {
    // Blue comes first, the reverse of a COLORREF, so casting one to the other swaps red and blue.
    BYTE rgbBlue;
    BYTE rgbGreen;
    BYTE rgbRed;
    BYTE rgbReserved;
};
struct BITMAPINFOHEADER {
    DWORD biSize;
    LONG biWidth;
    LONG biHeight;  // negative: the first row is the top one
    WORD biPlanes;
    WORD biBitCount;
    DWORD biCompression;
    // Rows are padded to a multiple of 4 bytes: 10 pixels of 24 bits take 30 bytes and are stored
    // in 32, which times the height without its sign gives the size. It may be 0 for BI_RGB.
    DWORD biSizeImage;
    LONG biXPelsPerMeter;
    LONG biYPelsPerMeter;
    DWORD biClrUsed;
    DWORD biClrImportant;
};
static_assert(sizeof(BITMAPINFOHEADER) == 40);
struct BITMAPINFO {
    BITMAPINFOHEADER bmiHeader;
    // The first entry of a longer table. At 8 bits per pixel with 256 colours the record needs 40
    // + 256 * 4 = 1064 bytes, so sizeof(BITMAPINFO) is too small.
    RGBQUAD bmiColors[1];
};
#pragma pack(push, 2)
// Packed because bfSize follows a single WORD: with normal alignment two bytes of padding would
// come before it, making 16 bytes instead of the 14 that bitmap files hold.
struct BITMAPFILEHEADER {
    WORD bfType;
    DWORD bfSize;
    WORD bfReserved1;
    WORD bfReserved2;
    DWORD bfOffBits;
};
#pragma pack(pop)
static_assert(sizeof(BITMAPFILEHEADER) == 14);
struct BLENDFUNCTION {
    BYTE BlendOp;
    BYTE BlendFlags;
    BYTE SourceConstantAlpha;
    BYTE AlphaFormat;
};
inline constexpr BYTE AC_SRC_OVER = 0;
// Each source pixel must already have its colours multiplied by its alpha: red 200 at alpha 128 is
// stored as 200 * 128 / 255, about 100.
inline constexpr BYTE AC_SRC_ALPHA = 1;
struct TRIVERTEX {
    LONG x;
    LONG y;
    WORD Red;
    WORD Green;
    WORD Blue;
    WORD Alpha;
};
struct GRADIENT_TRIANGLE {
    ULONG Vertex1;
    ULONG Vertex2;
    ULONG Vertex3;
};
struct GRADIENT_RECT {
    ULONG UpperLeft;
    ULONG LowerRight;
};
inline constexpr ULONG GRADIENT_FILL_RECT_H = 0;
inline constexpr ULONG GRADIENT_FILL_TRIANGLE = 2;
PLATFORM_API HBITMAP CreateBitmap(int width, int height, UINT planes, UINT bitsPerPixel, LPCVOID bits);
PLATFORM_API HBITMAP CreateCompatibleBitmap(HDC context, int width, int height);
// Stores in bits the address of the pixels, which belong to the bitmap and go when it is deleted.
PLATFORM_API HBITMAP CreateDIBSection(HDC context, const BITMAPINFO* information, UINT usage, LPVOID* bits,
                                      HANDLE section, DWORD offset);
PLATFORM_API int GetDIBits(HDC context, HBITMAP bitmap, UINT start, UINT lines, LPVOID bits,
                           BITMAPINFO* information, UINT usage);
PLATFORM_API BOOL BitBlt(HDC target, int x, int y, int width, int height, HDC source, int sourceX,
                         int sourceY, DWORD operation);
PLATFORM_API BOOL StretchBlt(HDC target, int x, int y, int width, int height, HDC source, int sourceX,
                             int sourceY, int sourceWidth, int sourceHeight, DWORD operation);
PLATFORM_API BOOL PatBlt(HDC context, int x, int y, int width, int height, DWORD operation);
PLATFORM_API int SetStretchBltMode(HDC context, int mode);
PLATFORM_API int StretchDIBits(HDC context, int x, int y, int width, int height, int sourceX, int sourceY,
                               int sourceWidth, int sourceHeight, LPCVOID bits, const BITMAPINFO* information,
                               UINT usage, DWORD operation);
PLATFORM_API BOOL TransparentBlt(HDC target, int x, int y, int width, int height, HDC source, int sourceX,
                                 int sourceY, int sourceWidth, int sourceHeight, UINT transparentColour);
PLATFORM_API BOOL AlphaBlend(HDC target, int x, int y, int width, int height, HDC source, int sourceX,
                             int sourceY, int sourceWidth, int sourceHeight, BLENDFUNCTION function);
// mesh points to GRADIENT_TRIANGLE or GRADIENT_RECT records as mode says, and their members are
// indexes into vertices. meshCount counts records, so one rectangle is 1, not 2.
PLATFORM_API BOOL GradientFill(HDC context, TRIVERTEX* vertices, ULONG vertexCount, LPVOID mesh,
                               ULONG meshCount, ULONG mode);

struct PALETTEENTRY {
    BYTE peRed;
    BYTE peGreen;
    BYTE peBlue;
    BYTE peFlags;
};

// --- regions and clipping
inline constexpr int ERROR_REGION = 0;
// Success with nothing in the region; failure is 0. Code that tests for non-zero must not conclude
// that there is something to draw.
inline constexpr int NULLREGION = 1;
inline constexpr int SIMPLEREGION = 2;
inline constexpr int COMPLEXREGION = 3;
inline constexpr int RGN_AND = 1;
inline constexpr int RGN_OR = 2;
inline constexpr int RGN_XOR = 3;
inline constexpr int RGN_DIFF = 4;
inline constexpr int RGN_COPY = 5;
PLATFORM_API HRGN CreateRectRgn(int left, int top, int right, int bottom);
PLATFORM_API int GetRgnBox(HRGN region, LPRECT box);
// Works on a copy, so the caller still owns the region and has to delete it. A null region removes
// the clipping.
PLATFORM_API int SelectClipRgn(HDC context, HRGN region);
PLATFORM_API int ExtSelectClipRgn(HDC context, HRGN region, int mode);
PLATFORM_API int IntersectClipRect(HDC context, int left, int top, int right, int bottom);
PLATFORM_API int ExcludeClipRect(HDC context, int left, int top, int right, int bottom);

// --- coordinates
inline constexpr int MM_TEXT = 1;
// In the fixed-scale modes, from here to MM_TWIPS, y grows upwards, so points down a page have
// negative y. MM_TEXT counts device pixels downwards.
inline constexpr int MM_LOMETRIC = 2;
inline constexpr int MM_HIMETRIC = 3;
inline constexpr int MM_LOENGLISH = 4;
inline constexpr int MM_HIENGLISH = 5;
inline constexpr int MM_TWIPS = 6;
inline constexpr int MM_ISOTROPIC = 7;
inline constexpr int MM_ANISOTROPIC = 8;
inline constexpr int GM_COMPATIBLE = 1;
// SetWorldTransform and ModifyWorldTransform fail unless this mode is set first.
inline constexpr int GM_ADVANCED = 2;
inline constexpr DWORD MWT_IDENTITY = 1;
inline constexpr DWORD MWT_LEFTMULTIPLY = 2;
inline constexpr DWORD MWT_RIGHTMULTIPLY = 3;
inline constexpr DWORD LAYOUT_RTL = 1;
// Maps a point by x' = x * eM11 + y * eM21 + eDx and y' = x * eM12 + y * eM22 + eDy. With eM11 =
// eM22 = 2, eDx = 10 and the rest 0, (3, 4) goes to (16, 8).
struct XFORM {
    FLOAT eM11;
    FLOAT eM12;
    FLOAT eM21;
    FLOAT eM22;
    FLOAT eDx;
    FLOAT eDy;
};
PLATFORM_API int SetMapMode(HDC context, int mode);
PLATFORM_API int SetGraphicsMode(HDC context, int mode);
PLATFORM_API BOOL SetWorldTransform(HDC context, const XFORM* transform);
PLATFORM_API BOOL GetWorldTransform(HDC context, XFORM* transform);
PLATFORM_API BOOL ModifyWorldTransform(HDC context, const XFORM* transform, DWORD mode);
// first applies before second, and the order matters: doubling and then moving by 10 takes 3 to
// 16, the other way round to 26.
PLATFORM_API BOOL CombineTransform(XFORM* result, const XFORM* first, const XFORM* second);
PLATFORM_API BOOL SetWindowOrgEx(HDC context, int x, int y, LPPOINT previous);
// Extents act in MM_ISOTROPIC and MM_ANISOTROPIC, as a ratio with the viewport's: window 1000 and
// viewport 500 put logical 200 at device 100 with both origins at 0.
PLATFORM_API BOOL SetWindowExtEx(HDC context, int x, int y, LPSIZE previous);
PLATFORM_API BOOL SetViewportOrgEx(HDC context, int x, int y, LPPOINT previous);
PLATFORM_API BOOL SetViewportExtEx(HDC context, int x, int y, LPSIZE previous);
PLATFORM_API BOOL LPtoDP(HDC context, LPPOINT points, int count);
PLATFORM_API DWORD GetLayout(HDC context);
PLATFORM_API DWORD SetLayout(HDC context, DWORD layout);

// --- metafiles
struct ENHMETAHEADER {
    DWORD iType;
    DWORD nSize;
    RECTL rclBounds;  // device units
    RECTL rclFrame;   // hundredths of a millimetre
    DWORD dSignature;
    DWORD nVersion;
    DWORD nBytes;
    DWORD nRecords;
    WORD nHandles;
    WORD sReserved;
    DWORD nDescription;
    DWORD offDescription;
    DWORD nPalEntries;
    SIZEL szlDevice;
    SIZEL szlMillimeters;
    DWORD cbPixelFormat;
    DWORD offPixelFormat;
    DWORD bOpenGL;
    SIZEL szlMicrometers;
};
static_assert(sizeof(ENHMETAHEADER) == 108);
inline constexpr DWORD ENHMETA_SIGNATURE = 0x464D4520;
PLATFORM_API HENHMETAFILE SetEnhMetaFileBits(UINT bytes, const BYTE* data);
PLATFORM_API UINT GetEnhMetaFileBits(HENHMETAFILE metafile, UINT bytes, BYTE* buffer);
PLATFORM_API UINT GetEnhMetaFileHeader(HENHMETAFILE metafile, UINT bytes, ENHMETAHEADER* header);
PLATFORM_API BOOL PlayEnhMetaFile(HDC context, HENHMETAFILE metafile, const RECT* area);
PLATFORM_API BOOL DeleteEnhMetaFile(HENHMETAFILE metafile);
PLATFORM_API HDC CreateEnhMetaFileW(HDC reference, LPCWSTR path, const RECT* frame, LPCWSTR description);
// Ends the recording: the context is gone afterwards and the returned handle must go to
// DeleteEnhMetaFile, which frees memory but leaves a file on disk.
PLATFORM_API HENHMETAFILE CloseEnhMetaFile(HDC context);
PLATFORM_API HENHMETAFILE GetEnhMetaFileW(LPCWSTR path);

// --- documents
struct DOCINFOW {
    int cbSize;
    LPCWSTR lpszDocName;
    LPCWSTR lpszOutput;
    LPCWSTR lpszDatatype;
    DWORD fwType;
};
// Gives a job number above 0, or 0 or less on failure, after which no page may be started. Each
// page then lies between StartPage and EndPage, and the job ends with EndDoc, or AbortDoc to
// discard it; without an end the job stays open.
PLATFORM_API int StartDocW(HDC context, const DOCINFOW* document);
PLATFORM_API int EndDoc(HDC context);
PLATFORM_API int AbortDoc(HDC context);
PLATFORM_API int StartPage(HDC context);
PLATFORM_API int EndPage(HDC context);
