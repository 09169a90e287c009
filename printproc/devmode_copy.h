// A DEVMODE of our own, with everything that belongs to it.
#pragma once

#include <winspool.h>

#include <vector>

#include "devmode_view.h"

/// Older applications send shorter DEVMODEs; below this one nothing can be printed with them. All fields up
/// to dmYResolution are there then.
inline bool isUsable(const DEVMODEW* devmode) {
    constexpr WORD kMostTooShort = 97;
    return devmode && devmode->dmSize > kMostTooShort;
}

/// The spooler's DEVMODEs are shared by many pages, so what is changed for one side is always a copy.
class DevmodeCopy {
public:
    DevmodeCopy() = default;
    explicit DevmodeCopy(const DEVMODEW* from) {
        if (!from) return;
        const auto* const first = reinterpret_cast<const BYTE*>(from);
        bytes.assign(first, first + from->dmSize + from->dmDriverExtra);
    }
    explicit operator bool() const { return !bytes.empty(); }
    DEVMODEW* get() { return reinterpret_cast<DEVMODEW*>(bytes.data()); }
    const DEVMODEW* get() const { return reinterpret_cast<const DEVMODEW*>(bytes.data()); }
    DEVMODEW* operator->() { return get(); }
    const DEVMODEW* operator->() const { return get(); }
    friend bool operator==(const DevmodeCopy&, const DevmodeCopy&) = default;

    template <class Field>
    Field value(Field DEVMODEW::*field) const {
        return fieldOf(get(), field);
    }
    /// Sets a field and its flag. A field that the record is too short for stays out.
    template <class Field>
    void set(Field DEVMODEW::*field, std::type_identity_t<Field> value, DWORD flag) {
        if (!hasField(get(), field)) return;
        get()->*field = value;
        get()->dmFields |= flag;
    }

private:
    std::vector<BYTE> bytes;
};
