/*
 * Carries out the constraints between features: the record for a chosen option may ask the user,
 * force or release options elsewhere, and add or remove tips. Each constraint has an entry in
 * judged at the same index, holding the option last dealt with. accept compares the present
 * options with these and treats the differences as new choices, while restore takes the present
 * options as given and asks nothing. Both work through the groups, which are made on demand and
 * shared by all records, and tipFor later collects the tips gathered there.
 */
#include "rules/description/constraints.h"

#include <algorithm>

#include "options/feature_tests.h"
#include "rules/description/feature_xml.h"
#include "rules/paper/page_papers.h"
#include "rules/paper/user_media.h"
#include "text.h"

namespace {
enum Text : int { kTipHeading = 5452, kQuestionStart = 5800, kQuestionEnd = 5801 };
constexpr std::size_t kLongestText = 510;

bool contains(const std::vector<std::u16string>& options, std::u16string_view option) {
    return std::ranges::any_of(options, [&](const auto& each) { return equalNoCase(each, option); });
}

bool fits(const ConstrainedFeature& constrained, const std::u16string& option) {
    // An empty option fits everything. If the list of compatible options is empty, nothing else
    // fits.
    return option.empty() || contains(constrained.compatible, option);
}

void enable(FeatureControlGroup& group, ConstraintAction action) {
    // None leaves the group enabled or disabled as it was.
    if (action != ConstraintAction::None) group.enable(action == ConstraintAction::Enable);
}

/// A text that is missing costs its line alone.
void addLine(std::u16string& box, std::u16string_view before, std::u16string_view line,
             std::u16string_view after) {
    // The limit applies to the line alone, so the tabs and line breaks around a shortened text are
    // kept.
    if (!line.empty()) box.append(before).append(line.substr(0, kLongestText)).append(after);
}

/// Asks whether to go on. Nobody is asked without a reason.
bool ask(const TextLibrary& texts, const std::vector<int>& reasons, HWND owner) {
    if (reasons.empty()) return true;
    std::u16string box, end;
    addLine(box, u"", texts.text(kQuestionStart), u"\t\n\n");
    for (const int reason : reasons) addLine(box, u"", texts.text(reason), u"\t\n");
    addLine(end, u"", texts.text(kQuestionEnd), u"\t\n");
    // If all the texts are missing there is nothing to show, and the choice passes as if it had
    // been confirmed.
    if (box.empty() && end.empty()) return true;
    box += u"\t\n" + end;
    return MessageBoxW(owner, box.c_str(), texts.text(kFeatureTip).c_str(),
                       MB_ICONINFORMATION | MB_OKCANCEL) == IDOK;
}
}  // namespace

void ConstraintSet::load() {
    // The flag is set before anything else is tested, so the description is read at most once, and
    // a driver without the feature isn't asked again.
    if (std::exchange(isLoaded, true) || !exists(sheet.options(), Feature::Constraints)) return;
    constraints = readConstraints(description.document());
    // The entries start empty. If accept runs without restore before it, every option that isn't
    // empty therefore counts as a new choice.
    judged.resize(constraints.size());
}

FeatureControlGroup& ConstraintSet::groupOf(std::u16string_view feature) {
    for (const auto& group : groups)
        if (equalNoCase(group->feature(), feature)) return *group;
    // The list holds pointers, so a reference returned earlier stays good when a later call adds a
    // group.
    return *groups.emplace_back(FeatureControlGroup::create(sheet, feature));
}

// The first record that names the option decides, even when a later one does as well. Media that people made
// count as what they are made of.
const ConstraintRecord* ConstraintSet::recordFor(const FeatureConstraints& rules,
                                                 const std::u16string& option) const {
    const auto find = [&](std::u16string_view wanted) {
        const auto record = std::ranges::find_if(
            rules.records, [&](const ConstraintRecord& each) { return contains(each.options, wanted); });
        return record == rules.records.end() ? nullptr : &*record;
    };
    const bool isMedium = equalNoCase(rules.feature, keywordOf(Feature::MediaType));
    const auto base = isMedium ? BMapUserDefinedMediaType(sheet, option) : std::nullopt;
    // For media the base type is tried first. If no record names it, the medium's own keyword is
    // looked up like any other option.
    const ConstraintRecord* const record = base ? find(*base) : nullptr;
    return record ? record : find(option);
}

// --- judging

/// While a page shows the paper of covers, the driver's items tell of these. Constraints are about the
/// document.
std::u16string ConstraintSet::optionOf(std::size_t feature) {
    const std::u16string& name = constraints[feature].feature;
    const bool isPaper =
        equalNoCase(name, keywordOf(Feature::MediaType)) || equalNoCase(name, keywordOf(Feature::InputBin));
    // Handing back the judged option makes accept see no change, so the paper of covers neither
    // raises a question nor forces anything.
    return isPaper && shownPages(sheet).kind != PageKind::Other ? judged[feature]
                                                                : groupOf(name).currentOption();
}

bool ConstraintSet::accept(HWND page) {
    load();
    // What one record forces may be what another one is about.
    for (std::size_t round = 0, changed = 1; changed && round <= constraints.size(); ++round) {
        // Rounds repeat until one finds nothing new. The bound of one round more than there are
        // constraints, so four for three, ends records that force each other in a circle.
        changed = 0;
        for (std::size_t i = 0; i < constraints.size(); ++i) {
            const std::u16string option = optionOf(i);
            if (equalNoCase(option, judged[i])) continue;
            if (const ConstraintRecord* const record = recordFor(constraints[i], option)) {
                // The question comes before apply, so a refusal leaves this record's features
                // untouched. judged isn't updated either: if the option is still selected at the
                // next call, the user is asked again.
                if (record->answer == ConstraintAnswer::MessageBox && !isAccepted(*record, page))
                    return false;
                apply(*record, Occasion::Chosen);
            }
            // Noted even when no record names the option, so that a later return to a ruled option
            // counts as a change. The value was read before apply: if the record altered this very
            // feature, the next round sees the difference.
            judged[i] = option;
            ++changed;
        }
    }
    return true;
}

