// The MP3 sound of a joined recording, made of stretches of others without decoding them. Unlike the edits
// of audio/mp3/, it keeps to the times of the pictures.
//
// The first stretch lies at its very sample: the info frame tells readers how much to leave out before it.
// Later ones lie at the nearest frame. A frame keeps a part of its sound in those before it, so these come
// along, muted.
#pragma once

#include <functional>

#include "audio/mp3/mp3frames.h"
#include "recfile/stored/segments.h"

class Mp3Track
{
public:
    // The sound from that second of the segment on is heard between these two of the result; what no stretch
    // covers is silent. The source must outlive this. False for sound that cannot be taken as it is.
    bool Add(const ByteSource& source, const SoundSegment& segment, double from, double at, double until);
    // Whether the last Add has met something else between the frames.
    bool FoundDamage() const { return foundDamage; }
    // After Add. Gives the file to the function piece by piece, with how much is done, as long as it says
    // true.
    bool Write(double seconds, const std::function<bool(std::string_view, double)>& take);

private:
    struct Frame
    {
        const ByteSource* source = nullptr; // null: silence
        int64_t position = 0;
        uint16_t bytes = 0;
        uint16_t borrowed = 0; // so many bytes of its sound lie in the frames before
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
