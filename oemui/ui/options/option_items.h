// The driver's features as the core's option items show them: find one, read its option, list its options,
// select, hide or disable. Each change is told to the core at once, which re-evaluates its constraints before
// the call returns. Nobody else calls the core's update function.
#pragma once

#include <prcomoem.h>
#include <map>
#include <optional>
#include <set>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "options/feature.h"
#include "private_devmode.h"

// Which sheet a change is made on.
inline constexpr DWORD kDocumentSheet = 1;
inline constexpr DWORD kPrinterSheet = 2;

/// A feature and its option, both as keywords. One that the core can't tell or nobody can convert is missing.
struct FeatureSetting {
    std::optional<std::u16string> feature;
    std::optional<std::u16string> option;
};

/// The option's name; null when it is given as a resource number or missing.
const WCHAR* nameOf(const OPTPARAM& option);
/// Whether the option conflicts with other choices; not for a null one.
bool isMarked(const OPTPARAM* option);
/// Whether the chosen option does; not for a null item.
bool isInConflict(const OPTITEM* item);
/// The option at that place; null for one outside the item's options.
OPTPARAM* optionAt(OPTITEM& item, LONG index);
const OPTPARAM* optionAt(const OPTITEM& item, LONG index);
/// Its place by the name that people see, in any case of letters.
std::optional<int> optionNamed(const OPTITEM& item, std::u16string_view name);
inline int optionCount(const OPTITEM& item) {
    return item.pOptType ? item.pOptType->Count : 0;
}

/// The item's feature keyword; nothing for an item without one.
std::optional<std::u16string> keywordOf(const OPTITEM& item);
/// Whether the item is that feature's; not for a null one.
bool isFeature(const OPTITEM* item, Feature feature);

/// The topic of an item that the printer's administrator locked: it stays disabled.
inline constexpr DWORD kLockedHelpTopic = 15147;

/// What a rule does to an item before it tells the core of it.
struct ItemChange {
    std::optional<LONG> select;  // an option of the item
    DWORD set = OPTIF_CHANGED;   // flags of the item
    DWORD clear = 0;
    std::optional<LONG> previous;  // told to the core in place of the selection until now
    std::optional<LONG> unmarked;  // the option whose conflict mark is away while the core is told
    DWORD sheet = kDocumentSheet;
};

/// The keywords of the options of a tree, each item's asked for once: only the core knows them, and it tells
/// them by trial.
class OptionKeywords {
public:
    /// For another tree.
    void forget() { known.clear(); }

private:
    friend class OptionItems;
    std::map<const OPTTYPE*, std::vector<std::u16string>> known;
};

/// The keywords of a feature's options where no tree is open; nothing when the core can't tell.
std::optional<std::vector<std::u16string>> listedOptions(IPrintCoreHelper* core, Feature feature);

/// A view of the items of one core call, for questions; costs nothing to make. What isn't there is answered
/// with null, nothing or false: a page does without it.
class OptionItems {
public:
    /// pdl: the language of the printer (see Pdl) where it is known; else the driver is asked when it
    /// matters.
    explicit OptionItems(const OEMCUIPPARAM* parameters, int pdl = 0, OptionKeywords* cache = nullptr)
        : core(parameters), cache(cache), knownPdl(pdl) {}

    /// 0 when nobody can tell.
    int pdl() const;
    /// The feature's keyword in this driver.
    std::u16string_view keywordFor(const FeatureName& feature) const {
        return feature.keyword(feature.hasTwoKeywords() && pdl() == kPostScript);
    }

    // --- finding
    const OPTITEM* find(FeatureName feature) const { return locate(feature); }
    /// By standard id (DMPUB_); with id 0 the n-th item, from 0, that has none.
    const OPTITEM* findById(BYTE id, int n = 0) const { return locateById(id, n); }
    /// Among the plug-in's own items.
    const OPTITEM* findPluginItem(BYTE id) const { return locatePluginItem(id); }

