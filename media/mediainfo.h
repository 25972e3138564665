// Describes the contents of a media file. Recordings and projects store the structs of the streams, so their
// layout must never change. The unnamed bytes are 0.
#pragma once

#include <cstddef>
#include <cstdint>

#include "framework/text.h"

struct MediaInfo
{
    int64_t startMs = 0;
    int64_t sourceRangeMs = 0; // the duration of the file
    int64_t lengthMs = 0;      // the same until the clip is cut
    CString formatName;        // at most 19 bytes
};

#pragma pack(push, 1)

struct VideoStreamInfo
{
    int32_t segment = 0; // Only recordings use this field and those that are marked with "recordings".
    int32_t width = 0, height = 0;
    int32_t frameBytes = 0;  // recordings
    int32_t compression = 0; // recordings
    float frameRate = 0;
    uint8_t isUneven = 0; // the pictures have different durations, and frameRate is the average
    // The film says that players mirror it. Older projects have 0, and their effects fit the unmirrored film.
    uint8_t isMirrored = 0;
    uint8_t unused1[14] = {};
    uint32_t dataBytes = 0; // recordings
    uint8_t unused2[4] = {};
    int32_t startMs = 0, endMs = 0;
    int32_t frameCount = 0;    // recordings
    int32_t cursorPresent = 0; // recordings
    int32_t effectsOff = 0;    // recordings
    int32_t keysPresent = 0;   // recordings
    uint32_t dataOffset = 0;   // recordings
    int32_t streamIndex = 0;
    uint8_t unused3[20] = {};
    bool operator==(const VideoStreamInfo&) const = default;
};

struct AudioStreamInfo
{
    int32_t sampleRate = 0;
    int32_t bits = 0; // 8 x channels, except in recordings
    int32_t channels = 0;
    int32_t sampleFormat = 0; // number of the sample format in the libraries
    int32_t codecKind = 0;    // recordings: 0 WAV, 1 MP3, 2 AAC
    int32_t segment = 0;      // recordings
    float duration = 0;       // seconds
    uint32_t dataBytes = 0;   // recordings
    uint8_t unused1[8] = {};
    int32_t startMs = 0;
    int32_t streamIndex = 0;
    uint8_t isAlternative = 0; // of a film: replaces the usual sound, for example in another language
    uint8_t isSpeech = 0;      // the file says so, like the voices that our programs record, or the user
    uint8_t isMusic = 0;       // the user says so
    uint8_t unused2[17] = {};
    bool operator==(const AudioStreamInfo&) const = default;
};

#pragma pack(pop)

static_assert(sizeof(VideoStreamInfo) == 100 && offsetof(VideoStreamInfo, frameRate) == 20 &&
              offsetof(VideoStreamInfo, dataBytes) == 40 && offsetof(VideoStreamInfo, startMs) == 48 &&
              offsetof(VideoStreamInfo, frameCount) == 56 && offsetof(VideoStreamInfo, streamIndex) == 76);
static_assert(sizeof(AudioStreamInfo) == 68 && offsetof(AudioStreamInfo, duration) == 24 &&
              offsetof(AudioStreamInfo, startMs) == 40 && offsetof(AudioStreamInfo, streamIndex) == 44);
