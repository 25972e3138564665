/*
 * Swaps a function pointer in the import address table of a loaded module, so that its later calls
 * through the table reach the replacement.
 */
#include "tests/support/libraryimports.h"

#include <span>

bool ReplaceImports(const char* library, void* function, void* replacement)
{
    // A null name gives the executable itself.
    char* const base = reinterpret_cast<char*>(GetModuleHandleA(library));
    if (!base) return false;
    const auto& headers =
        *reinterpret_cast<IMAGE_NT_HEADERS*>(base + reinterpret_cast<IMAGE_DOS_HEADER*>(base)->e_lfanew);
    const IMAGE_DATA_DIRECTORY table = headers.OptionalHeader.DataDirectory[IMAGE_DIRECTORY_ENTRY_IAT];
    const std::span imports(reinterpret_cast<void**>(base + table.VirtualAddress),
                            table.Size / sizeof(void*));
    DWORD before;
    // The table can be read-only after loading, so it must be made writable before an entry is
    // assigned.
    VirtualProtect(imports.data(), table.Size, PAGE_READWRITE, &before);
    bool isFound = false;
    for (void*& entry : imports)
        if (entry == function) {
            entry = replacement;
            isFound = true;
        }
    return isFound;
}
