// The printer, as the rules of the option trees ask it.
#pragma once

#include <map>

#include "rules/ports.h"

struct CZVUiContext;

/// One for each sheet: what the printer doesn't answer costs its wait once.
class DevicePort final : public DeviceQuery {
public:
    explicit DevicePort(CZVUiContext& sheet) : sheet(sheet) {}

    bool canUpdate() override;
    bool update(OEMCUIPPARAM& block) override;
    void showError(HWND owner) override;
    void noteStatusUsed() override;
    std::optional<int> duplexUnit() override;
    std::optional<int> secondTray() override;
    int cartridges() override;
    void noteChosenCartridges() override;
    std::vector<std::u16string> outputBinNames() override;
    std::vector<std::u16string> mediaNames() override;

private:
    std::optional<int> ask(const WCHAR* value);
    /// Does what may take long; after a silence nobody but the user has the printer asked again.
    template <class Question>
    auto wait(Question question);
    void offerNewDuplexUnit(HANDLE printer) const;
    HANDLE printer() const;

    CZVUiContext& sheet;
    std::map<std::u16string, std::optional<int>> answers;
    bool isSilent = false;
    bool hasAskedForCartridges = false;
};
