// Asks a printer for its setup through the maker's server. The answers wait in the cache until somebody takes
// them over into the printer's options (installable_options.h).
#pragma once

#include <winspool.h>

class HelperXmlData;

/// While this value is 1, answers wait; once it exists, the device's answers win over an administrator's.
inline constexpr WCHAR kAnswersWait[] = u"DevSetUpdate";

/// False when the printer didn't say who it is. The description may bring questions of its own; null or
/// without any, the driver asks what it knows by itself. Servers that aren't ready are registered for this
/// exchange.
bool UpdateDeviceFromBidi(HANDLE printer, const HelperXmlData* description, bool serversReady);

/// How the printer's setup became known, for the maker's other programs. A server alone hasn't told anything
/// yet.
enum class ConfiguredBy : DWORD { Nobody = 0, Server = 1, Printer = 3 };
void noteConfiguredBy(HANDLE printer, ConfiguredBy who);
