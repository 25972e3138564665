// The bytes of the ".umproj" file: the sequences with their tracks and items. Nothing here needs Windows.
#pragma once

#include "editor/project/content/projectcontent.h"
#include "editor/project/files/storedrecords.h"

CString StoreStructure(const ProjectContent& content);
// Nothing when the bytes are damaged. The effect sets have only their names.
std::optional<ProjectContent> LoadStructure(std::string_view bytes);

// The list of transitions has the same records.
class RecordReader;
StoredTransition StoreTransition(const TransitionItem& transition, int64_t startMs);
TransitionItem ReadTransition(RecordReader& in);
