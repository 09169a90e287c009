/*
 * Reads a printer's capability lists by asking first for a count and then for the entries, and
 * turns the raw blocks into vectors. readDeviceList picks a row of kKinds, puts its questions
 * through ask, which may repeat a failed one, and hands back a block that the caller owns.
 * valuesOf and namesOf take over that block, copy it and free it. PaperListCache keeps the results
 * side by side: a place found in papers is used again in paperNames and paperSizes. The lists are
 * read separately and may differ in length, so the lookups check a place against both.
 */
#include "printer/device_lists.h"

#include <algorithm>
#include <cstring>

#include "owned.h"
#include "text.h"

namespace {
constexpr std::size_t kSourceNameSize = 24;
constexpr std::size_t kNameSize = 64;
constexpr int kRetries = 4;
constexpr DWORD kPause = 500;

struct ListKind {
    const WCHAR* method;  // as debug output names it
    WORD capability;
    std::size_t entrySize;
    bool waitsForCount;
};
// DeviceListKind is the index into this table, so the rows must stay in the order of the
// enumerators. The entry size must fit the capability, because it decides how much memory the
// second call gets.
constexpr ListKind kKinds[] = {
    {u"BGetPaperSizeNames", DC_PAPERNAMES, kNameSize * sizeof(WCHAR), true},
    {u"BGetPaperSizes", DC_PAPERSIZE, sizeof(POINT), true},
    {u"BGetPaperSizeIndices", DC_PAPERS, sizeof(WORD), true},
    {u"BGetPaperSourceNames", DC_BINNAMES, kSourceNameSize * sizeof(WCHAR), false},
    {u"BGetPaperSourceIndices", DC_BINS, sizeof(WORD), false},
    {u"BGetMediaTypeNames", DC_MEDIATYPENAMES, kNameSize * sizeof(WCHAR), true},
    {u"BGetMediaTypeIndices", DC_MEDIATYPES, sizeof(DWORD), true},
};

void trace(std::u16string_view pattern, std::initializer_list<FormatArgument> arguments) {
    constexpr std::size_t kLongest = 49;
    OutputDebugStringW(formatText(pattern, arguments).substr(0, kLongest).c_str());
}

// Asks again while the answer is -1: the spooler may be busy. A printer that was deleted doesn't come back.
int ask(const ListKind& kind, int pass, const CapabilityQuery& query, void* entries, bool patient) {
    SetLastError(ERROR_SUCCESS);  // an answer of -1 may leave that of an earlier call
    int answer = query(kind.capability, entries);
    if (answer != -1 || !patient || GetLastError() == ERROR_INVALID_PRINTER_NAME) return answer;
    trace(u"\nCZVCommon::%s(%d)::- %u ", {kind.method, pass, GetLastError()});
    // Each round waits 500 ms, so a printer that keeps failing holds the calling thread for at
    // least 4 * 500 ms = 2 s.
    for (int retry = 0; answer == -1 && retry < kRetries; ++retry) {
        Sleep(kPause);
        answer = query(kind.capability, entries);
        trace(u"\n%u ", {GetLastError()});
    }
    trace(answer == -1 ? u"DeviceCapabilities failed\n" : u"DeviceCapabilities Passed", {});
    return answer;
}

// Works in place on fields of 24 characters and takes off one blank at most: " Tray 1" becomes
// "Tray 1". The source and the target overlap, hence memmove. The last character is then cleared,
// because the move leaves its old value there a second time.
void dropLeadingSpaces(WCHAR* names, int count) {
    for (WCHAR* name = names; count-- > 0; name += kSourceNameSize) {
        if (name[0] != u' ') continue;
        std::memmove(name, name + 1, (kSourceNameSize - 1) * sizeof(WCHAR));
        name[kSourceNameSize - 1] = 0;
    }
}

template <class Entry>
std::vector<Entry> valuesOf(std::optional<DeviceListBlock> list) {
    if (!list) return {};
    // Takes ownership of the block, which is freed on return, after the vector has been copied
    // from it. The list must have been read with a kind whose entry size is that of Entry.
    const LocalBlock<Entry> entries(static_cast<Entry*>(list->entries));
    return {entries.get(), entries.get() + list->count};
}

template <std::size_t size>
std::vector<std::u16string> namesOf(std::optional<DeviceListBlock> list) {
    if (!list) return {};
    const LocalBlock<WCHAR> entries(static_cast<WCHAR*>(list->entries));
    std::vector<std::u16string> names;
    // A name that fills its whole field has no terminating null, so the field's size is passed
    // along as the limit.
    for (DWORD i = 0; i < list->count; ++i) names.emplace_back(textWithin(entries.get() + i * size, size));
    return names;
}
}  // namespace

