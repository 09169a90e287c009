#include "exchange/default_watermark.h"

#include "byte_stream.h"
#include "printer_data.h"
#include "text.h"

namespace {
constexpr WCHAR kPool[] = u"ZVPresetRoot\\WatermarkPoolData";
constexpr std::uint32_t kGray = 0x00C0C0C0;

struct WantedFont {
    std::u16string face;
    bool found = false;
};
int CALLBACK matchFont(const LOGFONTW* font, const TEXTMETRICW*, DWORD type, LPARAM parameter) {
    auto& wanted = *reinterpret_cast<WantedFont*>(parameter);
    wanted.found |= type == TRUETYPE_FONTTYPE && textIn(font->lfFaceName) == wanted.face;
    return !wanted.found;
}

bool isInstalledFont(const std::u16string& face) {
    WantedFont wanted{face};
    const HDC screen = GetDC(nullptr);
    EnumFontsW(screen, nullptr, matchFont, reinterpret_cast<LPARAM>(&wanted));
    ReleaseDC(nullptr, screen);
    return wanted.found;
}

/// The first free place; the one that holds a watermark of this name otherwise.
void storeInPool(HANDLE printer, const WatermarkRecord& watermark) {
    std::u16string place;
    for (int i = 0; i < 1000; ++i) {
        place = formatText(u"WatermarkPool:%d", {i});
        const auto stored = readPrinterValue(printer, kPool, place.c_str());
        if (!stored || ByteReader(stored->bytes).text() == textIn(watermark.name)) break;
    }
    BYTE bytes[sizeof(WatermarkRecord)] = {};
    ByteWriter writer(bytes);
    for (const auto* const text : {&watermark.name, &watermark.text, &watermark.face})
        writer.text(textIn(*text));
    writer.word(static_cast<std::uint16_t>(watermark.angle));
    writer.word(static_cast<std::uint16_t>(watermark.size));
    for (const std::int32_t value : {watermark.angleMode, watermark.shade, watermark.style})
        writer.byte(static_cast<std::uint8_t>(value));
    writer.dword(kGray);
    writer.word(static_cast<std::uint16_t>(watermark.colour));
    writer.dword(kGray);
    writePrinterValue(printer, kPool, place.c_str(), REG_BINARY, bytes, sizeof bytes);
}
}  // namespace

void applyOwnWatermark(PrivateDevmode& settings, HANDLE printer, const SettingsSource& source) {
    const auto name = source.read(SettingsTree::DevmodeItems, u"Watermarks");
    if (!name || name->empty()) return;
    for (const std::u16string_view drivers : {u"Draft", u"Confidential", u"SAMPLE", u"None"})
        if (equalNoCase(*name, drivers)) return;
    copyText(settings.watermark.name, *name);
    copyText(settings.watermark.text, *name);
    const auto face = source.read(SettingsTree::DevmodeItems, u"WMFont");
    if (face && isInstalledFont(*face)) copyText(settings.watermark.face, *face);
    storeInPool(printer, settings.watermark);
}
