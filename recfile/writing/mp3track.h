// Joins parts of the MP3 sound of several recordings without decoding them. Unlike the edits in audio/mp3/,
// it keeps the sound in sync with the pictures.
//
// The first part is exact to the sample, because the info frame tells readers how many samples to skip. Later
// parts start at the nearest frame. A frame stores some of its sound in the previous frames, so these are
// copied, too, but muted.
#pragma once

#include <functional>

#include "audio/mp3/mp3frames.h"
#include "recfile/stored/segments.h"

class Mp3Track
{
public:
    // Plays the sound of the segment from the second `from` between `at` and `until` of the result. Gaps are
    // silent. The source must exist longer than this object. Returns false if the sound can't be copied
    // without decoding it.
    bool Add(const ByteSource& source, const SoundSegment& segment, double from, double at, double until);
    // Returns whether the last Add found unexpected data between the frames.
    bool FoundDamage() const { return foundDamage; }
    // Call it after Add. Passes the file to the function in parts, together with the progress, until the
    // function returns false. After a minute of silence at the end, it lasts no longer.
    bool Write(double seconds, const std::function<bool(std::string_view, double)>& take);

private:
    struct Frame
    {
        const ByteSource* source = nullptr; // null: silence
        int64_t position = 0;
        uint16_t bytes = 0;
        uint16_t borrowed = 0; // how many bytes of its sound are stored in previous frames
        bool isMuted = false;
    };
    struct Stream
    {
        std::vector<Frame> frames;
        int64_t lead = 0; // decoded samples before the sound
    };

    std::optional<Stream> Scan(const ByteSource& source, const SoundSegment& segment, double seconds);
    bool Fits(Mp3Frame frame);
    std::optional<int64_t> FirstReservoirFrame(const Stream& stream, int64_t frame) const;
    int ReservoirBits() const { return format->Samples() == 1152 ? 9 : 8; }
    int64_t Samples(double seconds) const;
    int64_t FramesFor(int64_t samples) const;
    void Resize(int64_t count);
    size_t AppendRun(CString& piece, size_t first) const;

    bool foundDamage = false;
    std::optional<Mp3Frame> format;
    Stream result; // its lead is 0 until it has sound
};
