// Replaces a file safely: the new one is written beside the old one and takes over its name when it is
// complete. After a failure or a power cut the old file is unchanged, and other programs always find a
// complete file.
#pragma once

#include "framework/text.h"

// Moves a finished film, recording or sound to its final name and replaces an existing file. If that isn't
// possible, for example because another program has it open, the new file gets a free name beside it, so that
// no work is lost. The function then returns false, and TakeWriteFault names the new file. If another program
// holds the new file, its old name may remain as a second one, so delete that in any case.
[[nodiscard]] bool KeepFinishedFile(std::string_view file, std::string_view target);

// For "C:\Films\Tour.mp4" and 2, returns "C:\Films\Tour (2).mp4". For 1, returns the path itself.
CString NumberedPath(std::string_view path, int number);
// Returns the first of these names that doesn't exist.
CString UnusedPath(std::string_view path);

// Renames a damaged file, so that a new one can be written. Returns its new name, which ends with ".damaged"
// and a number if others exist, or an empty text after a failure.
CString PutDamagedAside(std::string_view path);

// Returns a new name in the target's folder for a temporary file with the target's extension. It begins with
// "~vestrel" and the numbers of the computer and the process, so that DeleteAbandonedDrafts recognises the
// file.
CString DraftPath(std::string_view target);
// Returns whether a file or folder with such a name was left by a program that was ended or has crashed.
bool IsAbandonedDraft(std::string_view path);
// Deletes the files of this kind in a folder.
void DeleteAbandonedDrafts(std::string_view folder);

class FileDraft
{
public:
    explicit FileDraft(std::string_view target);
    FileDraft(const FileDraft&) = delete;
    ~FileDraft(); // deletes the draft; a kept one has another name

    // Write the new file here. It doesn't exist yet, and has the target's extension.
    const CString& Path() const { return path; }
    // Gives the draft the name of the target like KeepFinishedFile. Close the draft first.
    [[nodiscard]] bool Keep();

private:
    const CString target, path;
};
