// The list at the end of a self-playing file, which contains the places of its files.
#pragma once

#include "recfile/editing/selfplayingexe.h"
#include "recfile/stored/bytesource.h"

struct ExeEntry
{
    char name[64] = {};
    uint32_t position = 0, bytes = 0;
};
static_assert(sizeof(ExeEntry) == 72);

struct ExeDirectory
{
    std::vector<ExeEntry> entries;
    int64_t position = 0;
};

// Returns nothing for other files, and if an entry doesn't lie before the list.
std::optional<ExeDirectory> ReadExeDirectory(const ByteSource& file);
CString StoreExeDirectory(const ExeDirectory& directory);

std::optional<RecordingPlace> FindRecording(const ByteSource& file);
