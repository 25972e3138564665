// Asking the user for files and folders. An empty result means that the user cancelled.
#pragma once

#include <windows.h>
#include <functional>

#include "framework/text.h"

struct FileFilter
{
    CString name;     // "Pictures(*.jpg,*.png)"
    CString patterns; // "*.jpg;*.png"
};
using FileFilters = std::vector<FileFilter>;

// Without an owner the dialog lies over the active window. The first filter is the chosen one at first.
CString ChooseOpenFile(HWND owner, const FileFilters& filters);
CStringArray ChooseOpenFiles(HWND owner, const FileFilters& filters);
CStringArray ChooseOpenFilesInFolder(const FileFilters& filters, const CString& folder, bool single);

// The name gets the extension of the chosen filter, or the given one, unless it has one of that filter's
// already. An existing file is named only after the user agreed to its loss.
CString ChooseSaveFile(HWND owner, const FileFilters& filters, const CString& suggestion = {});
CString ChooseSaveFileWithExt(HWND owner, const FileFilters& filters, const CString& extension);

CString BrowseForFolder(HWND owner, const CString& title, bool includeFiles = false);
CString BrowseForFolderDirs(HWND owner, const CString& title); // no folders of the network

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
    CString folder; // to begin with
    CString path;   // that stands in the dialog already
    CString title;  // of a folder dialog
    UINT folderFlags = 0;
};
struct FileAnswer
{
    CStringArray paths;
    size_t filter = 0;
};
// Shows the dialog of Windows. Tests put a user of their own here.
extern std::function<FileAnswer(const FileQuestion&)> AskForFiles;
