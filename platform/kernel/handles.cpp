#include "kernel/handles.h"

#include <mutex>
#include <shared_mutex>
#include <unordered_map>

namespace platform {
namespace {

struct Table {
    std::shared_mutex lock;
    std::unordered_map<std::uintptr_t, std::shared_ptr<Object>> objects;
    std::uint32_t next = 0x00010010;
};

Table& table() {
    static auto* const all = new Table;  // outlives every static object that still closes handles
    return *all;
}

}  // namespace

std::uint32_t addObject(std::shared_ptr<Object> object) {
    Table& all = table();
    std::unique_lock guard(all.lock);
    while (all.next < 0x00010000 || all.next >= 0x7FFFFFF0 || all.objects.count(all.next) != 0)
        all.next = all.next < 0x00010000 || all.next >= 0x7FFFFFF0 ? 0x00010010 : all.next + 4;
    const std::uint32_t handle = all.next;
    all.next += 4;
    all.objects.emplace(handle, std::move(object));
    return handle;
}

std::shared_ptr<Object> findObject(std::uintptr_t handle) {
    Table& all = table();
    std::shared_lock guard(all.lock);
    const auto found = all.objects.find(handle);
    return found == all.objects.end() ? nullptr : found->second;
}

std::shared_ptr<Object> removeObject(std::uintptr_t handle) {
    Table& all = table();
    std::unique_lock guard(all.lock);
    const auto found = all.objects.find(handle);
    if (found == all.objects.end()) return nullptr;
    auto object = std::move(found->second);
    all.objects.erase(found);
    return object;
}

std::size_t countObjects(bool (*matches)(const Object&)) {
    Table& all = table();
    std::shared_lock guard(all.lock);
    std::size_t count = 0;
    for (const auto& [handle, object] : all.objects)
        if (matches(*object)) ++count;
    return count;
}

}  // namespace platform
