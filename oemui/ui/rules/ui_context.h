// What one use of the user interface knows: the core's parameters of the current call, the working copy of
// the settings, the services beside the driver's options, and what the sheet's pages and rules tell each
// other. The pages edit the working copy; it reaches the DEVMODE when the sheet is applied.
//
// It does no work: the functions over it are the rules, one header for each subject.
#pragma once

#include <array>
#include <functional>
#include <map>

#include "options/option_items.h"
#include "options/option_snapshot.h"
#include "owned.h"
#include "printer/device_lists.h"
#include "rules/ports.h"
#include "text.h"
#include "texts/text_library.h"

class ConstraintSet;
class CZVFeatureXml;
class SheetAlerts;
class WatermarkPool;
class PreviewRenderer;
class Shortcuts;

/// The core's parameters, as constant as the sheet that holds them.
class CoreParameters {
public:
    void operator=(OEMCUIPPARAM* parameters) { block = parameters; }
    operator OEMCUIPPARAM*() { return block; }
    operator const OEMCUIPPARAM*() const { return block; }
    OEMCUIPPARAM* operator->() { return block; }
    const OEMCUIPPARAM* operator->() const { return block; }

private:
    OEMCUIPPARAM* block = nullptr;
};

/// What a selection is known by, see choiceOf(). It is no option's place.
enum class ChoiceMark : LONG {};

struct CZVUiContext {
    CoreParameters core;  // of the current call; null outside one
    PrivateDevmode workingSettings{};
    /// The DEVMODE's own block, as the core hands it over; null outside a call.
    PrivateDevmode* storedSettings() { return core ? static_cast<PrivateDevmode*>(core->pOEMDM) : nullptr; }
    const PrivateDevmode* storedSettings() const {
        return core ? static_cast<const PrivateDevmode*>(core->pOEMDM) : nullptr;
    }
    DEVMODEW* publicPart = nullptr;
    IPrintCoreHelper* helper = nullptr;  // the core's own; null where it gave none
    /// To read; where a sheet may be changed, so may its options.
    OptionItems options() const;
    ChangeableItems options();
    mutable OptionKeywords keywords;                // of the open tree
    mutable std::optional<bool> writesPrinterData;  // see mayWritePrinterData
    std::u16string text(int number) const { return texts.text(number); }

    TextLibrary texts;
    HMODULE module = nullptr;  // this plug-in, with its dialogs
    HMODULE pictures = nullptr;
    ActivationContext controls;          // of the plug-in's manifest
    PreviewRenderer* picture = nullptr;  // draws the sheet on all pages

    // What the plug-in object shares with the rules; each may be missing.
    const PaperListCache* papers = nullptr;
    std::function<void()> papersChanged;  // to be called by who adds or removes a paper
    CZVFeatureXml* description = nullptr;
    ConstraintSet* constraints = nullptr;
    SheetAlerts* alerts = nullptr;
    WatermarkPool* watermarks = nullptr;
    Shortcuts* shortcuts = nullptr;
    RulePorts ports;

    std::vector<ChoiceMark> collectedOptions;  // the driver's selections as they were opened or applied
    OptionSnapshot savedOptions;               // those that undoing in the tree puts back
    PrivateDevmode savedSettings{};            // the same for the working copy

    mutable std::optional<bool> duplexUnit;  // decided once

    bool servicesOffered = false;  // for the page of services

    // The trees of options
    std::vector<const OPTITEM*> itemsOnPages;  // the tree shows the rest
    struct Excluded {
        int before, instead;  // options
    };
    /// What choices put off, which returns behind them. Who takes a choice back puts back all of this.
    struct PutOff {
        std::optional<Feature> wantedMargins;    // by a person; a banner only puts them off
        std::optional<int> layoutBeforeMargins;  // of "ZVAutoDuplexScaling", which some of them need
        std::map<Feature, Excluded> excluded;    // see rules/excluded.h
        // Options of the quality and the paper type beside which somebody chose the colours of the document.
        std::array<std::optional<int>, 2> besideColours;
    } putOff;
    bool hidesNativeSettings = false;  // as the driver was installed
    bool hardwareAutoOffChanged = false;

    // The pages: the last one in tab order that was shown applies for all.
    int highestActivatedPage = -1;
    bool rightToLeft = false;
    bool versionInTitle = false;

    // What the printer and its driver are
    int pdlType = 0;  // place of the option of "ZVPDLType"; see Pdl

    Icon warningIcon;  // drawn in lists beside options that conflict
};

/// The language of the open printer, see Pdl: as the settings say, else the driver. 0 when nobody can tell.
int pdlOf(const CZVUiContext& sheet);
