// The driver's feature description, an XML file that ships with it: macros that run when an option is chosen,
// presets, groups and lists that the pages show. A damaged description costs the rules it can't say, never
// the dialog.
#pragma once

#include <array>
#include <memory>
#include <unordered_map>

#include "dialog_blocks.h"
#include "options/option_items.h"
#include "rules/description/macros.h"
#include "rules/description/xml_node.h"
#include "texts/text_library.h"

/// Elements that are looked up by their child "name", in any case of letters.
class NamedNodes {
public:
    NamedNodes() = default;
    NamedNodes(XmlNodes elements) : nodes(std::move(elements)) {}
    /// The first of that name; an empty node when there is none.
    XmlNode find(std::u16string_view name) const;
    const XmlNodes& all() const { return nodes; }
    XmlNode first() const { return nodes.empty() ? XmlNode() : nodes.front(); }
    bool empty() const { return nodes.empty(); }

private:
    XmlNodes nodes;
    mutable std::unordered_map<std::u16string, std::size_t> places;  // made at the first look-up
};

/// A paper's counterpart with or without margins, and how far a picture is printed past its edges.
struct BorderlessPaper {
    std::u16string paper;
    float left = 0, top = 0, right = 0, bottom = 0;
};
/// As decimal texts in inches; empty where the description has none.
struct RollLimits {
    std::u16string minJobPageWidth, maxJobPageWidth, rollRealWidth, minJobPageHeight, maxJobPageHeight;
};

/// The document with its sections, and the pop-ups it describes.
class HelperXmlData {
public:
    HelperXmlData() = default;
    virtual ~HelperXmlData() { close(); }
    HelperXmlData(const HelperXmlData&) = delete;
    HelperXmlData& operator=(const HelperXmlData&) = delete;

    /// Keeps the path for load and forgets what earlier runs left.
    virtual bool open(const WCHAR* path);
    bool load();
    void close();
    bool isLoaded() const { return loaded; }

    /// For the constraints and the device's alerts, which lie in the same file.
    const XmlNode& document() const { return root; }
    NamedNodes macros, features, events, presets, docSettings, groups, pmlData, margins;
    NamedNodes borderless, rollSheets, rollWidths, rollTypes, deviceSettings;

    /// The case of a switch for that option: its own cases first, then those at any depth.
    static XmlNode caseOf(const XmlNode& choice, std::u16string_view option);
    bool getBorderlessInfo(std::u16string_view paper, BorderlessPaper& counterpart) const;
    static RollLimits rollLimits(const XmlNode& roll);

    // --- pop-ups, see popups.cpp
    /// The answer to the last pop-up that was shown: a message box's button, or 1 accepted, 2 not accepted.
    int popupResult = 0;
    /// For pop-ups and names.
    TextLibrary texts;

protected:
    /// Reads the pop-up that a macro describes, and shows it where the description says so.
    void showMacroPopup(const XmlNode& macro, HANDLE printer);
    bool wasShown(std::u16string_view macro) const;
    void forgetPopups();

    WarningBlock popup{};  // popup.show: the macro being run wants its pop-up shown

private:
    void runPopupMacro(std::u16string_view macro, HANDLE printer);
    void appendPopupText(std::u16string_view pieces, bool first, HANDLE printer);
    void showPopup(HANDLE printer);
    void callWarningDialog(HANDLE printer, HMODULE dialogs);

    std::unique_ptr<ComApartment> apartment;  // stays open until the last node is gone: see close()
    std::u16string file;
    XmlNode root;
    bool loaded = false;
    int popupDepth = 0;
    int popupsLeft = 0;
    std::vector<std::u16string> shownMacros;
};

struct CZVUiContext;

struct DocOption {
    std::u16string name;
    int bitmap = 0;
    int text = 0;
};
/// One row of a document page.
struct DocFeature {
    std::u16string name, hidden, selected, disabled;
    int text = 0, help = 0;
    int current = 0;  // place of the selected option
    std::vector<DocOption> options;
};
struct Preset {
    std::u16string name;
    std::vector<std::u16string> settings;  // feature.option
};
struct BidiOption {
    int text = 0;
    float value = 0;  // as the device says it
};

class CZVFeatureXml : public HelperXmlData {
public:
    bool open(const WCHAR* path) override;

    // --- running macros. What they did stands in the options and in `results`.
    /// All macros of a feature (or another element of that list, as "CustomSize").
    void runNodeMacros(FeatureName feature, OEMCUIPPARAM* core);
    void runMacro(std::u16string_view macro, OEMCUIPPARAM* core);
    /// For a trial choice, which is taken back: shows nothing and leaves the results alone.
    void tryNodeMacros(FeatureName feature, OEMCUIPPARAM* core);
    /// Finds out the limits of sizes that people name, in `results`. Changes no option.
    void readSizeLimits(const OEMCUIPPARAM* core);
    /// What the medium and the quality, chosen earlier, disable and hide. Selects nothing and shows nothing.
    void restoreStates(OEMCUIPPARAM* core);
    MacroResults results;

    // --- scanning macros: what they would select, without touching an option
    /// The macros of an element of the features or the events.
    bool scanFeatureMacros(const NamedNodes& list, std::u16string_view name);
    MacroScan scan;

    // --- names, presets and rows of the shortcut pages
    bool getDisplayName(const XmlNode& element, std::u16string& text) const;
    bool readPresetEntry(const XmlNode& preset, Preset& entry) const;
    bool getDocFeatureList(const XmlNode& feature, DocFeature& row);
    /// What a document type ("DocSetting") selects.
    std::vector<FeatureSetting> docSelections(const XmlNode& docSetting);

    // --- groups of names, queries and answers of the device
    /// Two lists of a named group; false when the group is missing or both are empty.
    bool groupLists(std::u16string_view group, std::vector<std::u16string>& first,
                    std::vector<std::u16string>& second) const;
    static bool readPmlData(const XmlNode& element, std::u16string& query, std::u16string& identifier);
    static std::vector<BidiOption> bidiOptions(const XmlNode& element);
    /// The text of the first option with that answer; FALSE for none and for text 0.
    static bool mapBidiValue(const XmlNode& element, float answer, int& text);

private:
    friend class MacroRun;
    /// The last option that a switch would select, as "feature.option".
    std::u16string selectionOf(const XmlNode& choice);
};

// --- the same for an open sheet. Without a description nothing happens.
void runNodeMacros(CZVUiContext& sheet, FeatureName feature);
void runMacro(CZVUiContext& sheet, std::u16string_view macro);
