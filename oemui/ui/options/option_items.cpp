/*
 * Finds items in the arrays of one core call, reads current options from the core by keyword, and
 * writes changes into the items. Searches go through the locate functions, which give null for
 * what isn't there, and the public functions turn that into nothing or false. A change is first
 * written to the item and then passes through tellCore, because the core is handed the item itself
 * and has to find the new state in it. The functions that talk to the core expect hasCore() to
 * have been checked by their callers. The printer's language, once found, is kept, since it
 * decides which keyword a feature has.
 */
#include "options/option_items.h"

#include <objbase.h>

#include <algorithm>

#include "text.h"

namespace {
constexpr BYTE kPageOrderItem = 104;

// Gives an empty span without parameters or items, so the loops over it need no check.
std::span<OPTITEM> driverItems(const OEMCUIPPARAM* core) {
    return core && core->pDrvOptItems ? std::span(core->pDrvOptItems, core->cDrvOptItems)
                                      : std::span<OPTITEM>();
}
std::span<OPTITEM> pluginItems(const OEMCUIPPARAM* core) {
    return core && core->pOEMOptItems ? std::span(core->pOEMOptItems, core->cOEMOptItems)
                                      : std::span<OPTITEM>();
}

// Null for an item without user data as well as for one whose data names no keyword.
const char* featureOf(const OPTITEM& item) {
    const auto* const data = reinterpret_cast<const USERDATA*>(item.UserData);
    return data ? data->pKeyWordName : nullptr;
}

bool sameKeyword(std::string_view first, std::string_view second) {
    return std::equal(first.begin(), first.end(), second.begin(), second.end(), [](char a, char b) {
        // Without the detour over BYTE, characters above 127 could arrive in upperAscii as
        // negative values where char is signed.
        return upperAscii(static_cast<BYTE>(a)) == upperAscii(static_cast<BYTE>(b));
    });
}

// In the order of Pdl.
constexpr std::u16string_view kLanguages[] = {u"INVALID_PDL", u"PDL_PCL5", u"PDL_PCL6",
                                              u"PDL_PS",      u"PDL_PCL3", u"PDL_ZVGL2"};
}  // namespace

std::optional<std::vector<std::u16string>> listedOptions(IPrintCoreHelper* core, Feature feature) {
    const auto keyword = narrow(keywordOf(feature));
    LPCSTR* options = nullptr;
    DWORD count = 0;
    if (!core || !keyword || FAILED(core->EnumOptions(keyword->c_str(), &options, &count))) return {};
    std::vector<std::u16string> keywords;
    // A keyword that can't be converted stays in the list as an empty text, so that the places
    // still match the core's.
    for (DWORD i = 0; i < count; ++i) keywords.push_back(widen(options[i]).value_or(u""));
    // The array is the caller's to free; by now the keywords have been copied.
    CoTaskMemFree(options);
    return keywords;
}

const WCHAR* nameOf(const OPTPARAM& option) {
    // A resource number is stored in the pointer itself, as a value below 65536, and must not be
    // read as text. Null passes the same test.
    return IS_INTRESOURCE(option.pData) ? nullptr : option.pData;
}

bool isMarked(const OPTPARAM* option) {
    return option && (option->Flags & OPTPF_OVERLAY_WARNING_ICON);
}

bool isInConflict(const OPTITEM* item) {
    return item && isMarked(optionAt(*item, item->Sel));
}

// The one place that checks an index, for both forms of optionAt. It also covers items without a
// type or options, so callers may pass any Sel, even that of an item where it is a number and no
// place.
static OPTPARAM* optionOf(const OPTITEM& item, LONG index) {
    return index >= 0 && index < optionCount(item) && item.pOptType->pOptParam
               ? &item.pOptType->pOptParam[index]
               : nullptr;
}
OPTPARAM* optionAt(OPTITEM& item, LONG index) {
    return optionOf(item, index);
}
const OPTPARAM* optionAt(const OPTITEM& item, LONG index) {
    return optionOf(item, index);
}
std::optional<int> optionNamed(const OPTITEM& item, std::u16string_view name) {
    // An empty name ends the loop at once, or it could match an option that has no text.
    for (int i = 0; i < optionCount(item) && !name.empty(); ++i)
        if (const OPTPARAM* const option = optionAt(item, i);
            option && equalNoCase(textAt(nameOf(*option)), name))
            return i;
    return {};
}

