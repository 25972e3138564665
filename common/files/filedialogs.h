// Asks the user for files and folders. An empty result means that the user cancelled.
#pragma once

#include <windows.h>
#include <functional>

#include "framework/text.h"

struct FileFilter
{
    CString name;     // "Pictures (*.jpg, *.png)"
    CString patterns; // "*.jpg;*.png"
};
using FileFilters = std::vector<FileFilter>;

// Without an owner, the active window is used. The first filter is selected initially. Without a title,
// the dialog has that of Windows.
CString ChooseOpenFile(HWND owner, const FileFilters& filters, const CString& title = {});
CStringArray ChooseOpenFiles(HWND owner, const FileFilters& filters);

// Adds the extension of the selected filter, unless the name already has one of any filter, or adds the given
// one, unless the name has it. If the file exists, the user has agreed to replace it.
CString ChooseSaveFile(HWND owner, const FileFilters& filters, const CString& suggestion = {});
CString ChooseSaveFileWithExt(HWND owner, const FileFilters& filters, const CString& extension);

// `start` is the folder that is selected first.
CString BrowseForFolder(HWND owner, const CString& title, const CString& start = {},
                        bool includeFiles = false);

struct FileQuestion
{
    enum Kind
    {
        Open,
        OpenSeveral,
        Save,
        Folder
    } kind;
    HWND owner = nullptr;
    FileFilters filters;
    size_t filter = 0;
    CString folder; // shown first
    CString path;   // the suggested name
    CString title;
    UINT folderFlags = 0;
};
struct FileAnswer
{
    CStringArray paths;
    size_t filter = 0;
};
// Shows the dialog of Windows. Tests replace it to answer without a user.
extern std::function<FileAnswer(const FileQuestion&)> AskForFiles;

// Only tests and unused code call these.

CStringArray ChooseOpenFilesInFolder(const FileFilters& filters, const CString& folder, bool single);
// Doesn't offer network folders.
CString BrowseForFolderDirs(HWND owner, const CString& title, const CString& start = {});
