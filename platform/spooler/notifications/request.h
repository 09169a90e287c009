// A request to show something on the user's desktop: an XML text that names a library and an entry point,
// and behind its NUL the block of bytes that the entry point is called with.
#pragma once

#include <windef.h>

#include <optional>
#include <span>
#include <string>
#include <vector>

namespace platform::spooler {

struct NotificationRequest {
    std::u16string xml;
    std::u16string library;  // a plain file name
    std::string entryPoint;
    std::vector<BYTE> block;
};

/// Nothing when the payload isn't such a request, or names a library outside the driver folder.
std::optional<NotificationRequest> readRequest(std::span<const BYTE> payload);

/// The answer that goes back: the entry point's text, or the button of a message box.
std::u16string customAnswer(std::u16string_view text);
std::u16string buttonAnswer(int button);

}  // namespace platform::spooler
