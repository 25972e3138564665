// The input for playback and exports: a copy of the content, which the user can continue to edit, and the
// remaining clips.
#pragma once

#include <memory>

#include "editor/project/content/projectcontent.h"

// The pointers refer to the copy.
struct RenderItem
{
    const Track* track;
    const TimelineItem* timelineItem;
    int64_t currentMs; // where it becomes visible: its start or the play position
};

struct RenderItems
{
    // Also contains the callouts, captions, cursor effects and quizzes. Threads can share it.
    std::shared_ptr<const ProjectContent> content;
    // One list for each video and audio track with remaining clips, in the order of the tracks.
    std::vector<std::vector<RenderItem>> chains;
};

// Includes the items that end after the position.
RenderItems PrepareRenderItems(std::shared_ptr<const ProjectContent> content, int64_t positionMs);
inline RenderItems PrepareRenderItems(const ProjectContent& content, int64_t positionMs)
{
    return PrepareRenderItems(std::make_shared<const ProjectContent>(content), positionMs);
}

// Returns whether two versions of a project have the same length and the same clips with the same sound and
// transitions, so that playback can change from one to the other without reading its sources again.
bool HasSameClips(const ProjectContent& one, const ProjectContent& other);
