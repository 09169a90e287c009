/*
 * Turns shortcuts into bytes and back, and keeps each as a binary value of its own under one key.
 * storedForm() and readOwnShortcut() have to agree on the order: name, base, number of rows, a
 * number that is skipped, picture, then the rows with their options. The list is read from the
 * printer first and then, if the store is per user, from the user; the first shortcut of a name
 * wins.
 */
#include "shortcuts/own_shortcuts.h"

#include <algorithm>

#include "byte_stream.h"
#include "text.h"

namespace {
constexpr WCHAR kPool[] = u"ZVPresetRoot\\CustomShortcutPoolData";
// 127 characters of 2 bytes and a closing zero make 256 bytes. Longer texts are cut when they are
// read.
constexpr std::size_t kLongestText = 127;

std::u16string textFrom(ByteReader& reader) {
    return reader.text().substr(0, kLongestText);
}
}  // namespace

/// Each text has 256 bytes and each number 4, though few need them; the rest is at the end.
std::vector<BYTE> storedForm(const OwnShortcut& shortcut) {
    constexpr std::size_t kText = 256, kNumber = 4;
    // With no rows this is 2 * 256 + 3 * 4 = 524 bytes. A row with two options adds 256 + 8 + 2 *
    // 512 = 1288.
    std::size_t size = 2 * kText + 3 * kNumber;
    std::size_t needed = ByteWriter::sizeOfText(shortcut.name.size()) +
                         ByteWriter::sizeOfText(shortcut.base.size()) + 3 * kNumber;
    for (const OwnShortcut::Row& row : shortcut.rows) {
        size += kText + 2 * kNumber + row.options.size() * 2 * kText;
        needed += ByteWriter::sizeOfText(row.feature.size()) + 2 * kNumber;
        for (const auto& [keyword, text] : row.options)
            needed += ByteWriter::sizeOfText(keyword.size()) + ByteWriter::sizeOfText(text.size());
    }
    // The larger size wins, so texts of more than 256 bytes still fit. What isn't written stays
    // zero.
    std::vector<BYTE> bytes(std::max(size, needed));
    ByteWriter writer(bytes);
    const auto writeNumber = [&](std::size_t number) { writer.word(static_cast<std::uint16_t>(number)); };
    writer.text(shortcut.name);
    writer.text(shortcut.base);
    writeNumber(shortcut.rows.size());
    writeNumber(0);
    writeNumber(static_cast<std::size_t>(shortcut.picture));
    for (const OwnShortcut::Row& row : shortcut.rows) {
        writer.text(row.feature);
        writeNumber(static_cast<std::size_t>(row.kind));
        writeNumber(row.options.size());
        for (const auto& [keyword, text] : row.options) {
            writer.text(keyword);
            writer.text(text);
        }
    }
    return bytes;
}

std::optional<OwnShortcut> readOwnShortcut(std::span<const BYTE> bytes) {
    ByteReader reader(bytes);
    // Braces evaluate from left to right, so the name is read before the base, as it was written.
    OwnShortcut shortcut{textFrom(reader), textFrom(reader)};
    std::uint32_t rows = reader.dword();
    reader.dword();
    shortcut.picture = static_cast<int>(reader.dword());
    // The count comes from the data and may be far too high; a failed reader ends the loop early.
    for (; rows > 0 && !reader.failed(); --rows) {
        OwnShortcut::Row& row = shortcut.rows.emplace_back();
        row.feature = textFrom(reader);
        row.kind = static_cast<int>(reader.dword());
        for (std::uint32_t options = reader.dword(); options > 0 && !reader.failed(); --options) {
            std::u16string keyword = textFrom(reader);
            row.options.push_back({std::move(keyword), textFrom(reader)});
        }
    }
    // A shortcut cut short is dropped as a whole, not returned with the rows read so far.
    if (reader.failed() || shortcut.name.empty()) return {};
    return shortcut;
}

// --- where they are kept

std::vector<OwnShortcut> readOwnShortcuts(const UserStore& store) {
    std::vector<OwnShortcut> shortcuts;
    // Ignores case, and also catches two of the same name within one source.
    const auto isThere = [&](const OwnShortcut& one) {
        return std::ranges::any_of(
            shortcuts, [&](const OwnShortcut& other) { return equalNoCase(one.name, other.name); });
    };
    const auto take = [&](const std::vector<NamedValue>& values) {
        for (const NamedValue& value : values)
            if (auto shortcut = readOwnShortcut(value.value.bytes); shortcut && !isThere(*shortcut))
                shortcuts.push_back(std::move(*shortcut));
    };
    take(printerValues(store.printer(), kPool));
    if (store.isPerUser()) take(store.values(kPool));
    return shortcuts;
}

// The value bears the shortcut's name, by which removeOwnShortcut() finds it again. Reading takes
// the name from the bytes instead.
bool writeOwnShortcut(const UserStore& store, const OwnShortcut& shortcut) {
    const std::vector<BYTE> bytes = storedForm(shortcut);
    return store.write(kPool, shortcut.name.c_str(), REG_BINARY, bytes.data(),
                       static_cast<DWORD>(bytes.size()));
}

bool removeOwnShortcut(const UserStore& store, const std::u16string& name) {
    return store.remove(kPool, name.c_str());
}
