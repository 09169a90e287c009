/*
 * Turns a quick set into one flat record of bytes and back, and copies or compares the settings
 * that sets hold. A single table, kParts, says which stretches of the settings belong to a set and
 * where each lies in the record; copying, comparing, writing and reading all go by it.
 * storedForm() lays down the name, the settings and then the options as pairs of words, and
 * readStoredForm() takes them in the same order. Nothing is kept here between calls.
 */
#include "shortcuts/quick_set.h"

#include <algorithm>
#include <array>
#include <cstring>

#include "byte_stream.h"
#include "text.h"

namespace {
constexpr std::size_t kSnapshotSize = 2032;
using Snapshot = std::array<BYTE, kSnapshotSize>;

/// Where the stored form has fields of the settings. What lies between is 0.
struct SnapshotPart {
    // Both offsets count bytes: place in the stored form, field in PrivateDevmode. The size holds
    // for both.
    std::size_t place, field, size;
};
// Spans everything from the first member to the end of the last, so their order in PrivateDevmode
// is part of the stored form. A member put between useDifferentPaper and printQualityIndex would
// be stored from 8 on too, and could run into the part at 28.
#define PART(place, first, last)                                                                             \
    SnapshotPart {                                                                                           \
        place, offsetof(PrivateDevmode, first),                                                              \
            offsetof(PrivateDevmode, last) + sizeof(PrivateDevmode::last) - offsetof(PrivateDevmode, first), \
    }
constexpr SnapshotPart kParts[] = {
    PART(0, duplex, duplex),
    PART(2, orientation, orientation),
    PART(4, documentScale, documentScale),
    PART(8, useDifferentPaper, printQualityIndex),
    PART(28, backCover, otherPages),
    PART(44, pageBorders, manualTwoSided),
    PART(88, watermark.name, watermark.name),
    PART(600, fitToPaper, scalePercent),
    PART(616, firstPageOnly, firstPageOnly),
    PART(620, fitPaperManualTwoSided, fitPaperManualTwoSided),
    PART(628, pinRequired, retentionMode),
    PART(1668, customUserName, showJobId),
    PART(1680, jobNameExists, jobNameExists),
    PART(1684, automaticColour, automaticColour),
    PART(1688, grayscale, grayscale),
    PART(1692, sepia, colourAdjustments),
    PART(1736, posterTiles, frontFeederCoverOn),
    PART(1880, accountId, accountId),
    PART(1944, autoRotate, autoRotate),
    PART(1948, imageShift, imageShift),
    PART(1996, pageExceptions, pageExceptions),
};
#undef PART
// The last part has to end the snapshot: 1996 and the record's 36 bytes make 2032.
static_assert(kParts[std::size(kParts) - 1].place + sizeof(PageExceptionsRecord) == kSnapshotSize);

const BYTE* bytesOf(const PrivateDevmode& settings) {
    return reinterpret_cast<const BYTE*>(&settings);
}
BYTE* bytesOf(PrivateDevmode& settings) {
    return reinterpret_cast<BYTE*>(&settings);
}

Snapshot snapshotOf(const PrivateDevmode& settings) {
    Snapshot snapshot{};
    for (const SnapshotPart& part : kParts)
        std::memcpy(snapshot.data() + part.place, bytesOf(settings) + part.field, part.size);
    return snapshot;
}

constexpr std::uint32_t kFormMask = 0x15;
constexpr std::uint32_t kNameCapacity = kLongestSetName + 1;
// Three numbers (12), the name (82 characters, 164 bytes), the snapshot's size (4), the snapshot
// (2032) and the number of options (4) make 2216.
constexpr std::size_t kHeadSize = 2216;  // all but the options
constexpr BYTE kBeforeOption = '.', kAfterOption = '^';
}  // namespace

void copySetFields(PrivateDevmode& to, const PrivateDevmode& from) {
    // Fields outside the table keep what they had in the target.
    for (const SnapshotPart& part : kParts)
        std::memcpy(bytesOf(to) + part.field, bytesOf(from) + part.field, part.size);
}

