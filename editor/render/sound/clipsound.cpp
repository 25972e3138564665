/*
 * Decodes the sound of one clip in ranges of source time, through one of three readers: for media
 * files, for recordings, or for silence. Open chooses the reader from the clip, and the caller
 * then reads range after range. AreSame compares what this choice and the readers depend on, so
 * that a reader can be kept for the next clip.
 */
#include "editor/render/sound/clipsound.h"

#include <tuple>

#include "media/engine/input/soundaccess.h"
#include "recfile/recordingdocument.h"
#include "recfile/stored/segments.h"

namespace {

class MediaSound : public ClipSound
{
public:
    MediaSound(const TimelineItem& item, const PcmFormat& format, std::stop_token stop)
        : stream(item.StreamIndex())
    {
        if (InitFFmpegLibraries() == 0)
            sound.OpenInput(item.sourcePath, format.sampleRate, format.channels, std::move(stop));
    }

    bool Read(int64_t fromMs, int64_t lengthMs, std::vector<int16_t>& samples) override
    {
        // Ranges that follow each other need no seek: after 0 to 200 ms, only a start other than
        // 200 seeks. The decoder counts in microseconds.
        if (fromMs != positionMs) sound.SeekDecode(fromMs * 1000);
        positionMs = fromMs + lengthMs;
        const int result = sound.DecodeAudioRange(stream, lengthMs * 1000, samples);
        // Reaching the end is no failure, but an input that is cut short before this range is one,
        // even without a decoding error.
        return (result >= 0 || result == AVERROR_EOF) && !sound.Input().IsCutShortBefore(fromMs * 1000);
    }

    double Gain() const override { return sound.GainOfPlayers(); }

private:
    const int stream;
    SoundAccess sound;
    int64_t positionMs = 0;
};

class RecordedSound : public ClipSound
{
public:
    RecordedSound(const TimelineItem& item, const PcmFormat& format)
    {
        document.outputRate = format.sampleRate;
        document.outputChannels = format.channels;
        document.Open(item.sourcePath);
        stream = FindStream(item.audioInfo);
    }

    bool Read(int64_t fromMs, int64_t lengthMs, std::vector<int16_t>& samples) override
    {
        return document.GetAudio(stream, fromMs, lengthMs, samples);
    }

private:
    // If the recording has got background music since it was imported, its sounds have other numbers.
    int FindStream(const AudioStreamInfo& imported) const
    {
        // Prefers the imported number, otherwise takes the first sound of the same kind. If voice
        // 0 was imported and there is now music at 0 and voice at 1, the result is 1.
        std::optional<int> found;
        for (const AudioStreamInfo& sound : document.Streams()) {
            if (IsMusic(sound) != IsMusic(imported)) continue;
            if (!found || sound.streamIndex == imported.streamIndex) found = sound.streamIndex;
        }
        return found.value_or(imported.streamIndex);
    }

    int stream = 0;
    RecordingDocument document;
};

class Silence : public ClipSound
{
public:
    bool Read(int64_t, int64_t, std::vector<int16_t>& samples) override
    {
        samples.clear();
        return true;
    }
};

} // namespace

bool ClipSound::AreSame(const TimelineItem& item, const TimelineItem& other)
{
    // Must contain all that Open and the readers take from a clip. The format isn't compared, so a
    // caller that keeps a reader must keep the format too.
    const auto opened = [](const TimelineItem& sound) {
        return std::tuple(std::string_view(sound.sourcePath), sound.StreamIndex(), sound.fromRecording,
                          sound.audioInfo.isAlternative != 0, IsMusic(sound.audioInfo));
    };
    return opened(item) == opened(other);
}

std::unique_ptr<ClipSound> ClipSound::Open(const TimelineItem& item, const PcmFormat& format,
                                           std::stop_token stop)
{
    if (item.audioInfo.isAlternative) return std::make_unique<Silence>();
    if (item.fromRecording) return std::make_unique<RecordedSound>(item, format);
    return std::make_unique<MediaSound>(item, format, std::move(stop));
}
