// Films, sounds and pictures that another file has replaced under the same path.
#pragma once

#include <map>
#include <vector>

#include "editor/project/content/projectcontent.h"

struct ReplacedSource
{
    SourceMark mark;                   // of the present file
    std::vector<TimelineItem> streams; // its BuildItemsFromMedia; empty if it can't be read
};
using ReplacedSources = std::map<CString, ReplacedSource>; // by path

// These functions compare the present files with the clips. Call them before TakeReplacedSources.

// Returns the files whose clips may no longer fit. If only the sound of a recording was changed, the cuts and
// blurs of its pictures still do.
CStringArray SourcesToCheck(const Sequence& sequence, const ReplacedSources& replaced);
// Returns the other recordings whose changed voice is cut. If it was spoken anew, the cuts may be in words.
CStringArray SourcesWithCutVoice(const Sequence& sequence, const ReplacedSources& replaced);
// Returns the films whose pictures go on after the end of their clips, and the sounds that do so.
CStringArray LongerFilms(const Sequence& sequence, const ReplacedSources& replaced);
// Returns the films and sounds that now end before their clips.
CStringArray ShorterFilms(const Sequence& sequence, const ReplacedSources& replaced);
// Returns the recordings that have got another or a longer sound, which isn't on the timeline. The sound of a
// longer film comes with its pictures.
CStringArray SourcesWithNewSound(const Sequence& sequence, const ReplacedSources& replaced);
// Returns whether the new file of the first clip is larger than the project's frame or has another shape, and
// the user hasn't chosen the size.
bool HasFormerSize(const Sequence& sequence, const ReplacedSources& replaced);

// Adapts the clips to the present files, which may have other rates, sizes and sounds. Their cuts and
// settings are kept. Clips of a file that can't be read don't change. Callouts and pictures follow the films
// below them.
void TakeReplacedSources(ProjectContent& content, const ReplacedSources& replaced);
