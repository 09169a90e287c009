// The description's constraints: when an option is chosen, options of other features are forced, and features
// disabled or released, with a word why.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "rules/description/control_groups.h"
#include "rules/description/xml_node.h"

// What the file says, in its own words. See constraint_reader.cpp.
enum class ConstraintAction { None, Disable, Enable };
enum class ConstraintAnswer { None, MessageBox, Bubble };  // how a record explains itself

struct ConstrainedFeature {
    std::u16string feature;
    std::vector<std::u16string> compatible;
    int message = 0;  // line of the message box; none below 1
    std::u16string forced;
    ConstraintAction action = ConstraintAction::None;
    int tip = 0;
};
struct ReleasedFeature {
    std::u16string feature;
    std::u16string option;
    ConstraintAction action = ConstraintAction::None;
    int tip = 0;
};
struct FeatureCondition {
    std::u16string feature;
    std::vector<std::u16string> options;
};
/// Holds when one of the conditions does, or without any.
template <class Feature>
struct Conditional {
    std::vector<FeatureCondition> conditions;
    std::vector<Feature> features;
};
struct ConstraintRecord {
    ConstraintAnswer answer = ConstraintAnswer::None;
    std::vector<std::u16string> options;
    std::vector<ConstrainedFeature> constrained;
    std::vector<ReleasedFeature> released;
    std::vector<Conditional<ConstrainedFeature>> constrainedIf;
    std::vector<Conditional<ReleasedFeature>> releasedIf;
};
struct FeatureConstraints {
    std::u16string feature;
    std::vector<ConstraintRecord> records;
};
/// Nothing unless the document has exactly one element "constraints" with something usable in it.
std::vector<FeatureConstraints> readConstraints(const XmlNode& document);

/// The title of messages about choices that don't go together, "Feature tip".
inline constexpr int kFeatureTip = 9438;

class HelperXmlData;

/// The constraints at work on an open sheet, for the tree of options and all pages alike.
class ConstraintSet {
public:
    /// Both live longer. The description is read at the first use.
    ConstraintSet(CZVUiContext& sheet, const HelperXmlData& description)
        : sheet(sheet), description(description) {}

    /// After a choice, before and after other rules: judges each feature whose option isn't the one judged
    /// last. False when the person doesn't want what follows; who chose then puts everything back, and has
    /// the rules restored (restoreRuleStates).
    bool accept(HWND page);
    /// For options that weren't chosen just now: when the sheet opens, and after an undo. Nobody is asked,
    /// and options that go with it stay.
    void restore();
    /// Before other rules disable features anew.
    void release();

    /// Whether the item's option goes when the constraints are judged, for the sake of another feature's.
    bool isForbidden(const OPTITEM& item);
    /// Why the feature that the item shows is limited, in words; empty when it isn't.
    std::u16string tipFor(const OPTITEM& item) const;

private:
    void load();
    const ConstraintRecord* recordFor(const FeatureConstraints& rules, const std::u16string& option) const;
    std::u16string optionOf(std::size_t feature);
    FeatureControlGroup& groupOf(std::u16string_view feature);

    bool isAccepted(const ConstraintRecord& record, HWND page);
    enum class Occasion { Chosen, Restored };
    void apply(const ConstraintRecord& record, Occasion occasion);
    void apply(const ConstrainedFeature& constrained, ConstraintAnswer answer, Occasion occasion);
    void apply(const ReleasedFeature& released, Occasion occasion);
    bool holds(const std::vector<FeatureCondition>& conditions);

    CZVUiContext& sheet;
    const HelperXmlData& description;
    bool isLoaded = false;
    std::vector<FeatureConstraints> constraints;
    std::vector<std::u16string> judged;  // the option of each of these features
    std::vector<std::unique_ptr<FeatureControlGroup>> groups;
};
