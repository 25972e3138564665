// What the engine plays or exports: a copy of the content, which the user may edit meanwhile, and the clips
// that are still to come.
#pragma once

#include <memory>

#include "editor/project/content/projectcontent.h"

// The pointers lead into the copy.
struct RenderItem
{
    const Track* track;
    const TimelineItem* timelineItem;
    int64_t currentMs; // where it begins to be shown: its start, or the play position inside it
};

struct RenderItems
{
    // Also for the callouts, captions, cursor effects and quizzes. Threads may share it.
    std::shared_ptr<const ProjectContent> content;
    // For each video and audio track that has any, in the order of the tracks.
    std::vector<std::vector<RenderItem>> chains;
};

// With the items that end after the position.
RenderItems PrepareRenderItems(const ProjectContent& content, int64_t positionMs);
