// What the rules need of services that know far more than options: printing shortcuts, the exchange of
// settings, the device itself, dialogs. The plug-in object fills them in; each may be missing, and then the
// rules do without what it would say.
#pragma once

#include <prcomoem.h>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "options/feature.h"

/// The printing shortcuts.
class QuickSetSource {
public:
    virtual ~QuickSetSource() = default;
    /// What the printer's default settings say about a feature; nothing where people deleted that since.
    virtual std::optional<std::u16string> option(std::u16string_view feature) const = 0;
    /// The settings are final: they remember the shortcut's name, and whether they still are it.
    virtual void storeName() = 0;
    /// The sheet has earlier settings again, and may be that shortcut once more.
    virtual void findChosen() = 0;
};

/// What the printer's administrator locked, as it was at one moment.
class LockedSettings {
public:
    virtual ~LockedSettings() = default;
    /// What of it is no longer so, or can't stay so beside the other choices: a line for each that has a
    /// name. Nothing when all holds.
    virtual std::optional<std::u16string> broken() = 0;
};

/// Whether a program drives the sheet in place of a person, and what it is told.
class ExchangeState {
public:
    virtual ~ExchangeState() = default;
    /// Null when nothing is locked.
    virtual std::unique_ptr<LockedSettings> lockedSettings() const = 0;
    virtual bool isSettingsExchange() const = 0;
    virtual bool isDevmodeConversion() const = 0;
    /// For the administrator's tools: "Printing/" after the preferences, "Physical/" after the device
    /// settings.
    virtual void exportSettings(std::u16string_view part) = 0;
    /// The settings that a ticket asked for are final: it learns which of them hold.
    virtual void annotateTicket() = 0;
};

/// The printer, asked over its connection. Each call may take seconds.
class DeviceQuery {
public:
    virtual ~DeviceQuery() = default;
    /// Whether there is a way to ask it for its whole setup.
    virtual bool canUpdate() = 0;
    /// Asks for the setup and sets the options, rolls and lists that depend on it. False without an answer.
    virtual bool update(OEMCUIPPARAM& core) = 0;
    virtual void showError(HWND owner) = 0;
    /// The setup was taken from the printer's status text.
    virtual void noteStatusUsed() = 0;

    // Single questions; nothing without an answer.
    virtual std::optional<int> duplexUnit() = 0;
    virtual std::optional<int> secondTray() = 0;
    virtual int cartridges() = 0;  // 0 without an answer
    /// The settings are final: cartridges that a person chose hold until others are put in.
    virtual void noteChosenCartridges() = 0;

    // As the printer told them last.
    virtual std::vector<std::u16string> outputBinNames() = 0;
    virtual std::vector<std::u16string> mediaNames() = 0;
};

/// Widths in inches: what the printer takes, and the roll that is in it.
struct LoadedRoll {
    double narrowest = 0, widest = 0, width = 0;
};

/// The plug-in's own items for the paper on rolls, in the device's tree.
class RollItems {
public:
    virtual ~RollItems() = default;
    /// A width that somebody typed, in inches, as it is kept: with a full stop, and one that the printer
    /// takes.
    virtual std::u16string keptWidth(std::u16string typed) const = 0;
    /// Brings all widths that people typed into these limits, then stores the rolls that have changed.
    virtual void store(OEMCUIPPARAM& core) = 0;
    /// On the chosen paper source; nothing for a printer that has no rolls or can't be told about.
    virtual std::optional<LoadedRoll> loaded() const = 0;
    /// False when the printer said of every roll that it is empty or of a width that it can't tell.
    virtual bool isAnyWidthKnown() const = 0;
};

/// The dialogs behind the buttons of the option tree. False: cancelled, and all is as it was.
class OptionDialogs {
public:
    virtual ~OptionDialogs() = default;
    virtual bool chooseTiles(HWND owner) = 0;
    /// A slider for the options of one feature.
    virtual bool adjust(HWND owner, Feature feature) = 0;
};

struct RulePorts {
    QuickSetSource* quickSets = nullptr;
    ExchangeState* exchange = nullptr;
    DeviceQuery* device = nullptr;
    OptionDialogs* dialogs = nullptr;
    RollItems* rolls = nullptr;
};