void ConstraintSet::restore() {
    load();
    for (std::size_t i = 0; i < constraints.size(); ++i) {
        judged[i] = optionOf(i);
        // A feature that was passed earlier in this loop may be forced by a later record. It then
        // differs from its judged option, and the next accept deals with it.
        if (const ConstraintRecord* const record = recordFor(constraints[i], judged[i]))
            apply(*record, Occasion::Restored);
    }
}

void ConstraintSet::release() {
    for (const auto& group : groups) group->release();
}

bool ConstraintSet::isAccepted(const ConstraintRecord& record, HWND page) {
    std::vector<int> reasons;
    const auto note = [&](const ConstrainedFeature& constrained) {
        // Features that already fit give no reason, and a message shared by several features is
        // listed once. With no reasons left, ask returns true without a box.
        if (!fits(constrained, groupOf(constrained.feature).currentOption()) && constrained.message > 0 &&
            std::ranges::find(reasons, constrained.message) == reasons.end())
            reasons.push_back(constrained.message);
    };
    std::ranges::for_each(record.constrained, note);
    for (const auto& conditional : record.constrainedIf) std::ranges::for_each(conditional.features, note);
    return ask(sheet.texts, reasons, page);
}

void ConstraintSet::apply(const ConstraintRecord& record, Occasion occasion) {
    // A record without an answer does nothing at all, not even for the features it would release.
    if (record.answer == ConstraintAnswer::None) return;
    for (const auto& constrained : record.constrained) apply(constrained, record.answer, occasion);
    // The unconditional features come first, so these conditions are tested against options that
    // may just have been forced. Releases come last and win where a feature is named in both.
    for (const auto& conditional : record.constrainedIf)
        if (holds(conditional.conditions))
            for (const auto& constrained : conditional.features) apply(constrained, record.answer, occasion);
    for (const auto& released : record.released) apply(released, occasion);
    for (const auto& conditional : record.releasedIf)
        if (holds(conditional.conditions))
            for (const auto& released : conditional.features) apply(released, occasion);
}

void ConstraintSet::apply(const ConstrainedFeature& constrained, ConstraintAnswer answer, Occasion occasion) {
    FeatureControlGroup& group = groupOf(constrained.feature);
    const bool isFitting = fits(constrained, group.currentOption());
    if (isFitting && answer == ConstraintAnswer::Bubble) return;
    if (constrained.tip > 0) group.addTipId(constrained.tip);
    // With a message box, a new choice sets the forced option even over one that fits. With A and
    // B compatible, B selected and A forced, choosing gives A, while restoring keeps B. Tip and
    // action follow in both cases.
    if (!(isFitting && occasion == Occasion::Restored)) group.setCurrentOption(constrained.forced);
    enable(group, constrained.action);
}

void ConstraintSet::apply(const ReleasedFeature& released, Occasion occasion) {
    FeatureControlGroup& group = groupOf(released.feature);
    // On restoring, the option that came with the settings stays, and only the tip and the enabled
    // state are brought up to date.
    if (occasion == Occasion::Chosen) group.setCurrentOption(released.option);
    group.removeTipId(released.tip);
    enable(group, released.action);
}

bool ConstraintSet::holds(const std::vector<FeatureCondition>& conditions) {
    // One condition that holds is enough, and an empty list holds too.
    return conditions.empty() || std::ranges::any_of(conditions, [&](const FeatureCondition& condition) {
               return contains(condition.options, groupOf(condition.feature).currentOption());
           });
}

bool ConstraintSet::isForbidden(const OPTITEM& item) {
    load();
    const auto forbids = [&](const ConstrainedFeature& constrained) {
        const FeatureControlGroup& group = groupOf(constrained.feature);
        // A group that this item doesn't show gives an empty option, which fits everything, so
        // only the item's own feature can be forbidden.
        const std::u16string current = group.isShownBy(item) ? group.currentOption() : std::u16string();
        // Being unfit isn't enough: the record must also name an option to force, and that option
        // must differ from the present one.
        return !fits(constrained, current) && !constrained.forced.empty() &&
               !equalNoCase(constrained.forced, current);
    };
    for (std::size_t i = 0; i < constraints.size(); ++i) {
        const ConstraintRecord* const record = recordFor(constraints[i], optionOf(i));
        if (!record || record->answer == ConstraintAnswer::None) continue;
        if (std::ranges::any_of(record->constrained, forbids)) return true;
        for (const auto& conditional : record->constrainedIf)
            if (holds(conditional.conditions) && std::ranges::any_of(conditional.features, forbids))
                return true;
    }
    return false;
}

// --- why

std::u16string ConstraintSet::tipFor(const OPTITEM& item) const {
    std::u16string lines, box;
    for (const auto& group : groups)
        if (!group->tipIds().empty() && group->isShownBy(item))
            for (const int tip : group->tipIds()) addLine(lines, u"\t", sheet.text(tip), u"\t\n");
    // The heading is added only when there are tips, so an item without any gets an empty text.
    if (!lines.empty()) addLine(box, u"", sheet.text(kTipHeading), u"\t\n");
    return box + lines;
}
