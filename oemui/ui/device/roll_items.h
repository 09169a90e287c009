// The paper on each roll, as items of the plug-in's own in the device's tree: what the printer told, for
// people to correct.
#pragma once

#include "device/rolls.h"
#include "rules/ports.h"

struct CZVUiContext;

class RollTree final : public RollItems {
public:
    explicit RollTree(CZVUiContext& sheet) : sheet(sheet) {}

    /// The room that the core is asked for; 0 for a printer without rolls.
    DWORD mostItems() const;
    /// Fills that room, and says how much of it is used.
    void build(OIEXT& help) const;

    std::u16string keptWidth(std::u16string typed) const override;
    void store(OEMCUIPPARAM& core) override;
    std::optional<LoadedRoll> loaded() const override;
    bool isAnyWidthKnown() const override;

private:
    std::vector<std::u16string> choices(RollValue value) const;
    void make(OPTITEM& item, const RollSource& source, RollValue value) const;
    OPTITEM* itemOf(const RollSource& source, RollValue value) const;
    void checkCustomWidth(OPTITEM& item) const;
    std::optional<double> loadedWidth() const;

    CZVUiContext& sheet;
};
