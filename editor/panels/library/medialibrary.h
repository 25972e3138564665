// The user's media library, which contains folders and references to files, and its stored format.
#pragma once

#include "framework/text.h"

struct MediaLibraryRecord
{
    CString id, folderId; // folderId is empty at the top level
    CString name, path;
    bool isFolder = false;
    bool operator==(const MediaLibraryRecord&) const = default;
};

// Each entry comes after its folder.
struct MediaLibrary
{
    static constexpr size_t LongestText = 259;

    // Both return the index. A new entry becomes the first in its folder, or the last at the top level (-1).
    // A file that the folder already has isn't added again.
    int AddFolder(const CString& name, int folder = -1);
    int AddMediaItem(const CString& path, int folder);
    bool HasEntriesIn(int folder) const;
    // Returns the entry that takes its place: the next or else the last one in its folder, or the empty
    // folder. Returns -1 if the library is empty.
    int Remove(int entry);

    CString Store() const;
    // Appends the complete records in the bytes, and returns their number. An entry with an unknown folder is
    // moved to the top level. An entry whose id is already used gets another one.
    int Append(std::string_view bytes);

    std::vector<MediaLibraryRecord> entries;
};
