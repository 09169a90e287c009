// Reading documents: well-formed ones only, and nothing from outside the file.
#pragma once

#include <pugixml.hpp>

#include <memory>
#include <string>
#include <string_view>

namespace platform {

/// Null when the text is no document; what is wrong, and at which line and column, is then in the message.
/// The file's own word on its encoding counts unless the caller knows that it is UTF-8.
std::shared_ptr<pugi::xml_document> readXml(std::string_view bytes, std::string& message,
                                            bool isUtf8 = false);

}  // namespace platform
