/*
 * Reads the stored status text up to its first zero byte and finds the state in it. The view that
 * statusOf returns points into its argument, which must outlive it.
 */
#include "printer/status_text.h"

#include <algorithm>

#include "printer_data.h"

std::string readStatusText(HANDLE printer) {
    const auto value = readPrinterValue(printer, nullptr, kStatusText);
    if (!value) return {};
    return {value->bytes.begin(), std::find(value->bytes.begin(), value->bytes.end(), BYTE{0})};
}

std::optional<std::string_view> statusOf(std::string_view text) {
    std::optional<std::string_view> status;
    while (!text.empty()) {
        const std::size_t end = std::min(text.find(';'), text.size());
        const std::string_view section = text.substr(0, end);
        for (const std::string_view key : {"VSTATUS:", "S:"})
            if (section.starts_with(key)) status = section.substr(key.size());
        // The limit keeps a last section without a semicolon from running past the end.
        text.remove_prefix(std::min(end + 1, text.size()));
    }
    return status;
}
