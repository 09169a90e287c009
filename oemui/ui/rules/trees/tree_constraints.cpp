#include "rules/trees/tree_constraints.h"

#include "child_area.h"
#include "options/feature_tests.h"
#include "text.h"

namespace {
/// A feature that the tree shows.
class TreeGroup final : public FeatureControlGroup {
public:
    using FeatureControlGroup::FeatureControlGroup;

    /// The page leaves room behind a value, none before it.
    BOOL attachWindows(HWND page, HWND control) override {
        dialog = page;
        return tip.attach(control, TipSide::Behind);
    }
    BOOL enable(bool enable) override {
        OPTITEM* const item = sheet.options().find(feature());
        enabled = enable;
        if (!item) return false;
        const bool wasEnabled = !(item->Flags & OPTIF_DISABLED);
        if (wasEnabled == enable) return true;
        const DWORD more = enable ? 0 : OPTIF_DISABLED;
        return sheet.options().apply(*item, {.set = OPTIF_CHANGED | more, .clear = OPTIF_DISABLED});
    }
    /// Released features come without an option and keep theirs.
    BOOL setCurrentOption(std::u16string_view chosen) override {
        if (!chosen.empty() && !equalNoCase(currentOption(), chosen))
            sheet.options().select(feature(), chosen);
        return true;
    }
};

bool isFrame(HWND window) {
    WCHAR name[16] = {};
    GetClassNameW(window, name, static_cast<int>(std::size(name)));
    return equalNoCase(textIn(name), u"Button") &&
           (GetWindowLongPtrW(window, GWL_STYLE) & BS_TYPEMASK) == BS_GROUPBOX;
}

/// The page shows the chosen item's value in a control within its frame.
HWND valueControl(HWND page) {
    HWND frame = GetWindow(page, GW_CHILD);
    while (frame && !isFrame(frame)) frame = GetWindow(frame, GW_HWNDNEXT);
    const auto around = childArea(page, frame);
    for (HWND child = GetWindow(page, GW_CHILD); around && child; child = GetWindow(child, GW_HWNDNEXT)) {
        const auto area = childArea(page, child);
        if (child != frame && area && PtInRect(&*around, {area->left, area->top})) return child;
    }
    return nullptr;
}
}  // namespace

void TreeConstraints::load() {
    constraints.emplace(sheet.texts);
    if (!exists(sheet.options(), Feature::Constraints) || !constraints->load(description.document())) return;
    const auto add = [&](const std::u16string& feature) {
        if (constraints->findControlGroup(feature)) return;
        auto group = std::make_unique<TreeGroup>(sheet);
        group->setFeature(feature);
        constraints->addControlGroup(std::move(group));
    };
    for (const FeatureConstraints& each : constraints->all()) {
        add(each.feature);
        for (const ConstraintRecord& record : each.records) {
            for (const auto& constrained : record.constrained) add(constrained.feature);
            for (const auto& released : record.released) add(released.feature);
            for (const auto& conditional : record.constrainedIf)
                for (const auto& constrained : conditional.features) add(constrained.feature);
            for (const auto& conditional : record.releasedIf)
                for (const auto& released : conditional.features) add(released.feature);
        }
    }
}

bool TreeConstraints::accept(std::u16string_view feature, HWND page) {
    if (!constraints) load();
    const auto option = sheet.options().option(feature);
    BOOL cancel = FALSE;
    if (option) constraints->onOptionSelected(feature, *option, page, &cancel);
    return !cancel;
}

void TreeConstraints::restore() {
    if (!constraints) load();
    for (const FeatureConstraints& each : constraints->all())
        if (const auto option = sheet.options().option(each.feature)) constraints->restore(each.feature, *option);
}

void TreeConstraints::showTips(const OPTITEM* item, HWND page) {
    const auto feature = item && constraints ? keywordOf(*item) : std::nullopt;
    FeatureControlGroup* const group = feature ? constraints->findControlGroup(*feature) : nullptr;
    if (shown && shown != group) shown->detach();
    shown = group;
    const HWND control = group ? valueControl(page) : nullptr;
    if (control) group->attach(page, GetDlgCtrlID(control));
}
