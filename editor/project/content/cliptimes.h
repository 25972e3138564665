// The times on which it depends when the pictures of a clip are shown. Unlike the whole clip, they are copied
// quickly, so an edit can compare thousands of clips.
#pragma once

#include "editor/project/content/projectcontent.h"

struct ClipTimes
{
    ClipTimes() = default;
    ClipTimes(const TimelineItem& clip)
        : isGap(clip.sourcePath.empty()), startMs(clip.startMs), lengthMs(clip.lengthMs),
          trimInMs(clip.trimInMs), hiddenStartMs(clip.hiddenStartMs), hiddenEndMs(clip.hiddenEndMs),
          firstPictureMs(clip.videoInfo.startMs),
          frameRate(clip.itemKind == ItemKind::Video ? clip.videoInfo.frameRate : 0),
          isUneven(clip.videoInfo.isUneven != 0)
    {
    }
    explicit ClipTimes(TimeSpan gap) : startMs(gap.startMs), lengthMs(gap.LengthMs()) {}

    int64_t EndMs() const { return startMs + lengthMs; }
    bool Covers(int64_t ms) const { return startMs <= ms && ms < EndMs(); }

    bool isGap = true;                 // between two clips
    int64_t startMs = 0, lengthMs = 0; // on the timeline
    int64_t trimInMs = 0;              // in the source
    int64_t hiddenStartMs = 0, hiddenEndMs = 0;
    int64_t firstPictureMs = 0; // in the source
    float frameRate = 0;        // 0: there is only one picture
    bool isUneven = false;      // frameRate is the average
};
