// The parts of the common service object that hand out lists: options and what the device offers.
#include "frame/czv_common.h"
#include "frame/device_lists.h"
#include "text.h"

namespace {
DWORD handOut(OptItemStatus status, std::u16string_view text, WCHAR** out) {
    if (!out) return kOptionBadArgument;
    *out = nullptr;
    if (status != kOptionDone) return status;
    *out = localText(text).release();
    return *out ? kOptionDone : kOptionNoMemory;
}

// A missing text leaves its place empty. Null when memory is short.
template <class Texts, class TextOf>
WCHAR** listOf(const Texts& texts, TextOf textOf) {
    auto list = localBlock<WCHAR*>(texts.size() * sizeof(WCHAR*));
    if (!list) return nullptr;
    DWORD place = 0;
    for (const auto& entry : texts) {
        const std::optional<std::u16string> text = textOf(entry);
        if (text && !(list.get()[place] = localText(*text).release())) {
            CZVCommon::VFreeStringArray(list.release(), place);
            return nullptr;
        }
        ++place;
    }
    return list.release();
}

DWORD handOut(OptItemStatus status, const std::vector<std::u16string>& texts, WCHAR*** list, DWORD* count) {
    if (!list || !count) return kOptionBadArgument;
    *list = nullptr;
    *count = 0;
    if (status != kOptionDone) return status;
    *list = listOf(texts, [](const std::u16string& text) { return std::optional(text); });
    if (!*list) return kOptionNoMemory;
    *count = static_cast<DWORD>(texts.size());
    return kOptionDone;
}

DWORD handOut(OptItemStatus status, const std::vector<FeatureSetting>& settings, WCHAR*** names,
              WCHAR*** values, DWORD* count) {
    if (!names || !values || !count) return kOptionBadArgument;
    *names = *values = nullptr;
    *count = 0;
    if (status == kOptionBadArgument) return status;
    *names = listOf(settings, [](const FeatureSetting& setting) { return setting.feature; });
    *values =
        *names ? listOf(settings, [](const FeatureSetting& setting) { return setting.option; }) : nullptr;
    if (!*values) {
        CZVCommon::VFreeStringArray(*names, static_cast<DWORD>(settings.size()));
        *names = nullptr;
        return kOptionNoMemory;
    }
    *count = static_cast<DWORD>(settings.size());
    return status;
}

template <class Entry>
BOOL deviceList(DeviceListKind kind, const WCHAR* device, const WCHAR* port, DEVMODEW* devmode, DWORD* count,
                Entry** entries) {
    const auto list = readDeviceList(kind, device, port, devmode);
    if (!list) return FALSE;
    *count = list->count;
    *entries = static_cast<Entry*>(list->entries);
    return TRUE;
}
}  // namespace

// --- options

DWORD CZVCommon::DWFindDriverItem(Block block, const WCHAR* feature, OPTITEM** item) {
    return OptionItems(block).find(textAt(feature), *item);
}
DWORD CZVCommon::DWFindDriverItemById(Block block, BYTE id, int n, OPTITEM** item) {
    return OptionItems(block).findById(id, n, *item);
}
DWORD CZVCommon::DWFindPluginItem(Block block, BYTE id, OPTITEM** item) {
    return OptionItems(block).findPluginItem(id, *item);
}

