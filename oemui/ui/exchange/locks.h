// What the printer's administrator locked. Whatever changes the sheet leaves it alone, and so does all that
// follows from the change.
#pragma once

#include "rules/paper/page_papers.h"

class Locks final : public LockedSettings {
public:
    /// As it is now in the driver's options and in the sheet's settings, both of which live longer.
    Locks(const CZVUiContext& sheet, PrivateDevmode& settings);

    bool isEmpty() const { return locks.empty(); }
    /// By any of the administrator's names for it, or the driver's.
    bool hold(std::u16string_view feature) const;
    /// Settings that are about to become the sheet's have what is locked as it was.
    void keep(PrivateDevmode& others) const;
    std::optional<std::u16string> broken() override;
    void putBack(ChangeableItems options);

private:
    struct Lock {
        std::u16string name, feature;  // the second as the driver calls it
        const OPTITEM* item;           // null for what only the settings know
        LONG selection;
        std::u16string option;
        bool conflicts;
    };
    void keep(const Lock& lock, PrivateDevmode& others) const;
    bool isInItem(const Lock& lock) const;
    bool isInSettings(const Lock& lock) const;
    std::u16string lineOfSetting(const Lock& lock) const;

    const CZVUiContext& sheet;
    PrivateDevmode& settings;
    const PrivateDevmode before;
    const PagePaper& shown;
    const bool collated;
    std::vector<Lock> locks;
};

/// For the person: "Save toner: On".
std::u16string lineOf(std::u16string_view name, std::u16string_view option);
std::u16string lineOf(const OPTITEM& item, std::u16string_view option);

/// As the sheet opens: what excludes a locked option gives way to it.
void makeRoomForLocks(CZVUiContext& sheet);
/// A program that asks for colour knows nothing of an administrator's grayscale.
void keepLockedGrayscale(const OEMDMPARAM& parameters);
/// Nor one that asks for other dots than those of his quality. Comes before the settings are taken over,
/// which may need fewer.
void keepLockedDots(const OEMDMPARAM& parameters);
/// Disables the items of the preferences that the administrator locked, and marks them for the pages.
void lockItems(OEMCUIPPARAM& block);
