// Replaces a file safely: the new one is written beside the old one and takes over its name when it is
// complete. After a failure or a power cut the old file is unchanged, and other programs always find a
// complete file.
#pragma once

#include "framework/text.h"

class FileDraft
{
public:
    explicit FileDraft(std::string_view target);
    FileDraft(const FileDraft&) = delete;
    ~FileDraft(); // deletes the draft unless it was kept

    // Write the new file here. It doesn't exist yet, and has the target's extension.
    const CString& Path() const { return path; }
    // Gives the draft the name of the target. Close the draft first.
    [[nodiscard]] bool Keep();

private:
    const CString target, path;
    bool isKept = false;
};