std::optional<std::u16string> keywordOf(const OPTITEM& item) {
    const char* const keyword = featureOf(item);
    return keyword ? widen(keyword) : std::nullopt;
}
// featureNamed knows both keywords of a feature, so the item is recognised without asking for the
// printer's language.
bool isFeature(const OPTITEM* item, Feature feature) {
    const auto keyword = item ? keywordOf(*item) : std::nullopt;
    return keyword && featureNamed(*keyword) == feature;
}

// The place in kLanguages is the value: "PDL_PS" stands at 3 and gives 3. A language that isn't
// found, or the first entry, leaves 0, and the driver is asked again next time. PDLType must have
// only one keyword in the table: with two, option() would come back here through keywordFor and
// never end.
int OptionItems::pdl() const {
    if (knownPdl != 0) return knownPdl;
    const auto language = option(Feature::PDLType);
    const auto* const place = std::find(std::begin(kLanguages), std::end(kLanguages), language.value_or(u""));
    if (place != std::end(kLanguages)) knownPdl = static_cast<int>(place - kLanguages);
    return knownPdl;
}

// --- finding

static OPTITEM* itemOf(const OEMCUIPPARAM* core, std::u16string_view keyword) {
    const auto wanted = narrow(keyword);
    for (OPTITEM& item : driverItems(core)) {
        const char* const name = wanted ? featureOf(item) : nullptr;
        if (name && sameKeyword(name, *wanted)) return &item;
    }
    return nullptr;
}

OPTITEM* OptionItems::locate(const FeatureName& feature) const {
    OPTITEM* const item = itemOf(core, keywordFor(feature));
    // An item without a type counts as missing, so whoever gets one from here can rely on
    // pOptType.
    return item && item->pOptType ? item : nullptr;
}

// The count n matters only for id 0. With n = 1 the first such item that has options lowers n to 0
// and is passed over, and the second is returned. For other ids the first match is the answer.
OPTITEM* OptionItems::locateById(BYTE id, int n) const {
    for (OPTITEM& item : driverItems(core)) {
        if (item.DMPubID != id) continue;
        // Headings have no id either, but no options.
        if (id == DMPUB_NONE && (!item.pOptType || n-- != 0)) continue;
        return &item;
    }
    return nullptr;
}

OPTITEM* OptionItems::locatePluginItem(BYTE id) const {
    for (OPTITEM& item : pluginItems(core))
        if (item.DMPubID == id) return &item;
    return nullptr;
}

// Compares addresses only and never looks into the wanted item, so a pointer from another tree
// does no harm here and gives null. It also turns a const pointer from a question into one that
// can be written to.
OPTITEM* OptionItems::own(const OPTITEM* wanted) const {
    for (const auto items : {driverItems(core), pluginItems(core)})
        for (OPTITEM& item : items)
            if (&item == wanted) return &item;
    return nullptr;
}

// --- reading

std::optional<std::u16string> OptionItems::readCore(const char* feature) const {
    const auto ask = core->poemuiobj->pOemUIProcs->DrvGetDriverSetting;
    DWORD needed = 0, returned = 0;
    // The first call has no buffer and only asks for the size; the second fetches the text.
    ask(core->poemuiobj, feature, nullptr, 0, &needed, &returned);
    // The extra zero at the end lies outside the size told to the core, so the search for the end
    // below always finds one. If a call fails and writes nothing, the answer is empty and becomes
    // nothing.
    std::string answer(std::size_t{needed} + 1, '\0');
    ask(core->poemuiobj, feature, answer.data(), needed, &needed, &returned);
    answer.resize(answer.find('\0'));
    return answer.empty() ? std::nullopt : widen(answer);
}

std::optional<std::u16string> OptionItems::option(FeatureName feature) const {
    const auto keyword = hasCore() ? narrow(keywordFor(feature)) : std::nullopt;
    return keyword ? readCore(keyword->c_str()) : std::nullopt;
}

// Goes from the core's current keyword to the name that people see and looks for that among the
// options, without using the item's Sel. Of several options with the same name it gives the first.
std::optional<int> OptionItems::selectedIndex(FeatureName feature) const {
    const OPTITEM* const item = find(feature);
    const auto current = item ? option(feature) : std::nullopt;
    const auto name = current ? nameOfKeyword(feature, *current) : std::nullopt;
    for (int i = 0; name && i < optionCount(*item); ++i) {
        const OPTPARAM* const candidate = optionAt(*item, i);
        if (candidate && textAt(nameOf(*candidate)) == *name) return i;
    }
    return {};
}

