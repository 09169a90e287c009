#include "frame/option_items.h"

#include <span>

#include "text.h"

namespace {
constexpr BYTE kPageOrderItem = 104;

std::span<OPTITEM> driverItems(const OEMCUIPPARAM* block) {
    return block && block->pDrvOptItems ? std::span(block->pDrvOptItems, block->cDrvOptItems)
                                        : std::span<OPTITEM>();
}
std::span<OPTITEM> pluginItems(const OEMCUIPPARAM* block) {
    return block && block->pOEMOptItems ? std::span(block->pOEMOptItems, block->cOEMOptItems)
                                        : std::span<OPTITEM>();
}

const char* featureOf(const OPTITEM& item) {
    const auto* const data = reinterpret_cast<const USERDATA*>(item.UserData);
    return data ? data->pKeyWordName : nullptr;
}

bool sameKeyword(std::string_view first, std::string_view second) {
    return std::equal(first.begin(), first.end(), second.begin(), second.end(), [](char a, char b) {
        return upperAscii(static_cast<BYTE>(a)) == upperAscii(static_cast<BYTE>(b));
    });
}

// How many keywords at the front have no name. The paper sources may begin with one such option; otherwise
// every keyword needs its name.
std::optional<std::size_t> keywordsBeforeNames(std::u16string_view feature, std::size_t keywords,
                                               std::size_t names) {
    if (keywords == names) return 0;
    const bool sources = feature == u"InputBin" || feature == u"InputSlot";
    return sources && keywords == names + 1 ? std::optional<std::size_t>(1) : std::nullopt;
}
}  // namespace

const WCHAR* nameOf(const OPTPARAM& option) {
    return IS_INTRESOURCE(option.pData) ? nullptr : option.pData;
}

bool isMarked(const OPTPARAM* option) {
    return option && (option->Flags & OPTPF_OVERLAY_WARNING_ICON);
}

OPTPARAM* optionAt(const OPTITEM& item, LONG index) {
    return index >= 0 && index < optionCount(item) && item.pOptType->pOptParam
               ? &item.pOptType->pOptParam[index]
               : nullptr;
}

std::optional<std::u16string> keywordOf(const OPTITEM& item) {
    const char* const keyword = featureOf(item);
    return keyword ? widen(keyword) : std::nullopt;
}

// --- finding

OptItemStatus OptionItems::find(std::u16string_view feature, OPTITEM*& item) const {
    item = nullptr;
    if (!block || !block->pDrvOptItems) return kOptionBadArgument;
    const auto keyword = narrow(feature);
    if (!keyword) return kOptionNotConverted;
    for (OPTITEM& candidate : driverItems(block)) {
        const char* const name = featureOf(candidate);
        if (!name || !sameKeyword(name, *keyword)) continue;
        item = &candidate;
        return candidate.pOptType ? kOptionDone : kOptionBadArgument;
    }
    return kOptionNotFound;
}

OptItemStatus OptionItems::findById(BYTE id, int n, OPTITEM*& item) const {
    if (!block || !block->pDrvOptItems) return kOptionBadArgument;
    for (OPTITEM& candidate : driverItems(block)) {
        if (candidate.DMPubID != id) continue;
        // Headings have no id either, but no options.
        if (id == DMPUB_NONE && (!candidate.pOptType || n-- != 0)) continue;
        item = &candidate;
        return kOptionDone;
    }
    return kOptionNotFound;
}

OptItemStatus OptionItems::findPluginItem(BYTE id, OPTITEM*& item) const {
    if (!block || !block->pDrvOptItems) return kOptionBadArgument;
    for (OPTITEM& candidate : pluginItems(block)) {
        if (candidate.DMPubID != id) continue;
        item = &candidate;
        return kOptionDone;
    }
    return kOptionNotFound;
}

// --- reading

OptItemStatus OptionItems::readCore(const char* feature, std::u16string& option) const {
    const auto ask = block->poemuiobj->pOemUIProcs->DrvGetDriverSetting;
    DWORD needed = 0, returned = 0;
    ask(block->poemuiobj, feature, nullptr, 0, &needed, &returned);
    std::string answer(std::size_t{needed} + 1, '\0');
    ask(block->poemuiobj, feature, answer.data(), needed, &needed, &returned);
    answer.resize(answer.find('\0'));
    if (answer.empty()) return kOptionNotFound;
    auto wide = widen(answer);
    if (!wide) return kOptionNotConverted;
    option = std::move(*wide);
    return kOptionDone;
}

