// The description's constraints: when an option is chosen, options of other features are forced, and features
// disabled or released, with a word why. They act on the control groups that the pages registered.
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
struct UnconstrainedFeature {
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
    std::u16string group;
    ConstraintAnswer answer = ConstraintAnswer::None;
    std::vector<std::u16string> options;
    std::vector<ConstrainedFeature> constrained;
    std::vector<UnconstrainedFeature> released;
    std::vector<Conditional<ConstrainedFeature>> constrainedIf;
    std::vector<Conditional<UnconstrainedFeature>> releasedIf;
};
struct FeatureConstraints {
    std::u16string feature;
    std::vector<ConstraintRecord> records;
};
/// Nothing unless the document has exactly one element "constraints" with something usable in it.
std::vector<FeatureConstraints> readConstraints(const XmlNode& document);

class ConstraintSet {
public:
    /// The object that the texts are looked up in lives longer.
    explicit ConstraintSet(const TextLibrary& texts) : tip(texts) {}

    BOOL load(const XmlNode& document);
    const std::vector<FeatureConstraints>& all() const { return constraints; }
    BOOL addControlGroup(std::unique_ptr<FeatureControlGroup> group);
    /// Null when the feature has no group.
    FeatureControlGroup* findControlGroup(std::u16string_view feature) const;

    /// The user chose an option on that page. cancel, which the caller sets to 0 before, becomes 1 when the
    /// user doesn't want what follows from it. The answer tells nothing about success.
    BOOL onOptionSelected(std::u16string_view feature, std::u16string_view option, HWND page, BOOL* cancel);
    /// What follows from an option that was chosen earlier. Nobody is asked, and options that go with it stay.
    void restore(std::u16string_view feature, std::u16string_view option) const;

private:
    const ConstraintRecord* find(std::u16string_view feature, std::u16string_view option) const;
    bool isAccepted(const ConstraintRecord& record, HWND page);
    void noteMessage(const ConstrainedFeature& constrained);
    enum class Occasion { Chosen, Restored };
    void constrain(const ConstraintRecord& record, Occasion occasion) const;
    BOOL release(const ConstraintRecord& record, Occasion occasion) const;
    void apply(const ConstrainedFeature& constrained, ConstraintAnswer answer, Occasion occasion) const;
    BOOL apply(const UnconstrainedFeature& released, Occasion occasion) const;
    bool holds(const std::vector<FeatureCondition>& conditions) const;

    std::vector<FeatureConstraints> constraints;
    std::vector<std::unique_ptr<FeatureControlGroup>> groups;
    FeatureTip tip;
};
