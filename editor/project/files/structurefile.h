// Converts the sequences with their tracks and items to and from the ".umproj" file. Nothing here needs
// Windows.
#pragma once

#include "editor/project/content/projectcontent.h"
#include "editor/project/files/storedrecords.h"

// Tell what has happened to a project since it was saved. They are 0 if that isn't known.
struct ProjectHashes
{
    uint32_t folder = 0;     // the HashOfFolder in which it was saved
    uint32_t companions = 0; // of the bytes of its other files with records, except the clip box
    bool operator==(const ProjectHashes&) const = default;
};

CString StoreStructure(const ProjectContent& content, const ProjectHashes& hashes = {});
// Replaces the content. Only the names of the effect sets are set. If the bytes are damaged, reads the tracks
// and clips before the damage and returns false.
bool LoadStructure(std::string_view bytes, ProjectContent& content);

// The parts whose own files contain records. The ".umproj" file also lists them, so that a missing file is
// noticed. Older projects have no such list.
unsigned FilledPartsOf(const ProjectContent& content);
unsigned ListedParts(std::string_view structure);
ProjectHashes HashesIn(std::string_view structure);

// Also used for the list of transitions.
class RecordReader;
StoredTransition StoreTransition(const TransitionItem& transition, int64_t startMs);
TransitionItem ReadTransition(RecordReader& in);
