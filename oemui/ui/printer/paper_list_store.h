// The papers that a large printer knows, as the maker's colour utility lists them in the printer's data: its
// own ones, and those that a user derived from them.
#pragma once

#include <windows.h>
#include <string>
#include <vector>

/// What a paper's name stands for at one print quality.
struct PaperProfile {
    std::u16string name;
    DWORD maximumDetail = 0;
    DWORD glossEnhancer = 0;
    DWORD extraPasses = 0;
};

struct PaperListEntry {
    std::u16string id;
    std::u16string name;        // of a derived paper alone
    std::u16string originalId;  // of the paper it was derived from; empty for an original one
    DWORD glossEnhancerSupport = 0;
    DWORD extraPassesSupport = 0;
    DWORD maximumDetailSupport = 0;
    DWORD cutterSupport = 0;
    std::vector<PaperProfile> profiles;
};

/// What can't be read is empty or 0.
std::vector<PaperListEntry> readPaperList(HANDLE printer);
/// Whether the utility keeps one for the printer, even an empty one.
bool hasPaperList(HANDLE printer);
/// The names of the papers that users derived, as many as the driver has places for.
std::vector<std::u16string> usersPapers(HANDLE printer);