std::optional<DeviceListBlock> readDeviceList(DeviceListKind which, const CapabilityQuery& query) {
    const ListKind& kind = kKinds[static_cast<int>(which)];
    // With a null buffer the answer is only the number of entries. The source lists have
    // waitsForCount off, so a -1 for them ends the read at once instead of after the pauses.
    int count = ask(kind, 1, query, nullptr, kind.waitsForCount);
    // The list may grow between the two calls; then the room for it must grow as well.
    for (int attempt = 0; count >= 0 && attempt < kRetries; ++attempt) {
        // Three paper names, for example, get (3 + 1) * 128 = 512 bytes. The extra entry also
        // keeps the size above zero for an empty list, which is a valid result and not a failure.
        auto entries = localBlock<BYTE>((static_cast<std::size_t>(count) + 1) * kind.entrySize);
        if (!entries) return {};
        const int filled = ask(kind, 2, query, entries.get(), true);
        if (filled < 0) return {};
        if (filled > count) {
            count = filled;
            continue;
        }
        if (which == DeviceListKind::SourceNames)
            dropLeadingSpaces(reinterpret_cast<WCHAR*>(entries.get()), filled);
        // From here on the caller owns the memory; valuesOf and namesOf are what free it in this
        // code.
        return DeviceListBlock{static_cast<DWORD>(filled), entries.release()};
    }
    // Reached when the count couldn't be had, or when the list outgrew its room in each of the
    // four rounds.
    return {};
}

std::optional<DeviceListBlock> readDeviceList(DeviceListKind kind, const WCHAR* device, const WCHAR* port,
                                              const DEVMODEW* devmode) {
    return readDeviceList(kind, [&](WORD capability, void* entries) {
        return DeviceCapabilitiesW(device, port, capability, static_cast<WCHAR*>(entries), devmode);
    });
}

void PaperListCache::read(const WCHAR* device, const WCHAR* port, const DEVMODEW* devmode) {
    portName = textAt(port);
    readPapers(device, port, devmode);
    readSources(device, port, devmode);
    readMedia(device, port, devmode);
}

void PaperListCache::readPapers(const WCHAR* device, const WCHAR* port, const DEVMODEW* devmode) {
    papers = valuesOf<WORD>(readDeviceList(DeviceListKind::Papers, device, port, devmode));
    paperNames = namesOf<kNameSize>(readDeviceList(DeviceListKind::PaperNames, device, port, devmode));
    paperSizes = valuesOf<POINT>(readDeviceList(DeviceListKind::PaperSizes, device, port, devmode));
    // The paper of any size is as large as whoever chose it says.
    const auto anySize = std::find(papers.begin(), papers.end(), DMPAPER_USER) - papers.begin();
    // The DEVMODE gives both measures in tenths of a millimetre, the unit of paperSizes, so they
    // are copied unscaled. They must both be positive, otherwise the size that the device listed
    // stays.
    if (devmode && devmode->dmPaperSize == DMPAPER_USER && devmode->dmPaperWidth > 0 &&
        devmode->dmPaperLength > 0 && anySize < std::ssize(paperSizes))
        paperSizes[static_cast<std::size_t>(anySize)] = {devmode->dmPaperWidth, devmode->dmPaperLength};
}

bool PaperListCache::readSources(const WCHAR* device, const WCHAR* port, const DEVMODEW* devmode) {
    const auto numbers = readDeviceList(DeviceListKind::Sources, device, port, devmode);
    const auto names = readDeviceList(DeviceListKind::SourceNames, device, port, devmode);
    // Both blocks are freed by these two calls, although numbers and names still hold the old
    // pointers. Afterwards they may only be asked whether they had a value. An empty list that was
    // read counts as success.
    sources = valuesOf<WORD>(numbers);
    sourceNames = namesOf<kSourceNameSize>(names);
    return numbers && names;
}

void PaperListCache::readMedia(const WCHAR* device, const WCHAR* port, const DEVMODEW* devmode) {
    mediaTypes = valuesOf<DWORD>(readDeviceList(DeviceListKind::MediaTypes, device, port, devmode));
    mediaNames = namesOf<kNameSize>(readDeviceList(DeviceListKind::MediaNames, device, port, devmode));
}

std::optional<POINT> PaperListCache::sizeOf(int paper) const {
    const auto found = std::find(papers.begin(), papers.end(), paper);
    const auto place = static_cast<std::size_t>(found - papers.begin());
    if (place >= papers.size() || place >= paperSizes.size()) return {};
    const POINT size = paperSizes[place];
    if (size.x == 0 || size.y == 0) return {};
    return size;
}

// The view points into paperNames, so it holds only until the lists are read again or the cache
// goes away.
std::u16string_view PaperListCache::nameOf(int paper) const {
    const auto found = std::find(papers.begin(), papers.end(), paper);
    const auto place = static_cast<std::size_t>(found - papers.begin());
    return place < papers.size() && place < paperNames.size() ? std::u16string_view(paperNames[place])
                                                              : std::u16string_view();
}

std::optional<int> PaperListCache::paperNamed(std::u16string_view name) const {
    // An empty name is never looked up, or it would match the first paper without a name. Of
    // several papers with the same name the first one counts.
    for (std::size_t i = 0; !name.empty() && i < std::min(papers.size(), paperNames.size()); ++i)
        if (equalNoCase(paperNames[i], name)) return papers[i];
    return {};
}
