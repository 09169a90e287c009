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

/// The administrator's, in the printer's data. Each is taken over once; what the user chooses then stays.
class AdministratorSettings final : public SettingsSource {
public:
    explicit AdministratorSettings(HANDLE printer) : printer(printer) {}
    std::vector<NamedText> list(SettingsTree tree) const override;
    std::optional<std::u16string> read(SettingsTree tree, const WCHAR* feature) const override;
    bool settle(SettingsTree tree, const WCHAR* feature) override;

private:
    HANDLE printer;
};

/// What an administrator's configuration says of one feature.
bool storeAdministratorSetting(HANDLE printer, std::u16string_view section, const std::u16string& feature,
                               std::u16string_view option);
bool storeLock(HANDLE printer, std::u16string_view section, const std::u16string& feature, bool isLocked);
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
