// One driver feature with the controls that show its options on a page, so that the constraints can read,
// force, enable and explain it. A group lives as long as the sheet; a page attaches it while it is shown.
#pragma once

#include <string>
#include <vector>

#include "frame/czv_ui_context.h"
#include "rules/description/feature_tip.h"

class FeatureControlGroup {
public:
    /// The context lives longer; it reads and writes the feature and has the texts of the tips.
    explicit FeatureControlGroup(const CZVUiContext& shared) : context(shared), tip(shared) {}
    virtual ~FeatureControlGroup() = default;
    FeatureControlGroup(const FeatureControlGroup&) = delete;
    FeatureControlGroup& operator=(const FeatureControlGroup&) = delete;

    void BSetFeature(std::u16string_view keyword) { featureKeyword = keyword; }
    const std::u16string& feature() const { return featureKeyword; }

    BOOL BAttach(HWND page, int control) { return BAttachWindows(page, GetDlgItem(page, control)); }
    virtual BOOL BAttachWindows(HWND page, HWND control);
    void BDetach();

    virtual BOOL BEnable(bool enable);
    virtual BOOL BSetCurrentIndex(int index);
    /// FALSE when the feature can't have that option.
    virtual BOOL BSetCurrentOption(std::u16string_view option);
    /// Empty when nobody knows it.
    virtual std::u16string currentOption();

    /// A control that shows one of the options: by its window, or by its id in the attached page.
    BOOL BAddControl(HWND window, int id, std::u16string_view option);
    BOOL BRemoveControl(HWND window, int id, std::u16string_view option);

    BOOL BAddTipId(int number) { return tip.BAddTipId(number); }
    BOOL BRemoveTipId(int number) { return tip.BRemoveTipId(number); }

protected:
    /// After a page was attached: the group's state goes to its controls again.
    void showState();
    void enableControl(int id, bool enable, bool uncheck = false) const;

    const CZVUiContext& context;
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
    BOOL BAttachWindows(HWND page, HWND control) override;
    BOOL BEnable(bool enable) override;
    BOOL BSetCurrentIndex(int index) override;
    BOOL BSetCurrentOption(std::u16string_view option) override;
    std::u16string currentOption() override;
};

class GrayscaleControlGroup : public FeatureControlGroup {
public:
    using FeatureControlGroup::FeatureControlGroup;
    BOOL BAttachWindows(HWND page, HWND control) override;
    BOOL BEnable(bool enable) override;
    BOOL BSetCurrentIndex(int) override { return FALSE; }
    BOOL BSetCurrentOption(std::u16string_view option) override;

private:
    bool wasAttached = false;
};

class MorePassesControlGroup : public FeatureControlGroup {
public:
    using FeatureControlGroup::FeatureControlGroup;
    BOOL BAttachWindows(HWND page, HWND control) override;
    BOOL BEnable(bool enable) override;
    BOOL BSetCurrentIndex(int) override { return FALSE; }
    BOOL BSetCurrentOption(std::u16string_view option) override;
};
