// Records kept as numbered values under one key, such as "WatermarkPool:0", "WatermarkPool:1"...: a printer's
// own, and beside them those of a user who may not write there.
#pragma once

#include <span>

#include "settings/user_store.h"

struct PoolValue {
    int number = 0;
    std::vector<BYTE> bytes;
};

class PoolStore {
public:
    /// The store, the key and the name's beginning must outlive this.
    PoolStore(const UserStore& store, const WCHAR* key, const WCHAR* name)
        : store(store), key(key), name(name) {}

    /// By number, as all others. What isn't named like a record is passed over.
    std::vector<PoolValue> printers() const;
    /// Nothing for a user who may write the printer's.
    std::vector<PoolValue> users() const;
    /// Those that this user may write: one or the other.
    std::vector<PoolValue> writable() const;

    /// One record of the user's own, or of the printer's where the user may write there.
    bool write(int number, std::span<const BYTE> bytes) const;
    bool remove(int number) const;

    /// Makes these all of them, numbered from 0. Old ones that stay, in the order that they had, are stored
    /// at every moment: whatever ends this, none of them is lost. What stands in its place already isn't
    /// written again.
    bool replace(std::span<const std::vector<BYTE>> records) const;

private:
    std::u16string nameOf(int number) const;
    std::vector<PoolValue> numbered(std::vector<NamedValue> values) const;

    const UserStore& store;
    const WCHAR* key;
    const WCHAR* name;
};
