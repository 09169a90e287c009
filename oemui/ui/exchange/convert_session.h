// What a program that converts settings tells the driver about it: values under a key of the current user.
// The driver's sheets run in the program's process and look there.
#pragma once

#include <optional>
#include <string>

#include "printer_data.h"
#include "private_devmode.h"

class SessionKey {
public:
    static SessionKey forProcess();
    static SessionKey forSession(const GUID& session);
    /// The session that owns the settings, else the process's. Nothing for settings that can't be read.
    static std::optional<SessionKey> forSettings(const PrivateDevmode* settings);

    const std::u16string& path() const { return key; }

    std::optional<StoredValue> read(const WCHAR* name) const;
    bool write(const WCHAR* name, std::u16string_view text) const;
    bool write(const WCHAR* name, DWORD number) const;
    void erase(const WCHAR* name) const;
    /// With everything in it.
    void remove() const;

    /// Whether a conversion is going on, and whether it is one into a ticket.
    bool isActive() const;
    bool isExporting() const;

private:
    explicit SessionKey(std::u16string_view identifier);

    std::u16string key;
};
inline constexpr WCHAR kTicketRoot[] = u"CorvalaDriverData\\";  // below it, for the ticket's settings
