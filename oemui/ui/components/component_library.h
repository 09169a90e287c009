// One of the maker's components: a library of code and one of resources, both in the printer driver's folder,
// loaded when something of them is first asked for.
#pragma once

#include <new>

#include "components/memory_block.h"
#include "owned.h"

/// Thrown when memory runs out; the last error says so as well.
struct CExceptSetLastErr : std::bad_alloc {
    CExceptSetLastErr() { SetLastError(ERROR_NOT_ENOUGH_MEMORY); }
};

/// The folder's length; copies it when there is a buffer of MAX_PATH characters. Throws a system error code
/// (int) when the driver's folder can't be found.
std::size_t PGetDriverDirectory(const WCHAR* printerName, WCHAR* buffer);
std::size_t PGetDriverDirectoryOfHandle(HANDLE printer, WCHAR* buffer);
/// kLibraryStays when the library can't be freed.
int IFreeLibraryChecked(HMODULE module);

class CComponentLibrary {
public:
    /// The code library's name without ".dll". Throws like PGetDriverDirectory, and CExceptSetLastErr.
    CComponentLibrary(const WCHAR* printerName, const char* codeName);

    BOOL isValid() const { return code.isValid() && resources.isValid(); }
    /// Again, when they are loaded.
    void reload();
    /// Null when there is no such function or library.
    FARPROC getProcAddress(const char* name);
    /// Afterwards the object isn't valid any more.
    void unload();
    HMODULE resourceModule() const { return resources.module.get(); }

private:
    struct Part {
        void setPath(std::u16string_view path);
        bool isValid() const;
        void load(DWORD how);
        void unload();

        std::unique_ptr<CMemoryBlock> block;  // stays locked
        const WCHAR* path = nullptr;
        std::size_t length = 0;
        Library module;
    };
    Part code, resources;
};
