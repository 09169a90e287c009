/*
 * Carries an administrator's choices into the driver: a default watermark goes from the printer's
 * data into the stored settings, and locks found by a macro scan hide or disable options. The two
 * entry points don't depend on each other. A watermark of the administrator's own is also put into
 * the printer's pool.
 */
#include "rules/administrator_defaults.h"

#include "byte_stream.h"
#include "printer_data.h"
#include "rules/description/macros.h"
#include "settings/user_store.h"

namespace {
constexpr WCHAR kDefaults[] = u"KFGDriverData\\Printing\\DevModeItems";
constexpr WCHAR kPool[] = u"ZVPresetRoot\\WatermarkPoolData";
constexpr int kNoWatermark = 874;
constexpr std::uint32_t kGray = 0x00C0C0C0;

struct WantedFont {
    std::u16string face;
    bool found = false;
};
int CALLBACK matchFont(const LOGFONTW* font, const TEXTMETRICW*, DWORD type, LPARAM parameter) {
    auto& wanted = *reinterpret_cast<WantedFont*>(parameter);
    wanted.found |= type == TRUETYPE_FONTTYPE && textIn(font->lfFaceName) == wanted.face;
    // Zero ends the enumeration, so it stops at the first TrueType font with this face. The
    // comparison heeds case.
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
    // The name must stay the first text, because the search above reads just that one to recognise
    // a record. The whole zeroed buffer is written, so the space after the last field holds zeros.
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

void VApplyKfgDefaultWatermark(const CZVUiContext& sheet) {
    PrivateDevmode* const settings = sheet.storedSettings();
    if (!settings) return;
    const HANDLE printer = sheet.core->hPrinter;
    const auto wanted = readPrinterText(printer, kDefaults, u"Watermarks");
    const auto is = [&](std::u16string_view name) { return wanted && equalNoCase(*wanted, name); };
    // The driver has these itself, under the names of each language.
    const bool isOwn =
        wanted && !wanted->empty() && !is(u"Draft") && !is(u"Confidential") && !is(u"SAMPLE") && !is(u"None");
    // "Internal" is taken as it stands, "None" becomes the sheet's own text for no watermark, and
    // the rest, a missing or empty value included, gives " [none]".
    const std::u16string chosen = isOwn ? *wanted : is(u"None") ? sheet.text(kNoWatermark) : u" [none]";
    copyText(settings->watermark.text, chosen);
    copyText(settings->watermark.name, chosen);
    const auto face = readPrinterText(printer, kDefaults, u"WMFont");
    // This comes before the pool is written, since the record contains the face. A font that isn't
    // installed leaves the face as it was.
    if (face && isInstalledFont(*face)) copyText(settings->watermark.face, *face);
    if (isOwn) storeInPool(printer, settings->watermark);
}

// A place in groupHidden is the index of an option in the quality group, and places without an
// option are skipped. The hiding works both ways: false shows an option that was hidden before.
// The two other locks act on Disabled alone and never enable anything.
void VApplyKfgQualityLocks(const CZVUiContext& sheet, const MacroScan& locks) {
    if (const OPTITEM* const groups = sheet.options().find(Feature::PrintQualityGroup))
        for (std::size_t i = 0; i < locks.groupHidden.size(); ++i)
            if (OPTPARAM* const group = optionAt(*groups, static_cast<LONG>(i)))
                group->Flags = static_cast<BYTE>(locks.groupHidden[i] ? group->Flags | OPTPF_HIDE
                                                                      : group->Flags & ~OPTPF_HIDE);
    if (locks.turboMode == ScanState::Disabled) sheet.options().disable(Feature::TurboMode);
    if (locks.photoPaper == ScanState::Disabled) sheet.options().disable(Feature::PhotoPaperPrinting);
}
