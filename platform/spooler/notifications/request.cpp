#include "spooler/notifications/request.h"

#include <cstring>
#include <pugixml.hpp>

#include "kernel/text.h"
#include "spooler/printers.h"

namespace platform::spooler {
namespace {

/// An answer with one element that holds a text.
std::u16string answerWith(const std::vector<const char*>& path, std::string_view text) {
    std::string xml = "<?xml version=\"1.0\"?><asyncPrintUIResponse><v1>";
    for (const char* const name : path) xml += '<' + std::string(name) + '>';
    for (const char one : text) {
        if (one == '<')
            xml += "&lt;";
        else if (one == '&')
            xml += "&amp;";
        else
            xml += one;
    }
    for (auto name = path.rbegin(); name != path.rend(); ++name) xml += "</" + std::string(*name) + '>';
    return toUtf16(xml + "</v1></asyncPrintUIResponse>");
}

}  // namespace

std::optional<NotificationRequest> readRequest(std::span<const BYTE> payload) {
    std::u16string text(payload.size() / 2, u'\0');
    std::memcpy(text.data(), payload.data(), text.size() * 2);
    const std::size_t end = text.find(u'\0');
    if (end == text.npos) return std::nullopt;
    text.resize(end);

    pugi::xml_document document;
    if (!document.load_buffer(text.data(), end * 2, pugi::parse_default, pugi::encoding_utf16_le))
        return std::nullopt;
    const pugi::xml_node wanted =
        document.child("asyncPrintUIRequest").child("v1").child("requestOpen").child("customData");
    NotificationRequest request;
    request.library = toUtf16(wanted.attribute("dll").value());
    request.entryPoint = wanted.attribute("entrypoint").value();
    if (!isPlainFileName(request.library) || request.entryPoint.empty()) return std::nullopt;
    request.xml = std::move(text);
    request.block.assign(payload.begin() + static_cast<std::ptrdiff_t>((end + 1) * 2), payload.end());
    return request;
}

std::u16string customAnswer(std::u16string_view text) {
    return answerWith({"requestClose", "CustomData"}, toUtf8(text));
}

std::u16string buttonAnswer(int button) {
    return answerWith({"requestClose", "messageBoxUI", "buttonID"}, std::to_string(button));
}

}  // namespace platform::spooler
