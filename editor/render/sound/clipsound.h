// Reads the sound of a media file or recording in a given format. Use it on one thread at a time.
#pragma once

#include <memory>
#include <stop_token>
#include <vector>

#include "audio/audioblock.h"
#include "editor/project/content/timelineitem.h"

class ClipSound
{
public:
    // Never returns null. A file that can't be read has no sound. When the token is stopped, waiting calls
    // return. The next clips of the same file also use it, so it must not depend on how the clip is edited.
    static std::unique_ptr<ClipSound> Open(const TimelineItem& item, const PcmFormat& format,
                                           std::stop_token stop = {});
    // Returns whether Open has the same result for both.
    static bool AreSame(const TimelineItem& item, const TimelineItem& other);
    virtual ~ClipSound() = default;

    // Takes milliseconds of the source. After its end, there are fewer samples or silence. Consecutive ranges
    // have no gaps. Returns false if the source is missing or damaged.
    virtual bool Read(int64_t fromMs, int64_t lengthMs, std::vector<int16_t>& samples) = 0;
    // Returns by what the last samples must be multiplied, which may make them too loud for 16 bits.
    virtual double Gain() const { return 1; }
};
