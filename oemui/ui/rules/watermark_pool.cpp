#include "rules/watermark_pool.h"

#include <algorithm>

#include "byte_stream.h"
#include "printer_data.h"
#include "rules/layout/layout_choices.h"
#include "settings/pool_store.h"
#include "settings/turn.h"
#include "string_table.h"
#include "text.h"
#include "texts/language_table.h"
#include "texts/paper_texts.h"

namespace {
constexpr WCHAR kKey[] = u"ZVPresetRoot\\WatermarkPoolData";
constexpr WCHAR kValue[] = u"WatermarkPool:";

enum : int { kNoneText = 874, kDraft = 878, kConfidential = 879, kSample = 880 };
constexpr int kBuiltIns[] = {kNoneText, kConfidential, kDraft, kSample};
enum Looks : int { kDiagonal = 0, kVeryLight = 1, kRegular = 0, kBold = 1, kGray = 0 };

// --- as they are stored: the colour of a background that no version prints stands behind others

constexpr std::uint32_t kBackground = 0x00C0C0C0;

std::vector<BYTE> bytesOf(const WatermarkRecord& watermark) {
    std::vector<BYTE> bytes(sizeof watermark);
    ByteWriter writer(bytes);
    for (const auto* const text : {&watermark.name, &watermark.text, &watermark.face})
        writer.text(textIn(*text));
    writer.word(static_cast<std::uint16_t>(watermark.angle));
    writer.word(static_cast<std::uint16_t>(watermark.size));
    for (const std::int32_t value : {watermark.angleMode, watermark.shade, watermark.style})
        writer.byte(static_cast<std::uint8_t>(value));
    writer.dword(kBackground);
    writer.word(static_cast<std::uint16_t>(watermark.colour));
    writer.dword(kBackground);
    return bytes;
}

/// Nothing for a value that is none of ours, or lacks its end.
std::optional<Watermark> watermarkIn(std::span<const BYTE> bytes) {
    Watermark watermark{};
    ByteReader reader(bytes);
    for (auto* const text : {&watermark.name, &watermark.text, &watermark.face})
        copyText(*text, reader.text());
    const auto number = [](std::uint32_t stored, int least, int most) {
        return static_cast<std::int32_t>(std::clamp<std::int64_t>(stored, least, most));
    };
    watermark.angle = number(reader.dword(), 0, 360);
    watermark.size = number(reader.dword(), 1, 999);
    watermark.angleMode = number(reader.byte(), 0, 2);
    watermark.shade = number(reader.byte(), 0, 8);
    watermark.style = number(reader.byte(), 0, 3);
    reader.dword();
    watermark.colour = number(reader.dword(), 0, 6);
    if (reader.failed() || !*watermark.name) return {};
    return watermark;
}

bool contains(std::span<const std::u16string> texts, std::u16string_view wanted) {
    return std::ranges::find(texts, wanted) != texts.end();
}

/// Those of an older driver, which nobody reads any more.
void removeOldOnes(HANDLE printer) {
    constexpr WCHAR kCount[] = u"ZVWMREGDATA";
    constexpr DWORD kMost = 100;
    const auto count = readPrinterNumber(printer, nullptr, kCount);
    if (!count) return;
    for (DWORD i = 0; i < std::min(*count, kMost); ++i)
        DeletePrinterDataW(printer, formatText(u"ZVWATERMARKDATA%d", {i}).data());
    DeletePrinterDataW(printer, const_cast<WCHAR*>(kCount));
}

UserStore storeOf(const CZVUiContext& sheet) {
    return {sheet.core->hPrinter, sheet.core->pPrinterName, sheet.core->pPublicDM};
}
}  // namespace

// --- reading

const std::vector<WatermarkPool::Entry>& WatermarkPool::entries() {
    if (all.empty()) read();
    return all;
}

