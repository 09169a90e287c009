// The items through which a sheet and a plug-in see and change a printer's settings.
#pragma once

#include <prcomoem.h>

#include <algorithm>
#include <deque>
#include <vector>

#include "drivercore/settings.h"

namespace platform::drivercore {

/// Told of every call of OptionTree::update, with the item as it was found; null for nobody.
using UpdateWatcher = void (*)(const OPTITEM& item, LONG previous, DWORD mode);
void watchUpdates(UpdateWatcher watcher);

/// The driver's option items for one sheet, and the object whose procedures answer for them. What an item's
/// selection says counts once the update procedure has been called for it.
class OptionTree {
public:
    /// The mode is OEMCUIP_DOCPROP or OEMCUIP_PRNPROP.
    OptionTree(Settings& settings, DWORD mode);
    OptionTree(const OptionTree&) = delete;
    OptionTree& operator=(const OptionTree&) = delete;
    ~OptionTree();

    OEMUIOBJ* object() { return &object_; }
    std::vector<OPTITEM>& items() { return items_; }
    /// Where the items lie from now on: sheets want them in one array with the plug-in's.
    void moveItems(OPTITEM* place);

    /// Takes an item's selection over and re-evaluates all constraints.
    void update(OPTITEM& item, LONG previous, DWORD mode);
    /// The features that were chosen through updates, the last one first: its choice counts when something
    /// has to give way. One that was only tried out, and put back at once, keeps its place.
    const std::vector<int>& lastChosen() const { return chosen_; }
    /// A person chose the item: that counts more than whatever followed from it.
    void noteChoice(const OPTITEM& item);
    /// Takes every item's selection over.
    void updateAll();
    /// Shows what the settings say now, after they were changed past the items: all of it, or what differs
    /// from earlier settings.
    void refresh();
    void showChangesSince(const Settings& earlier);
    /// After the settings took another list of papers than this earlier one: users add and remove some.
    void takePapers(const Feature& earlier);
    /// A DEVMODE whose public part follows every update from now on.
    void keepInStep(DEVMODEW* devmode) { devmode_ = devmode; }

    /// The feature that an item stands for; -1 for headings, numbers and trays.
    int featureOf(const OPTITEM& item) const { return std::max(meaningOf(item), -1); }
    /// The item of a feature in this tree, or null.
    OPTITEM* itemOf(int feature);
    OPTITEM* itemOf(std::string_view keyword);

private:
    struct Object : OEMUIOBJ {
        OptionTree* tree;
    };
    /// What an item stands for: a feature's index, or one of the others.
    enum : int { Heading = -1, Copies = -2, Scale = -3, FirstTray = -10 };  // further trays count downwards

    void addHeading(LPWSTR name, int level = 1);
    void addFeature(int index, int level);
    void addOwnFeatures(int level);
    void addTrays();
    void renew(std::vector<OPTPARAM>& list, std::size_t first, const Feature& earlier);
    void addNumber(int meaning, std::uint8_t role, const char16_t* name, const char16_t* unit, SIZE range);
    void showMarks();
    void showSelection(std::size_t index);
    int meaningOf(const OPTITEM& item) const;
    void takeOver(OPTITEM& item);
    void noteUpdate(int feature, int before);
    void putFirst(int feature);
    LONG selectionFor(int meaning, const Settings& settings) const;
    const std::string* currentValue(std::string_view keyword);

    static BOOL getSetting(PVOID object, LPCSTR feature, PVOID output, DWORD bytes, PDWORD needed,
                           PDWORD options);
    static BOOL upgradeSetting(HANDLE printer, LPCSTR feature, LPCSTR option);
    static BOOL updateSetting(PVOID object, PVOID item, DWORD previous, DWORD mode);

    Settings& settings_;
    DEVMODEW* devmode_ = nullptr;
    OEMUIPROCS procedures_{getSetting, upgradeSetting, updateSetting};
    Object object_{};
    std::vector<OPTITEM> items_;
    OPTITEM* place_ = nullptr;
    std::vector<int> meanings_;   // by item
    std::vector<int> itemIndex_;  // by feature; -1 when it isn't in this tree
    std::vector<int> chosen_;
    /// The updates that one feature gets in a row: what it had before them, and what was chosen by then.
    struct Trial {
        int feature, option;
        std::vector<int> chosen;
    };
    std::vector<Trial> trials_;  // each within the one before
    std::deque<OPTTYPE> types_;
    std::deque<std::vector<OPTPARAM>> options_;
    std::vector<OPTPARAM>* papers_ = nullptr;                // among those, where this tree shows them
    std::vector<OPTPARAM>* trayPapers_ = nullptr;            // the same for what lies in the trays
    std::vector<std::shared_ptr<const Description>> texts_;  // that the records point into
    std::deque<USERDATA> keywords_;
    std::deque<EXTCHKBOX> checkBoxes_;
};

}  // namespace platform::drivercore