std::vector<std::u16string> OptionItems::names(const OPTITEM& item) const {
    std::vector<std::u16string> result;
    for (int i = 0; i < optionCount(item); ++i) {
        const OPTPARAM* const option = optionAt(item, i);
        if (option && nameOf(*option)) result.emplace_back(nameOf(*option));
    }
    return result;
}

std::optional<std::u16string> OptionItems::selectedName(BYTE id) const {
    // Many items share id 0, so it can't tell which one is meant and is refused.
    const OPTITEM* const item = id == DMPUB_NONE ? nullptr : findById(id);
    const OPTPARAM* const option = item ? optionAt(*item, item->Sel) : nullptr;
    return option && nameOf(*option) ? std::optional<std::u16string>(nameOf(*option)) : std::nullopt;
}

bool OptionItems::hasConflict() const {
    for (const OPTITEM& item : driverItems(core)) {
        // The number of copies names no option.
        if (item.DMPubID == DMPUB_COPIES_COLLATE) continue;
        // Items whose name is only a resource number or missing are passed over, except the one
        // for the paper form.
        const bool shown = !IS_INTRESOURCE(item.pName) || item.DMPubID == DMPUB_FORMNAME;
        if (shown && isMarked(optionAt(item, item.Sel))) return true;
    }
    return false;
}

std::vector<FeatureSetting> OptionItems::allFeatures() const {
    std::vector<FeatureSetting> settings;
    // readCore needs the core, so without one there is nothing to go through. A feature whose
    // option can't be read keeps its entry, with the option missing.
    for (const OPTITEM& item : hasCore() ? driverItems(core) : std::span<OPTITEM>())
        if (const char* const keyword = featureOf(item))
            settings.push_back({widen(keyword), readCore(keyword)});
    return settings;
}

std::vector<FeatureSetting> OptionItems::standardSettings() const {
    std::vector<FeatureSetting> settings;
    const auto add = [&](const WCHAR* name, const OPTITEM* item) {
        if (item) settings.push_back({name, formatText(u"%d", {item->Sel})});
    };
    add(u"Copies", findById(DMPUB_COPIES_COLLATE));
    add(u"PageOrder", findPluginItem(kPageOrderItem));
    // Only said when there are parameters to look in; without them a missing item proves nothing.
    if (core && !findById(DMPUB_DUPLEX)) settings.push_back({u"Duplex", u"NONE"});
    return settings;
}

// --- changing

// The core sets conflict marks itself. A mark on the option to select would make it refuse, so it is lifted
// for the call and put back.
void OptionItems::tellCore(OPTITEM& item, LONG previous, DWORD sheet, OPTPARAM* unmarked) const {
    // A null option is allowed and means that no mark is to be lifted.
    const bool marked = isMarked(unmarked);
    if (marked) unmarked->Flags &= static_cast<BYTE>(~OPTPF_OVERLAY_WARNING_ICON);
    core->poemuiobj->pOemUIProcs->DrvUpdateUISetting(core->poemuiobj, &item, static_cast<DWORD>(previous),
                                                     sheet);
    // Only this bit is set again, so other flags of the option that changed during the call are
    // kept.
    if (marked) unmarked->Flags |= OPTPF_OVERLAY_WARNING_ICON;
}

// The old selection has to be saved before it is overwritten, because the core is told both: the
// new one in the item, the old one as a number.
void OptionItems::change(OPTITEM& item, LONG selection, DWORD sheet) const {
    const LONG previous = item.Sel;
    item.Sel = selection;
    item.Flags |= OPTIF_CHANGED;
    tellCore(item, previous, sheet, optionAt(item, selection));
}

/// Copies and scaling are numbers, and no places among options.
static bool canSelect(const OPTITEM& item, LONG selection) {
    const bool isNumber = item.pOptType && item.pOptType->Type == TVOT_UDARROW;
    return isNumber || optionAt(item, selection);
}

