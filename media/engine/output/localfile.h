// Files on the disk, as an output writes them.
#pragma once

#include <cstdio>
#include <filesystem>
#include <optional>

#include "framework/filedraft.h"
#include "media/engine/options/options.h"

// The path of a file on this machine's disks; empty for pipes, devices and addresses.
std::filesystem::path LocalPath(const CString& name);

// Ends the job when the file exists and may not or cannot be replaced. Nobody is asked. An output may be one
// of the inputs, so this comes before they are open.
void CheckOverwrite(const CString& name, const EngineOptions& settings);

using FilePtr = std::unique_ptr<FILE, int (*)(FILE*)>;
// Null when it cannot be opened; errno says why.
FilePtr OpenForWriting(const CString& name);
FilePtr OpenForReading(const CString& name);

// A file that takes its name only when it is complete. Until then it grows beside its place, and goes if the
// job fails. What is not one plain file is written in place.
class PendingFile
{
public:
    PendingFile(const CString& name, bool isOneFile);
    PendingFile(const PendingFile&) = delete;

    const CString& WritePath() const { return writePath; }
    // Moves the file to its name, over an older one.
    void Keep();

private:
    CString name, writePath;
    std::optional<FileDraft> draft;
};
