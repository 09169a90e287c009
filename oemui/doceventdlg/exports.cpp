// What the plug-in calls while a job prints, and what the host of the user's desktop calls for it.
#include <cstring>
#include <vector>

#include "async_ui.h"
#include "component_files.h"
#include "job_storage_dialog.h"
#include "manual_duplex_dialog.h"
#include "own_module.h"
#include "preview_component.h"
#include "text.h"
#include "warning_dialog.h"

namespace {
// A view of the block's own memory, valid only while the block lives. The other side copies these
// bytes back into the same type, so a block's layout must be the same in both processes.
template <class Block>
std::span<const BYTE> bytesOf(const Block& block) {
    return {reinterpret_cast<const BYTE*>(&block), sizeof block};
}

/// The dialog has its own copy of the block, and its own thread.
template <class EventDialog, class Block>
void showInBackground(const Block& block) {
    runInBackground([block] { EventDialog::Show(block); });
}

// Sends the block to the host of the user's desktop, naming this library and the entry point that
// suits block.modal. The printer travels in the block as a number and becomes a handle again here.
bool isAcceptedOnDesktop(const ManualDuplexBlock& block, HMODULE module) {
    const auto printer = reinterpret_cast<HANDLE>(static_cast<std::uintptr_t>(block.printer));
    const std::u16string library = componentName(printer, Component::EventDialogs);
    return askOnDesktop(printer,
                        {library,
                         block.modal ? u"EvtDlgAsyncUIEntryPointManualDuplexModal"
                                     : u"EvtDlgAsyncUIEntryPointManualDuplexModeless",
                         bytesOf(block)},
                        module);
}

/// What an entry point gives back, for the host to free. Null when memory is short.
LPWSTR answer(bool accepted) {
    // A size in bytes: copyText() counts characters and so gets 260. release() hands the memory to
    // the caller, so nothing here may free it.
    constexpr std::size_t kAnswerBytes = 520;
    auto text = localBlock<WCHAR>(kAnswerBytes);
    if (text) copyText(text.get(), kAnswerBytes / sizeof(WCHAR), accepted ? u"OK" : u"Cancel");
    return text.release();
}

// Copies instead of casting, as the bytes needn't be aligned for the type. The caller must supply
// at least sizeof(Block) of them.
template <class Block>
Block copyOf(const void* bytes) {
    Block block;
    std::memcpy(&block, bytes, sizeof block);
    return block;
}
}  // namespace

// --- for the plug-in

PLATFORM_EXPORT void VJobStorageDialog(JobStorageBlock block) {
    showInBackground<JobStorageDialog>(block);
}

// On a separate desktop the host shows the dialog, and its answer isn't used. Otherwise a modal
// block holds the caller until the dialog closes, while the other kind returns at once.
PLATFORM_EXPORT void VDisplayDialog(ManualDuplexBlock block, BOOL useChannel, HMODULE module) {
    if (useChannel && isDesktopApart())
        isAcceptedOnDesktop(block, module);
    else if (block.modal)
        ManualDuplexDialog::Show(block);
    else
        showInBackground<ManualDuplexDialog>(block);
}

PLATFORM_EXPORT int IShowWarningDialog(HANDLE printer, WarningBlock block, HMODULE module) {
    // Other kinds show nothing, and 0 is no button's number.
    if (block.kind != 1) return 0;
    if (!isDesktopApart()) return WarningDialog::Show(block);
    return askOnDesktop(printer, {kDesktopLibrary, u"EvtDlgAsyncUIEntryPointJobUI", bytesOf(block)}, module);
}

// --- for the host: the block is what followed the request's text

PLATFORM_EXPORT LPWSTR EvtDlgAsyncUIEntryPointJobStorage(const void* block) {
    // The block is copied before the thread starts, so the dialog doesn't depend on the host's
    // memory after this call returns. The answer "Cancel" comes at once and says nothing about
    // what the user did.
    showInBackground<JobStorageDialog>(copyOf<JobStorageBlock>(block));
    return answer(false);
}

PLATFORM_EXPORT LPWSTR EvtDlgAsyncUIEntryPointManualDuplexModal(const void* block) {
    // Returns only when the dialog has closed, and answers "OK" whichever button closed it.
    ManualDuplexDialog::Show(copyOf<ManualDuplexBlock>(block));
    return answer(true);
}

PLATFORM_EXPORT LPWSTR EvtDlgAsyncUIEntryPointManualDuplexModeless(const void* block) {
    showInBackground<ManualDuplexDialog>(copyOf<ManualDuplexBlock>(block));
    return answer(false);
}

PLATFORM_EXPORT LPWSTR EvtDlgAsyncUIEntryPointJobUI(const void* block) {
    OutputDebugStringA("##########  Come to EvtDlgAsyncUIEntryPointJobUI: !!!!!!!!!!\n");
    // Here the answer does depend on the user: only IDOK gives "OK", and a dialog that couldn't be
    // shown counts as "Cancel".
    return answer(WarningDialog::Show(copyOf<WarningBlock>(block)) == IDOK);
}

// The fixed block is followed directly by one entry per sheet, so 3 sheets mean 3 entries starting
// at sizeof block. The count is checked before it is used as a size, because a negative one would
// turn into a huge number. No sheets is allowed and leaves the list empty.
PLATFORM_EXPORT LPWSTR EvtDlgAsyncUIEntryPointPrintPreview(const void* bytes) {
    const auto block = copyOf<PreviewBlock>(bytes);
    if (block.sheetCount < 0 || block.sheetCount > kMostPreviewSheets) return answer(false);
    std::vector<PreviewPageEntry> entries(static_cast<std::size_t>(block.sheetCount));
    if (!entries.empty())
        std::memcpy(entries.data(), static_cast<const BYTE*>(bytes) + sizeof block,
                    entries.size() * sizeof(PreviewPageEntry));
    return answer(runPreviewComponent(block, entries));
}
