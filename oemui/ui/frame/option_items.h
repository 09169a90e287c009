// The driver's features as the core's option items show them: find one, read its option, list its options,
// select, hide or disable. Each change is told to the core at once, which re-evaluates its constraints before
// the call returns. Nobody else calls the core's update function.
#pragma once

#include <prcomoem.h>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

enum OptItemStatus : DWORD {
    kOptionDone = 0,
    kOptionNotConverted = 1,  // between wide and 8-bit text
    kOptionNotFound = 2,      // no such item or feature, or the core has no option for it
    kOptionNoMemory = 4,
    kOptionBadArgument = 5,  // also for an item without options, and lists that don't match
    kOptionListIncomplete = 6,
    kOptionAlreadyHidden = 7,
    kOptionAlreadyDisabled = 8,
    kOptionNoMatch = 10,
};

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
/// The option at that place; null for one outside the item's options.
OPTPARAM* optionAt(const OPTITEM& item, LONG index);
inline int optionCount(const OPTITEM& item) {
    return item.pOptType ? item.pOptType->Count : 0;
}

/// The item's feature keyword; nothing for an item without one.
std::optional<std::u16string> keywordOf(const OPTITEM& item);

/// What a rule does to an item before it tells the core of it.
struct ItemChange {
    std::optional<LONG> select;  // an option of the item
    DWORD set = OPTIF_CHANGED;   // flags of the item
    DWORD clear = 0;
    std::optional<LONG> previous;  // told to the core in place of the selection until now
    std::optional<LONG> unmarked;  // the option whose conflict mark is away while the core is told
    DWORD mode = kDocumentSheet;
};

/// A view of the items of one core call; costs nothing to make.
class OptionItems {
public:
    explicit OptionItems(OEMCUIPPARAM* parameters) : block(parameters) {}

    // --- finding
    /// By feature keyword. The item is null when there is none, but set for one without options (bad
    /// argument).
    OptItemStatus find(std::u16string_view feature, OPTITEM*& item) const;
    /// By standard id (DMPUB_); with id 0 the n-th item, from 0, that has none.
    OptItemStatus findById(BYTE id, int n, OPTITEM*& item) const;
    /// Among the plug-in's own items.
    OptItemStatus findPluginItem(BYTE id, OPTITEM*& item) const;

    // --- reading
    OptItemStatus read(std::u16string_view feature, std::u16string& option) const;
    /// The current option's keyword; nothing for every reason that read() can give.
    std::optional<std::u16string> option(std::u16string_view feature) const;
    OptItemStatus selectedIndex(std::u16string_view feature, int& index) const;
    /// Options without a text name are left out, so there may be fewer names than options.
    std::vector<std::u16string> names(const OPTITEM& item) const;
    OptItemStatus selectedName(BYTE id, std::u16string& name) const;
    bool hasConflict() const;
    OptItemStatus allFeatures(std::vector<FeatureSetting>& settings) const;
    OptItemStatus standardSettings(std::vector<FeatureSetting>& settings) const;

    // --- reading by trial: only the core knows an option's keyword, and only of the selected option. Each of
    // these shows every option to the core and puts the first selection back.
    OptItemStatus keywords(std::u16string_view feature, std::vector<std::u16string>& options,
                           DWORD mode) const;
    OptItemStatus nameOfKeyword(std::u16string_view feature, std::u16string_view option,
                                std::u16string& name) const;
    OptItemStatus keywordOfName(std::u16string_view feature, std::u16string_view name,
                                std::u16string& option) const;
    /// -1 without a feature or item, the number of options when none has the keyword.
    int indexOfKeyword(std::u16string_view option, std::u16string_view feature,
                       OPTITEM* item = nullptr) const;

    // --- changing
    /// For rules that decide about flags themselves. An option that the item lacks changes nothing.
    OptItemStatus apply(OPTITEM& item, const ItemChange& change) const;
    OptItemStatus select(std::u16string_view feature, int index, DWORD mode) const;
    /// By option keyword. Without a match the first selection is back and the answer still kOptionDone;
    /// matched tells.
    OptItemStatus select(std::u16string_view feature, std::u16string_view option, DWORD mode,
                         bool* matched = nullptr) const;
    OptItemStatus selectByName(OPTITEM* item, std::u16string_view name, DWORD mode) const;
    /// An index that is out of range or already selected changes nothing and is no error. For the copies item
    /// the index is the number of copies.
    OptItemStatus selectById(BYTE id, int n, LONG index) const;
    /// The same for the stores of shortcuts, which also lift a conflict mark that the number of copies hits.
    OptItemStatus selectByIdAndNotify(BYTE id, int n, LONG index) const;
    OptItemStatus hide(std::u16string_view feature, DWORD mode) const;
    OptItemStatus disable(std::u16string_view feature, DWORD mode) const;
    OptItemStatus hideById(BYTE id, int n) const;
    OptItemStatus disableById(BYTE id, int n) const;
    OptItemStatus hideOptionById(BYTE id, int n, int index) const;

private:
    bool hasCore() const { return block && block->poemuiobj && block->poemuiobj->pOemUIProcs; }
    OptItemStatus readCore(const char* feature, std::u16string& option) const;
    /// From one of an option's two names to the other.
    OptItemStatus translate(std::u16string_view feature, std::u16string_view option, bool fromKeyword,
                            std::u16string& other) const;
    void change(OPTITEM& item, LONG selection, DWORD mode, OPTPARAM* unmarked) const;
    void tellCore(OPTITEM& item, LONG previous, DWORD mode, OPTPARAM* unmarked) const;
    OptItemStatus setSelectionById(BYTE id, int n, LONG index, bool unmarkCopies) const;
    OptItemStatus addFlag(OPTITEM& item, DWORD flag, OptItemStatus already, DWORD mode) const;

    OEMCUIPPARAM* block;
};
