// Checks that the finished product only needs its own folder and Windows.
#include <gtest/gtest.h>

#include "framework/wide.h"
#include "tests/e2e/program.h"

namespace {

// Returns bare names without the folder, and an empty list if nothing matches.
CStringArray FilesIn(const CString& folder, const char* pattern)
{
    CStringArray files;
    WIN32_FIND_DATAW entry;
    const HANDLE search = FindFirstFileW(Wide(folder + "\\" + pattern).c_str(), &entry);
    if (search == INVALID_HANDLE_VALUE) return files;
    do files.push_back(Narrow(entry.cFileName));
    while (FindNextFileW(search, &entry));
    FindClose(search);
    return files;
}

CStringArray LibrariesNeededBy(const CString& program)
{
    CStringArray names;
    // Maps the file as an image, with its sections at their virtual addresses, but runs none of
    // its code and loads none of its libraries. So a missing library doesn't stop the check that
    // looks for it.
    const HMODULE module = LoadLibraryExW(Wide(program).c_str(), nullptr, LOAD_LIBRARY_AS_IMAGE_RESOURCE);
    if (!module) return names;
    // The loader marks such a handle in its low bits: 0x10000002 stands for an image at
    // 0x10000000.
    const char* const image = reinterpret_cast<const char*>(DWORD_PTR(module) & ~DWORD_PTR(3));
    const auto& header = *reinterpret_cast<const IMAGE_NT_HEADERS64*>(
        image + reinterpret_cast<const IMAGE_DOS_HEADER*>(image)->e_lfanew);
    const DWORD imports = header.OptionalHeader.DataDirectory[IMAGE_DIRECTORY_ENTRY_IMPORT].VirtualAddress;
    // Offsets in the table count from the start of the image, and a descriptor with Name 0 ends
    // it. The names are copied, because FreeLibrary unmaps the image.
    for (auto* import = reinterpret_cast<const IMAGE_IMPORT_DESCRIPTOR*>(image + imports); import->Name;
         ++import)
        names.push_back(image + import->Name);
    FreeLibrary(module);
    return names;
}

bool Exists(const CString& path)
{
    return GetFileAttributesW(Wide(path).c_str()) != INVALID_FILE_ATTRIBUTES;
}

// These names are not files. Windows redirects them to its own libraries.
bool IsPartOfWindows(const CString& name)
{
    // Only the system folder is searched, so a copy beside the test can't count as part of
    // Windows.
    return name.starts_with("api-ms-win-core-") &&
           LoadLibraryExW(Wide(name).c_str(), nullptr, LOAD_LIBRARY_SEARCH_SYSTEM32);
}

} // namespace

// What a program or a test writes here would be copied to the users, or replace their settings.
TEST(Product, ContainsNothingOfAUser)
{
    for (const char* name :
         {"LogConfig.dat", "Proj", "Temp", "Output", "Recordings", "Medias.mlb", "Recorder\\init.dat",
          "Recorder\\configinit.dat", "Recorder\\LogConfig.dat", "Recorder\\Temp", "Recorder\\TempZr"})
        EXPECT_FALSE(Exists(ProductFolder() + "\\" + name)) << name;
}

TEST(Product, ContainsTheLibrariesThatWindowsLacks)
{
    wchar_t windows[MAX_PATH];
    GetSystemDirectoryW(windows, MAX_PATH);
    // Each folder is judged alone: a library beside the editor doesn't count for a program in
    // Recorder.
    for (const CString& folder : {ProductFolder(), ProductFolder() + "\\Recorder"}) {
        CStringArray files = FilesIn(folder, "*.exe");
        for (const CString& library : FilesIn(folder, "*.dll")) files.push_back(library);
        // Guards against a wrong or empty folder, where the loop below would pass without checking
        // anything.
        EXPECT_GT(files.size(), 10u);
        for (const CString& file : files) {
            const CStringArray needed = LibrariesNeededBy(folder + "\\" + file);
            // The list is also empty if the file couldn't be mapped.
            EXPECT_FALSE(needed.empty()) << file;
            for (const CString& name : needed)
                EXPECT_TRUE(Exists(folder + "\\" + name) || Exists(Narrow(windows) + "\\" + name) ||
                            IsPartOfWindows(name))
                    << folder << "\\" << file << " needs " << name;
        }
    }
}
