#include "exchange/printer_names.h"

#include "owned.h"

bool isClusterPrinter(const std::u16string& name) {
    const std::size_t end = name.starts_with(u"\\\\") ? name.find(u'\\', 2) : name.npos;
    if (end == name.npos || name.size() >= MAX_PATH) return false;
    // Only some systems have it.
    const Library clusters(LoadLibraryW(u"Clusapi.dll"));
    const auto open =
        clusters ? reinterpret_cast<void* (*)(const WCHAR*)>(GetProcAddress(clusters.get(), "OpenCluster"))
                 : nullptr;
    const std::u16string server = name.substr(2, end - 2);
    void* const cluster = open ? open(server.c_str()) : nullptr;
    if (!cluster) return false;
    const auto close = reinterpret_cast<BOOL (*)(void*)>(GetProcAddress(clusters.get(), "CloseCluster"));
    if (close) close(cluster);
    return true;
}

std::u16string nameForConfigurations(const std::u16string& name) {
    const std::u16string whole = name.substr(0, name.find(u','));
    if (isClusterPrinter(name)) return whole;
    const std::size_t first = whole.find(u"\\\\");
    const std::size_t second = first == whole.npos ? whole.npos : whole.find(u"\\\\", first + 2);
    if (second != whole.npos) return whole.substr(second + 1);
    const std::size_t server = whole.find_first_not_of(u'\\');
    const std::size_t separator = whole.find(u'\\', server);
    const std::size_t printer = whole.find_first_not_of(u'\\', separator);
    if (separator == whole.npos || printer == whole.npos) return whole;
    return whole.substr(printer, whole.find(u'\\', printer) - printer);
}
