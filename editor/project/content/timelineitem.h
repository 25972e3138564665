// A clip on a track: a stretch of a film, of a sound or a picture, and how it is shown or heard.
#pragma once

#include <optional>

#include "editor/effects/overlays/picturestyle.h"
#include "media/mediainfo.h"

enum class ItemKind : uint8_t
{
    Video,
    Audio,
    Picture
};

struct PictureProperties
{
    int transparency = 0;                                      // percent
    int rotation = 0;                                          // degrees
    int flip = 0;                                              // 1 left to right, 2 top to bottom
    int contrast = 0, saturation = 0, brightness = 0, hue = 0; // -100 to 100
    FloatRect crop;                                            // of the picture; empty: all of it
    FloatRect placement;                                       // in the frame; empty: all of it
    bool operator==(const PictureProperties&) const = default;
};

struct AudioItemSettings
{
    int volume = 100, speed = 100; // percent
    int fadeIn = 0, fadeOut = 0;   // hundredths of a second
    bool operator==(const AudioItemSettings&) const = default;
};

// It leads from its clip to the next one and ends with its clip.
struct TransitionItem
{
    CString typeName;  // at most 36 bytes
    int typeIndex = 0; // may come from a file: check it against the library
    int64_t durationMs = 0;
    bool operator==(const TransitionItem&) const = default;
};

struct TimelineItem
{
    static constexpr size_t LongestPath = 259; // bytes

    int64_t EndMs() const { return startMs + lengthMs; }
    bool Covers(int64_t ms) const { return startMs <= ms && ms < EndMs(); }
    // The time of the source that is shown or heard at a time of the timeline.
    int64_t SourceTimeAt(int64_t ms) const { return trimInMs + (ms - startMs) * audioLevels.speed / 100; }
    // The time of the film whose picture belongs to what is heard at a time of the timeline. At another speed
    // than the film's that is another time of the source, which only tells when the sound has been cut.
    int64_t PictureTimeAt(int64_t ms) const
    {
        return trimInMs + (ms - startMs) + (audioLevels.speed == 100 ? 0 : pictureOffsetMs);
    }
    int StreamIndex() const
    {
        return itemKind == ItemKind::Audio ? audioInfo.streamIndex : videoInfo.streamIndex;
    }
    // The item's end when it has no transition.
    int64_t TransitionStartMs() const;
    // What lies between two times inside the item. Transition and fades stay with the ends they belong to.
    TimelineItem Part(int64_t fromMs, int64_t toMs) const;

    ItemKind itemKind = ItemKind::Video;
    CString sourcePath;
    bool fromRecording = false;
    int64_t startMs = 0, lengthMs = 0;       // on the timeline
    int64_t trimInMs = 0, sourceRangeMs = 0; // in the source

    // Films and pictures.
    VideoStreamInfo videoInfo; // empty for a picture
    PictureProperties pictureProps;
    PictureStyle pictureSettings;
    std::optional<TransitionItem> itemTransition;

    // Sound.
    AudioStreamInfo audioInfo;
    AudioItemSettings audioLevels;
    int64_t pictureOffsetMs = 0; // from trimInMs to the first picture; cuts at another speed part the two

    bool operator==(const TimelineItem&) const = default;
};
