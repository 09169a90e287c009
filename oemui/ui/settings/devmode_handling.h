// The plug-in's part in every DEVMODE: its size, its defaults, and taking over a block that an application,
// an older driver or somebody else wrote.
#pragma once

#include "devmode_view.h"
#include "private_devmode.h"

class AppInfo;

/// What the core asks of the plug-in itself: signature, versions.
bool answerInfo(DWORD mode, void* buffer, DWORD bytes, DWORD* needed);

/// What the core asks with OEMDM_SIZE, OEMDM_DEFAULT, OEMDM_CONVERT and OEMDM_MERGE.
bool handleDevmode(DWORD type, OEMDMPARAM* parameters, AppInfo& caller);

// The three block operations alone, without what follows from the printer and the calling application.
bool makeDefaultBlock(const OEMDMPARAM* parameters);
bool convertBlock(const OEMDMPARAM* parameters);
bool mergeBlock(const OEMDMPARAM* parameters);

/// The block to take settings from: null when there is none. A block that isn't ours, or that the DEVMODE
/// around it cuts off, stands as an empty one, which isCurrentBlock() refuses.
const PrivateDevmode* inputBlockOf(const OEMDMPARAM* parameters);

/// In the public part that settings are taken from as well as in the one that they go to.
template <class Field>
void setBoth(const OEMDMPARAM& parameters, Field DEVMODEW::*field, int value) {
    setField(parameters.pPublicDMIn, field, static_cast<Field>(value));
    setField(parameters.pPublicDMOut, field, static_cast<Field>(value));
}
