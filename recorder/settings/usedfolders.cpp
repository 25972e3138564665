/*
 * Keeps a text file with one folder per line, the latest first. To note a folder, the whole list
 * is read, changed and written again.
 */
#include "recorder/settings/usedfolders.h"

#include <tuple>

#include "common/files/textfile.h"

namespace {

constexpr size_t MostFolders = 30;

CString ListPath(const CString& settingsFolder)
{
    return settingsFolder + "\\folders.txt";
}

} // namespace

CStringArray ListUsedFolders(const CString& settingsFolder)
{
    CStringArray folders = ReadTextFileToArray(ListPath(settingsFolder), "\r\n");
    std::erase(folders, "");
    return folders;
}

void NoteUsedFolder(const CString& settingsFolder, const CString& folder)
{
    CStringArray folders = ListUsedFolders(settingsFolder);
    // Spares writing the file when the folder is the same as last time.
    if (!folders.empty() && folders.front() == folder) return;
    std::erase(folders, folder);
    folders.insert(folders.begin(), folder);
    // Without the minimum, resize would fill a short list with empty entries. So 3 folders stay 3,
    // and of 31 the oldest is dropped.
    folders.resize(std::min(folders.size(), MostFolders));
    CString text;
    for (const CString& one : folders) text += one + "\r\n";
    // Without the list, only the current folder is searched.
    std::ignore = WriteTextToFile(ListPath(settingsFolder), text);
}
