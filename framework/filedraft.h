// The way to replace a file: a new one is written beside the old one, and takes its name when it is complete.
// A failure or a power cut leaves the old one as it was, and who reads meanwhile finds the old or the new
// one.
#pragma once

#include "framework/text.h"

class FileDraft
{
public:
    explicit FileDraft(std::string_view target);
    FileDraft(const FileDraft&) = delete;
    ~FileDraft(); // deletes it unless it was kept

    // Where to write. No file is there yet; it has the target's extension.
    const CString& Path() const { return path; }
    // Gives it the target's name. It must be closed.
    [[nodiscard]] bool Keep();

private:
    const CString target, path;
    bool isKept = false;
};
