#include "devmode_view.h"

#include <algorithm>

DEVMODEW publicPartOf(const DEVMODEW* devmode) {
    DEVMODEW whole{};
    if (devmode && hasField(devmode, &DEVMODEW::dmSize))
        std::memcpy(&whole, devmode, std::min<std::size_t>(devmode->dmSize, sizeof whole));
    whole.dmSize = sizeof whole;
    whole.dmDriverExtra = 0;
    return whole;
}

std::span<const BYTE> driverPartOf(const DEVMODEW* devmode) {
    if (!devmode || !hasField(devmode, &DEVMODEW::dmDriverExtra)) return {};
    return {reinterpret_cast<const BYTE*>(devmode) + devmode->dmSize, devmode->dmDriverExtra};
}

bool hasPostScriptMark(const DEVMODEW* devmode) {
    constexpr char kMark[] = {'P', 'R', 'I', 'V'};
    const auto part = driverPartOf(devmode);
    return part.size() >= sizeof kMark && std::memcmp(part.data(), kMark, sizeof kMark) == 0;
}

const PrivateDevmode* settingsBlockOf(const DEVMODEW* devmode) {
    const auto part = driverPartOf(devmode);
    if (part.size() <= sizeof(PrivateDevmode)) return nullptr;
    return reinterpret_cast<const PrivateDevmode*>(part.last(sizeof(PrivateDevmode)).data());
}
