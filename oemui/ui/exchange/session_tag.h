// The mark by which a DEVMODE says that a program is converting it, and in which session.
#pragma once

#include <optional>
#include <span>

#include "private_devmode.h"

/// The session that a mark anywhere in the bytes names; an empty one while no session owns it. Nothing
/// without a mark.
std::optional<GUID> sessionIn(std::span<const BYTE> bytes);
/// Writes the session into the first mark. False without one.
bool stampSession(std::span<BYTE> bytes, const GUID& session);
/// False when no mark names that session.
bool clearSession(std::span<BYTE> bytes, const GUID& session);

/// The bytes of a settings block, as far as its header can be believed.
std::span<const BYTE> bytesOf(const PrivateDevmode& settings);
