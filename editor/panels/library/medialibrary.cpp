/*
 * Keeps folders and file references in one flat list, in which an entry names its folder by id
 * while callers work with indexes. Additions go through Insert, which gives out the id and picks
 * the place. Store turns the list into fixed-size records in the same order, and Append reads them
 * back, looking up a folder only among the records before it.
 */
#include "editor/panels/library/medialibrary.h"

#include <algorithm>
#include <cstring>
#include <map>
#include <set>

#include "common/files/paths.h"
#include "editor/project/content/recordid.h"
#include "recfile/recordingformat.h"

namespace {

// This is the file format itself: 32 + 32 + 260 + 260 + 4 = 588 bytes without padding. Changing a
// field makes existing libraries unreadable.
struct StoredRecord
{
    char id[32], folderId[32]; // without a terminating zero
    char name[260], path[260];
    int32_t isFolder;
};
static_assert(sizeof(StoredRecord) == 588);

int Insert(std::vector<MediaLibraryRecord>& entries, MediaLibraryRecord entry, int folder)
{
    entry.id = NewRecordId();
    entry.name = WholeCharacters(entry.name, MediaLibrary::LongestText);
    if (folder >= 0) entry.folderId = entries[folder].id;
    const auto place =
        entries.insert(folder >= 0 ? entries.begin() + folder + 1 : entries.end(), std::move(entry));
    return int(place - entries.begin());
}

} // namespace

int MediaLibrary::AddFolder(const CString& name, int folder)
{
    return Insert(entries, {.name = name, .isFolder = true}, folder);
}

int MediaLibrary::AddMediaItem(const CString& path, int folder)
{
    const CString id = folder >= 0 ? entries[folder].id : CString();
    const auto present = std::ranges::find_if(entries, [&](const MediaLibraryRecord& entry) {
        return !entry.isFolder && entry.folderId == id && entry.path == path;
    });
    if (present != entries.end()) return int(present - entries.begin());
    return Insert(entries, {.name = GetFileNameOfPath(path), .path = path}, folder);
}

int MediaLibrary::Remove(int entry)
{
    const CString folder = entries[entry].folderId;
    entries.erase(entries.begin() + entry);
    // Holds the folder until an entry beside the removed one is found. With folder F and A, B, C
    // in it, removing B leaves F, A, C; successor becomes 0, 1, then 2, which is C.
    int successor = -1;
    for (int i = 0; i < std::ssize(entries); ++i) {
        const bool isBeside = entries[i].folderId == folder;
        if (isBeside || (successor < 0 && entries[i].id == folder)) successor = i;
        if (isBeside && i >= entry) break;
    }
    return successor;
}

bool MediaLibrary::HasEntriesIn(int folder) const
{
    return std::ranges::count(entries, entries[folder].id, &MediaLibraryRecord::folderId) > 0;
}

CString MediaLibrary::Store() const
{
    CString bytes;
    for (const MediaLibraryRecord& entry : entries) {
        StoredRecord record{.isFolder = entry.isFolder};
        entry.id.copy(record.id, sizeof record.id);
        entry.folderId.copy(record.folderId, sizeof record.folderId);
        SetFieldText(record.name, entry.name);
        SetFieldText(record.path, entry.path);
        bytes.append(reinterpret_cast<const char*>(&record), sizeof record);
    }
    return bytes;
}

int MediaLibrary::Append(std::string_view bytes)
{
    // The empty id counts as taken, so a record without an id gets a new one and can't be mistaken
    // for the top level.
    std::set<CString> taken{""};
    for (const MediaLibraryRecord& entry : entries) taken.insert(entry.id);
    std::map<CString, CString> folders; // maps stored folder ids to new ones
    const size_t before = entries.size();
    for (StoredRecord record; bytes.size() >= sizeof record; bytes.remove_prefix(sizeof record)) {
        std::memcpy(&record, bytes.data(), sizeof record);
        if (record.isFolder != 0 && record.isFolder != 1) continue; // not a valid record
        const CString stored(record.id, strnlen(record.id, sizeof record.id));
        const auto folder =
            folders.find(CString(record.folderId, strnlen(record.folderId, sizeof record.folderId)));
        // If a folder's stored id X is taken, it gets a new id N, and later records that name X go
        // into N, not into the folder that already had X.
        const CString id = taken.insert(stored).second ? stored : NewRecordId();
        entries.push_back({id, folder == folders.end() ? "" : folder->second, FieldText(record.name),
                           FieldText(record.path), record.isFolder == 1});
        if (record.isFolder && !stored.empty()) folders[stored] = id;
    }
    return int(entries.size() - before);
}
