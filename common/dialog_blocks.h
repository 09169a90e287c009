// What the user-interface plug-in hands to the library of the dialogs shown while a job prints: three blocks,
// passed by value to entry points found by name.
#pragma once

#include <windows.h>

#pragma pack(push, 1)

/// Tells the user under which names a job is stored at the printer.
struct JobStorageBlock {
    WCHAR userName[17];
    WCHAR jobName[17];
    WCHAR texts[3][256];          // the printer's name, port and location
    WCHAR settingsKey[38];        // below the user's key of the maker: where "ShowJobStorageDlg" is written
    std::int32_t numbersJobs[2];  // both 1: the name gets "(1-99)"
    WCHAR textLibrary[256];
    WCHAR helpFile[256];
};
static_assert(sizeof(JobStorageBlock) == 2712 && offsetof(JobStorageBlock, settingsKey) == 1604 &&
              offsetof(JobStorageBlock, textLibrary) == 1688);

/// How to put the paper back for the second sides.
struct ManualDuplexBlock {
    WCHAR textLibrary[256];
    WCHAR helpFile[256];
    WCHAR secondTextLibrary[258];
    std::int32_t step1;         // text numbers
    std::int32_t previewFirst;  // nothing is printed before the user has seen the preview
    std::int32_t step2;
    std::int32_t unused2;
    std::int32_t step3;
    std::int32_t show;           // 1: the job needs the dialog
    std::int32_t modal;          // printing waits for the dialog
    std::int32_t devicePrompts;  // the device asks for the second sides itself
    std::uint32_t printer;       // the caller's handle
};
static_assert(sizeof(ManualDuplexBlock) == 1576 && offsetof(ManualDuplexBlock, step1) == 1540 &&
              offsetof(ManualDuplexBlock, modal) == 1564);

/// A warning about the job, with up to three buttons (text numbers, 0 for none).
struct WarningBlock {
    std::int32_t show;
    std::int32_t title;
    std::int32_t icon;         // 48 warning, 64 information
    std::int32_t kind;         // 1 shows the warning, anything else nothing
    std::int32_t buttonStyle;  // 0 OK, 1 OK and Cancel, 4 Yes and No
    WCHAR message[1024];
    std::int32_t thirdButton;
    std::int32_t hasCheckBox;
    std::int32_t dialog;
    std::int32_t unused[3];
    std::int32_t okButton;
    std::int32_t cancelButton;
    WCHAR textLibrary[256];
};
static_assert(sizeof(WarningBlock) == 2612 && offsetof(WarningBlock, thirdButton) == 2068 &&
              offsetof(WarningBlock, okButton) == 2092 && offsetof(WarningBlock, textLibrary) == 2100);
#pragma pack(pop)

// The library's entry points, by name.
inline constexpr char kJobStorageDialog[] = "VJobStorageDialog";
inline constexpr char kManualDuplexDialog[] = "VDisplayDialog";
inline constexpr char kWarningDialog[] = "IShowWarningDialog";
using JobStorageDialogProc = void (*)(JobStorageBlock block);
using ManualDuplexDialogProc = void (*)(ManualDuplexBlock block, BOOL useChannel, HMODULE module);
using WarningDialogProc = int (*)(HANDLE printer, WarningBlock block, HMODULE module);
