// A clip on a track: a part of a film, a sound or a picture, and its settings.
#pragma once

#include <atomic>
#include <optional>

#include "editor/effects/overlays/picturestyle.h"
#include "editor/project/content/timespan.h"
#include "media/mediainfo.h"

enum class ItemKind : uint8_t
{
    Video,
    Audio,
    Picture,
    Last = Picture // Projects store the numbers, so add new kinds only at the end.
};

constexpr int64_t PictureLengthMs = 5000; // of a new one

struct PictureProperties
{
    int transparency = 0;                                      // percent
    int rotation = 0;                                          // degrees
    int flip = 0;                                              // 1 horizontal, 2 vertical
    int contrast = 0, saturation = 0, brightness = 0, hue = 0; // -100 to 100
    FloatRect crop;                                            // of the picture; empty stands for all of it
    FloatRect placement;                                       // in the frame; empty stands for all of it
    bool operator==(const PictureProperties&) const = default;
};

struct AudioItemSettings
{
    int volume = 100, speed = 100; // percent
    int fadeIn = 0, fadeOut = 0;   // hundredths of a second
    bool operator==(const AudioItemSettings&) const = default;
};

// Leads from its clip to the next one, and ends with its clip.
struct TransitionItem
{
    CString typeName;  // at most 36 bytes
    int typeIndex = 0; // may come from a file, so compare it with the library
    int64_t durationMs = 0;
    bool operator==(const TransitionItem&) const = default;
};

// The size of a source file, and a number that is calculated from a part of its bytes.
struct SourceMark
{
    int64_t bytes = 0; // 0: unknown
    uint32_t sample = 0;
    bool operator==(const SourceMark&) const = default;
};

// Tells after an edit which clip this was before. A new clip gets one. It keeps it when it is moved, changed
// or undone, and so do both parts if it is divided, those of a still picture only during the edit. A copy
// needs a new one, because otherwise two clips would show the same pictures for an edit. It isn't stored, and
// doesn't count when clips are compared.
class ClipIdentity
{
public:
    ClipIdentity() : number(++last) {}

    uint64_t Number() const { return number; }
    bool operator==(const ClipIdentity&) const { return true; }

private:
    static inline std::atomic<uint64_t> last = 0;
    uint64_t number;
};

struct TimelineItem
{
    static constexpr size_t LongestPath = 259; // bytes

    int64_t EndMs() const { return startMs + lengthMs; }
    TimeSpan Span() const { return {startMs, EndMs()}; }
    bool Covers(int64_t ms) const { return startMs <= ms && ms < EndMs(); }
    // Converts a time on the timeline to a time in the source.
    int64_t SourceTimeAt(int64_t ms) const { return trimInMs + (ms - startMs) * audioLevels.speed / 100; }
    // For a sound from a film: returns the time in the source of the picture that is shown at `ms`. It
    // differs from the time of the sound if the speed isn't 100%.
    int64_t PictureTimeAt(int64_t ms) const
    {
        return trimInMs + (ms - startMs) + (audioLevels.speed == 100 ? 0 : pictureOffsetMs);
    }
    int StreamIndex() const
    {
        return itemKind == ItemKind::Audio ? audioInfo.streamIndex : videoInfo.streamIndex;
    }
    // Returns the end of the item if it has no transition.
    int64_t TransitionStartMs() const;
    // Returns the part between two times inside the item. A transition is kept if the end of the item is
    // included. Fades continue as before.
    TimelineItem Part(int64_t fromMs, int64_t toMs) const;
    // Returns whether both were one item before a split, and are still next to each other.
    bool IsContinuedBy(const TimelineItem& next) const;
    // Call them if the item is cut off here and the other part is removed. The transition and the fade of
    // that end then apply to the new end.
    void TakeStartOf(const TimelineItem& removed);
    void TakeEndOf(const TimelineItem& removed);

    ClipIdentity identity;
    ItemKind itemKind = ItemKind::Video;
    CString sourcePath;
    SourceMark sourceMark; // when it was added or last opened
    bool fromRecording = false;
    int64_t startMs = 0, lengthMs = 0;       // on the timeline
    int64_t trimInMs = 0, sourceRangeMs = 0; // in the source

    // Used by films and pictures.
    VideoStreamInfo videoInfo; // of a picture: only the size, if it is known
    PictureProperties pictureProps;
    PictureStyle pictureSettings;
    std::optional<TransitionItem> itemTransition;
    int64_t motionOffsetMs = 0; // how long the motion has already lasted at the start, because of a cut
    // At the start and end of a film's clip, this time is not shown. It belongs to pictures that a cut has
    // left in another clip.
    int64_t hiddenStartMs = 0, hiddenEndMs = 0;

    // Used by sounds.
    AudioStreamInfo audioInfo; // isAlternative: the file was replaced by one without this sound
    AudioItemSettings audioLevels;
    int64_t pictureOffsetMs = 0; // from trimInMs to the first picture; cuts at another speed change it
    // How much of the fade-in is before the item, and of the fade-out after it, because of a cut inside them.
    int64_t fadeInBeforeMs = 0, fadeOutAfterMs = 0;

    bool operator==(const TimelineItem&) const = default;
};

// Returns whether the clip can set the format. Pictures don't, even in formats that are read like films.
inline bool IsFilm(const TimelineItem& item)
{
    return item.itemKind == ItemKind::Video && item.videoInfo.frameRate > 0;
}
inline bool IsStill(const TimelineItem& item)
{
    return item.itemKind != ItemKind::Audio && !IsFilm(item);
}
