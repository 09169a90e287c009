// What the rules ask the spooler about the printer.
#pragma once

#include <winspool.h>
#include <span>
#include <string>
#include <vector>

/// Whether the printer is being set up right now, so that its first settings are decided. A printer that
/// nobody set up with the maker's tools is neither.
bool isBeingSetUp(HANDLE printer);
bool isSetUp(HANDLE printer);

/// Whether jobs wait as pages, which the print processor can lay out and reverse.
bool keepsPages(HANDLE printer);

struct SpoolerForm {
    std::u16string name;
    SIZEL size;  // thousandths of a millimetre
    bool isUsers;
};
std::vector<SpoolerForm> spoolerForms(HANDLE printer);

/// One document for the printer itself, in its own language.
bool sendRawJob(HANDLE printer, const WCHAR* name, std::span<const BYTE> bytes);
