#include "exchange/default_watermark.h"

#include <algorithm>

#include "rules/watermark_pool.h"
#include "text.h"
#include "texts/language_table.h"
#include "windows/installed_fonts.h"

namespace {
bool isDriversOwn(std::u16string_view name) {
    for (const std::u16string_view drivers : {u"Draft", u"Confidential", u"SAMPLE", u"None"})
        if (equalNoCase(name, drivers)) return true;
    return false;
}

void chooseOwn(const CZVUiContext& sheet, const SettingsSource& source, const std::u16string& name) {
    WatermarkRecord& watermark = sheet.storedSettings()->watermark;
    copyText(watermark.name, name);
    copyText(watermark.text, name);
    const auto face = source.read(SettingsTree::DevmodeItems, u"WMFont");
    const auto faces = installedFonts();
    if (face && std::ranges::find(faces, *face) != faces.end()) copyText(watermark.face, *face);
    WatermarkPool& pool = *sheet.watermarks;
    if (const auto place = pool.find(name))
        pool.change(*place, {watermark});
    else
        pool.add({watermark});
    pool.save();
}
}  // namespace

void applyOwnWatermark(const CZVUiContext& sheet, const SettingsSource& source) {
    const auto name = source.read(SettingsTree::DevmodeItems, u"Watermarks");
    if (name && !name->empty() && !isDriversOwn(*name)) chooseOwn(sheet, source, *name);
    // The pages that it goes on may be told without it.
    PrivateDevmode& settings = *sheet.storedSettings();
    if (isNoneText(sheet.texts.get(), textIn(settings.watermark.text))) settings.watermarkOn = 0;
}
