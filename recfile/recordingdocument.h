// Reads the sound of a recording or of a self-playing file, from any time on. One belongs to one thread.
#pragma once

#include <map>
#include <memory>

#include "recfile/recordingformat.h"

class RecordingFile;
class SegmentSound;

class RecordingDocument
{
public:
    RecordingDocument();
    ~RecordingDocument();

    bool Open(const CString& path, const CString& password = {});
    // Its own sound, then its background music. Empty for a silent recording.
    const std::vector<AudioStreamInfo>& Streams() const { return streams; }

    // Samples of 16 bits with their channels in turn: as long as asked, with silence behind the end. Ranges
    // that follow each other leave no gap. An index that names no sound means the recording's own. False and
    // empty when there is no sound at all; false, too, when silence stands in for sound that could not be
    // read.
    bool GetAudio(int streamIndex, int64_t positionMs, int64_t durationMs, std::vector<int16_t>& samples);
    // All streams together, as a player sounds.
    bool GetMixedAudio(int64_t positionMs, int64_t durationMs, std::vector<int16_t>& samples);

    // Set these before the first range is read.
    int outputRate = 0, outputChannels = 0; // 0: as the recording's own sound has it
    CString tempFolder;                     // for a copy of sound that must be converted; empty: the user's

private:
    friend class RangeCopy;

    int Rate() const;
    int Channels() const;
    RecordingError Fault() const;
    // First and count, in samples of each channel.
    std::pair<int64_t, int64_t> SampleRange(int64_t positionMs, int64_t durationMs) const;
    std::vector<int16_t> ReadSamples(size_t stream, int64_t first, int64_t count);
    std::vector<int16_t> MixSamplesAt(int64_t first, int64_t count);

    std::unique_ptr<RecordingFile> file;
    std::vector<AudioStreamInfo> streams;
    std::map<size_t, std::unique_ptr<SegmentSound>> sounds; // of the streams that were read
};
