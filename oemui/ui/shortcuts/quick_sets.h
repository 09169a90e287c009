// The quick sets of a printer: those that come with it, those that everybody sees, and for who may not write
// the printer's data also his own.
#pragma once

#include "rules/ui_context.h"
#include "settings/pool_store.h"
#include "shortcuts/document_types.h"
#include "shortcuts/quick_set.h"

inline constexpr std::size_t kMostQuickSets = 25;

struct KeptSet {
    QuickSet set;
    int number = 0;            // in its pool
    bool isUsers = false;      // in his own
    bool isProtected = false;  // from this user
    bool isHidden = false;     // the printer can't do it now, or it isn't allowed
};

class QuickSets {
public:
    /// Sets of these types are called as they are, in whatever language they were stored.
    QuickSets(CZVUiContext& shared, const std::vector<DocumentType>& known) : sheet(shared), types(known) {}

    /// For an open sheet. Makes the sets that come with the printer first, where that is due.
    void load();
    /// Others may have saved or deleted some since.
    void read();
    bool isLoaded() const { return store.has_value(); }
    const UserStore& userStore() const { return *store; }

    const std::vector<KeptSet>& all() const { return sets; }
    /// In any case of letters.
    const KeptSet* find(std::u16string_view name) const;
    /// What the printer started with; there is always one.
    const QuickSet& defaults() const { return sets.front().set; }
    /// In any language.
    bool isDefaultName(std::u16string_view name) const;

    /// Over the set of that name, else as a new one. False when it can't be written, and all is as it was.
    bool save(QuickSet set);
    bool remove(std::u16string_view name);

private:
    bool isDue() const;
    void renew();
    void take(const std::vector<PoolValue>& values, bool areUsers, const PrivateDevmode& rest);
    bool isUsable(const QuickSet& set) const;
    bool isAllowed(const QuickSet& set) const;
    PoolStore pool() const;
    int predefinedCount() const;

    CZVUiContext& sheet;
    const std::vector<DocumentType>& types;
    std::optional<UserStore> store;
    std::u16string defaultName;
    std::vector<KeptSet> sets;
};
