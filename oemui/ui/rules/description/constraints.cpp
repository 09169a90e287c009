#include "rules/description/constraints.h"

#include "text.h"

namespace {
bool contains(const std::vector<std::u16string>& options, std::u16string_view option) {
    for (const std::u16string& candidate : options)
        if (equalNoCase(candidate, option)) return true;
    return false;
}

void enable(FeatureControlGroup& group, ConstraintAction action) {
    if (action != ConstraintAction::None) group.enable(action == ConstraintAction::Enable);
}
}  // namespace

BOOL ConstraintSet::load(const XmlNode& document) {
    constraints = readConstraints(document);
    return !constraints.empty();
}

BOOL ConstraintSet::addControlGroup(std::unique_ptr<FeatureControlGroup> group) {
    if (!group) return false;
    groups.push_back(std::move(group));
    return true;
}

FeatureControlGroup* ConstraintSet::findControlGroup(std::u16string_view feature) const {
    for (const auto& group : groups)
        if (!feature.empty() && equalNoCase(group->feature(), feature)) return group.get();
    return nullptr;
}

// The first record that names the option decides, even when a later one does as well.
const ConstraintRecord* ConstraintSet::find(std::u16string_view feature, std::u16string_view option) const {
    for (const FeatureConstraints& candidate : constraints) {
        if (!equalNoCase(candidate.feature, feature)) continue;
        for (const ConstraintRecord& record : candidate.records)
            if (contains(record.options, option)) return &record;
        return nullptr;
    }
    return nullptr;
}

BOOL ConstraintSet::onOptionSelected(std::u16string_view feature, std::u16string_view option, HWND page,
                                     BOOL* cancel) {
    if (feature.empty() || !cancel || !IsWindow(page)) return false;
    if (FeatureControlGroup* const group = findControlGroup(feature)) group->setCurrentOption(option);
    const ConstraintRecord* const record = find(feature, option);
    if (!record || record->answer == ConstraintAnswer::None) return false;

    const bool asks = record->answer == ConstraintAnswer::MessageBox;
    const bool accepted = !asks || isAccepted(*record, page);
    if (asks) *cancel = !accepted;
    if (accepted) constrain(*record, Occasion::Chosen);
    return release(*record, Occasion::Chosen);
}

void ConstraintSet::restore(std::u16string_view feature, std::u16string_view option) const {
    const ConstraintRecord* const record = find(feature, option);
    if (!record || record->answer == ConstraintAnswer::None) return;
    constrain(*record, Occasion::Restored);
    release(*record, Occasion::Restored);
}

void ConstraintSet::constrain(const ConstraintRecord& record, Occasion occasion) const {
    for (const auto& constrained : record.constrained) apply(constrained, record.answer, occasion);
    for (const auto& conditional : record.constrainedIf)
        if (holds(conditional.conditions))
            for (const auto& constrained : conditional.features) apply(constrained, record.answer, occasion);
}

BOOL ConstraintSet::release(const ConstraintRecord& record, Occasion occasion) const {
    for (const auto& released : record.released) apply(released, occasion);
    BOOL last = FALSE;
    for (const auto& conditional : record.releasedIf) {
        last = FALSE;
        if (holds(conditional.conditions))
            for (const auto& released : conditional.features) last = apply(released, occasion);
    }
    return last;
}

bool ConstraintSet::isAccepted(const ConstraintRecord& record, HWND page) {
    for (const auto& constrained : record.constrained) noteMessage(constrained);
    for (const auto& conditional : record.constrainedIf)
        for (const auto& constrained : conditional.features) noteMessage(constrained);
    return tip.showConstraintBox(page) == IDOK;
}

void ConstraintSet::noteMessage(const ConstrainedFeature& constrained) {
    FeatureControlGroup* const group = findControlGroup(constrained.feature);
    if (!group || constrained.message < 1) return;
    const std::u16string current = group->currentOption();
    if (!current.empty() && !contains(constrained.compatible, current)) tip.addMessageId(constrained.message);
}

void ConstraintSet::apply(const ConstrainedFeature& constrained, ConstraintAnswer answer,
                          Occasion occasion) const {
    FeatureControlGroup* const group = findControlGroup(constrained.feature);
    if (!group) return;
    const std::u16string current = group->currentOption();
    const bool fits = current.empty() || contains(constrained.compatible, current);
    if (fits && answer == ConstraintAnswer::Bubble) return;
    if (constrained.tip > 0) group->addTipId(constrained.tip);
    if (!constrained.forced.empty() && !(fits && occasion == Occasion::Restored))
        group->setCurrentOption(constrained.forced);
    enable(*group, constrained.action);
}

BOOL ConstraintSet::apply(const UnconstrainedFeature& released, Occasion occasion) const {
    FeatureControlGroup* const group = findControlGroup(released.feature);
    if (!group) return false;
    if (occasion == Occasion::Chosen) group->setCurrentOption(released.option);
    group->removeTipId(released.tip);
    enable(*group, released.action);
    return true;
}

bool ConstraintSet::holds(const std::vector<FeatureCondition>& conditions) const {
    for (const FeatureCondition& condition : conditions) {
        FeatureControlGroup* const group = findControlGroup(condition.feature);
        if (group && contains(condition.options, group->currentOption())) return true;
    }
    return conditions.empty();
}
