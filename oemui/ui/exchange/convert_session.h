// What a program that converts settings tells the driver about it: values under a key of the current user.
// The driver's sheets run in the program's process and look there.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "printer_data.h"
#include "private_devmode.h"

struct NamedText {
    std::u16string name, text;
};

class SessionKey {
public:
    static SessionKey forProcess();
    static SessionKey forSession(const GUID& session);
    /// The session that owns the settings, else the process's; also without settings. Nothing for settings
    /// whose size is nonsense.
    static std::optional<SessionKey> forSettings(const PrivateDevmode* settings);
    /// A key inside this one.
    SessionKey below(std::u16string_view name) const;

    friend bool operator==(const SessionKey&, const SessionKey&) = default;

    std::optional<StoredValue> read(const WCHAR* name) const;
    /// Nothing unless a text is stored.
    std::optional<std::u16string> text(const WCHAR* name) const;
    std::vector<NamedText> texts() const;

    /// Notes whose it is: a program that is killed leaves its key, and another one may get its number.
    bool begin() const;
    /// Both make the key when it is missing.
    bool write(const WCHAR* name, std::u16string_view text) const;
    bool write(const WCHAR* name, DWORD number) const;
    /// With everything in it.
    void remove() const;

private:
    explicit SessionKey(std::u16string path) : path(std::move(path)) {}

    std::u16string path;
};

/// The values that say what is going on: "TRUE" while settings are converted at all, and while they are
/// converted into a ticket.
inline constexpr WCHAR kConverting[] = u"ProcessingCorvala";
inline constexpr WCHAR kConvertingToTicket[] = u"ProcessingConvertDevmode";
/// 1 when a ticket is applied to a document without a look at the printer, which comes first otherwise.
inline constexpr WCHAR kDocumentAlone[] = u"DocumentAlone";
/// For these settings, or the process.
bool isConverting(const PrivateDevmode* settings);
bool isConvertingToTicket(const PrivateDevmode* settings);

/// Which sheets a conversion runs.
inline constexpr DWORD kPrinterPart = 1;
inline constexpr DWORD kDocumentPart = 2;
inline constexpr DWORD kPartsOfTicket = 4;  // those that the ticket says something about
/// Those that have gone into the ticket which this process is making.
void noteWrittenPart(DWORD part);
DWORD writtenParts();
