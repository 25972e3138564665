// Reads all properties of a media file and its streams, which are more than media/mediaprobes.h reads.
#pragma once

#include <optional>

#include "common/drawing/images.h"
#include "framework/handles.h"
#include "media/engine/input/frameaccess.h"

struct StreamDescription
{
    AVMediaType type = AVMEDIA_TYPE_UNKNOWN;
    CString decoder; // empty if the libraries have none
    int64_t bitRate = 0;
    int64_t startMs = 0, durationMs = 0;
    int width = 0, height = 0, sampleRate = 0, channels = 0;
    int format = -1; // number of the pixel or sample format in the libraries
};

struct MediaDescription
{
    CString formatName, formatTitle;
    int64_t fileSize = 0, bitRate = 0;
    int64_t startMs = 0, durationMs = 0;
    std::vector<StreamDescription> streams;

    int CountStreams(AVMediaType type) const;
    int FirstStream(AVMediaType type) const; // -1 if there is none
};
// Returns nothing if the file can't be read.
std::optional<MediaDescription> DescribeMedia(const CString& path);

// Reads a film picture by picture, with the decoder's data about each.
class FrameStepper
{
public:
    bool Open(const CString& path) { return access.OpenInput(path) >= 0; }
    // Reads the main video stream, or the given one. Returns false at the end, and again until the next seek.
    bool Step(int stream = -1);
    bool SeekTo(int64_t milliseconds);
    bool HasEnded() const { return hasEnded; }

    // Returns the current frame with its size, times, type and so on, or null before the first step.
    const AVFrame* Frame() const { return frame; }
    CBitmap FrameToHBitmap() const;
    bool SaveFrameAsJpeg(const CString& path) const;

private:
    ImagePtr Bitmap() const;

    FrameAccess access;
    const AVFrame* frame = nullptr;
    bool hasEnded = false;
};
