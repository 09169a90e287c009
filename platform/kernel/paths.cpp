#include "kernel/paths.h"

#include <algorithm>
#include <mutex>
#include <vector>

#include "kernel/machine.h"

namespace platform {
namespace {

struct CurrentDirectory {
    std::mutex lock;
    std::u16string path = u"C:\\";
};
CurrentDirectory& current() {
    static auto* const one = new CurrentDirectory;
    return *one;
}
const bool registered = onReset([] { setCurrentDirectory(u"C:\\"); });

/// Cuts the root off the path: "C:" or "\\server\share".
std::u16string takeRoot(std::u16string_view& path) {
    std::size_t length = 0;
    if (path.size() >= 2 && path[1] == u':') {
        length = 2;
    } else if (path.substr(0, 2) == u"\\\\") {
        length = std::min(path.find(u'\\', 2), path.size());
        length = std::min(path.find(u'\\', length + 1), path.size());
    }
    const std::u16string root(path.substr(0, length));
    path.remove_prefix(length);
    return root;
}

}  // namespace

std::u16string currentDirectory() {
    std::lock_guard guard(current().lock);
    return current().path;
}

void setCurrentDirectory(std::u16string_view path) {
    std::lock_guard guard(current().lock);
    current().path = path;
}

std::u16string fullPath(std::u16string_view given) {
    std::u16string text(given.substr(0, given.find(u'\0')));
    std::replace(text.begin(), text.end(), u'/', u'\\');
    std::u16string_view path = text;
    if (path.substr(0, 4) == u"\\\\?\\") path.remove_prefix(4);
    std::u16string root = takeRoot(path);
    const std::u16string here = currentDirectory();
    std::u16string_view start = here;
    if (root.empty())
        root = takeRoot(start);
    else
        start = {};
    if (path.substr(0, 1) == u"\\") start = {};

    std::vector<std::u16string_view> names;
    for (std::u16string_view part : {start, path}) {
        while (!part.empty()) {
            const std::size_t end = std::min(part.find(u'\\'), part.size());
            const std::u16string_view name = part.substr(0, end);
            part.remove_prefix(std::min(end + 1, part.size()));
            if (name == u"..") {
                if (!names.empty()) names.pop_back();
            } else if (!name.empty() && name != u".") {
                names.push_back(name);
            }
        }
    }
    for (const std::u16string_view name : names) root.append(u"\\").append(name);
    return names.empty() ? root + u"\\" : root;
}

std::u16string_view fileNameOf(std::u16string_view path) {
    const std::size_t slash = path.find_last_of(u"\\/:");
    return slash == std::u16string_view::npos ? path : path.substr(slash + 1);
}

std::u16string_view folderOf(std::u16string_view path) {
    const std::size_t slash = path.find_last_of(u"\\/");
    return slash == std::u16string_view::npos ? std::u16string_view() : path.substr(0, slash);
}

std::u16string joinPath(std::u16string_view folder, std::u16string_view name) {
    std::u16string path(folder);
    if (!path.empty() && path.back() != u'\\') path += u'\\';
    return path.append(name);
}

}  // namespace platform