DWORD CZVCommon::DWGetFeatureOption(Block block, const WCHAR* feature, WCHAR** option) {
    std::u16string text;
    const auto status = OptionItems(block).read(textAt(feature), text);
    return handOut(status, text, option);
}
DWORD CZVCommon::DWGetFeatureSelectionIndex(Block block, const WCHAR* feature, int* index) {
    return OptionItems(block).selectedIndex(textAt(feature), *index);
}
DWORD CZVCommon::DWGetFeatureOptionKeywords(Block block, const WCHAR* feature, WCHAR*** options, DWORD* count,
                                            DWORD mode) {
    std::vector<std::u16string> texts;
    const auto status = OptionItems(block).keywords(textAt(feature), texts, mode);
    return handOut(status, texts, options, count);
}
DWORD CZVCommon::DWGetFeatureOptionNames(Block block, const WCHAR* feature, WCHAR*** names, DWORD* count) {
    OPTITEM* item;
    const auto status = OptionItems(block).find(textAt(feature), item);
    return handOut(status, status ? std::vector<std::u16string>() : OptionItems(block).names(*item), names,
                   count);
}
DWORD CZVCommon::DWGetItemOptionNamesById(Block block, BYTE id, int n, WCHAR*** names, DWORD* count) {
    OPTITEM* item;
    const auto status = OptionItems(block).findById(id, n, item);
    return handOut(status, status ? std::vector<std::u16string>() : OptionItems(block).names(*item), names,
                   count);
}
DWORD CZVCommon::DWGetSelectedOptionNameById(Block block, BYTE id, WCHAR** name) {
    std::u16string text;
    const auto status = OptionItems(block).selectedName(id, text);
    return handOut(status, text, name);
}
DWORD CZVCommon::DWGetOptionNameFromKeyword(Block block, const WCHAR* feature, const WCHAR* option,
                                            WCHAR** name) {
    std::u16string text;
    const auto status = OptionItems(block).nameOfKeyword(textAt(feature), textAt(option), text);
    return handOut(status, text, name);
}
DWORD CZVCommon::DWGetOptionKeywordFromName(Block block, const WCHAR* feature, const WCHAR* name,
                                            WCHAR** option) {
    std::u16string text;
    const auto status = OptionItems(block).keywordOfName(textAt(feature), textAt(name), text);
    return handOut(status, text, option);
}
BOOL CZVCommon::BHasConflictWarning(Block block) {
    return OptionItems(block).hasConflict();
}
DWORD CZVCommon::DWGetAllFeatureSettings(Block block, WCHAR*** features, WCHAR*** options, DWORD* count) {
    std::vector<FeatureSetting> settings;
    const auto status = OptionItems(block).allFeatures(settings);
    return handOut(status, settings, features, options, count);
}
DWORD CZVCommon::DWGetStandardSettings(Block block, WCHAR*** names, WCHAR*** values, DWORD* count) {
    std::vector<FeatureSetting> settings;
    const auto status = OptionItems(block).standardSettings(settings);
    return handOut(status, settings, names, values, count);
}
DWORD CZVCommon::DWSetFeatureSelection(Block block, const WCHAR* feature, int index, DWORD mode) {
    return OptionItems(block).select(textAt(feature), index, mode);
}
DWORD CZVCommon::DWSelectFeatureOption(Block block, const WCHAR* feature, const WCHAR* option, DWORD mode) {
    return OptionItems(block).select(textAt(feature), textAt(option), mode);
}
DWORD CZVCommon::DWSelectItemOptionByName(Block block, OPTITEM* item, const WCHAR* name, DWORD mode) {
    return name ? OptionItems(block).selectByName(item, name, mode) : kOptionBadArgument;
}
DWORD CZVCommon::DWSetItemSelectionById(Block block, BYTE id, int n, int index) {
    return OptionItems(block).selectById(id, n, index);
}
DWORD CZVCommon::DWSetItemSelectionByIdAndNotify(Block block, BYTE id, int n, int index) {
    return OptionItems(block).selectByIdAndNotify(id, n, index);
}
DWORD CZVCommon::DWHideDriverItem(Block block, const WCHAR* feature, DWORD mode) {
    return OptionItems(block).hide(textAt(feature), mode);
}
DWORD CZVCommon::DWDisableDriverItem(Block block, const WCHAR* feature, DWORD mode) {
    return OptionItems(block).disable(textAt(feature), mode);
}
DWORD CZVCommon::DWHideDriverItemById(Block block, BYTE id, int n) {
    return OptionItems(block).hideById(id, n);
}
DWORD CZVCommon::DWDisableDriverItemById(Block block, BYTE id, int n) {
    return OptionItems(block).disableById(id, n);
}
DWORD CZVCommon::DWHideItemOptionById(Block block, BYTE id, int n, int index) {
    return OptionItems(block).hideOptionById(id, n, index);
}
int CZVCommon::IGetOptionIndexByKeyword(Block block, const WCHAR* option, const WCHAR* feature,
                                        OPTITEM* item) {
    return OptionItems(block).indexOfKeyword(textAt(option), textAt(feature), item);
}

