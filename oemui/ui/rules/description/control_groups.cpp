#include "rules/description/control_groups.h"

#include <algorithm>

#include "text.h"

FeatureName FeatureControlGroup::name() const {
    const auto listed = featureNamed(keyword);
    return listed && !sheet.options().find(keyword) ? FeatureName(*listed) : FeatureName(keyword);
}

void FeatureControlGroup::enable(bool enable) {
    isLocked = !enable;
    OPTITEM* const item = find();
    if (!item || !(item->Flags & OPTIF_DISABLED) == enable) return;
    const DWORD more = enable ? 0 : OPTIF_DISABLED;
    sheet.options().apply(*item, {.set = OPTIF_CHANGED | more, .clear = OPTIF_DISABLED});
}

/// Released features come without an option and keep theirs.
void FeatureControlGroup::setCurrentOption(std::u16string_view option) {
    if (!option.empty() && !equalNoCase(currentOption(), option)) sheet.options().select(name(), option);
}

std::u16string FeatureControlGroup::currentOption() const {
    return sheet.options().option(name()).value_or(std::u16string());
}

void FeatureControlGroup::addTipId(int number) {
    if (std::ranges::find(tips, number) == tips.end()) tips.push_back(number);
}

void FeatureControlGroup::release() {
    tips.clear();
    if (isLocked) enable(true);
}

namespace {
/// Printing to the edges: "AutoOn" or "AutoOff". It is the last of the choices of margins, and who enlarges
/// the drawing then is an item of its own.
class MarginsControlGroup final : public FeatureControlGroup {
public:
    using FeatureControlGroup::FeatureControlGroup;

    bool isShownBy(const OPTITEM& item) const override {
        return FeatureControlGroup::isShownBy(item) || isFeature(&item, kMargins);
    }
    void enable(bool enable) override {
        FeatureControlGroup::enable(enable);
        OPTITEM* const margins = sheet.options().find(kMargins);
        OPTPARAM* const none = margins ? optionAt(*margins, kNone) : nullptr;
        if (!none || !(none->Flags & OPTPF_DISABLED) == enable) return;
        none->Flags ^= OPTPF_DISABLED;
        sheet.options().apply(*margins, {});
    }
    /// Several options are "not automatic": the one that the user chose among them stays.
    void setCurrentOption(std::u16string_view option) override {
        const bool automatic = equalNoCase(option, kOn);
        if (!option.empty() && automatic != (currentOption() == kOn))
            sheet.options().select(kMargins, automatic ? kNone : 0);
    }
    std::u16string currentOption() const override {
        const OPTITEM* const margins = sheet.options().find(kMargins);
        return !margins ? u"" : margins->Sel == kNone ? kOn : u"AutoOff";
    }

private:
    static constexpr Feature kMargins = Feature::PrintWithMargins;
    static constexpr int kNone = 3;
    static constexpr const WCHAR* kOn = u"AutoOn";
};

class GrayscaleControlGroup final : public FeatureControlGroup {
public:
    using FeatureControlGroup::FeatureControlGroup;

    /// A document in colour has no grays, whatever inks a rule wants for them.
    void setCurrentOption(std::u16string_view option) override {
        constexpr std::u16string_view kOff = u"FALSE";
        if (!equalNoCase(option, kOff) && !equalNoCase(option, u"GrayandBlackInks") &&
            !equalNoCase(option, u"FullSetofInks"))
            return;
        const auto colours = sheet.options().option(Feature::ColorOptions);
        if (colours && equalNoCase(*colours, u"Color")) option = kOff;
        FeatureControlGroup::setCurrentOption(option);
        // Some drivers call it "Color". It is the first option everywhere.
        if (equalNoCase(option, kOff) && !equalNoCase(currentOption(), kOff))
            sheet.options().select(name(), 0);
    }
};

class MorePassesControlGroup final : public FeatureControlGroup {
public:
    using FeatureControlGroup::FeatureControlGroup;

    void enable(bool enable) override {
        FeatureControlGroup::enable(enable);
        if (!enable) setCurrentOption(kOff);
    }
    void setCurrentOption(std::u16string_view option) override {
        if (equalNoCase(option, u"Enabled") || equalNoCase(option, kOff))
            FeatureControlGroup::setCurrentOption(option);
    }

private:
    static constexpr std::u16string_view kOff = u"Disabled";
};
}  // namespace

std::unique_ptr<FeatureControlGroup> FeatureControlGroup::create(CZVUiContext& sheet,
                                                                 std::u16string_view keyword) {
    if (equalNoCase(keyword, keywordOf(Feature::Borderless)))
        return std::make_unique<MarginsControlGroup>(sheet, keyword);
    if (equalNoCase(keyword, keywordOf(Feature::PrintInGrayScale)))
        return std::make_unique<GrayscaleControlGroup>(sheet, keyword);
    if (equalNoCase(keyword, keywordOf(Feature::MorePasses)))
        return std::make_unique<MorePassesControlGroup>(sheet, keyword);
    return std::make_unique<FeatureControlGroup>(sheet, keyword);
}
