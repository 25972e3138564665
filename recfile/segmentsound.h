// Reads a sound segment and converts it to a given format.
#pragma once

#include <functional>
#include <memory>

#include "media/engine/embeddedfile.h"
#include "recfile/stored/segments.h"

class SoundAccess;
class SystemMp3Sound;

class SegmentSound
{
public:
    // The source must exist longer than this object.
    SegmentSound(const ByteSource& source, const SoundSegment& segment, int rate, int channels);
    ~SegmentSound();

    // Returns this many interleaved frames, and fewer only at the end or after a failure.
    std::vector<int16_t> Read(int64_t first, int64_t count);
    // Returns NotARecording if the sound can't be read.
    RecordingError Fault() const { return fault; }
    // Passes all samples to the function in parts. Returns false if the function does, if there are none, and
    // after a failure.
    bool ReadAll(const std::function<bool(std::string_view)>& take);

private:
    void OpenDecoder();
    EmbeddedFile AsFile();
    std::vector<int16_t> ReadStored(int64_t first, int64_t count); // of uncompressed sound
    std::vector<int16_t> Decode(int64_t first, int64_t count);

    const ByteSource& source;
    SoundSegment segment;
    int rate, channels;
    RecordingError fault = RecordingError::None;
    std::unique_ptr<SoundAccess> decoder;     // if it must be converted
    std::unique_ptr<SystemMp3Sound> plainMp3; // used instead
    std::vector<int16_t> ahead;               // decoded samples after the last range
    int64_t next = 0;                         // the end of the last range
};
