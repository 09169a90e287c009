// The description's constraints at work on the document's tree: they force and disable its items, and a sign
// beside the value of such an item tells why.
#pragma once

#include "rules/description/constraints.h"
#include "rules/description/feature_xml.h"

class TreeConstraints {
public:
    /// Both live longer.
    TreeConstraints(const CZVUiContext& sheet, const HelperXmlData& description)
        : sheet(sheet), description(description) {}

    /// The feature's option was chosen. False when the person doesn't want what follows from it.
    bool accept(std::u16string_view feature, HWND page);
    /// For options that weren't chosen just now: when the sheet opens, and after an undo.
    void restore();
    /// For the item whose value the page shows.
    void showTips(const OPTITEM* item, HWND page);

private:
    void load();

    const CZVUiContext& sheet;
    const HelperXmlData& description;
    std::optional<ConstraintSet> constraints;
    FeatureControlGroup* shown = nullptr;
};
