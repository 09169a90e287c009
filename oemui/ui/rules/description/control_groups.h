// One driver feature with the controls that show its options on a page, so that the constraints can read,
// force, enable and explain it. A group lives as long as the sheet; a page attaches it while it is shown.
#pragma once

#include <string>
#include <vector>

#include "rules/description/feature_tip.h"
#include "rules/ui_context.h"

class FeatureControlGroup {
public:
    /// The context lives longer; it reads and writes the feature and has the texts of the tips.
    explicit FeatureControlGroup(const CZVUiContext& shared) : sheet(shared), tip(shared.texts) {}
    virtual ~FeatureControlGroup() = default;
    FeatureControlGroup(const FeatureControlGroup&) = delete;
    FeatureControlGroup& operator=(const FeatureControlGroup&) = delete;

    void setFeature(std::u16string_view keyword) { featureKeyword = keyword; }
    const std::u16string& feature() const { return featureKeyword; }

    BOOL attach(HWND page, int control) { return attachWindows(page, GetDlgItem(page, control)); }
    virtual BOOL attachWindows(HWND page, HWND control);
    void detach();

    virtual BOOL enable(bool enable);
    virtual BOOL setCurrentIndex(int index);
    /// FALSE when the feature can't have that option.
    virtual BOOL setCurrentOption(std::u16string_view option);
    /// Empty when nobody knows it.
    virtual std::u16string currentOption();

    /// A control that shows one of the options: by its window, or by its id in the attached page.
    BOOL addControl(HWND window, int id, std::u16string_view option);
    BOOL removeControl(HWND window, int id, std::u16string_view option);

    BOOL addTipId(int number) { return tip.addTipId(number); }
    BOOL removeTipId(int number) { return tip.removeTipId(number); }

protected:
    /// After a page was attached: the constraints may have spoken before. What they chose stands in the
    /// driver's options, which the page shows by itself.
    void showState() { enable(enabled); }
    void enableControl(int id, bool enable, bool uncheck = false) const;

    const CZVUiContext& sheet;
    HWND dialog = nullptr;
    bool enabled = true;
    std::u16string option;  // last known; empty before the first
    FeatureTip tip;

private:
    struct Entry {
        std::u16string option;
        HWND window;
        int id;
    };
    std::u16string featureKeyword;
    int index = -1;
    std::vector<Entry> entries;
};

/// Margins set by the printer ("AutoOn") or not.
class MarginsControlGroup : public FeatureControlGroup {
public:
    using FeatureControlGroup::FeatureControlGroup;
    BOOL attachWindows(HWND page, HWND control) override;
    BOOL enable(bool enable) override;
    BOOL setCurrentIndex(int index) override;
    BOOL setCurrentOption(std::u16string_view option) override;
    std::u16string currentOption() override;
};

class GrayscaleControlGroup : public FeatureControlGroup {
public:
    using FeatureControlGroup::FeatureControlGroup;
    BOOL attachWindows(HWND page, HWND control) override;
    BOOL enable(bool enable) override;
    BOOL setCurrentIndex(int) override { return FALSE; }
    BOOL setCurrentOption(std::u16string_view option) override;

private:
    bool wasAttached = false;
};

class MorePassesControlGroup : public FeatureControlGroup {
public:
    using FeatureControlGroup::FeatureControlGroup;
    BOOL attachWindows(HWND page, HWND control) override;
    BOOL enable(bool enable) override;
    BOOL setCurrentIndex(int) override { return FALSE; }
    BOOL setCurrentOption(std::u16string_view option) override;
};
