#include "configuration.h"

#include <windows.h>
#include <algorithm>
#include <charconv>
#include <sstream>

#include "files.h"

namespace {
constexpr char kFactory[] = "factory", kCurrent[] = "current";

char lower(char c) {
    return c >= 'A' && c <= 'Z' ? static_cast<char>(c - 'A' + 'a') : c;
}
bool same(std::string_view first, std::string_view second) {
    return std::equal(first.begin(), first.end(), second.begin(), second.end(),
                      [](char a, char b) { return lower(a) == lower(b); });
}

std::vector<std::string> split(std::string_view path) {
    std::vector<std::string> parts;
    while (!path.empty()) {
        const std::size_t end = std::min(path.find('/'), path.size());
        if (end > 0) parts.emplace_back(path.substr(0, end));
        path.remove_prefix(std::min(end + 1, path.size()));
    }
    return parts;
}

pugi::xml_node featureIn(const pugi::xml_node& place, std::string_view name) {
    return place.find_child([&](const pugi::xml_node& child) {
        return same(child.name(), "feature") && same(child.child_value("name"), name);
    });
}
pugi::xml_node sectionIn(const pugi::xml_node& half, std::string_view name) {
    return half.find_child([&](const pugi::xml_node& child) { return same(child.name(), name); });
}
}  // namespace

bool Configuration::load(const std::u16string& path) {
    const std::string bytes = readFile(path);
    context.clear();
    return document.load_buffer(bytes.data(), bytes.size()) && document.child("configuration");
}

bool Configuration::save(const std::u16string& path) const {
    std::ostringstream text;
    document.save(text, "  ");
    return writeFile(path, text.str());
}

void Configuration::takeSettings(const Configuration& other) {
    pugi::xml_node root = document.child("configuration");
    root.remove_child(kCurrent);
    const pugi::xml_node settings = other.document.child("configuration").child(kCurrent);
    if (!settings || !root.append_copy(settings)) root.append_child(kCurrent);
}
void Configuration::dropFactory() {
    document.child("configuration").remove_child(kFactory);
}
void Configuration::clearContext() {
    const pugi::xml_node place = find(kCurrent, context);
    place.parent().remove_child(place);
}

// --- the context

pugi::xml_node Configuration::find(const char* half, const Path& path) const {
    pugi::xml_node place = document.child("configuration").child(half);
    for (std::size_t i = 0; i < path.size() && place; ++i)
        place = i == 0 ? sectionIn(place, path[i]) : featureIn(place, path[i]);
    return place;
}

pugi::xml_node Configuration::make(const char* half, const Path& path) {
    pugi::xml_node place = document.child("configuration").child(half);
    for (std::size_t i = 0; i < path.size(); ++i) {
        pugi::xml_node next = i == 0 ? sectionIn(place, path[i]) : featureIn(place, path[i]);
        if (!next && i == 0) next = place.append_child(path[i].c_str());
        if (!next) {
            next = place.append_child("feature");
            next.append_child("name").text().set(path[i].c_str());
        }
        place = next;
    }
    return place;
}

bool Configuration::setContext(std::string_view path) {
    Path wanted = split(path);
    if (!wanted.empty() && (same(wanted.front(), kFactory) || same(wanted.front(), kCurrent)))
        wanted.erase(wanted.begin());
    if (wanted.empty() || (!find(kFactory, wanted) && !find(kCurrent, wanted))) return false;
    context = std::move(wanted);
    return true;
}

Configuration::Path Configuration::below(std::string_view feature) const {
    Path path = context;
    if (!feature.empty()) path.emplace_back(feature);
    return path;
}

bool Configuration::enterFeature(std::string_view feature) {
    const Path path = below(feature);
    if (!find(kFactory, path) && !find(kCurrent, path)) return false;
    context = path;
    return true;
}

// --- features

std::vector<std::string> Configuration::features(std::string_view feature) const {
    std::vector<std::string> names;
    for (const char* const half : {kFactory, kCurrent})
        for (const pugi::xml_node& child : find(half, below(feature)).children("feature")) {
            const std::string name = child.child_value("name");
            if (std::none_of(names.begin(), names.end(),
                             [&](const std::string& known) { return same(known, name); }))
                names.push_back(name);
        }
    return names;
}

std::vector<std::string> Configuration::options(std::string_view path) const {
    Path feature = split(path);
    if (!feature.empty() && same(feature.front(), kFactory)) feature.erase(feature.begin());
    std::vector<std::string> names;
    for (const pugi::xml_node& option : find(kFactory, feature).children("option"))
        names.emplace_back(option.child_value());
    return names;
}

const char* Configuration::value(std::string_view feature) const {
    const pugi::xml_node found = find(kCurrent, below(feature)).child("value");
    return found ? found.child_value() : nullptr;
}

const char* Configuration::attribute(std::string_view feature, const char* name) const {
    const pugi::xml_attribute found = find(kCurrent, below(feature)).attribute(name);
    return found ? found.value() : nullptr;
}

bool Configuration::set(std::string_view feature, std::string_view option) {
    const Path path = below(feature);
    const pugi::xml_node known = find(kFactory, path);
    if (known.child("option") && !known.find_child([&](const pugi::xml_node& child) {
            return same(child.name(), "option") && same(child.child_value(), option);
        }))
        return false;
    pugi::xml_node place = make(kCurrent, path);
    pugi::xml_node value = place.child("value");
    // Behind the name, before the features inside.
    if (!value) value = place.insert_child_after("value", place.child("name"));
    return value.text().set(std::string(option).c_str());
}

// --- elements

/// A feature is where its name stands.
std::string Configuration::flatContext() const {
    pugi::xml_node place = find(kFactory, context).child("name");
    std::string path;
    for (; place && place.parent().parent(); place = place.parent()) {
        int index = 0;
        for (pugi::xml_node before = place.previous_sibling(place.name()); before;
             before = before.previous_sibling(place.name()))
            ++index;
        path =
            std::string(place.name()) + '[' + std::to_string(index) + ']' + (path.empty() ? "" : "/") + path;
    }
    return path;
}

pugi::xml_node Configuration::elementAt(std::string_view flatPath) const {
    pugi::xml_node place = document.child("configuration");
    for (const std::string& part : split(flatPath)) {
        const std::size_t bracket = std::min(part.find('['), part.size());
        int index = 0;
        std::from_chars(part.data() + std::min(bracket + 1, part.size()), part.data() + part.size(), index);
        place = place.child(part.substr(0, bracket).c_str());
        for (; index > 0 && place; --index) place = place.next_sibling(place.name());
    }
    return place;
}

bool Configuration::addElement(std::string_view flatPath, const std::string& element) {
    pugi::xml_document fragment;
    pugi::xml_node place = elementAt(flatPath);
    const std::string text = '<' + element + '>';
    return place && place != document.child("configuration") &&
           fragment.load_buffer(text.data(), text.size()) && place.append_copy(fragment.document_element());
}

bool Configuration::removeElement(std::string_view flatPath) {
    const pugi::xml_node element = elementAt(flatPath);
    return element && element.parent().remove_child(element);
}