bool haveSameSetFields(const PrivateDevmode& one, const PrivateDevmode& other) {
    return std::ranges::all_of(kParts, [&](const SnapshotPart& part) {
        return std::memcmp(bytesOf(one) + part.field, bytesOf(other) + part.field, part.size) == 0;
    });
}

const std::u16string* QuickSet::option(std::u16string_view feature) const {
    const auto found = std::ranges::find_if(
        options, [&](const SetOption& each) { return equalNoCase(each.feature, feature); });
    return found == options.end() ? nullptr : &found->option;
}

void QuickSet::choose(std::u16string_view feature, std::u16string_view option) {
    // Goes through all options without stopping, so a feature that is listed twice gets the new
    // option in both places.
    for (SetOption& each : options)
        if (equalNoCase(each.feature, feature)) each.option = option;
}

// --- the stored form

std::vector<BYTE> storedForm(const QuickSet& set) {
    std::size_t size = kHeadSize + 2;
    // Texts count only as far as the stream takes them; the 2 are the marks behind feature and
    // option.
    for (const auto& [feature, option] : set.options)
        size += ByteWriter::sizeOfText(std::min(feature.size(), kLongestStreamText)) +
                ByteWriter::sizeOfText(std::min(option.size(), kLongestStreamText)) + 2;
    std::vector<BYTE> bytes(size);
    ByteWriter writer(bytes);
    writer.dword(static_cast<std::uint32_t>(size));
    writer.dword(kFormMask);
    writer.dword(kNameCapacity);
    // At most 81 of the 82 characters are filled, and the buffer began as zeros, so a zero ends
    // even the longest name.
    std::memcpy(writer.take(kNameCapacity * sizeof(WCHAR)).data(), set.name.data(),
                std::min(set.name.size(), kLongestSetName) * sizeof(WCHAR));
    writer.dword(kSnapshotSize);
    // The PIN is cleared in a copy; the caller's set keeps its own.
    PrivateDevmode settings = set.settings;
    settings.pin = 0;
    std::ranges::copy(snapshotOf(settings), writer.take(kSnapshotSize).begin());
    writer.dword(static_cast<std::uint32_t>(set.options.size()));
    for (const auto& [feature, option] : set.options) {
        writer.text(feature);
        writer.byte(kBeforeOption);
        writer.text(option);
        writer.byte(kAfterOption);
    }
    return bytes;
}

std::optional<QuickSet> readStoredForm(std::span<const BYTE> bytes, const PrivateDevmode& defaults) {
    ByteReader reader(bytes);
    const std::size_t size = reader.dword();
    reader.dword();  // the form, of which there is one
    const std::size_t nameCapacity = reader.dword();
    // The record states its own length, so one that was cut short or has something appended is
    // refused here.
    if (reader.failed() || size != bytes.size()) return {};
    QuickSet set;
    const auto name = reader.take(nameCapacity * sizeof(WCHAR));
    if (name.empty()) return {};
    set.name.resize(std::min(nameCapacity, kLongestSetName));
    std::memcpy(set.name.data(), name.data(), set.name.size() * sizeof(WCHAR));
    // The name ends at its first zero: "Draft" and 76 zeros become 5 characters. Without a zero,
    // find() gives npos and the whole length stays.
    set.name.resize(std::min(set.name.find(u'\0'), set.name.size()));

    // The defaults lie underneath and the stored bytes go over them. A record with 1948 bytes of
    // fields leaves imageShift and pageExceptions as in the defaults; bytes beyond 2032 are
    // ignored.
    Snapshot snapshot = snapshotOf(defaults);
    const auto fields = reader.take(reader.dword());
    std::copy_n(fields.begin(), std::min(fields.size(), kSnapshotSize), snapshot.begin());
    for (const SnapshotPart& part : kParts)
        std::memcpy(bytesOf(set.settings) + part.field, snapshot.data() + part.place, part.size);

    // A damaged count can't keep this going, as the first failed read ends it.
    for (std::uint32_t left = reader.dword(); left > 0 && !reader.failed(); --left) {
        std::u16string feature = reader.text();
        if (reader.byte() != kBeforeOption) continue;
        std::u16string option = reader.text();
        reader.byte();
        set.options.push_back({std::move(feature), std::move(option)});
    }
    if (reader.failed() || set.name.empty()) return {};
    return set;
}
