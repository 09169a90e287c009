// The printing shortcuts of an open sheet: types of documents, what people saved, and whether the settings
// still are what was chosen there last.
//
// Two names in the settings say what that was. PrivateDevmode::shortcutText is a type of document, also for
// a shortcut that rests on it, and "Custom Print Settings" when the settings are nothing of the kind;
// PrivateDevmode::shortcutName is the type, the shortcut or the quick set itself.
#pragma once

#include "rules/ports.h"
#include "shortcuts/document_types.h"
#include "shortcuts/own_shortcuts.h"
#include "shortcuts/quick_sets.h"

/// What a person finds in the list: a type, or behind it what people made from it.
struct Shortcut {
    std::u16string name;
    const DocumentType* type = nullptr;
    const OwnShortcut* own = nullptr;  // null for the type itself
    int picture() const { return own && own->picture ? own->picture : type->picture; }
    /// Those of the type. What people chose beside its options stays on offer in their own.
    std::vector<DocFeature> rows() const;
};

class Shortcuts final : public QuickSetSource {
public:
    explicit Shortcuts(CZVUiContext& shared) : sheet(shared), sets(shared, documentTypes) {}

    /// Once the sheet's tree is ready. While the printer is being set up, this also decides what its first
    /// settings are called.
    void load();

    const std::vector<DocumentType>& types() const { return documentTypes; }
    const std::vector<KeptSet>& quickSets() const { return sets.all(); }
    /// Without what the printer can't do now.
    std::vector<Shortcut> list() const;

    // --- what is chosen, or the settings were made from
    /// The first type when nobody knows; null only where there are none.
    const DocumentType* chosenType() const;
    /// Null for a type.
    const KeptSet* chosenSet() const;
    /// Whether the settings are something else by now.
    bool isChanged() const;
    /// The type that they are; null when they changed, or are a quick set.
    const DocumentType* shownType() const;

    // --- each is one choice, to be judged by the constraints once
    void choose(const DocumentType& type);
    void choose(const Shortcut& shortcut);
    void choose(const QuickSet& set);
    /// They are content with it. On a page they hear what the administrator had locked otherwise.
    void noteChoice(HWND page = nullptr);
    /// What was changed since belongs to the type.
    void keepAs(const DocumentType& type);

    // --- keeping the settings under a name. False when they can't be written or deleted.
    /// First of all: other programs may have saved or deleted some since. What the lists pointed to is gone.
    void readAgain();
    /// Also one that the printer can't do now.
    bool isKnown(std::u16string_view name) const;
    /// What is there already can be replaced however many there are.
    bool hasRoomFor(std::u16string_view name) const;
    bool canReplace(std::u16string_view name) const;
    const KeptSet* setNamed(std::u16string_view name) const { return sets.find(name); }
    bool isDefaultName(std::u16string_view name) const { return sets.isDefaultName(name); }
    /// With its place among the shortcuts, and the type of document that it began as.
    bool save(const std::u16string& name);
    bool remove(const std::u16string& name);
    /// The settings alone, for pages that list these. What they can't keep is settled on the sheet first.
    bool saveSet(const std::u16string& name);
    bool removeSet(const std::u16string& name) { return sets.remove(name); }

    // --- QuickSetSource
    std::optional<std::u16string> option(std::u16string_view feature) const override;
    void storeName() override;
    void findChosen() override;

private:
    struct Chosen {
        PrivateDevmode settings;
        std::vector<ChoiceMark> choices;
    };
    Chosen now() const;
    bool isOffered() const;
    bool isAsStored() const;
    void compareWithStored();
    void findOwn();
    const KeptSet* setOf(const DocumentType& type) const;
    const DocumentType* typeNamed(std::u16string_view name) const;
    const OwnShortcut* ownNamed(std::u16string_view name) const;
    void rename(std::u16string_view type, std::u16string_view name);
    void apply(const QuickSet& set);

    CZVUiContext& sheet;
    std::vector<DocumentType> documentTypes;
    QuickSets sets;
    std::vector<OwnShortcut> ownShortcuts;
    std::optional<Chosen> chosen;
    std::u16string locked;  // at another option than the choice has: a line for each
};

/// Anything that a set holds, and its name, since the sheet was opened or applied.
bool hasChangedSettings(const CZVUiContext& sheet);