void WatermarkPool::read() {
    all.push_back({builtIn(kNoneText)});
    if (!sheet.core) return;
    const UserStore store = storeOf(sheet);
    const PoolStore pool(store, kKey, kValue);
    isPerUser = store.isPerUser();
    const std::vector<PoolValue> printers = pool.printers();
    take(printers, !isPerUser);
    take(pool.users(), true);
    if (!printers.empty() || isPerUser) return;
    addBuiltIns();
    if (!save()) all.resize(1);
}

void WatermarkPool::readAgain() {
    if (!hasChanged()) return all.clear();
    const UserStore store = storeOf(sheet);
    const PoolStore pool(store, kKey, kValue);
    take(pool.printers(), !isPerUser);
    take(pool.users(), true);
}

/// Of two that have the same name, the first is there; both stay stored.
void WatermarkPool::take(std::span<const PoolValue> values, bool isOwn) {
    for (const PoolValue& value : values) {
        const auto stored = watermarkIn(value.bytes);
        if (!stored || all.size() >= kMost) continue;
        const std::u16string_view name = textIn(stored->name);
        const auto isStored = [&](const Entry& entry) {
            return entry.stored && textIn(entry.stored->name) == name;
        };
        if (contains(removed, name) || std::ranges::any_of(all, isStored)) continue;
        if (isNoneText(sheet.texts.get(), name))
            all[kNone].stored = stored;
        else
            all.push_back({*stored, isOwn, stored});
    }
}

std::optional<std::size_t> WatermarkPool::find(std::u16string_view name) {
    const auto placeOf = [&](auto isWanted) -> std::optional<std::size_t> {
        const auto entry = std::ranges::find_if(
            entries(), [&](const Entry& each) { return isWanted(textIn(each.watermark.name)); });
        return entry == all.end() ? std::nullopt
                                  : std::optional(static_cast<std::size_t>(entry - all.begin()));
    };
    if (const auto place = placeOf([&](std::u16string_view each) { return each == name; })) return place;
    for (const int text : kBuiltIns) {
        const auto isTranslation = [&](std::u16string_view each) {
            return isTextInAnyLanguage(sheet.texts.get(), text, each);
        };
        if (isTranslation(name)) return placeOf(isTranslation);
    }
    return {};
}

// --- changing

std::u16string WatermarkPool::freeName(std::u16string_view wanted, const Entry* but) const {
    const auto isTaken = [&](std::u16string_view name) {
        return std::ranges::any_of(
            all, [&](const Entry& entry) { return &entry != but && textIn(entry.watermark.name) == name; });
    };
    std::u16string name(wanted);
    for (int number = 2; isTaken(name); ++number) name = formatText(u"%s #%d", {wanted, number});
    return name;
}

std::size_t WatermarkPool::add(const Watermark& watermark) {
    entries();
    all.emplace_back();
    change(all.size() - 1, watermark);
    return all.size() - 1;
}

void WatermarkPool::change(std::size_t place, const Watermark& watermark) {
    Entry& entry = all[place];
    entry.watermark = watermark;
    copyText(entry.watermark.name, freeName(textIn(watermark.name), &entry));
}

void WatermarkPool::remove(std::size_t place) {
    if (const auto& stored = all[place].stored) removed.emplace_back(textIn(stored->name));
    all.erase(all.begin() + static_cast<std::ptrdiff_t>(place));
}

Watermark WatermarkPool::builtIn(int text) const {
    constexpr int kConfidentialSize = 0, kDraftSize = 1, kSampleSize = 2, kUsualSize = -1;
    Watermark watermark{};
    watermark.angle = 52;
    watermark.size = watermarkFontSize(text == kConfidential ? kConfidentialSize
                                       : text == kDraft      ? kDraftSize
                                       : text == kSample     ? kSampleSize
                                                             : kUsualSize);
    watermark.angleMode = kDiagonal;
    watermark.shade = kVeryLight;
    watermark.style = text == kNoneText ? kRegular : kBold;
    watermark.colour = kGray;
    copyText(watermark.name, sheet.text(text));
    copyText(watermark.text, sheet.text(text));
    copyText(watermark.face, watermarkFontName(sheet.texts.get()));
    return watermark;
}

void WatermarkPool::addBuiltIns() {
    for (const int text : kBuiltIns)
        if (!isFull() && !find(sheet.text(text))) add(builtIn(text));
}

