// Reads the sound of a recording or a self-playing file from any time on. Use it on one thread.
#pragma once

#include <map>
#include <memory>

#include "recfile/recordingformat.h"

class LimitedMix;
class RecordingFile;
class SegmentSound;

class RecordingDocument
{
public:
    RecordingDocument();
    ~RecordingDocument();

    bool Open(const CString& path, const CString& password = {});
    // The recording's own sound comes first, then its background music. Empty for a silent recording.
    const std::vector<AudioStreamInfo>& Streams() const { return streams; }

    // Returns interleaved 16-bit samples of exactly this duration, with silence after the end.
    // Consecutive ranges have no gaps. An index without sound selects the recording's own sound. Returns
    // false and no samples if there is no sound at all. Also returns false if unreadable sound was
    // replaced by silence.
    bool GetAudio(int streamIndex, int64_t positionMs, int64_t durationMs, std::vector<int16_t>& samples);
    // Mixes all streams like a player.
    bool GetMixedAudio(int64_t positionMs, int64_t durationMs, std::vector<int16_t>& samples);

    bool HasLostFile() const; // Its disk was removed. Open it again.

    // Set these before you read the first range. 0: as in the recording's own sound
    int outputRate = 0, outputChannels = 0;

private:
    friend class RangeCopy;

    int Rate() const;
    int Channels() const;
    RecordingError Fault() const;
    // Returns the first sample and their number for each channel.
    std::pair<int64_t, int64_t> SampleRange(int64_t positionMs, int64_t durationMs) const;
    std::vector<int16_t> ReadSamples(size_t stream, int64_t first, int64_t count);
    std::vector<int16_t> MixSamplesAt(int64_t first, int64_t count);

    std::unique_ptr<RecordingFile> file;
    std::vector<AudioStreamInfo> streams;
    std::map<size_t, std::unique_ptr<SegmentSound>> sounds; // for the streams that have been read
    std::unique_ptr<LimitedMix> mix;                        // continues at mixedUntil
    int64_t mixedUntil = 0;                                 // in samples
};
