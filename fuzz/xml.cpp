// Documents and patterns from outside: the pattern is the first line, the document the rest.
#include <cstdint>

#include "xml/query.h"
#include "xml/read.h"

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    const std::string_view input(reinterpret_cast<const char*>(data), size);
    const std::size_t line = std::min(input.find('\n'), input.size());
    std::string message;
    const auto document = platform::readXml(input.substr(std::min(line + 1, input.size())), message);
    const auto query = platform::XmlQuery::parse(input.substr(0, line));
    if (document && query)
        query->select(*document,
                      [](const pugi::xml_node& node) { return platform::textBelow(node).size() < 1000; });
    return 0;
}
