// Films, sounds and pictures that another file has replaced under the same path.
#pragma once

#include <map>
#include <vector>

#include "editor/project/content/sequence.h"

struct ReplacedSource
{
    SourceMark mark;                   // of the present file
    std::vector<TimelineItem> streams; // its BuildItemsFromMedia; empty if it can't be read
};
using ReplacedSources = std::map<CString, ReplacedSource>; // by path

// Returns the recordings that have got another or a longer sound, which isn't on the timeline. Call it before
// TakeReplacedSources.
CStringArray SourcesWithNewSound(const Sequence& sequence, const ReplacedSources& replaced);

// Adapts the clips to the present files, which may have other rates, sizes and sounds. Their cuts and
// settings are kept. Clips of a file that can't be read don't change.
void TakeReplacedSources(Sequence& sequence, const ReplacedSources& replaced);
