// The one table of handles: numbers above 0xFFFF and within 32 bits for every object of the platform.
#pragma once

#include <windef.h>

#include <memory>

namespace platform {

/// Anything that a handle can name. Each kind of object derives from it.
class Object {
public:
    Object() = default;
    Object(const Object&) = delete;
    Object& operator=(const Object&) = delete;
    virtual ~Object() = default;
};

std::uint32_t addObject(std::shared_ptr<Object> object);
std::shared_ptr<Object> findObject(std::uintptr_t handle);
/// Takes the object out of the table; it lives on while somebody still uses it. Null when there was none.
std::shared_ptr<Object> removeObject(std::uintptr_t handle);

/// The object behind a handle of any handle type, or null when the handle names none of this kind.
template <class T, class Handle>
std::shared_ptr<T> objectOf(Handle handle) {
    return std::dynamic_pointer_cast<T>(findObject(reinterpret_cast<std::uintptr_t>(handle)));
}

template <class Handle>
Handle handleFor(std::shared_ptr<Object> object) {
    return reinterpret_cast<Handle>(static_cast<std::uintptr_t>(addObject(std::move(object))));
}

/// How many objects of one kind are open: tests look for leaks with it.
std::size_t countObjects(bool (*matches)(const Object&));
template <class T>
std::size_t openObjects() {
    return countObjects([](const Object& object) { return dynamic_cast<const T*>(&object) != nullptr; });
}

}  // namespace platform
