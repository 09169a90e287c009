// What the device offers, as the spooler lists it: papers, paper sources, media types. The spooler may have
// no answer for a moment, for example after a driver was changed, so most lists are asked for again.
#pragma once

#include <winspool.h>
#include <functional>
#include <optional>
#include <string>
#include <vector>

/// The lists are the same at each port, but a name must be given.
inline constexpr WCHAR kAnyPort[] = u"LPT1:";

enum class DeviceListKind { PaperNames, PaperSizes, Papers, SourceNames, Sources, MediaNames, MediaTypes };

/// The entries one after another, with room for one more, in memory to be freed with LocalFree.
struct DeviceListBlock {
    DWORD count = 0;
    void* entries = nullptr;
};
std::optional<DeviceListBlock> readDeviceList(DeviceListKind kind, const WCHAR* device, const WCHAR* port,
                                              const DEVMODEW* devmode);

/// Answers like DeviceCapabilitiesW: the number of entries, or -1.
using CapabilityQuery = std::function<int(WORD capability, void* entries)>;
std::optional<DeviceListBlock> readDeviceList(DeviceListKind kind, const CapabilityQuery& query);

/// The lists that a sheet works with. An empty one couldn't be read.
struct PaperListCache {
    std::u16string portName;
    std::vector<WORD> papers;
    std::vector<std::u16string> paperNames;  // in the order of papers, as the next
    std::vector<POINT> paperSizes;           // tenths of a millimetre
    std::vector<WORD> sources;
    std::vector<std::u16string> sourceNames;
    std::vector<DWORD> mediaTypes;
    std::vector<std::u16string> mediaNames;

    void read(const WCHAR* device, const WCHAR* port, const DEVMODEW* devmode);
    void readPapers(const WCHAR* device, const WCHAR* port, const DEVMODEW* devmode);
    /// False when one of the lists can't be read.
    bool readSources(const WCHAR* device, const WCHAR* port, const DEVMODEW* devmode);
    void readMedia(const WCHAR* device, const WCHAR* port, const DEVMODEW* devmode);
    /// Nothing for a paper that isn't listed or has no size.
    std::optional<POINT> sizeOf(int paper) const;
    /// An empty text for a paper that isn't listed.
    std::u16string_view nameOf(int paper) const;
    /// In any case of letters.
    std::optional<int> paperNamed(std::u16string_view name) const;
};
