// The sound of a media file or a recording in a wanted format. One thread uses it at a time.
#pragma once

#include <memory>
#include <vector>

#include "audio/audioblock.h"
#include "editor/project/content/timelineitem.h"

class ClipSound
{
public:
    // Never null: a file that cannot be read gives no sound.
    static std::unique_ptr<ClipSound> Open(const TimelineItem& item, const PcmFormat& format);
    virtual ~ClipSound() = default;

    // A stretch of the source in milliseconds; behind its end there are fewer samples or silence. Stretches
    // that follow each other leave no gap. False when the source is missing or damaged.
    virtual bool Read(int64_t fromMs, int64_t lengthMs, std::vector<int16_t>& samples) = 0;
};
