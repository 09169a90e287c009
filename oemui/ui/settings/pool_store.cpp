/*
 * Reads and writes a list of binary records, each a value whose name is a fixed beginning plus a
 * number. Reading goes through numbered, which filters and sorts what the printer or the user's
 * store holds; writing goes through the UserStore, which settles where it lands. replace builds on
 * both: it reads the old records, writes the new ones in an order that spares those still needed,
 * and removes the surplus last.
 */
#include "settings/pool_store.h"

#include <algorithm>
#include <functional>

#include "text.h"

std::u16string PoolStore::nameOf(int number) const {
    return formatText(u"%s%d", {name, number});
}

std::vector<PoolValue> PoolStore::numbered(std::vector<NamedValue> values) const {
    const std::size_t beginning = textAt(name).size();
    std::vector<PoolValue> records;
    for (NamedValue& entry : values) {
        const auto number = entry.name.size() > beginning
                                ? leadingNumber(std::u16string_view(entry.name).substr(beginning))
                                : std::nullopt;
        // The name is built again from the number and compared, which checks the beginning as well
        // and refuses a tail such as "7x".
        if (number && *number >= 0 && equalNoCase(entry.name, nameOf(*number)))
            records.push_back({*number, std::move(entry.value.bytes)});
    }
    std::sort(records.begin(), records.end(),
              [](const PoolValue& one, const PoolValue& other) { return one.number < other.number; });
    return records;
}

std::vector<PoolValue> PoolStore::printers() const {
    return numbered(printerValues(store.printer(), key));
}

std::vector<PoolValue> PoolStore::users() const {
    return store.isPerUser() ? writable() : std::vector<PoolValue>();
}

std::vector<PoolValue> PoolStore::writable() const {
    return numbered(store.values(key));
}

bool PoolStore::write(int number, std::span<const BYTE> bytes) const {
    return store.write(key, nameOf(number).c_str(), REG_BINARY, bytes.data(),
                       static_cast<DWORD>(bytes.size()));
}

bool PoolStore::remove(int number) const {
    return store.remove(key, nameOf(number).c_str());
}

bool PoolStore::replace(std::span<const std::vector<BYTE>> records) const {
    const std::vector<PoolValue> old = writable();
    const int count = static_cast<int>(records.size());
    std::vector<bool> isBegun(records.size());
    const std::function<bool(int)> put = [&](int number) {
        // This ends the recursion when records trade places, and keeps a number from being written
        // twice.
        if (isBegun[number]) return true;
        isBegun[number] = true;
        const auto there = std::ranges::find(old, number, &PoolValue::number);
        if (there == old.end()) return write(number, records[number]);
        if (there->bytes == records[number]) return true;
        // What lies there and stays has its new number before it is written over.
        const auto moved = std::ranges::find(records, there->bytes);
        // With A, B stored and X, A, B wanted, put(0) finds A and calls put(1), which finds B and
        // calls put(2). So B is written to 2, then A to 1, then X to 0.
        return (moved == records.end() || put(static_cast<int>(moved - records.begin()))) &&
               write(number, records[number]);
    };
    for (int number = 0; number < count; ++number)
        if (!put(number)) return false;
    // Numbers past the new end go only after all writes succeeded; a failed write leaves them
    // stored.
    return std::all_of(old.begin(), old.end(),
                       [&](const PoolValue& value) { return value.number < count || remove(value.number); });
}
