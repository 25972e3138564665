// Reads the sound of a media file as 16-bit samples with a given rate and number of channels, in parts
// that join without gaps. The times are those of the file. Where the file has no sound, silence is
// inserted.
#pragma once

#include <vector>

#include "media/engine/input/mediainput.h"

class SoundAccess
{
public:
    // 0 keeps the rate or the channels of the file. When the token is stopped, nothing more is read.
    int OpenInput(const CString& path, int sampleRate, int channels, std::stop_token stop = {});
    int OpenInput(EmbeddedFile file, int sampleRate, int channels);
    void CloseInput();
    const MediaInput& Input() const { return input; }

    // The time is in microseconds from the file's start.
    void SeekDecode(int64_t time);
    // Reads exactly this duration as interleaved samples, and less only at the end. Returns AVERROR_EOF if
    // nothing is left. An index without a sound stream selects the main one.
    int DecodeAudioRange(int stream, int64_t microseconds, std::vector<int16_t>& samples);

    // If surround sound is mixed to fewer channels, it is reduced so that no sum can exceed 16 bits. Players
    // don't reduce it: multiply the samples by this factor to make them as loud as there.
    double GainOfPlayers() const { return gainOfPlayers; }

    int SampleRate() const { return rate; }
    int Channels() const { return channels; }

private:
    int Begin(int opened, int sampleRate, int channelCount);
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

    FramePtr frame; // decoded but not yet converted, if it has samples
    ResamplerPtr resampler;
    AVChannelLayout sourceLayout{};
    int sourceFormat = -1, sourceRate = 0;
    double gainOfPlayers = 1;

    // In sample frames of the output rate, counted from the file's start.
    int64_t anchor = 0;      // where the sound that is being converted began
    int64_t convertedIn = 0; // samples of the source that were converted since then
    bool isPlaced = false;   // since the last seek
    int64_t silence = 0;     // inserted after `ready` and before the next frame
    int64_t surplus = 0;     // dropped from the samples that are converted next
    bool ended = false;
    std::vector<int16_t> ready;
    size_t readyStart = 0; // samples already taken from `ready`
};
