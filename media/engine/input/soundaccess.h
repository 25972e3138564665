// Reads the sound of a media file as 16-bit samples of a wanted rate and channel count, in stretches that
// join without a gap. Its times are those of the file: where the file holds no sound between two times, there
// is silence.
#pragma once

#include <vector>

#include "media/engine/input/mediainput.h"

class SoundAccess
{
public:
    // 0 keeps the file's own rate or channel count.
    int OpenInput(const CString& path, int sampleRate, int channels);
    void CloseInput();
    const MediaInput& Input() const { return input; }

    // Microseconds from the file's start.
    void SeekDecode(int64_t time);
    // Exactly that much sound of the stream, interleaved; less only at its end. AVERROR_EOF when nothing is
    // left. An index that names no sound stream means the file's main one.
    int DecodeAudioRange(int stream, int64_t microseconds, std::vector<int16_t>& samples);

    int SampleRate() const { return rate; }
    int Channels() const { return channels; }

private:
    int ChooseStream(int index);
    int StartAt(int64_t time);
    int ReadNextFrame();
    void PlaceFrame();
    int PrepareResampler();
    void Convert(const AVFrame* source);
    size_t TakeReady(std::vector<int16_t>& samples, size_t wanted);

    MediaInput input;
    int rate = 0, channels = 0;
    int64_t seekTime = 0;
    bool seekIsDue = true;
    int64_t asked = 0, delivered = 0; // since the last seek: microseconds and sample frames

    FramePtr frame; // decoded and not yet converted when it has samples
    ResamplerPtr resampler;
    AVChannelLayout sourceLayout{};
    int sourceFormat = -1, sourceRate = 0;

    // Sample frames of the wanted rate, counted from the file's start.
    int64_t anchor = 0;      // where the sound that is being converted began
    int64_t convertedIn = 0; // samples of the source converted since then
    bool isPlaced = false;   // since the last seek
    int64_t silence = 0;     // comes after `ready` and before the next frame
    int64_t surplus = 0;     // to be left out of what is converted next
    bool ended = false;
    std::vector<int16_t> ready;
    size_t readyStart = 0; // samples taken from `ready`
};
