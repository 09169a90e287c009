// What the rules ask of the exchange of settings.
#pragma once

#include "exchange/configuration_export.h"
#include "exchange/convert_session.h"
#include "exchange/locks.h"
#include "exchange/ticket_import.h"

// Passes each request on to the exchange functions together with the context. It keeps no copy of
// the settings, so an answer holds for the moment of the call.
class ExchangePort final : public ExchangeState {
public:
    /// The context lives as long.
    explicit ExchangePort(CZVUiContext& context) : context(context) {}

    std::unique_ptr<LockedSettings> lockedSettings() const override {
        auto locks = std::make_unique<Locks>(context, context.workingSettings);
        // Callers get null instead of an object without locks.
        return locks->isEmpty() ? nullptr : std::move(locks);
    }
    bool isSettingsExchange() const override { return isConverting(context.storedSettings()); }
    bool isDevmodeConversion() const override { return isConvertingToTicket(context.storedSettings()); }
    void exportSettings(std::u16string_view part) override { exportAfterApply(context, part); }
    // Without the leading colons the name would find this method, which takes no argument.
    void annotateTicket() override { ::annotateTicket(context); }

private:
    CZVUiContext& context;
};