OptItemStatus OptionItems::read(std::u16string_view feature, std::u16string& option) const {
    if (!hasCore()) return kOptionBadArgument;
    const auto keyword = narrow(feature);
    return keyword ? readCore(keyword->c_str(), option) : kOptionNotConverted;
}

std::optional<std::u16string> OptionItems::option(std::u16string_view feature) const {
    std::u16string current;
    if (read(feature, current) != kOptionDone) return {};
    return current;
}

OptItemStatus OptionItems::selectedIndex(std::u16string_view feature, int& index) const {
    if (!hasCore()) return kOptionBadArgument;
    OPTITEM* item;
    if (const auto status = find(feature, item)) return status;
    std::u16string option, name;
    if (const auto status = read(feature, option)) return status;
    if (const auto status = nameOfKeyword(feature, option, name)) return status;
    for (int i = 0; i < optionCount(*item); ++i) {
        const OPTPARAM* const candidate = optionAt(*item, i);
        if (!candidate || textAt(nameOf(*candidate)) != name) continue;
        index = i;
        return kOptionDone;
    }
    return kOptionNoMatch;
}

std::vector<std::u16string> OptionItems::names(const OPTITEM& item) const {
    std::vector<std::u16string> result;
    for (int i = 0; i < optionCount(item); ++i) {
        const OPTPARAM* const option = optionAt(item, i);
        if (option && nameOf(*option)) result.emplace_back(nameOf(*option));
    }
    return result;
}

OptItemStatus OptionItems::selectedName(BYTE id, std::u16string& name) const {
    if (id == DMPUB_NONE) return kOptionNotFound;
    OPTITEM* item;
    if (const auto status = findById(id, 0, item)) return status;
    const OPTPARAM* const option = optionAt(*item, item->Sel);
    if (!option || !nameOf(*option)) return kOptionNoMatch;
    name = nameOf(*option);
    return kOptionDone;
}

bool OptionItems::hasConflict() const {
    for (const OPTITEM& item : driverItems(block)) {
        // The number of copies names no option.
        if (item.DMPubID == DMPUB_COPIES_COLLATE) continue;
        const bool shown = !IS_INTRESOURCE(item.pName) || item.DMPubID == DMPUB_FORMNAME;
        if (shown && isMarked(optionAt(item, item.Sel))) return true;
    }
    return false;
}

OptItemStatus OptionItems::allFeatures(std::vector<FeatureSetting>& settings) const {
    settings.clear();
    if (!hasCore() || !block->pDrvOptItems) return kOptionBadArgument;
    OptItemStatus last = kOptionDone;
    for (const OPTITEM& item : driverItems(block)) {
        const char* const keyword = featureOf(item);
        if (!keyword) continue;
        FeatureSetting& setting = settings.emplace_back();
        setting.feature = widen(keyword);
        if (!setting.feature) last = kOptionNotConverted;
        std::u16string option;
        if (const auto status = readCore(keyword, option))
            last = status;
        else
            setting.option = std::move(option);
    }
    return last;
}

OptItemStatus OptionItems::standardSettings(std::vector<FeatureSetting>& settings) const {
    settings.clear();
    if (!block) return kOptionBadArgument;
    OPTITEM* item = nullptr;
    const auto add = [&](const WCHAR* name, OptItemStatus found) {
        if (found == kOptionDone) settings.push_back({name, formatText(u"%d", {item->Sel})});
        return found;
    };
    add(u"Copies", findById(DMPUB_COPIES_COLLATE, 0, item));
    const auto last = add(u"PageOrder", findPluginItem(kPageOrderItem, item));
    if (findById(DMPUB_DUPLEX, 0, item) == kOptionDone) return last;
    settings.push_back({u"Duplex", u"NONE"});
    return kOptionDone;
}

// --- reading by trial

OptItemStatus OptionItems::keywords(std::u16string_view feature, std::vector<std::u16string>& options,
                                    DWORD mode) const {
    options.clear();
    if (!hasCore()) return kOptionBadArgument;
    OPTITEM* item;
    if (find(feature, item) != kOptionDone) {
        std::u16string current;
        if (const auto status = read(feature, current)) return status;
        options.push_back(std::move(current));
        return kOptionDone;
    }
    const LONG first = item->Sel;
    OptItemStatus result = kOptionDone;
    for (int i = 0; i < optionCount(*item); ++i) {
        change(*item, i, mode, optionAt(*item, i));
        std::u16string option;
        if (read(feature, option) != kOptionDone) {
            options.clear();
            result = kOptionListIncomplete;
            break;
        }
        options.push_back(std::move(option));
    }
    if (item->Sel != first) change(*item, first, mode, optionAt(*item, first));
    return result;
}

