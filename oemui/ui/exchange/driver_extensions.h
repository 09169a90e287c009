// Libraries that an installation attaches to the driver: a manifest names them by event, and each is called
// with what the driver core gave for that event. Whatever they answer, the driver goes on.
#pragma once

#include <functional>

#include "owned.h"
#include "rules/description/event_hooks.h"

class DriverExtensions {
public:
    /// Reads the manifest, once it is there; false when there is none. The name is the driver's, or the
    /// printer's where the caller knows no more. An environment goes with a driver that may have no printer
    /// yet.
    bool load(HANDLE printer, const WCHAR* name, std::u16string_view environment = {});

    /// Calls the function named after the event in each of its libraries. The printer tells where they lie;
    /// without one, beside this library.
    template <class... Arguments>
    void call(DriverEvent event, HANDLE printer, Arguments... arguments) {
        visit(event, printer,
              [&](FARPROC function) { reinterpret_cast<int (*)(Arguments...)>(function)(arguments...); });
    }

private:
    void visit(DriverEvent event, HANDLE printer, const std::function<void(FARPROC)>& run);

    std::optional<EventHookTable> hooks;
    std::vector<Library> sheetLibraries;  // their pages are open
};

/// Keeps the manifest's name for this user, who may not be able to ask for it later.
void rememberManifest(HANDLE printer);
