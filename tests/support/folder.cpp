/*
 * Gives tests folders and file names of their own. Creating a TestFolder first removes what an
 * earlier run left under the same name, and its destructor waits for released threads before it
 * deletes the tree.
 */
#include "tests/support/folder.h"

#include <windows.h>

#include "framework/filedraft.h"
#include "framework/thread.h"
#include "framework/wide.h"

namespace {

// Uses long paths, because tests may create deeply nested folders.
void Remove(const std::wstring& folder)
{
    WIN32_FIND_DATAW entry;
    const HANDLE search = FindFirstFileW((folder + L"\\*").c_str(), &entry);
    if (search != INVALID_HANDLE_VALUE) {
        do {
            const std::wstring name = entry.cFileName, path = folder + L"\\" + name;
            if (name == L"." || name == L"..") continue;
            if (entry.dwFileAttributes & FILE_ATTRIBUTE_READONLY)
                SetFileAttributesW(path.c_str(), FILE_ATTRIBUTE_NORMAL);
            const bool isFolder = entry.dwFileAttributes & FILE_ATTRIBUTE_DIRECTORY;
            // A link to a folder is removed itself; going into it would delete files outside of
            // the test folder.
            const bool isLink = entry.dwFileAttributes & FILE_ATTRIBUTE_REPARSE_POINT;
            if (!isFolder)
                DeleteFileW(path.c_str());
            else if (isLink)
                RemoveDirectoryW(path.c_str());
            else
                Remove(path);
        } while (FindNextFileW(search, &entry));
        FindClose(search);
    }
    // Works on empty folders only, so the content goes first.
    RemoveDirectoryW(folder.c_str());
}

} // namespace

TestFolder::TestFolder()
{
    // Numbers the folders of this process, so that several can exist at once: test1, test2 and so
    // on.
    static int count = 0;
    wchar_t temporary[MAX_PATH + 1];
    GetTempPathW(MAX_PATH + 1, temporary);
    path = Narrow(temporary) + "test" + std::to_string(++count);
    Remove(L"\\\\?\\" + Wide(path));
    CreateDirectoryW(Wide(path).c_str(), nullptr);
}

TestFolder::~TestFolder()
{
    CThread::JoinReleased(30'000); // they may still have files open
    Remove(L"\\\\?\\" + Wide(path));
}

CString NamedFolder(const wchar_t* variable)
{
    wchar_t folder[MAX_PATH] = L".";
    GetEnvironmentVariableW(variable, folder, MAX_PATH);
    return Narrow(folder);
}

CString DraftOfEndedProgram(const CString& path)
{
    CString draft = DraftPath(path);
    const CString process = Format("-%lu-", GetCurrentProcessId());
    // The name must contain the ID of this process between hyphens; another number takes its
    // place.
    return draft.replace(draft.find(process), process.size(), "-4294967288-");
}
