// All that a media file says of itself and its streams: more than the probes need (media/mediaprobes.h).
#pragma once

#include <optional>

#include "common/drawing/images.h"
#include "framework/handles.h"
#include "media/engine/input/frameaccess.h"

struct StreamDescription
{
    AVMediaType type = AVMEDIA_TYPE_UNKNOWN;
    CString decoder; // empty when the libraries have none
    int64_t bitRate = 0;
    int64_t startMs = 0, durationMs = 0;
    int width = 0, height = 0, sampleRate = 0, channels = 0;
    int format = -1; // of pixels or samples, the libraries' number
};

struct MediaDescription
{
    CString formatName, formatTitle;
    int64_t fileSize = 0, bitRate = 0;
    int64_t startMs = 0, durationMs = 0;
    std::vector<StreamDescription> streams;

    int CountStreams(AVMediaType type) const;
    int FirstStream(AVMediaType type) const; // -1 without one
};
// Null when the file cannot be read.
std::optional<MediaDescription> DescribeMedia(const CString& path);

// One picture of a film at a time, and what the decoder says of it.
class FrameStepper
{
public:
    bool Open(const CString& path) { return access.OpenInput(path) >= 0; }
    // Of the main video stream, or of a certain one. False at the end, which is remembered until a seek.
    bool Step(int stream = -1);
    bool SeekTo(int64_t milliseconds);
    bool HasEnded() const { return hasEnded; }

    // Of the last step, null before the first one: size, times, key frame, type and so on.
    const AVFrame* Frame() const { return frame; }
    CBitmap FrameToHBitmap() const;
    bool SaveFrameAsJpeg(const CString& path) const;

private:
    ImagePtr Bitmap() const;

    FrameAccess access;
    const AVFrame* frame = nullptr;
    bool hasEnded = false;
};
