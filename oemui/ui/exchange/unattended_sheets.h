// The driver's own sheets, opened and confirmed without a window: their rules bring settings in order that
// came from elsewhere.
#pragma once

#include <winspool.h>
#include <vector>

/// A DEVMODE in its own memory.
class DevmodeBuffer {
public:
    DevmodeBuffer() = default;
    explicit DevmodeBuffer(std::size_t bytes) : data(bytes) {}
    DEVMODEW* get() { return data.empty() ? nullptr : reinterpret_cast<DEVMODEW*>(data.data()); }
    std::size_t size() const { return data.size(); }

private:
    std::vector<BYTE> data;
};

bool confirmDeviceSheet(HANDLE printer);
/// The settings after the sheet; nothing when it couldn't be opened. Null asks for the printer's own.
DevmodeBuffer confirmDocumentSheet(HANDLE printer, const WCHAR* printerName, DEVMODEW* settings);
