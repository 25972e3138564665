// Converts the sequences with their tracks and items to and from the ".umproj" file. Nothing here needs
// Windows.
#pragma once

#include "editor/project/content/projectcontent.h"
#include "editor/project/files/storedrecords.h"

CString StoreStructure(const ProjectContent& content);
// Returns nothing if the bytes are damaged. Only the names of the effect sets are set.
std::optional<ProjectContent> LoadStructure(std::string_view bytes);

// The parts whose own files contain records. The ".umproj" file also lists them, so that a missing file is
// noticed. Older projects have no such list.
unsigned FilledPartsOf(const ProjectContent& content);
unsigned ListedParts(std::string_view structure);

// Also used for the list of transitions.
class RecordReader;
StoredTransition StoreTransition(const TransitionItem& transition, int64_t startMs);
TransitionItem ReadTransition(RecordReader& in);
