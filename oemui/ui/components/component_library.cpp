#include "components/component_library.h"

#include "component_files.h"
#include "spooler_query.h"
#include "text.h"

std::size_t PGetDriverDirectoryOfHandle(HANDLE printer, WCHAR* buffer) {
    if (!printer) throw int{ERROR_INVALID_HANDLE};
    const auto driver = driverInfo<DRIVER_INFO_2W>(printer);
    if (!driver) throw static_cast<int>(GetLastError());
    const auto folder = folderOfDriver(driver->pDriverPath);
    if (!folder) throw int{ERROR_INVALID_DATA};
    if (buffer) copyText(buffer, MAX_PATH, *folder);
    return folder->size();
}

std::size_t PGetDriverDirectory(const WCHAR* printerName, WCHAR* buffer) {
    return PGetDriverDirectoryOfHandle(Printer(printerName, 0).get(), buffer);
}

int IFreeLibraryChecked(HMODULE module) {
    return FreeLibrary(module) ? 0 : kLibraryStays;
}

CComponentLibrary::CComponentLibrary(const WCHAR* printerName, const char* codeName) {
    if (!printerName || !codeName) return;
    WCHAR folder[MAX_PATH];
    PGetDriverDirectory(printerName, folder);
    const std::u16string start = std::u16string(textIn(folder)) + u'\\';
    code.setPath(start + widen(codeName).value_or(std::u16string()) + u".dll");
    resources.setPath(start + componentName(Printer(printerName, 0).get(), Component::ServiceResources));
}

void CComponentLibrary::Part::setPath(std::u16string_view wanted) {
    const std::size_t room = wanted.size() + 1;
    block =
        std::make_unique<CMemoryBlock>(room * sizeof(WCHAR), CMemoryBlock::kZeroFill | CMemoryBlock::kAlign4);
    auto* const text = static_cast<WCHAR*>(block->lock());
    if (!text) throw CExceptSetLastErr();
    copyText(text, room, wanted);
    path = text;
    length = wanted.size();
}

bool CComponentLibrary::Part::isValid() const {
    return block && block->isValid() && path && textAt(path).size() == length;
}

void CComponentLibrary::Part::load(DWORD how) {
    module = Library(LoadLibraryExW(path, nullptr, how));
}

void CComponentLibrary::Part::unload() {
    *this = Part();
}

void CComponentLibrary::reload() {
    if (!isValid()) return;
    code.load(LOAD_WITH_ALTERED_SEARCH_PATH);
    resources.load(DONT_RESOLVE_DLL_REFERENCES);
}

FARPROC CComponentLibrary::getProcAddress(const char* name) {
    if (!isValid()) return nullptr;
    if (!code.module) reload();
    return code.module ? GetProcAddress(code.module.get(), name) : nullptr;
}

void CComponentLibrary::unload() {
    code.unload();
    resources.unload();
}
