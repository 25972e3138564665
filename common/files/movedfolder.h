// Keeps stored paths correct when the files that they lead to are moved, copied or renamed with their folder.
#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <optional>
#include <set>

#include "framework/text.h"

// Returns the folder that contained this settings file before, or an empty text if that isn't known or hasn't
// changed. Remembers the current one in the file.
CString TakeFormerFolder(const CString& settingsPath);
// Returns the same place in the new folder if the path leads to the former one or into it.
CString PathAfterMove(const CString& path, const CString& former, const CString& folder);

// Identifies the folder of a document that has little space to remember it. It is never 0. Projects contain
// it, so the calculation must never change.
uint32_t HashOfFolder(std::string_view folder);

// Finds the files of a document that was moved or copied together with them, by a user or to another drive
// letter.
class MovedFiles
{
public:
    // `formerHash` is that of the folder in which the document was saved, or 0 if this isn't known.
    explicit MovedFiles(CString folder, uint32_t formerHash = 0);

    // If the file was in the document's folder and has come along, returns its copy, because the user may
    // change or delete the original. This includes files beside that folder. If their originals still exist,
    // compare them, because only the document may have moved. Otherwise, returns the path itself if the file
    // exists.
    //
    // If it doesn't, looks for the same end of the path in the document's folder and in those above it.
    // Prefers a file that `isRight`, because others may have the same name. If there is none, returns another
    // one, unless the right file is probably on a drive that isn't connected. Returns the path itself if
    // nothing is found.
    //
    // An external disk may have got another letter. So if the folder of a file is gone, one that `isRight` is
    // also found at the same path of another drive, and then the other files from there, too. They are
    // unclear, because that drive may be a backup.
    CString Find(const CString& path, const std::function<bool(const CString& found)>& isRight = nullptr);

    // Returns the copy that Find uses without looking for the original, or an empty text.
    CString FindCopy(const CString& path) const;

    // Returns whether the file that Find has found may be another one, or belong to a backup.
    bool IsUnclear(const CString& path) const { return unclear.contains(path); }

private:
    bool Exists(const CString& parent);
    CString Search(const CString& path, const std::function<bool(const CString& found)>& isRight);
    CString FindOnOtherDrive(const CString& path, const std::function<bool(const CString& found)>& isRight);

    CString folder;
    uint32_t formerHash;
    bool hasMoved, hasStayed;           // neither if that isn't known
    std::map<CString, CString> results; // by path
    std::map<CString, bool> folders;    // those that were looked for, and whether they exist
    std::set<CString> unclear;
    std::optional<CString> drives;   // the letters of the local ones that respond
    std::map<char, char> newLetters; // of disks, by the former ones
};
