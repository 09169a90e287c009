/*
 * Takes the watermark's name from the devmode items of a settings source and fills the stored
 * watermark record with face, name and text. A name that the pool knows brings the text kept
 * there. Any other name serves as the text as well, and the record joins the pool while there is
 * room. Last, whatever the source said, the watermark is switched off if the record's text stands
 * for none.
 */
#include "exchange/default_watermark.h"

#include <algorithm>

#include "rules/watermark_pool.h"
#include "text.h"
#include "texts/language_table.h"
#include "windows/installed_fonts.h"

namespace {
constexpr WCHAR kNone[] = u"None";

/// Tickets write the driver's in any case of letters.
std::u16string_view nameInPool(std::u16string_view name) {
    for (const std::u16string_view drivers : {u"Draft", u"Confidential", u"SAMPLE"})
        if (equalNoCase(name, drivers)) return drivers;
    return name;
}

void choose(CZVUiContext& sheet, const SettingsSource& source, std::u16string_view name) {
    WatermarkRecord& watermark = sheet.storedSettings()->watermark;
    const auto face = source.read(SettingsTree::DevmodeItems, u"WMFont");
    const auto faces = installedFonts();
    // A face that isn't installed here is passed over, and the record keeps the one it had.
    if (face && std::ranges::find(faces, *face) != faces.end()) copyText(watermark.face, *face);
    WatermarkPool& pool = *sheet.watermarks;
    if (const auto place = pool.find(name)) {
        const Watermark& known = pool.entries()[*place].watermark;
        copyText(watermark.name, textIn(known.name));
        copyText(watermark.text, textIn(known.text));
        return;
    }
    copyText(watermark.name, name);
    copyText(watermark.text, name);
    if (pool.isFull()) return;
    // The pool gets the whole record with the look it has by now, including the face copied above.
    pool.add({watermark});
    pool.save();
}
}  // namespace

void applyOwnWatermark(CZVUiContext& sheet, const SettingsSource& source) {
    const auto name = source.read(SettingsTree::DevmodeItems, u"Watermarks");
    if (name && !name->empty() && !equalNoCase(*name, kNone)) choose(sheet, source, nameInPool(*name));
    // The pages that it goes on may be told without it.
    PrivateDevmode& settings = *sheet.storedSettings();
    if (isNoneText(sheet.texts.get(), textIn(settings.watermark.text))) settings.watermarkOn = 0;
}
