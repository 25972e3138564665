// Keeps stored paths correct when the files that they lead to are moved, copied or renamed with their folder.
#pragma once

#include <functional>
#include <map>

#include "framework/text.h"

// Returns the folder that contained this settings file before, or an empty text if that isn't known or hasn't
// changed. Remembers the current one in the file.
CString TakeFormerFolder(const CString& settingsPath);
// Returns the same place in the new folder if the path leads to the former one or into it.
CString PathAfterMove(const CString& path, const CString& former, const CString& folder);

// Finds the missing files of a document that was moved together with them, by a user or to another drive
// letter: they have the same end of the path in the document's folder or in one above it.
class MovedFiles
{
public:
    explicit MovedFiles(CString folder) : folder(std::move(folder)) {}

    // Returns the path itself if the file exists or isn't found.
    CString Find(const CString& path)
    {
        return Find(path, [](const CString&) { return true; });
    }
    // Prefers a file that `isRight`, because others may have the same name. If there is none, returns another
    // one, unless the right file is probably on a drive that isn't connected.
    CString Find(const CString& path, const std::function<bool(const CString& found)>& isRight);

private:
    bool Exists(const CString& parent);

    CString folder;
    std::map<CString, CString> results; // by path
    std::map<CString, bool> folders;    // those that were looked for, and whether they exist
};
