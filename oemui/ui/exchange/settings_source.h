// Settings that somebody else decided for this printer, feature by feature: its administrator, or a program
// that converts a ticket.
#pragma once

#include <memory>

#include "exchange/convert_session.h"
#include "exchange/feature_tables.h"

struct StoredSetting {
    std::u16string feature, option;
};

class SettingsSource {
public:
    virtual ~SettingsSource() = default;
    virtual std::vector<StoredSetting> list(SettingsTree tree) const = 0;
    virtual std::optional<std::u16string> read(SettingsTree tree, const WCHAR* feature) const = 0;
    /// The printer shows the option already. True: the setting has done its work and is forgotten.
    virtual bool settle(SettingsTree, const WCHAR*) { return false; }
};

/// The key of the administrator's settings in the printer's data, and that of the locks.
inline constexpr WCHAR kAdministratorRoot[] = u"KFGDriverData\\";
inline constexpr WCHAR kLockRoot[] = u"KFGLockData\\";

/// The administrator's. Each is taken over once; what the user chooses afterwards stays.
class AdministratorSettings final : public SettingsSource {
public:
    explicit AdministratorSettings(HANDLE printer) : printer(printer) {}
    std::vector<StoredSetting> list(SettingsTree tree) const override;
    std::optional<std::u16string> read(SettingsTree tree, const WCHAR* feature) const override;
    bool settle(SettingsTree tree, const WCHAR* feature) override;

private:
    HANDLE printer;
};

/// Those of the ticket that is being converted.
class TicketSettings final : public SettingsSource {
public:
    explicit TicketSettings(SessionKey session) : session(std::move(session)) {}
    std::vector<StoredSetting> list(SettingsTree tree) const override;
    std::optional<std::u16string> read(SettingsTree tree, const WCHAR* feature) const override;

private:
    SessionKey session;
};
