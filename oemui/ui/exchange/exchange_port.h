// What the rules ask of the exchange of settings.
#pragma once

#include "exchange/configuration_export.h"
#include "exchange/convert_session.h"

class ExchangePort final : public ExchangeState {
public:
    /// The context lives as long.
    explicit ExchangePort(const CZVUiContext& context) : context(context) {}

    bool isSettingsExchange() const override { return isConverting(context.storedSettings()); }
    bool isDevmodeConversion() const override { return isConvertingToTicket(context.storedSettings()); }
    void exportSettings(std::u16string_view part) override { exportAfterApply(context, part); }

private:
    const CZVUiContext& context;
};
