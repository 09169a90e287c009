/*
 * Makes and destroys the page objects behind property sheet handles. Both ways of making one,
 * createPage for built-in layouts and CreatePropertySheetPageW for a caller's record, fill a Page
 * with its own copy of the record, a parsed layout and a title, and then trade it for a handle.
 */
#include "sheets/pages.h"

#include <algorithm>
#include <cstring>

namespace platform::sheets {

namespace {

std::optional<window::DialogTemplate> layoutOf(const PROPSHEETPAGEW& record) {
    if (record.dwFlags & PSP_DLGINDIRECT) {
        // A template in memory comes without a length, so reading is bounded at 1 MiB.
        return window::readTemplate({static_cast<const std::byte*>(record.pResource), std::size_t{1} << 20});
    }
    const HRSRC resource = FindResourceW(record.hInstance, record.pszTemplate, RT_DIALOG);
    const void* data = resource ? LockResource(LoadResource(record.hInstance, resource)) : nullptr;
    if (!data) return std::nullopt;
    return window::readTemplate(
        {static_cast<const std::byte*>(data), SizeofResource(record.hInstance, resource)});
}

}  // namespace

std::u16string textOf(HINSTANCE module, LPCWSTR textOrNumber) {
    if (!textOrNumber) return {};
    // Values below 65536 are resource numbers, not pointers.
    if (!IS_INTRESOURCE(textOrNumber)) return textOrNumber;
    WCHAR buffer[512]{};
    const auto number = static_cast<UINT>(reinterpret_cast<std::uintptr_t>(textOrNumber));
    const int length = LoadStringW(module, number, buffer, 512);
    // A failed load gives length 0 and so an empty text; longer texts end after 511 characters.
    return {buffer, static_cast<std::size_t>(std::max(length, 0))};
}

HPROPSHEETPAGE createPage(window::DialogTemplate layout, std::u16string title, DLGPROC procedure,
                          LPARAM parameter) {
    auto page = std::make_shared<Page>();
    page->record.dwSize = sizeof page->record;
    page->record.pfnDlgProc = procedure;
    page->record.lParam = parameter;
    page->layout = std::move(layout);
    page->title = std::move(title);
    return handleFor<HPROPSHEETPAGE>(std::move(page));
}

}  // namespace platform::sheets

using namespace platform;
using namespace platform::sheets;

/// Callers know the record in several lengths; the fields that a short one lacks are empty.
PLATFORM_API HPROPSHEETPAGE CreatePropertySheetPageW(LPCPROPSHEETPAGEW wanted) {
    // A record may end just before pfnCallback, but not earlier.
    constexpr DWORD shortest = offsetof(PROPSHEETPAGEW, pfnCallback);
    if (!wanted || wanted->dwSize < shortest || !wanted->pszTemplate || !wanted->pfnDlgProc) {
        SetLastError(ERROR_INVALID_PARAMETER);
        return nullptr;
    }
    auto page = std::make_shared<Page>();
    // The smaller size counts: a short record leaves our remaining fields zero, and a longer one
    // isn't copied past our end.
    std::memcpy(&page->record, wanted, std::min<std::size_t>(wanted->dwSize, sizeof page->record));
    page->layout = layoutOf(page->record);
    if (!page->layout) {
        SetLastError(ERROR_RESOURCE_NAME_NOT_FOUND);
        return nullptr;
    }
    page->title = page->record.dwFlags & PSP_USETITLE ? textOf(page->record.hInstance, page->record.pszTitle)
                                                      : page->layout->title;
    if ((page->record.dwFlags & PSP_USECALLBACK) && page->record.pfnCallback)
        page->record.pfnCallback(nullptr, PSPCB_ADDREF, &page->record);
    return handleFor<HPROPSHEETPAGE>(std::move(page));
}

PLATFORM_API BOOL DestroyPropertySheetPage(HPROPSHEETPAGE handle) {
    const auto page = objectOf<Page>(handle);
    if (!page) return FALSE;
    // The handle goes first; the local pointer keeps the page alive for the release callback.
    removeObject(reinterpret_cast<std::uintptr_t>(handle));
    if ((page->record.dwFlags & PSP_USECALLBACK) && page->record.pfnCallback)
        page->record.pfnCallback(nullptr, PSPCB_RELEASE, &page->record);
    return TRUE;
}
