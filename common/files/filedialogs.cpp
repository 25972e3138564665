/*
 * Turns each request for a path into a FileQuestion and reduces the FileAnswer to what the caller
 * needs. Every request passes through Ask, which fills in a missing owner and calls the
 * replaceable AskForFiles; this picks the folder dialog or the file dialog. A cancelled dialog
 * gives an answer without paths, which callers see as an empty text or list. Saving repeats the
 * dialog until the completed name is allowed and the user has agreed to replace any existing file.
 */
#include "common/files/filedialogs.h"

#include <commdlg.h>
#include <cderr.h>
#include <shlobj.h>
#include <algorithm>
#include <memory>

#include "common/files/paths.h"
#include "common/files/writablefolder.h"
#include "common/system/waiting.h"
#include "common/text/strings.h"
#include "framework/app.h"
#include "framework/filename.h"
#include "framework/wide.h"

namespace {

// Returns ".jpg" and ".png" for "*.jpg;*.png".
CStringArray ExtensionsOf(const FileFilters& filters, size_t chosen)
{
    CStringArray extensions;
    // An index past the end gives an empty list, which WithExtension takes as permission for any
    // name.
    if (chosen < filters.size())
        for (const CString& pattern : SplitString(filters[chosen].patterns, ";"))
            extensions.push_back(GetFileExtension(pattern));
    return extensions;
}

bool EndsWith(const CString& path, const CString& end)
{
    // The sizes are compared first, because the pointer would otherwise start before the text.
    // Case is ignored, so "a.JPG" ends with ".jpg".
    return path.size() >= end.size() && _stricmp(path.c_str() + path.size() - end.size(), end.c_str()) == 0;
}

// Adds to the name and never replaces a part of it. With ".jpg" and ".png" allowed, "a.png" stays
// and "a.txt" becomes "a.txt.jpg". The empty path of a cancelled dialog must stay empty.
CString WithExtension(const CString& path, const CStringArray& allowed)
{
    const bool complete =
        path.empty() || allowed.empty() || std::ranges::any_of(allowed, [&](auto& extension) {
            return extension == ".*" || EndsWith(path, extension);
        });
    return complete ? path : path + allowed[0];
}

// The dialog returns one path, or a folder and the names in it, each ending with NUL. Files that the user has
// searched for can be in several folders. Then the folder is followed by whole paths.
CStringArray PathsOf(const wchar_t* names, bool mayBeSeveral)
{
    CStringArray paths;
    const CString first = Narrow(names);
    // After a single path, the buffer may still contain the rest of a longer suggestion.
    if (!mayBeSeveral) return {first};
    // An empty name ends the list. "C:\pics", "a.jpg" and "b.jpg" become "C:\pics\a.jpg" and
    // "C:\pics\b.jpg".
    for (names += wcslen(names) + 1; *names; names += wcslen(names) + 1) {
        const CString name = Narrow(names);
        const bool isPath = name.find_first_of(":\\") != CString::npos;
        // The root of a drive, such as "C:\", already ends with a backslash.
        paths.push_back(isPath ? name : first + (first.ends_with('\\') ? "" : "\\") + name);
    }
    // If the user selects just one file, no names follow, and the first text is already its whole
    // path.
    if (paths.empty()) paths.push_back(first);
    return paths;
}

void KeepLentFiles(CStringArray& paths)
{
    if (std::ranges::none_of(paths, IsLentByWindows)) return;
    // The function works on its own copy of the list. The caller's list changes only when the
    // finished result is assigned.
    paths = AskWithMessages(
        [paths] {
            CStringArray kept = paths;
            for (CString& path : kept)
                if (IsLentByWindows(path)) path = KeepLentFile(path);
            return kept;
        },
        WaitWhilePainting);
}

FileAnswer ShowFileDialog(const FileQuestion& question)
{
    // Windows expects pairs of name and patterns, each ending with NUL, and one more NUL after the
    // last pair. The terminator of c_str() is that last one.
    std::wstring filters;
    for (const FileFilter& filter : question.filters)
        filters += Wide(filter.name) + L'\0' + Wide(filter.patterns) + L'\0';
    // The dialog structure only points to these texts, so they must live until the dialog has
    // closed.
    const std::wstring folder = Wide(question.folder), title = Wide(question.title);
    const CStringArray extensions = ExtensionsOf(question.filters, question.filter);
    const std::wstring extension =
        Wide(extensions.empty() || extensions[0] == ".*" ? CString() : extensions[0]);
    std::wstring names = Wide(question.path);
    // The buffer holds the suggestion on entry and the result on return. One path gets 32768
    // characters; several names share 524288.
    names.resize(question.kind == FileQuestion::OpenSeveral ? 1 << 19 : 1 << 15);

    OPENFILENAMEW dialog{sizeof dialog};
    dialog.hwndOwner = question.owner;
    dialog.lpstrFilter = filters.c_str();
    // Windows counts filters from 1.
    dialog.nFilterIndex = DWORD(question.filter) + 1;
    dialog.lpstrFile = names.data();
    dialog.nMaxFile = DWORD(names.size());
    dialog.lpstrInitialDir = folder.empty() ? nullptr : folder.c_str();
    dialog.lpstrTitle = title.empty() ? nullptr : title.c_str();
    dialog.Flags = OFN_EXPLORER | OFN_PATHMUSTEXIST | OFN_HIDEREADONLY | OFN_NOCHANGEDIR;
    if (question.kind == FileQuestion::Save) {
        // The dialog completes the name, so its question is about the file that will really be written.
        dialog.Flags |= OFN_OVERWRITEPROMPT;
        // Windows wants the extension without its dot, so ".jpg" is passed as "jpg". For ".*" the
        // pointer stays null, and nothing is added.
        if (!extension.empty()) dialog.lpstrDefExt = extension.c_str() + 1;
        BOOL isChosen = GetSaveFileNameW(&dialog);
        // Cancelling also returns FALSE, but with the error 0, so it doesn't open a second dialog.
        if (!isChosen && CommDlgExtendedError() == FNERR_INVALIDFILENAME) {
            names[0] = L'\0'; // Windows shows no dialog if a character of the suggestion isn't allowed.
            isChosen = GetSaveFileNameW(&dialog);
        }
        if (!isChosen) return {};
    } else {
        dialog.Flags |= OFN_FILEMUSTEXIST;
        if (question.kind == FileQuestion::OpenSeveral) dialog.Flags |= OFN_ALLOWMULTISELECT;
        if (!GetOpenFileNameW(&dialog)) return {};
    }
    CStringArray paths = PathsOf(names.data(), question.kind == FileQuestion::OpenSeveral);
    if (question.kind != FileQuestion::Save) KeepLentFiles(paths);
    // Counts from 0 again. Without the maximum, an index of 0 would wrap around to a huge number.
    return {paths, std::max<DWORD>(dialog.nFilterIndex, 1) - 1};
}

struct FreeItemList
{
    // The shell allocates item lists with the COM task allocator, so `delete` would be wrong here.
    void operator()(ITEMIDLIST* list) const { CoTaskMemFree(list); }
};
using ItemList = std::unique_ptr<ITEMIDLIST, FreeItemList>;

int CALLBACK SelectStart(HWND dialog, UINT message, LPARAM, LPARAM path)
{
    // The selection can be set only once the dialog exists. TRUE says that the parameter is a path
    // and not an item list. An empty start leaves the selection to Windows.
    if (message == BFFM_INITIALIZED && *reinterpret_cast<const wchar_t*>(path))
        SendMessageW(dialog, BFFM_SETSELECTIONW, TRUE, path);
    return 0;
}

FileAnswer ShowFolderDialog(const FileQuestion& question)
{
    // The tree is rooted at the drives, so the user can't pick anything outside that branch.
    PIDLIST_ABSOLUTE drives = nullptr;
    if (FAILED(SHGetFolderLocation(nullptr, CSIDL_DRIVES, nullptr, 0, &drives))) return {};
    const ItemList root(drives);
    const std::wstring title = Wide(question.title), start = Wide(question.folder);
    // Receives just the display name. The real path is taken from the chosen item list below.
    wchar_t name[MAX_PATH];
    // With this style, the user can create folders.
    BROWSEINFOW browse{question.owner, root.get(), name, title.c_str(),
                       question.folderFlags | BIF_NEWDIALOGSTYLE};
    browse.lpfn = SelectStart;
    browse.lParam = LPARAM(start.c_str());
    const ItemList chosen(SHBrowseForFolderW(&browse));
    wchar_t* path = nullptr;
    // An item without a place in the file system has no such path and is treated like a cancelled
    // dialog.
    if (!chosen || FAILED(SHGetNameFromIDList(chosen.get(), SIGDN_FILESYSPATH, &path))) return {};
    const FileAnswer answer{{Narrow(path)}};
    CoTaskMemFree(path);
    return answer;
}

FileAnswer Ask(FileQuestion question)
{
    // The question is passed by value, so this doesn't change that of the caller, who may ask
    // again with it.
    if (!question.owner) question.owner = CWinApp::OwnerForDialogs();
    return AskForFiles(question);
}

CString FirstOf(const FileAnswer& answer)
{
    return answer.paths.empty() ? CString() : answer.paths[0];
}

CString AskForFolder(HWND owner, const CString& title, const CString& start, UINT flags)
{
    FileQuestion question{FileQuestion::Folder, owner};
    question.title = title;
    question.folder = start;
    question.folderFlags = flags;
    return FirstOf(Ask(question));
}

bool AskIfExists(const CString& path)
{
    return AskWithMessages([&] { return FileExists(path); }, WaitWhilePainting);
}

CString AskForSaving(HWND owner, const FileFilters& filters,
                     const std::function<CStringArray(size_t filter)>& allowed,
                     const CString& suggestion = {})
{
    FileQuestion question{.kind = FileQuestion::Save, .owner = owner, .filters = filters, .path = suggestion};
    for (;;) {
        const FileAnswer answer = Ask(question);
        // `allowed` gets the filter that the user has selected in the dialog, which may differ
        // from the initial one.
        const CString chosen = FirstOf(answer), complete = WithExtension(chosen, allowed(answer.filter));
        // Without a separator, npos + 1 is 0, and the whole text is taken as the name.
        const CString obstacle = ObstacleToName(complete.substr(complete.find_last_of("\\/") + 1));
        // A cancelled dialog leaves both texts empty and thus equal, which ends the loop as long
        // as ObstacleToName accepts an empty name. If the name was completed to "a.txt.jpg" and
        // that file exists, the dialog opens again with this suggestion. Accepted unchanged, it is
        // equal to its completed form and is returned.
        if (!obstacle.empty())
            AfxMessageBox(obstacle);
        else if (complete == chosen || !AskIfExists(complete))
            return complete;
        // The user has not yet agreed to replace this file, so the dialog has to ask again.
        question.path = complete;
        question.filter = answer.filter;
    }
}

} // namespace

