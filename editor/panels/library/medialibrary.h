// The user's media library: folders with references to files, and the form in which it is stored.
#pragma once

#include "framework/text.h"

struct MediaLibraryRecord
{
    CString id, folderId; // the latter is empty at the first level
    CString name, path;
    bool isFolder = false;
    bool operator==(const MediaLibraryRecord&) const = default;
};

// Every entry stands behind its folder.
struct MediaLibrary
{
    static constexpr size_t LongestText = 259;

    // Both return the index. An entry comes first in its folder, and last at the first level (-1).
    int AddFolder(const CString& name, int folder = -1);
    int AddMediaItem(const CString& path, int folder);
    bool HasEntriesIn(int folder) const;

    CString Store() const;
    // Appends the whole records among the bytes and returns their number. An entry whose folder is unknown
    // comes to the first level; one whose identifier is taken gets another.
    int Append(std::string_view bytes);

    std::vector<MediaLibraryRecord> entries;
};
