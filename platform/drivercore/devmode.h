// Settings as a DEVMODE: the public part, the core's own part, and behind them the plug-in's.
#pragma once

#include <wingdi.h>

#include <span>
#include <string_view>
#include <vector>

#include "drivercore/settings.h"

namespace platform::drivercore {

/// A DEVMODE with all its parts in one block.
class DevmodeBlock {
public:
    explicit DevmodeBlock(std::size_t bytes = sizeof(DEVMODEW)) : bytes_(bytes) {}
    DEVMODEW* get() { return reinterpret_cast<DEVMODEW*>(bytes_.data()); }
    const DEVMODEW* get() const { return reinterpret_cast<const DEVMODEW*>(bytes_.data()); }
    DEVMODEW* operator->() { return get(); }
    const DEVMODEW* operator->() const { return get(); }
    std::size_t size() const { return bytes_.size(); }

private:
    std::vector<unsigned char> bytes_;
};

/// Bytes of a DEVMODE that one may read: its sizes are believed up to what the fields can mean.
std::size_t devmodeSize(const DEVMODEW& devmode);

/// The settings as a DEVMODE, with room for the plug-in's part, which is left zero.
DevmodeBlock writeDevmode(const Settings& settings, std::u16string_view printer, std::size_t pluginBytes);
/// Writes the settings into the public and the core's part. False when the DEVMODE has no room for this
/// printer's, as one made by another driver.
bool updateDevmode(const Settings& settings, DEVMODEW& devmode);
/// Writes what the public part says of one role.
void updatePublicField(const Settings& settings, std::uint8_t role, DEVMODEW& devmode);

/// Takes over what a DEVMODE says. Public fields that were changed past the core's own part win over it;
/// without such a part, or with one of another printer, they count alone. Numbers that only the other one
/// gives a meaning don't count.
void readDevmode(const DEVMODEW& devmode, Settings& settings);
/// Takes over the public fields that differ from the settings.
void readPublicFields(const DEVMODEW& devmode, Settings& settings);

/// The plug-in's part of a DEVMODE: what follows the core's own; empty when there is none.
std::span<unsigned char> pluginPart(DEVMODEW& devmode);
std::span<const unsigned char> pluginPart(const DEVMODEW& devmode);

/// The paper that the settings ask for, in micrometres, as it is fed.
SIZE paperSize(const Settings& settings);

}  // namespace platform::drivercore