std::function<FileAnswer(const FileQuestion&)> AskForFiles = [](const FileQuestion& question) {
    return question.kind == FileQuestion::Folder ? ShowFolderDialog(question) : ShowFileDialog(question);
};

CString ChooseOpenFile(HWND owner, const FileFilters& filters, const CString& title)
{
    return FirstOf(Ask({.kind = FileQuestion::Open, .owner = owner, .filters = filters, .title = title}));
}

CStringArray ChooseOpenFiles(HWND owner, const FileFilters& filters)
{
    return Ask({FileQuestion::OpenSeveral, owner, filters}).paths;
}

CStringArray ChooseOpenFilesInFolder(const FileFilters& filters, const CString& folder, bool single)
{
    FileQuestion question{single ? FileQuestion::Open : FileQuestion::OpenSeveral, nullptr, filters};
    question.folder = folder;
    return Ask(question).paths;
}

CString ChooseSaveFile(HWND owner, const FileFilters& filters, const CString& suggestion)
{
    // The first extension is added to names that have none of them.
    const auto allowed = [&](size_t chosen) {
        // The order matters: the first extension, from the selected filter, is the one that gets
        // added, and the others are merely accepted. The ".*" of another filter is left out,
        // because it would make every name count as complete.
        CStringArray extensions = ExtensionsOf(filters, chosen);
        for (size_t other = 0; !extensions.empty() && other < filters.size(); ++other)
            for (const CString& extension : ExtensionsOf(filters, other))
                if (extension != ".*") extensions.push_back(extension);
        return extensions;
    };
    return AskForSaving(owner, filters, allowed, suggestion);
}

CString ChooseSaveFileWithExt(HWND owner, const FileFilters& filters, const CString& extension)
{
    // The extension is the same for every filter and must include its dot, because it is appended
    // as it is.
    return AskForSaving(owner, filters, [&](size_t) { return CStringArray{extension}; });
}

CString BrowseForFolder(HWND owner, const CString& title, const CString& start, bool includeFiles)
{
    // With files included, the result can be the path of a file.
    return AskForFolder(owner, title, start, includeFiles ? BIF_BROWSEINCLUDEFILES : BIF_RETURNONLYFSDIRS);
}

CString BrowseForFolderDirs(HWND owner, const CString& title, const CString& start)
{
    return AskForFolder(owner, title, start, BIF_RETURNONLYFSDIRS | BIF_RETURNFSANCESTORS);
}
