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

// These functions compare the present files with the clips. Call them before TakeReplacedSources.

// Returns the files whose clips may no longer fit. If only the sound of a recording was changed, its cuts and
// blurs still do.
CStringArray SourcesToCheck(const Sequence& sequence, const ReplacedSources& replaced);
// Returns the films whose pictures go on after the end of their clips.
CStringArray LongerFilms(const Sequence& sequence, const ReplacedSources& replaced);
// Returns the recordings that have got another or a longer sound, which isn't on the timeline. The sound of a
// longer film comes with its pictures.
CStringArray SourcesWithNewSound(const Sequence& sequence, const ReplacedSources& replaced);
// Returns whether the new file of the first clip has a larger size or a higher frame rate than the film,
// whose size the user hasn't chosen.
bool HasFormerFormat(const Sequence& sequence, const ReplacedSources& replaced);

// Adapts the clips to the present files, which may have other rates, sizes and sounds. Their cuts and
// settings are kept. Clips of a file that can't be read don't change.
void TakeReplacedSources(Sequence& sequence, const ReplacedSources& replaced);