int CZVCommon::IGetComboOptionIndex(int entry, HWND combo, const OPTITEM* item) {
    const auto text = comboText(combo, entry);
    if (!text || !item) return -1;
    for (int i = 0; i < optionCount(*item); ++i) {
        const OPTPARAM* const option = optionAt(*item, i);
        if (!option || !option->pData) return -1;
        if (nameOf(*option) && nameOf(*option) == *text) return i;
    }
    return -1;
}

// --- conversions

BOOL CZVCommon::BWideToMultiByte(const WCHAR* text, char** converted, UINT codePage) {
    const auto result = text ? narrow(text, codePage) : std::nullopt;
    auto copy = result ? localBlock<char>(result->size() + 1) : nullptr;
    if (!copy) return FALSE;
    result->copy(copy.get(), result->size());
    *converted = copy.release();
    return TRUE;
}
BOOL CZVCommon::BMultiByteToWide(const char* text, WCHAR** converted, UINT codePage) {
    const auto result = text ? widen(text, codePage) : std::nullopt;
    auto copy = result ? localText(*result) : nullptr;
    if (!copy) return FALSE;
    *converted = copy.release();
    return TRUE;
}
void CZVCommon::VFreeStringArray(WCHAR** list, DWORD count) {
    for (DWORD i = 0; list && i < count; ++i) LocalFree(list[i]);
    LocalFree(list);
}

// --- device lists

BOOL CZVCommon::BGetPaperSizeNames(const WCHAR* device, const WCHAR* port, DEVMODEW* devmode, DWORD* count,
                                   WCHAR** names) {
    return deviceList(DeviceListKind::PaperNames, device, port, devmode, count, names);
}
BOOL CZVCommon::BGetPaperSizes(const WCHAR* device, const WCHAR* port, DEVMODEW* devmode, DWORD* count,
                               POINT** sizes) {
    return deviceList(DeviceListKind::PaperSizes, device, port, devmode, count, sizes);
}
BOOL CZVCommon::BGetPaperSizeIndices(const WCHAR* device, const WCHAR* port, DEVMODEW* devmode, DWORD* count,
                                     WORD** papers) {
    return deviceList(DeviceListKind::Papers, device, port, devmode, count, papers);
}
BOOL CZVCommon::BGetPaperSourceNames(const WCHAR* device, const WCHAR* port, DEVMODEW* devmode, DWORD* count,
                                     WCHAR** names) {
    return deviceList(DeviceListKind::SourceNames, device, port, devmode, count, names);
}
BOOL CZVCommon::BGetPaperSourceIndices(const WCHAR* device, const WCHAR* port, DEVMODEW* devmode,
                                       DWORD* count, WORD** sources) {
    return deviceList(DeviceListKind::Sources, device, port, devmode, count, sources);
}
BOOL CZVCommon::BGetMediaTypeNames(const WCHAR* device, const WCHAR* port, DEVMODEW* devmode, DWORD* count,
                                   WCHAR** names) {
    return deviceList(DeviceListKind::MediaNames, device, port, devmode, count, names);
}
BOOL CZVCommon::BGetMediaTypeIndices(const WCHAR* device, const WCHAR* port, DEVMODEW* devmode, DWORD* count,
                                     DWORD** types) {
    return deviceList(DeviceListKind::MediaTypes, device, port, devmode, count, types);
}