    // --- reading
    /// The current option's keyword. Features without an item have one as well.
    std::optional<std::u16string> option(FeatureName feature) const;
    std::optional<int> selectedIndex(FeatureName feature) const;
    /// Options without a text name are left out, so there may be fewer names than options.
    std::vector<std::u16string> names(const OPTITEM& item) const;
    std::optional<std::u16string> selectedName(BYTE id) const;
    bool hasConflict() const;
    /// The mark beside the number of copies.
    bool isCollating() const;
    /// Every feature of the driver with its option.
    std::vector<FeatureSetting> allFeatures() const;
    /// "Copies" and "PageOrder" as numbers, and "Duplex" when there is no item for it.
    std::vector<FeatureSetting> standardSettings() const;

    // --- reading by trial: only the core knows an option's keyword, and only of the selected option. Each of
    // these shows every option to the core and puts the first selection back, unless the sheet knows them.
    /// Empty when they can't all be read.
    std::vector<std::u16string> keywords(FeatureName feature, DWORD sheet = kDocumentSheet) const;
    std::optional<std::u16string> nameOfKeyword(FeatureName feature, std::u16string_view option) const;
    std::optional<std::u16string> keywordOfName(FeatureName feature, std::u16string_view name) const;
    std::optional<int> indexOfKeyword(std::u16string_view option, FeatureName feature,
                                      const OPTITEM* item = nullptr) const;
    /// Options of these items that conflict with choices elsewhere; what is chosen among the items themselves
    /// can still be changed.
    std::set<const OPTPARAM*> ruledOut(std::span<const OPTITEM* const> items) const;

protected:
    OPTITEM* locate(const FeatureName& feature) const;
    OPTITEM* locateById(BYTE id, int n = 0) const;
    OPTITEM* locatePluginItem(BYTE id) const;
    OPTITEM* own(const OPTITEM* item) const;
    bool hasCore() const { return core && core->poemuiobj && core->poemuiobj->pOemUIProcs; }
    // Reading by trial does the same as a change.
    void change(OPTITEM& item, LONG selection, DWORD sheet) const;
    void tellCore(OPTITEM& item, LONG previous, DWORD sheet, OPTPARAM* unmarked) const;

    const OEMCUIPPARAM* core;
    OptionKeywords* cache;

private:
    std::optional<std::u16string> readCore(const char* feature) const;
    /// From one of an option's two names to the other.
    std::optional<std::u16string> translate(FeatureName feature, std::u16string_view option,
                                            bool fromKeyword) const;

    mutable int knownPdl;
};

/// The same items, to change them. All answer whether the item is now as wanted.
class ChangeableItems : public OptionItems {
public:
    explicit ChangeableItems(OEMCUIPPARAM* parameters, int pdl = 0, OptionKeywords* cache = nullptr)
        : OptionItems(parameters, pdl, cache) {}

    using OptionItems::find, OptionItems::findById, OptionItems::findPluginItem;
    OPTITEM* find(FeatureName feature) { return locate(feature); }
    OPTITEM* findById(BYTE id, int n = 0) { return locateById(id, n); }
    OPTITEM* findPluginItem(BYTE id) { return locatePluginItem(id); }
    /// One that a question found, to change it; null for an item of another tree.
    using OptionItems::own;

    /// For rules that decide about flags themselves. An option that the item lacks changes nothing.
    bool apply(const OPTITEM& item, const ItemChange& change);
    bool select(FeatureName feature, int index, DWORD sheet = kDocumentSheet);
    /// By option keyword. Without a match the first selection is back.
    bool select(FeatureName feature, std::u16string_view option, DWORD sheet = kDocumentSheet);
    bool selectByName(const OPTITEM* item, std::u16string_view name, DWORD sheet = kDocumentSheet);
    /// By standard id (DMPUB_). An index that is out of range changes nothing and is no error. For the items
    /// of copies and scaling the index is the number itself.
    bool selectById(BYTE id, LONG index);
    bool collate(bool on);
    bool hide(FeatureName feature, DWORD sheet = kDocumentSheet);
    bool disable(FeatureName feature, DWORD sheet = kDocumentSheet);
    bool hideById(BYTE id, int n = 0);
    bool hideOptionById(BYTE id, int index);

private:
    friend class TrialChoice;
    explicit ChangeableItems(const OptionItems& items) : OptionItems(items) {}
    bool addFlag(OPTITEM* item, DWORD flag, DWORD sheet);
};
