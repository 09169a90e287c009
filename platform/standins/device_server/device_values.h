// The simulated device's file speaks to people, the maker's server in identifiers and bytes: this is what
// stands between them. docs/printer-descriptions.md lists the file's names.
#pragma once

#include <windows.h>
#include <optional>
#include <string_view>
#include <vector>

#include "standins/device/device_file.h"

struct DeviceValue {
    BYTE type;  // 2 a number, 4 bytes
    std::vector<BYTE> bytes;
};

/// Nothing for an identifier that this device doesn't know.
std::optional<DeviceValue> valueOf(const platform::SimulatedDevice& device, std::u16string_view identifier);
