// Files on the disk that the engine writes.
#pragma once

#include <cstdio>
#include <filesystem>
#include <optional>

#include "framework/filedraft.h"
#include "media/engine/options/options.h"

// Returns the path of a local file, and an empty one for pipes, devices and addresses.
std::filesystem::path LocalPath(const CString& name);

// Ends the job if the file exists and may not or can't be replaced. An output may replace one of the inputs,
// so call this before they are opened.
void CheckOverwrite(const CString& name, const EngineOptions& settings);

using FilePtr = std::unique_ptr<FILE, int (*)(FILE*)>;
// Returns null if the file can't be opened. errno then has the reason.
FilePtr OpenForWriting(const CString& name);

// A file that gets its final name when it is complete. It is deleted if the job fails. Outputs that consist
// of several files or aren't files are written in place.
class PendingFile
{
public:
    PendingFile(const CString& name, bool isOneFile);
    PendingFile(const PendingFile&) = delete;

    const CString& WritePath() const { return writePath; }
    // Gives the file its final name and replaces an existing one.
    void Keep();

private:
    CString name, writePath;
    std::optional<FileDraft> draft;
};

// Only tests and unused code call this.

// Returns null like OpenForWriting.
FilePtr OpenForReading(const CString& name);
