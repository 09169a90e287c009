// What the printer answered last, kept for each user, so that nobody has to wait for it again. A question
// that was asked leaves a placeholder, which its answer replaces.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "device/answer_text.h"
#include "printer_data.h"

inline constexpr WCHAR kDeviceAnswers[] = u"ZVBIDIInfo";

/// As the device's server hands it out.
struct DeviceAnswer {
    BYTE type = 0;  // 1, 2 and 8 a number; 0, 4 and 5 bytes
    std::vector<BYTE> bytes;
};

enum class Placeholder { Number, Text, EmptyText, ZeroByte, Zero };

class AnswerCache {
public:
    explicit AnswerCache(HANDLE printer) : printer(printer) {}

    // --- what was answered. A placeholder is no answer.
    /// A text with something in it.
    std::optional<std::u16string> text(const std::u16string& name) const;
    std::optional<DWORD> number(const std::u16string& name) const;
    std::vector<std::u16string> texts(const std::u16string& name) const;

    // --- what is kept, placeholders as well
    std::optional<StoredValue> stored(const std::u16string& name) const;
    /// The first four bytes as a number; shorter values count as if zeros followed.
    std::optional<DWORD> firstWord(const std::u16string& name) const;

    // --- keeping. False for a printer without a place for this user's settings.
    /// An answer whose form nobody can use is passed over, and that is no failure.
    bool store(const std::u16string& name, const DeviceAnswer& answer) const;
    bool put(const std::u16string& name, Placeholder placeholder) const;
    bool put(const std::u16string& name, DWORD number) const;
    bool put(const std::u16string& name, std::u16string_view text) const;
    bool put(const std::u16string& name, const StoredValue& value) const;
    /// An empty list leaves no value.
    bool put(const std::u16string& name, const std::vector<std::u16string>& texts) const;
    void remove(const std::u16string& name) const;

private:
    bool write(const std::u16string& name, DWORD type, const void* data, std::size_t bytes) const;

    HANDLE printer;
};
