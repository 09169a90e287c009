// A DEVMODE comes from any application: older ones are shorter, and what follows the public part may be
// missing, cut or someone else's.
#pragma once

#include <wingdi.h>
#include <cstring>
#include <span>

#include "private_devmode.h"

/// Whether the public part is long enough to hold the field.
template <class Field>
bool hasField(const DEVMODEW* devmode, Field DEVMODEW::*field) {
    const auto end = reinterpret_cast<const BYTE*>(&(devmode->*field)) + sizeof(Field);
    return static_cast<std::size_t>(end - reinterpret_cast<const BYTE*>(devmode)) <= devmode->dmSize;
}
template <class Field>
Field fieldOf(const DEVMODEW* devmode, Field DEVMODEW::*field, Field missing = {}) {
    return devmode && hasField(devmode, field) ? devmode->*field : missing;
}
/// Changes nothing in a DEVMODE that is too short for the field.
template <class Field>
void setField(DEVMODEW* devmode, Field DEVMODEW::*field, std::type_identity_t<Field> value) {
    if (devmode && hasField(devmode, field)) devmode->*field = value;
}

/// Printers that can't turn the paper, and programs that don't care, leave the field at 0 or unmarked.
inline bool isTwoSided(const DEVMODEW* devmode) {
    if (!(fieldOf(devmode, &DEVMODEW::dmFields) & DM_DUPLEX)) return false;
    const SHORT duplex = fieldOf(devmode, &DEVMODEW::dmDuplex);
    return duplex == DMDUP_VERTICAL || duplex == DMDUP_HORIZONTAL;
}

/// The whole public part; fields that the DEVMODE is too short for are zero.
DEVMODEW publicPartOf(const DEVMODEW* devmode);

/// What the driver core and the plug-in keep behind the public part.
std::span<const BYTE> driverPartOf(const DEVMODEW* devmode);
inline std::span<BYTE> driverPartOf(DEVMODEW* devmode) {
    const auto part = driverPartOf(static_cast<const DEVMODEW*>(devmode));
    return {const_cast<BYTE*>(part.data()), part.size()};
}

/// Whether the driver part begins with the mark that the core of PostScript drivers writes.
bool hasPostScriptMark(const DEVMODEW* devmode);

/// The settings block that ends the driver part, as it stands; null when there is no room for one behind the
/// core's own part. isCurrentBlock() tells whether it is ours.
const PrivateDevmode* settingsBlockOf(const DEVMODEW* devmode);
inline PrivateDevmode* settingsBlockOf(DEVMODEW* devmode) {
    return const_cast<PrivateDevmode*>(settingsBlockOf(static_cast<const DEVMODEW*>(devmode)));
}
