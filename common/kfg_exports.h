// The maker's library for administrators' configurations and tickets, `drumlet`: its functions that are
// called here. Other libraries may take its place.
#pragma once

#include <windows.h>

/// Under the names by which they are exported. All but the first two answer 0 for a failure. How much room
/// there is for a text that they write, they read from the place of its terminator.
struct KfgExports {
    HRESULT (*DllRegisterServer)();
    HRESULT (*DllUnregisterServer)();

    // One document is open at a time. Kinds: 0 to 3 a printer's configuration by the printer's name, 4 a
    // file.
    int (*KFGStartConfig)(const WCHAR* name, int kind, WCHAR* caller, int flags);
    int (*KFGEndConfig)();
    /// The printer's configuration, or the ticket that its data names at this moment. Ending stores it.
    int (*KFGStartExport)(const WCHAR* printerName, const WCHAR* caller, int flags);
    int (*KFGEndExport)();
    int (*saveDOMLocal)(const WCHAR* file, WCHAR* answer);

    // The context is a feature or a section, "Printing/MediaType". The private one begins with the half of
    // the document: what is known of a feature, "factory/printing/MediaType", or what it is set to,
    // "current/...".
    int (*KFGSetContext)(const WCHAR* path);
    int (*KFGSetContextPRV)(const WCHAR* path);
    int (*KFGSetContextRelative)(const WCHAR* feature);
    /// The same place counted in elements, where something can be inserted and removed.
    int (*KFGContextToFlatContext)();
    int (*KFGGetFlatContext)(WCHAR* path);

    // Features and options. An empty name means the context itself.
    int (*KFGEnumFeatures)(const WCHAR* feature, WCHAR* list);
    int (*KFGEnumOptions)(const WCHAR* feature, WCHAR* list);
    /// Takes the first name out of a list; 0 when none is left.
    int (*KFGEnumListToken)(WCHAR* name, WCHAR* list);
    int (*KFGGet)(const WCHAR* feature, WCHAR* option);
    int (*KFGGetNamedFeatureAttribute)(const WCHAR* feature, const WCHAR* attribute, WCHAR* value);
    /// Answers 0 also for an option that the configuration doesn't know.
    int (*KFGSetExport)(const WCHAR* feature, const WCHAR* option);
    int (*KFGCreateChildElement)(const WCHAR* flatPath, const WCHAR* element);
    int (*KFGRemoveElement)(const WCHAR* flatPath);
};

/// A list without names.
inline constexpr WCHAR kKfgNoNames[] = u"]@[";

// The manager of tickets has three more: it may want to hear which settings of a ticket were applied.
using TicketStartAnnotation = int (*)(const WCHAR* ticket, const WCHAR* printerName);
using TicketAnnotate = int (*)(const WCHAR* feature, const WCHAR* option, int result);  // 0 applied, else -1
using TicketEndAnnotation = int (*)(const WCHAR* ticket);
