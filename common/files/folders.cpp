/*
 * Lists, deletes and copies the contents of folders. FindEntries reads a whole search into memory
 * and closes it, so no search is open while entries are deleted or copied; FolderEntries removes
 * the dots. DeleteEntry and EmptyFolder call each other to go down a tree, and neither enters a
 * link below the starting folder. CopyFolderTree works through a list that AddTree has completed
 * before.
 */
#include "common/files/folders.h"

#include <windows.h>

#include "framework/wide.h"

namespace {

struct Entry
{
    // This is the bare name from the search, until AddTree replaces it with a relative path.
    CString name;
    DWORD attributes;
    bool link; // a junction or symbolic link: its content belongs to another folder

    bool IsFolder() const { return attributes & FILE_ATTRIBUTE_DIRECTORY; }
    bool IsDots() const { return name == "." || name == ".."; }
};

// Cloud folders also have this attribute, but their content belongs to them.
bool IsLink(const WIN32_FIND_DATAW& found)
{
    const DWORD kind = found.dwReserved0;
    // A link without a known tag counts as one that leads elsewhere, so its content is left alone.
    return found.dwFileAttributes & FILE_ATTRIBUTE_REPARSE_POINT &&
           (!kind || IsReparseTagNameSurrogate(kind));
}

std::vector<Entry> FindEntries(const CString& path)
{
    std::vector<Entry> entries;
    WIN32_FIND_DATAW found;
    const HANDLE search = FindFirstFileW(WidePath(path).c_str(), &found);
    // A missing folder and one that can't be read look the same here. CanReadFolder tells them
    // apart.
    if (search == INVALID_HANDLE_VALUE) return entries;
    do {
        entries.push_back({Narrow(found.cFileName), found.dwFileAttributes, IsLink(found)});
    } while (FindNextFileW(search, &found));
    FindClose(search);
    return entries;
}

std::vector<Entry> FolderEntries(std::string_view folder, std::string_view pattern = "*")
{
    // Without this, the search would be for "\*", the root of the current drive.
    if (folder.empty()) return {};
    auto entries = FindEntries(CString(folder) + "\\" + CString(pattern));
    std::erase_if(entries, [](const Entry& entry) { return entry.IsDots(); });
    return entries;
}

CStringArray Names(const std::vector<Entry>& entries, bool folders)
{
    CStringArray names;
    for (const Entry& entry : entries)
        if (entry.IsFolder() == folders) names.push_back(entry.name);
    return names;
}

// Adds everything in the folder with its relative path, such as "\sub\file". The content of a folder follows
// the folder. Links to other folders are left out.
void AddTree(const CString& folder, const CString& inner, std::vector<Entry>& tree)
{
    for (Entry& entry : FolderEntries(folder + inner)) {
        // Only links to folders are skipped. A link to a file stays in the list.
        if (entry.IsFolder() && entry.link) continue;
        entry.name = inner + "\\" + entry.name;
        // The list gets a copy. The recursion refers to the name in the local entry, because
        // growing the list could move its elements.
        tree.push_back(entry);
        if (entry.IsFolder()) AddTree(folder, entry.name, tree);
    }
}

bool MakeFolder(const CString& path)
{
    const std::wstring wide = WidePath(path);
    // An existing folder is a success, too, so a tree can be copied into it.
    return CreateDirectoryW(wide.c_str(), nullptr) ||
           GetFileAttributesW(wide.c_str()) != INVALID_FILE_ATTRIBUTES;
}

bool DeleteEntry(const CString& path, const Entry& entry)
{
    const std::wstring wide = WidePath(path);
    // Windows refuses to delete entries that are read-only.
    if (entry.attributes & FILE_ATTRIBUTE_READONLY)
        SetFileAttributesW(wide.c_str(), entry.attributes & ~FILE_ATTRIBUTE_READONLY);
    if (!entry.IsFolder()) return DeleteFileW(wide.c_str());
    // Emptying a link would delete the files of another folder. The result isn't needed, because
    // RemoveDirectoryW fails if anything is left.
    if (!entry.link) EmptyFolder(path);
    return RemoveDirectoryW(wide.c_str());
}

} // namespace

CStringArray ListFilesInFolder(std::string_view folder, std::string_view pattern)
{
    return Names(FolderEntries(folder, pattern), false);
}

CStringArray ListSubfolders(std::string_view folder, std::string_view pattern)
{
    return Names(FolderEntries(folder, pattern.empty() ? "*" : pattern), true);
}

int CountMatchingFiles(std::string_view path)
{
    return int(FindEntries(CString(path)).size());
}

bool CanReadFolder(std::string_view folder)
{
    if (folder.empty()) return true;
    WIN32_FIND_DATAW found;
    const HANDLE search = FindFirstFileW(WidePath(CString(folder) + "\\*").c_str(), &found);
    if (search != INVALID_HANDLE_VALUE) return FindClose(search);
    const DWORD error = GetLastError(); // an empty drive has no entries at all
    // With these errors there is nothing to read, which counts as readable. Others, such as a
    // denied access, don't.
    return error == ERROR_FILE_NOT_FOUND || error == ERROR_PATH_NOT_FOUND || error == ERROR_NO_MORE_FILES;
}

bool IsFolderEmpty(std::string_view folder)
{
    // An unreadable folder also gives no entries, hence the second check.
    return FolderEntries(folder).empty() && CanReadFolder(folder);
}

bool EmptyFolder(std::string_view folder, std::string_view pattern)
{
    bool all = !folder.empty();
    // The pattern applies to this level only: a subfolder that matches is deleted with everything
    // in it. After a failure, the loop goes on with the other entries.
    for (const Entry& entry : FolderEntries(folder, pattern))
        all &= DeleteEntry(CString(folder) + "\\" + entry.name, entry);
    return all;
}

bool DeleteFolderTree(std::string_view folder)
{
    // FindEntries finds no drives, so this never empties a whole drive.
    const auto found = FindEntries(CString(folder));
    // Searching for the folder itself tells DeleteEntry whether it is a link or read-only.
    if (found.size() == 1 && found[0].IsFolder()) return DeleteEntry(CString(folder), found[0]);
    // A missing folder is a success. Anything that still exists, such as a file or a drive, is
    // not.
    return !folder.empty() && GetFileAttributesW(WidePath(folder).c_str()) == INVALID_FILE_ATTRIBUTES;
}

bool CopyFolderTree(std::string_view source, std::string_view target, bool move)
{
    // The list must be complete before the first copy, because the target may be inside the source.
    std::vector<Entry> tree;
    AddTree(CString(source), "", tree);
    bool all = MakeFolder(CString(target));
    // Each folder comes before its content in the list, so it exists when its files arrive.
    for (const Entry& entry : tree) {
        const CString from = CString(source) + entry.name, to = CString(target) + entry.name;
        if (entry.IsFolder())
            all &= MakeFolder(to);
        else if (move)
            all &= MoveFileExW(WidePath(from).c_str(), WidePath(to).c_str(),
                               MOVEFILE_COPY_ALLOWED | MOVEFILE_REPLACE_EXISTING);
        else
            all &= CopyFileW(WidePath(from).c_str(), WidePath(to).c_str(), FALSE);
    }
    return all;
}