OptItemStatus OptionItems::translate(std::u16string_view feature, std::u16string_view option,
                                     bool fromKeyword, std::u16string& other) const {
    std::vector<std::u16string> options;
    OPTITEM* item;
    if (keywords(feature, options, kDocumentSheet) || find(feature, item)) return kOptionBadArgument;
    const auto all = names(*item);
    const auto unnamed = keywordsBeforeNames(feature, options.size(), all.size());
    if (!unnamed) return kOptionBadArgument;
    for (std::size_t i = 0; i < all.size(); ++i) {
        const std::u16string& keyword = options[i + *unnamed];
        if (!equalNoCase(fromKeyword ? keyword : all[i], option)) continue;
        other = fromKeyword ? all[i] : keyword;
        return kOptionDone;
    }
    return kOptionNoMatch;
}
OptItemStatus OptionItems::nameOfKeyword(std::u16string_view feature, std::u16string_view option,
                                         std::u16string& name) const {
    return translate(feature, option, true, name);
}
OptItemStatus OptionItems::keywordOfName(std::u16string_view feature, std::u16string_view name,
                                         std::u16string& option) const {
    return translate(feature, name, false, option);
}

int OptionItems::indexOfKeyword(std::u16string_view option, std::u16string_view feature,
                                OPTITEM* item) const {
    if (feature.empty() || !hasCore()) return -1;
    if (!item && find(feature, item) != kOptionDone) return -1;
    const LONG first = item->Sel;
    const int count = optionCount(*item);
    int index = 0;
    for (; index < count; ++index) {
        change(*item, index, kDocumentSheet, optionAt(*item, index));
        std::u16string current;
        if (read(feature, current) == kOptionDone && equalNoCase(current, option)) break;
    }
    const LONG previous = item->Sel;
    if (previous != first) {
        item->Sel = first;
        item->Flags |= OPTIF_CHANGED;
    }
    tellCore(*item, previous, kDocumentSheet, optionAt(*item, first));
    return index;
}

// --- changing

// The core sets conflict marks itself. A mark on the option to select would make it refuse, so it is lifted
// for the call and put back.
void OptionItems::tellCore(OPTITEM& item, LONG previous, DWORD mode, OPTPARAM* unmarked) const {
    const bool marked = isMarked(unmarked);
    if (marked) unmarked->Flags &= static_cast<BYTE>(~OPTPF_OVERLAY_WARNING_ICON);
    block->poemuiobj->pOemUIProcs->DrvUpdateUISetting(block->poemuiobj, &item, static_cast<DWORD>(previous),
                                                      mode);
    if (marked) unmarked->Flags |= OPTPF_OVERLAY_WARNING_ICON;
}

void OptionItems::change(OPTITEM& item, LONG selection, DWORD mode, OPTPARAM* unmarked) const {
    const LONG previous = item.Sel;
    item.Sel = selection;
    item.Flags |= OPTIF_CHANGED;
    tellCore(item, previous, mode, unmarked);
}

OptItemStatus OptionItems::apply(OPTITEM& item, const ItemChange& change) const {
    if (!hasCore() || (change.select && !optionAt(item, *change.select))) return kOptionBadArgument;
    const LONG previous = change.previous.value_or(item.Sel);
    if (change.select) item.Sel = *change.select;
    item.Flags = (item.Flags & ~change.clear) | change.set;
    tellCore(item, previous, change.mode, change.unmarked ? optionAt(item, *change.unmarked) : nullptr);
    return kOptionDone;
}

OptItemStatus OptionItems::select(std::u16string_view feature, int index, DWORD mode) const {
    if (!hasCore()) return kOptionBadArgument;
    OPTITEM* item;
    if (const auto status = find(feature, item)) return status;
    if (index < 0 || index >= optionCount(*item)) return kOptionBadArgument;
    if (index != item->Sel) change(*item, index, mode, optionAt(*item, index));
    return kOptionDone;
}

