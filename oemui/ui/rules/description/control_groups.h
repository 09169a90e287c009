// One driver feature as the constraints see it: they read and force its option, forbid to change it, and say
// why. What they do stands in the driver's options, so the tree and every page show it.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "rules/ui_context.h"

class FeatureControlGroup {
public:
    /// The sheet lives longer. Some features are more than one item, or have options that rules must not
    /// choose.
    static std::unique_ptr<FeatureControlGroup> create(CZVUiContext& sheet, std::u16string_view keyword);
    FeatureControlGroup(CZVUiContext& shared, std::u16string_view name) : sheet(shared), keyword(name) {}
    virtual ~FeatureControlGroup() = default;
    FeatureControlGroup(const FeatureControlGroup&) = delete;
    FeatureControlGroup& operator=(const FeatureControlGroup&) = delete;

    const std::u16string& feature() const { return keyword; }
    /// Whether the item shows what the constraints decide about.
    virtual bool isShownBy(const OPTITEM& item) const { return &item == find(); }

    virtual void enable(bool enable);
    /// An option that the feature can't have changes nothing.
    virtual void setCurrentOption(std::u16string_view option);
    /// Empty when nobody knows it.
    virtual std::u16string currentOption() const;

    void addTipId(int number);
    void removeTipId(int number) { std::erase(tips, number); }
    /// Numbers of the texts that say why the feature is limited.
    const std::vector<int>& tipIds() const { return tips; }
    /// As if no constraint had spoken yet.
    void release();

protected:
    /// Descriptions serve printers of every language, and use one word for all.
    FeatureName name() const;
    OPTITEM* find() const { return sheet.options().find(name()); }

    CZVUiContext& sheet;

private:
    const std::u16string keyword;
    std::vector<int> tips;
    bool isLocked = false;
};
