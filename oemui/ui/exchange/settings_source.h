// Settings that somebody else decided for this printer, feature by feature: its administrator, or a program
// that converts a ticket.
#pragma once

#include "exchange/convert_session.h"
#include "exchange/feature_tables.h"

class SettingsSource {
public:
    virtual ~SettingsSource() = default;
    /// Features and their options.
    virtual std::vector<NamedText> list(SettingsTree tree) const = 0;
    virtual std::optional<std::u16string> read(SettingsTree tree, const WCHAR* feature) const = 0;
    /// The printer shows that option already. True: it has been taken over and is forgotten.
    virtual bool settle(SettingsTree, const WCHAR*) { return false; }
};

/// The administrator's, in the printer's data. Each is taken over once, and what the user chooses then stays;
/// those that are locked count for good.
class AdministratorSettings final : public SettingsSource {
public:
    explicit AdministratorSettings(HANDLE printer);
    std::vector<NamedText> list(SettingsTree tree) const override;
    std::optional<std::u16string> read(SettingsTree tree, const WCHAR* feature) const override;
    bool settle(SettingsTree tree, const WCHAR* feature) override;
    bool isLocked(std::u16string_view feature) const;

private:
    HANDLE printer;
    std::vector<std::u16string> locked;
};

/// The locked ones of them alone.
class LockedSettingValues final : public SettingsSource {
public:
    explicit LockedSettingValues(HANDLE printer) : all(printer) {}
    std::vector<NamedText> list(SettingsTree tree) const override;
    std::optional<std::u16string> read(SettingsTree tree, const WCHAR* feature) const override;

private:
    AdministratorSettings all;
};

/// What an administrator's configuration says of one feature.
bool storeAdministratorSetting(HANDLE printer, std::u16string_view section, const std::u16string& feature,
                               std::u16string_view option);
bool storeLock(HANDLE printer, std::u16string_view section, const std::u16string& feature, bool isLocked);
/// The locks of a configuration have been stored: those of an earlier one that it doesn't name go.
void dropEarlierLocks(HANDLE printer, std::u16string_view section, const std::vector<std::u16string>& locks);
/// The locked features of a section.
std::vector<std::u16string> lockedFeatures(HANDLE printer, std::u16string_view section);

/// Those of the ticket that is being converted, in its session's key.
class TicketSettings final : public SettingsSource {
public:
    explicit TicketSettings(const SessionKey& session) : root(session.below(u"CorvalaDriverData")) {}
    std::vector<NamedText> list(SettingsTree tree) const override;
    std::optional<std::u16string> read(SettingsTree tree, const WCHAR* feature) const override;

    bool store(SettingsTree tree, const std::u16string& feature, std::u16string_view option) const;
    void clear() const { root.remove(); }

private:
    SessionKey root;
};
