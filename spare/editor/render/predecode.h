// Decodes the first pictures of clips before the film is played.
#pragma once

#include "common/drawing/images.h"
#include "editor/project/renderitems.h"
#include "spare/media/tooljobs.h"

struct PreDecodedClip
{
    const TimelineItem* item = nullptr;
    std::vector<ImagePtr> pictures; // up to 10 of a recording, and 6 of another film
    CString soundPath;              // for the sound of an audio clip: a free name in the folder "AVDC"
};

// Prepares the next clip of each track. Every film is read on its own thread, while the caller's windows keep
// working. Temporary files are in the folder "AVDC" of the folder for temporary files.
std::vector<PreDecodedClip> PreDecode(const RenderItems& items, const ToolFolders& folders);

std::vector<ImagePtr> PreDecodeVideoItem(const TimelineItem& item, const ToolFolders& folders);