OptItemStatus OptionItems::select(std::u16string_view feature, std::u16string_view option, DWORD mode,
                                  bool* matched) const {
    if (matched) *matched = false;
    if (!hasCore()) return kOptionBadArgument;
    OPTITEM* item;
    if (const auto status = find(feature, item)) return status;
    const LONG first = item->Sel;
    OptItemStatus last = kOptionDone;
    for (int i = 0; i < optionCount(*item); ++i) {
        change(*item, i, mode, optionAt(*item, i));
        std::u16string current;
        last = read(feature, current);
        if (last != kOptionDone || !equalNoCase(current, option)) continue;
        if (matched) *matched = true;
        return kOptionDone;
    }
    if (item->Sel != first) change(*item, first, mode, nullptr);
    return last;
}

OptItemStatus OptionItems::selectByName(OPTITEM* item, std::u16string_view name, DWORD mode) const {
    if (!hasCore() || !item || !item->pOptType) return kOptionBadArgument;
    for (int i = 0; i < optionCount(*item); ++i) {
        OPTPARAM* const option = optionAt(*item, i);
        if (!option || !nameOf(*option) || nameOf(*option) != name) continue;
        item->Sel = i;
        tellCore(*item, 0, mode, option);
        return kOptionDone;
    }
    return kOptionNoMatch;
}

OptItemStatus OptionItems::setSelectionById(BYTE id, int n, LONG index, bool unmarkCopies) const {
    if (!hasCore()) return kOptionBadArgument;
    OPTITEM* item;
    if (const auto status = findById(id, n, item)) return status;
    const bool copies = id == DMPUB_COPIES_COLLATE;
    OPTPARAM* const option = optionAt(*item, index);
    if (copies || (option && index != item->Sel))
        change(*item, index, kDocumentSheet, copies && !unmarkCopies ? nullptr : option);
    return kOptionDone;
}

OptItemStatus OptionItems::selectById(BYTE id, int n, LONG index) const {
    return setSelectionById(id, n, index, false);
}
OptItemStatus OptionItems::selectByIdAndNotify(BYTE id, int n, LONG index) const {
    return setSelectionById(id, n, index, true);
}

OptItemStatus OptionItems::addFlag(OPTITEM& item, DWORD flag, OptItemStatus already, DWORD mode) const {
    if (item.Flags & flag) return already;
    item.Flags |= flag;
    tellCore(item, item.Sel, mode, nullptr);
    return kOptionDone;
}

OptItemStatus OptionItems::hide(std::u16string_view feature, DWORD mode) const {
    if (!hasCore()) return kOptionBadArgument;
    OPTITEM* item;
    const auto status = find(feature, item);
    return status ? status : addFlag(*item, OPTIF_HIDE, kOptionAlreadyHidden, mode);
}

OptItemStatus OptionItems::disable(std::u16string_view feature, DWORD mode) const {
    if (!hasCore()) return kOptionBadArgument;
    OPTITEM* item;
    const auto status = find(feature, item);
    return status ? status : addFlag(*item, OPTIF_DISABLED, kOptionAlreadyDisabled, mode);
}

OptItemStatus OptionItems::hideById(BYTE id, int n) const {
    if (!hasCore()) return kOptionBadArgument;
    OPTITEM* item;
    const auto status = findById(id, n, item);
    return status ? status : addFlag(*item, OPTIF_HIDE, kOptionAlreadyHidden, kDocumentSheet);
}

OptItemStatus OptionItems::disableById(BYTE id, int n) const {
    if (!hasCore()) return kOptionBadArgument;
    OPTITEM* item;
    const auto status = findById(id, n, item);
    return status ? status : addFlag(*item, OPTIF_DISABLED, kOptionAlreadyDisabled, kDocumentSheet);
}

OptItemStatus OptionItems::hideOptionById(BYTE id, int n, int index) const {
    if (!hasCore()) return kOptionBadArgument;
    OPTITEM* item;
    if (const auto status = findById(id, n, item)) return status;
    OPTPARAM* const option = optionAt(*item, index);
    if (!option) return kOptionBadArgument;
    if (option->Flags & (OPTPF_HIDE | OPTPF_OVERLAY_WARNING_ICON)) return kOptionAlreadyHidden;
    option->Flags |= OPTPF_HIDE;
    tellCore(*item, item->Sel, kDocumentSheet, nullptr);
    return kOptionDone;
}