// --- saving

/// The one for none is written with others where there is none yet, and then left alone: each user sees it in
/// his own language.
bool WatermarkPool::isChanged(const Entry& entry) const {
    if (&entry == &all[kNone]) return !isPerUser && !entry.stored;
    return entry.isOwn && !(entry.stored && bytesOf(entry.watermark) == bytesOf(*entry.stored));
}

bool WatermarkPool::hasChanged() const {
    return !removed.empty() || std::ranges::any_of(all, [&](const Entry& entry) {
        return &entry != &all[kNone] && isChanged(entry);
    });
}

bool WatermarkPool::save() {
    if (!hasChanged()) return true;
    const Turn turn(u"ZVWatermarks", sheet.core->pPrinterName);
    const UserStore store = storeOf(sheet);
    if (!turn || store.isPerUser() != isPerUser) return false;
    const PoolStore pool(store, kKey, kValue);
    const std::vector<PoolValue> values = isPerUser ? pool.users() : pool.printers();
    take(values, true);
    std::vector<Entry*> changed;
    for (Entry& entry : all) {
        if (!isChanged(entry)) continue;
        copyText(entry.watermark.name, freeName(textIn(entry.watermark.name), &entry));
        changed.push_back(&entry);
    }
    std::vector<std::vector<BYTE>> records;
    for (const PoolValue& value : values) {
        const auto stored = watermarkIn(value.bytes);
        const std::u16string_view name = stored ? textIn(stored->name) : std::u16string_view();
        if (contains(removed, name)) continue;
        const auto ours = std::ranges::find_if(changed, [&](const Entry* entry) {
            return entry->stored && textIn(entry->stored->name) == name;
        });
        records.push_back(ours == changed.end() ? value.bytes : bytesOf((*ours)->watermark));
        if (ours != changed.end()) changed.erase(ours);
    }
    for (const Entry* const entry : changed) records.push_back(bytesOf(entry->watermark));
    if (!pool.replace(records)) return false;
    for (Entry& entry : all)
        if (entry.isOwn) entry.stored = entry.watermark;
    removed.clear();
    return true;
}

// --- for the open sheet

void putWatermark(CZVUiContext& sheet, std::size_t place) {
    PrivateDevmode& settings = sheet.workingSettings;
    settings.watermark = sheet.watermarks->entries()[place].watermark;
    settings.watermarkIndex = static_cast<std::int32_t>(place);
    settings.watermarkOn = place != WatermarkPool::kNone;
    if (!settings.watermarkOn) settings.firstPageOnly = 0;
}

void chooseWatermark(CZVUiContext& sheet, std::size_t place) {
    putWatermark(sheet, place);
    if (place != WatermarkPool::kNone) makeRoomFor(sheet, LayoutChoice::Watermark);
}

std::size_t chosenWatermark(const CZVUiContext& sheet) {
    const PrivateDevmode& settings = sheet.workingSettings;
    const auto place =
        settings.watermarkOn ? sheet.watermarks->find(textIn(settings.watermark.name)) : std::nullopt;
    return place.value_or(WatermarkPool::kNone);
}

void dropUnknownWatermark(CZVUiContext& sheet) {
    const PrivateDevmode& settings = sheet.workingSettings;
    if (settings.watermarkOn && !sheet.watermarks->find(textIn(settings.watermark.name)))
        chooseWatermark(sheet, WatermarkPool::kNone);
}

void setUpWatermarks(const CZVUiContext& sheet) {
    WatermarkPool& pool = *sheet.watermarks;
    pool.addBuiltIns();
    Watermark first{sheet.workingSettings.watermark};
    const auto place = sheet.workingSettings.watermarkOn ? pool.find(textIn(first.name)) : std::nullopt;
    if (place && *place != WatermarkPool::kNone) {
        copyText(first.name, textIn(pool.entries()[*place].watermark.name));
        pool.change(*place, first);
    }
    pool.save();
    removeOldOnes(sheet.core->hPrinter);
}