bool ChangeableItems::apply(const OPTITEM& wanted, const ItemChange& change) {
    OPTITEM* const found = hasCore() ? own(&wanted) : nullptr;
    // Everything is checked before the first write, so a refused change leaves the item as it was.
    if (!found || (change.select && !canSelect(*found, *change.select))) return false;
    OPTITEM& item = *found;
    const LONG previous = change.previous.value_or(item.Sel);
    if (change.select) item.Sel = *change.select;
    // On a locked item the disabled flag is taken out of those to clear: a change that clears
    // OPTIF_DISABLED and OPTIF_HIDE then only lifts the hiding.
    const DWORD kept = item.HelpIndex == kLockedHelpTopic ? OPTIF_DISABLED : 0;
    // Clearing comes before setting, so a flag named in both ends up set.
    item.Flags = (item.Flags & ~(change.clear & ~kept)) | change.set;
    tellCore(item, previous, change.sheet, change.unmarked ? optionAt(item, *change.unmarked) : nullptr);
    return true;
}

bool ChangeableItems::select(FeatureName feature, int index, DWORD sheet) {
    OPTITEM* const item = hasCore() ? find(feature) : nullptr;
    if (!item || !optionAt(*item, index)) return false;
    // An option that is already selected is a success without a call, which saves the core from
    // evaluating its constraints again.
    if (index != item->Sel) change(*item, index, sheet);
    return true;
}

// The name has to match in its exact letters, unlike in optionNamed. The core is told even when
// the option was selected before, and a conflict mark on it is lifted for that call.
bool ChangeableItems::selectByName(const OPTITEM* wanted, std::u16string_view name, DWORD sheet) {
    OPTITEM* const item = hasCore() ? own(wanted) : nullptr;
    for (int i = 0; item && i < optionCount(*item); ++i) {
        OPTPARAM* const option = optionAt(*item, i);
        if (!option || !nameOf(*option) || nameOf(*option) != name) continue;
        item->Sel = i;
        tellCore(*item, 0, sheet, option);
        return true;
    }
    return false;
}

bool ChangeableItems::selectById(BYTE id, LONG index) {
    OPTITEM* const item = hasCore() ? findById(id) : nullptr;
    if (!item) return false;
    // For copies and scaling canSelect lets any number pass, since the index is the value there: 3
    // means three copies and not a fourth option.
    if (canSelect(*item, index) && index != item->Sel) change(*item, index, kDocumentSheet);
    return true;
}

bool OptionItems::isCollating() const {
    const OPTITEM* const copies = findById(DMPUB_COPIES_COLLATE);
    return copies && copies->Flags & OPTIF_ECB_CHECKED;
}
bool ChangeableItems::collate(bool on) {
    constexpr DWORD kCollated = OPTIF_ECB_CHECKED;
    OPTITEM* const copies = findById(DMPUB_COPIES_COLLATE);
    // OPTIF_CHANGED is set both ways, as naming the flags here replaces the default of ItemChange.
    // Without an item for copies the answer is false.
    return copies &&
           apply(*copies, {.set = OPTIF_CHANGED | (on ? kCollated : 0), .clear = on ? 0 : kCollated});
}

bool ChangeableItems::addFlag(OPTITEM* item, DWORD flag, DWORD sheet) {
    if (!item || !hasCore()) return false;
    // Does nothing when the flag is there already, so rules may ask for it repeatedly without a
    // core call each time.
    if (item->Flags & flag) return true;
    item->Flags |= flag;
    // The selection stays, so the core gets the current one as the previous one too; the call is
    // there to make the new flag known.
    tellCore(*item, item->Sel, sheet, nullptr);
    return true;
}
bool ChangeableItems::hide(FeatureName feature, DWORD sheet) {
    return addFlag(find(feature), OPTIF_HIDE, sheet);
}
bool ChangeableItems::disable(FeatureName feature, DWORD sheet) {
    return addFlag(find(feature), OPTIF_DISABLED, sheet);
}
bool ChangeableItems::hideById(BYTE id, int n) {
    return addFlag(findById(id, n), OPTIF_HIDE, kDocumentSheet);
}

bool ChangeableItems::hideOptionById(BYTE id, int index) {
    OPTITEM* const item = hasCore() ? findById(id) : nullptr;
    OPTPARAM* const option = item ? optionAt(*item, index) : nullptr;
    if (!option) return false;
    // An option that is hidden or carries a conflict mark is left as it is and counts as done,
    // without a call to the core.
    if (option->Flags & (OPTPF_HIDE | OPTPF_OVERLAY_WARNING_ICON)) return true;
    option->Flags |= OPTPF_HIDE;
    // The flag belongs to the option, but the core is told of the whole item, with its selection
    // unchanged.
    tellCore(*item, item->Sel, kDocumentSheet, nullptr);
    return true;
}
