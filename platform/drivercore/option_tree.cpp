/*
 * Keeps a list of OPTITEM records in step with a printer's Settings, so that pages and plug-ins
 * can change one through the other. The constructor builds the items and gives each a number in
 * meanings_ that ties it to a feature, a tray, the copies, the scale or a heading. Selections go
 * from settings to items through refresh and showChangesSince, and back through update and
 * updateAll, which share takeOver. They reach the records by place_, which moveItems can point at
 * another array.
 */
#include "drivercore/option_tree.h"

#include <algorithm>
#include <atomic>
#include <cstring>

#include "drivercore/devmode.h"
#include "drivercore/printer.h"
#include "drivercore/tray_table.h"
#include "kernel/system_texts.h"

namespace platform::drivercore {
namespace {

// Plug-ins put their items among ours, and count on these.
constexpr BYTE kHeading = 1, kBelowHeading = 2;

/// Records of the sheet take texts as writable; nobody writes into them.
LPWSTR textPointer(const char16_t* text) {
    return const_cast<LPWSTR>(text);
}
// A resource number travels in the pointer itself. Otherwise the record points at characters that
// it doesn't own.
LPWSTR nameOf(const DisplayName& name) {
    return name.resource ? reinterpret_cast<LPWSTR>(std::uintptr_t{name.resource})
                         : textPointer(name.shown().c_str());
}

OPTPARAM parameterOf(const Option& option) {
    return {.cbSize = sizeof(OPTPARAM),
            .Flags = option.hidden ? OPTPF_HIDE : BYTE{0},
            .pData = nameOf(option.name)};
}

/// A plug-in may have given the item fewer options.
void showMark(OPTITEM& item, int option, bool conflicts) {
    if (!item.pOptType || option >= item.pOptType->Count) return;
    BYTE& flags = item.pOptType->pOptParam[option].Flags;
    // Other flags, such as the one for hidden options, share this byte, so only the warning bit
    // may change.
    flags = static_cast<BYTE>(conflicts ? flags | OPTPF_OVERLAY_WARNING_ICON
                                        : flags & ~OPTPF_OVERLAY_WARNING_ICON);
}

std::atomic<UpdateWatcher> updateWatcher = nullptr;

}  // namespace

void watchUpdates(UpdateWatcher watcher) {
    updateWatcher = watcher;
}

// The settings must outlive the tree, which changes them in place and takes its watcher back from
// them at the end.
OptionTree::OptionTree(Settings& settings, DWORD mode)
    : settings_(settings), texts_{settings.choices.sharedDescription()} {
    object_.cbSize = sizeof(OEMUIOBJ);
    object_.pOemUIProcs = &procedures_;
    // Plug-ins hand the object back as a bare pointer, and getSetting and updateSetting find the
    // tree through this field.
    object_.tree = this;

    const Description& description = settings.choices.description();
    const bool printerWide = mode == OEMCUIP_PRNPROP;
    // A feature that gets no item in this tree keeps -1, and itemOf answers null for it.
    itemIndex_.assign(description.features.size(), -1);
    if (printerWide) addTrays();
    // True while the features of ownGroup still wait for their place. They go in once, and only
    // into a document's tree.
    bool ownWait = !printerWide && description.ownGroup >= 0;
    for (int group = -1; group < static_cast<int>(description.groups.size()); ++group) {
        const auto isMember = [&](const Feature& feature) {
            return feature.group == group && group != description.ownGroup &&
                   feature.printerWide == printerWide;
        };
        // A group without members would leave a heading with nothing below it.
        if (std::none_of(description.features.begin(), description.features.end(), isMember)) continue;
        if (group >= 0) addHeading(nameOf(description.groups[static_cast<std::size_t>(group)]));
        const int level = group >= 0 ? kBelowHeading : kHeading;
        for (std::size_t i = 0; i < description.features.size(); ++i) {
            const Feature& feature = description.features[i];
            if (!isMember(feature)) continue;
            // Plug-ins find them by their places: behind the layout functions, before what else has no role.
            if (ownWait && feature.role == DMPUB_NONE && feature.keyword != "LayoutFunctions") {
                addOwnFeatures(level);
                ownWait = false;
            }
            addFeature(static_cast<int>(i), level);
        }
    }
    // No feature above gave them a place, so they come behind the groups, with a heading on the
    // first level.
    if (ownWait) addOwnFeatures(kHeading);
    if (!printerWide) {
        addHeading(textPointer(systemText(u"Copies and size")));
        addNumber(Copies, DMPUB_COPIES_COLLATE, systemText(u"Copies"), u"", {1, description.maximumCopies});
        // An item only for a real range also means that takeOver clamps with a lower bound below
        // the upper one.
        if (description.scaling.cx < description.scaling.cy)
            addNumber(Scale, DMPUB_SCALE, systemText(u"Scaling"), u"%", description.scaling);
    }
    // Adding items may move the records, so their address is taken after the last one. refresh and
    // the watcher both need it.
    place_ = items_.data();
    refresh();
    settings.choices.watch([this](int feature, int option, bool conflicts) {
        if (OPTITEM* item = itemOf(feature)) showMark(*item, option, conflicts);
    });
}

OptionTree::~OptionTree() {
    // The watcher holds this tree's address; left in place, a later choice would call into a
    // destroyed tree.
    settings_.choices.watch({});
}

void OptionTree::addHeading(LPWSTR name, int level) {
    items_.push_back({.cbSize = sizeof(OPTITEM), .Level = static_cast<BYTE>(level), .pName = name});
    meanings_.push_back(Heading);
}

/// Few people look for these, so they are out of the way.
void OptionTree::addOwnFeatures(int level) {
    const Description& description = settings_.choices.description();
    addHeading(nameOf(description.groups[static_cast<std::size_t>(description.ownGroup)]), level);
    // This is the heading just added, so the flag has to be set before the features follow.
    items_.back().Flags = OPTIF_COLLAPSE;
    for (std::size_t i = 0; i < description.features.size(); ++i)
        if (description.features[i].group == description.ownGroup) addFeature(static_cast<int>(i), level + 1);
}

// The item keeps addresses of its type and keyword, the type that of its options, and papers_ that
// of a whole list. Growth of these containers must therefore not move the elements already in
// them.
void OptionTree::addFeature(int index, int level) {
    const Feature& feature = settings_.choices.description().features[static_cast<std::size_t>(index)];
    std::vector<OPTPARAM>& options = options_.emplace_back();
    for (const Option& option : feature.options) options.push_back(parameterOf(option));
    if (feature.role == DMPUB_FORMNAME) papers_ = &options;
    types_.push_back({.cbSize = sizeof(OPTTYPE),
                      .Type = TVOT_LISTBOX,
                      .Count = static_cast<WORD>(options.size()),
                      .pOptParam = options.data()});
    // The number is one higher than the feature's, so feature 0 gets 1 and none gets 0.
    keywords_.push_back({.dwSize = sizeof(USERDATA),
                         .dwItemID = static_cast<ULONG_PTR>(index) + 1,
                         .pKeyWordName = const_cast<LPSTR>(feature.keyword.c_str())});
    // Noted before the item is added, while the size is still the place that it will get.
    itemIndex_[static_cast<std::size_t>(index)] = static_cast<int>(items_.size());
    items_.push_back({.cbSize = sizeof(OPTITEM),
                      .Level = static_cast<BYTE>(level),
                      .Flags = OPTIF_CALLBACK | (feature.hidden ? OPTIF_HIDE : 0),
                      .UserData = reinterpret_cast<ULONG_PTR>(&keywords_.back()),
                      .pName = nameOf(feature.name),
                      .pOptType = &types_.back(),
                      .HelpIndex = feature.helpIndex,
                      .DMPubID = feature.role});
    meanings_.push_back(index);
}

/// Which paper lies in each tray: one item for each, behind a heading of their own.
void OptionTree::addTrays() {
    const Description& description = settings_.choices.description();
    const int sources = description.featureWithRole(DMPUB_DEFSOURCE);
    const int papers = description.featureWithRole(DMPUB_FORMNAME);
    if (sources < 0 || papers < 0) return;
    addHeading(textPointer(systemText(u"Form to tray assignment")));
    // All trays share this list. Entry 0 means no paper, so a tray's selection is the paper's
    // number plus one.
    std::vector<OPTPARAM>& forms = options_.emplace_back();
    trayPapers_ = &forms;
    forms.push_back({.cbSize = sizeof(OPTPARAM), .pData = textPointer(systemText(u"Not available"))});
    for (const Option& paper : description.features[static_cast<std::size_t>(papers)].options)
        forms.push_back(parameterOf(paper));
    const auto& trays = description.features[static_cast<std::size_t>(sources)].options;
    // Automatic sources get an item too, though a hidden one, so that the numbers stay in step:
    // tray 2 means FirstTray - 2, and FirstTray minus that gives 2 again.
    for (std::size_t i = 0; i < trays.size(); ++i) {
        types_.push_back({.cbSize = sizeof(OPTTYPE),
                          .Type = TVOT_LISTBOX,
                          .Count = static_cast<WORD>(forms.size()),
                          .pOptParam = forms.data()});
        items_.push_back({.cbSize = sizeof(OPTITEM),
                          .Level = kBelowHeading,
                          .Flags = OPTIF_CALLBACK | (isAutomatic(trays[i]) ? OPTIF_HIDE : 0),
                          .pName = nameOf(trays[i].name),
                          .pOptType = &types_.back()});
        meanings_.push_back(FirstTray - static_cast<int>(i));
    }
}

/// An item whose selection is a number: option 0 holds the unit, option 1 the range.
void OptionTree::addNumber(int meaning, std::uint8_t role, const char16_t* name, const char16_t* unit,
                           SIZE range) {
    std::vector<OPTPARAM>& options = options_.emplace_back();
    options.push_back({.cbSize = sizeof(OPTPARAM), .pData = textPointer(unit)});
    // The low end goes into IconID and the high end into lParam: for 1 to 99 copies they are 1 and
    // 99.
    options.push_back(
        {.cbSize = sizeof(OPTPARAM), .IconID = static_cast<ULONG_PTR>(range.cx), .lParam = range.cy});
    types_.push_back(
        {.cbSize = sizeof(OPTTYPE), .Type = TVOT_UDARROW, .Count = 2, .pOptParam = options.data()});
    OPTITEM item{.cbSize = sizeof(OPTITEM),
                 .Level = kBelowHeading,
                 .Flags = OPTIF_CALLBACK,
                 .pName = textPointer(name),
                 .pOptType = &types_.back(),
                 .DMPubID = role};
    if (meaning == Copies) {
        checkBoxes_.push_back({.cbSize = sizeof(EXTCHKBOX),
                               .pTitle = textPointer(systemText(u"C&ollated")),
                               .pSeparator = textPointer(u", "),
                               .pCheckedName = textPointer(systemText(u"collated"))});
        item.pExtChkBox = &checkBoxes_.back();
    }
    items_.push_back(item);
    meanings_.push_back(meaning);
}

// The new place needs room for as many records as items_ has. Selections move as they stand, and
// addresses that itemOf gave before still point into the old array.
void OptionTree::moveItems(OPTITEM* place) {
    std::copy(place_, place_ + items_.size(), place);
    place_ = place;
}

OPTITEM* OptionTree::itemOf(int feature) {
    const int index = feature < 0 ? -1 : itemIndex_[static_cast<std::size_t>(feature)];
    return index < 0 ? nullptr : place_ + index;
}
OPTITEM* OptionTree::itemOf(std::string_view keyword) {
    return itemOf(settings_.choices.description().featureIndex(keyword));
}

// Numbers from 0 up are features and those from FirstTray down are trays, so Copies, Scale and
// Heading must lie between them. A heading ends up with 0.
LONG OptionTree::selectionFor(int meaning, const Settings& settings) const {
    if (meaning >= 0) return settings.choices.chosen(meaning);
    if (meaning <= FirstTray) return settings.trayForms[static_cast<std::size_t>(FirstTray - meaning)];
    return meaning == Copies ? settings.copies : meaning == Scale ? settings.scalePercent : 0;
}

void OptionTree::showSelection(std::size_t index) {
    OPTITEM& item = place_[index];
    item.Sel = selectionFor(meanings_[index], settings_);
    // Collation has no item of its own: it is the check box beside the copies.
    if (meanings_[index] == Copies)
        item.Flags = settings_.collate ? item.Flags | OPTIF_ECB_CHECKED : item.Flags & ~OPTIF_ECB_CHECKED;
}

void OptionTree::refresh() {
    for (std::size_t i = 0; i < items_.size(); ++i) showSelection(i);
    showMarks();
}

// Compares settings with settings, not with Sel, so an item whose setting is unchanged keeps
// whatever selection it holds. Collation is compared separately, as it doesn't show in the number
// of copies.
void OptionTree::showChangesSince(const Settings& earlier) {
    for (std::size_t i = 0; i < items_.size(); ++i)
        if (selectionFor(meanings_[i], settings_) != selectionFor(meanings_[i], earlier) ||
            (meanings_[i] == Copies && settings_.collate != earlier.collate))
            showSelection(i);
}

void OptionTree::showMarks() {
    for (std::size_t i = 0; i < items_.size(); ++i) {
        if (meanings_[i] < 0) continue;
        // Counted in the description, not in the item, so showMark has to pass over numbers that
        // the item lacks.
        const std::size_t count =
            settings_.choices.description().features[static_cast<std::size_t>(meanings_[i])].options.size();
        for (int option = 0; option < static_cast<int>(count); ++option)
            showMark(place_[i], option, settings_.choices.conflicts(meanings_[i], option));
    }
}

/// What one of this tree's items stands for; nothing can be changed through any other record.
int OptionTree::meaningOf(const OPTITEM& item) const {
    // Compared as numbers: the record may lie in any array.
    const std::uintptr_t first = reinterpret_cast<std::uintptr_t>(place_);
    const std::uintptr_t address = reinterpret_cast<std::uintptr_t>(&item);
    // An address two records past the first gives index 2 below. One outside the array counts as a
    // heading, which takeOver leaves alone.
    if (address < first || address >= first + items_.size() * sizeof(OPTITEM)) return Heading;
    return meanings_[(address - first) / sizeof(OPTITEM)];
}

/// Numbers beyond what the printer takes become what it does take.
void OptionTree::takeOver(OPTITEM& item) {
    const int meaning = meaningOf(item);
    const Description& description = settings_.choices.description();
    // A negative selection names no option, so the earlier choice stays.
    if (meaning >= 0 && item.Sel >= 0) settings_.choices.choose(meaning, item.Sel);
    if (meaning <= FirstTray) settings_.trayForms[static_cast<std::size_t>(FirstTray - meaning)] = item.Sel;
    // The clamped number goes back into the item too: with a range of 25 to 400, a selection of
    // 500 becomes 400 in both.
    if (meaning == Scale)
        settings_.scalePercent = item.Sel =
            std::clamp<LONG>(item.Sel, description.scaling.cx, description.scaling.cy);
    if (meaning == Copies) {
        settings_.copies = item.Sel = std::clamp<LONG>(item.Sel, 1, description.maximumCopies);
        settings_.collate = (item.Flags & OPTIF_ECB_CHECKED) != 0;
    }
}

// The order matters: the watcher sees the item before anything is taken over, and the earlier
// option is read before takeOver replaces it, since noteUpdate needs it. The DEVMODE comes last,
// from settings that already hold the clamped numbers.
void OptionTree::update(OPTITEM& item, LONG previous, DWORD mode) {
    // Read once, so that the test and the call use the same function even if another thread
    // changes it.
    if (const UpdateWatcher watcher = updateWatcher) watcher(item, previous, mode);
    const int feature = featureOf(item);
    const int before = feature < 0 ? -1 : settings_.choices.chosen(feature);
    takeOver(item);
    if (feature >= 0) noteUpdate(feature, before);
    if (devmode_ && item.DMPubID != DMPUB_NONE && meaningOf(item) != Heading)
        updatePublicField(settings_, item.DMPubID, *devmode_);
}

// A change and its way back cancel out. When feature 4 goes from option 1 to 2, a trial remembers
// 1 and the order in chosen_, and 4 moves to the front. When it returns to 1, that order comes
// back and the trial goes. Further changes of the same feature share its trial, while another
// feature puts a new one on top. An update that changes nothing adds a trial and drops it at once.
void OptionTree::noteUpdate(int feature, int before) {
    if (trials_.empty() || trials_.back().feature != feature) trials_.push_back({feature, before, chosen_});
    if (settings_.choices.chosen(feature) != trials_.back().option) return putFirst(feature);
    chosen_ = std::move(trials_.back().chosen);
    trials_.pop_back();
}

void OptionTree::noteChoice(const OPTITEM& item) {
    const int feature = featureOf(item);
    if (feature < 0) return;
    putFirst(feature);
    // This choice stays: without the trials, no later update can bring back the order from before
    // it.
    trials_.clear();
}

// A feature stands in the list once, the latest in front: 5 turns 3, 5, 7 into 5, 3, 7.
void OptionTree::putFirst(int feature) {
    std::erase(chosen_, feature);
    chosen_.insert(chosen_.begin(), feature);
}

void OptionTree::updateAll() {
    // Choosing may call the watcher, but that changes marks and no selection, so items still to
    // come keep what they held.
    for (std::size_t i = 0; i < items_.size(); ++i) takeOver(place_[i]);
}

/// Lists of papers as they are now, with what rules hid or disabled in them.
void OptionTree::renew(std::vector<OPTPARAM>& list, std::size_t first, const Feature& earlier) {
    const Description& description = settings_.choices.description();
    const auto papers = static_cast<std::size_t>(description.featureWithRole(DMPUB_FORMNAME));
    std::vector<OPTPARAM> now(list.begin(), list.begin() + static_cast<std::ptrdiff_t>(first));
    for (const Option& paper : description.features[papers].options) {
        now.push_back(parameterOf(paper));
        // The list must still match the earlier feature, whose numbers find the old flags: with
        // one entry in front, paper 3 lay at 4. A paper that wasn't there starts with its option's
        // own flags.
        const int known = optionIndex(earlier, paper.keyword);
        if (known >= 0) now.back().Flags = list[static_cast<std::size_t>(known) + first].Flags;
    }
    // Types know the list by this address, which the move below replaces. Each type that had it,
    // such as those of all the trays, gets the new address and count.
    const OPTPARAM* const before = list.data();
    list = std::move(now);
    for (OPTTYPE& type : types_) {
        if (type.pOptParam != before) continue;
        type.pOptParam = list.data();
        type.Count = static_cast<WORD>(list.size());
    }
}

void OptionTree::takePapers(const Feature& earlier) {
    // Earlier descriptions are kept as well, because keywords and names in older records still
    // point into them.
    texts_.push_back(settings_.choices.sharedDescription());
    if (papers_) renew(*papers_, 0, earlier);
    if (trayPapers_) renew(*trayPapers_, 1, earlier);  // behind "Not available"
    // The same paper may have another number now, so selections and marks are set anew once the
    // lists are complete.
    refresh();
}

const std::string* OptionTree::currentValue(std::string_view keyword) {
    const Description& description = settings_.choices.description();
    const int feature = description.featureIndex(keyword);
    // The item goes first, as its selection may not have reached the settings yet. They answer for
    // keywords without an item and for selections out of range.
    if (const OPTITEM* item = itemOf(feature)) {
        const auto& options = description.features[static_cast<std::size_t>(feature)].options;
        if (item->Sel >= 0 && item->Sel < static_cast<LONG>(options.size()))
            return &options[static_cast<std::size_t>(item->Sel)].told();
    }
    return settings_.valueOf(keyword);
}

BOOL OptionTree::getSetting(PVOID object, LPCSTR feature, PVOID output, DWORD bytes, PDWORD needed,
                            PDWORD options) {
    if (needed) *needed = 0;
    if (options) *options = 0;
    // Small numbers in place of a keyword ask for settings that this core doesn't keep.
    const std::string* value = object && reinterpret_cast<std::uintptr_t>(feature) > 0xFFFF
                                   ? static_cast<Object*>(object)->tree->currentValue(feature)
                                   : nullptr;
    if (!value) {
        SetLastError(ERROR_INVALID_PARAMETER);
        return FALSE;
    }
    if (needed) *needed = static_cast<DWORD>(value->size() + 1);
    if (options) *options = 1;
    // The size needed includes the closing zero: for "A4" it is 3, so a buffer of 2 fails, and the
    // caller already knows the right size.
    if (!output || bytes <= value->size()) {
        SetLastError(ERROR_INSUFFICIENT_BUFFER);
        return FALSE;
    }
    std::memcpy(output, value->c_str(), value->size() + 1);
    return TRUE;
}

// Works on what is stored for the printer and has no tree, so no items change here.
BOOL OptionTree::upgradeSetting(HANDLE printer, LPCSTR feature, LPCSTR option) {
    if (!printer || !feature || !option) return FALSE;
    return storePrinterOption(printer, feature, option) == ERROR_SUCCESS;
}

BOOL OptionTree::updateSetting(PVOID object, PVOID item, DWORD previous, DWORD mode) {
    if (!object || !item) return FALSE;
    // The earlier selection arrives unsigned and becomes signed again: 0xFFFFFFFF is -1.
    static_cast<Object*>(object)->tree->update(*static_cast<OPTITEM*>(item), static_cast<LONG>(previous),
                                               mode);
    return TRUE;
}

}  // namespace platform::drivercore
