/*
 * Adds up the clips of the audio tracks into one stream of samples. MixUntil turns a time into a
 * number of samples and takes them from the mix, which calls back to let each track add to 32-bit
 * sums. A track reads its source in short pieces, changes the tempo if needed and keeps the rest
 * for the next call. Calls must go forward without gaps, as clips that have ended are dropped.
 */
#include "editor/render/sound/soundmixer.h"

#include <cmath>

#include "editor/render/sound/clipsound.h"
#include "editor/render/sound/tempofilter.h"

// Rounds to the nearest sample per channel: at 44100 Hz, 15 ms are 661.5 and give 662. Clips that
// touch get the same boundary, as points in time are converted, not their lengths.
static int64_t SampleAt(int64_t ms, const PcmFormat& format)
{
    return (ms * format.sampleRate + 500) / 1000;
}

// Reads the clips of a track one after the other.
class TrackSound
{
public:
    TrackSound(std::span<const RenderItem> clips, const PcmFormat& format, SourceFaults& faults,
               std::stop_token stop)
        : clips(clips), format(format), faults(faults), stop(std::move(stop))
    {
    }

    // `first` is the number of the project's sample at which the last call ended.
    void AddTo(std::span<int32_t> sums, int64_t first)
    {
        const int64_t end = first + int64_t(sums.size()) / format.channels;
        for (; !clips.empty(); clips = clips.subspan(1)) {
            const int64_t clipEnd = SampleAt(Item().EndMs(), format);
            const int64_t from = std::max(first, SampleAt(clips.front().currentMs, format)),
                          to = std::min(end, clipEnd);
            if (from < to && Item().audioLevels.volume > 0) {
                if (begun != &Item()) Begin();
                const std::vector<int16_t> samples = Take(size_t(to - from) * format.channels);
                AddWithLevels(sums.subspan(size_t(from - first) * format.channels), samples, from);
            }
            // A clip that lasts beyond this block stays in front for the next call.
            if (clipEnd > end) return;
        }
    }

private:
    const TimelineItem& Item() const { return *clips.front().timelineItem; }

    void Begin()
    {
        const TimelineItem& item = Item();
        // Keeps the open source if the previous clip used the same one, for example between the
        // parts of a split clip.
        if (!begun || !ClipSound::AreSame(*begun, item)) {
            source = ClipSound::Open(item, format, stop);
            reopening = {};
        }
        begun = &item;
        const int speed = std::clamp(item.audioLevels.speed, TempoFilter::Slowest, TempoFilter::Fastest);
        // Playback may start within a clip: with a trim of 1000 ms, 2000 ms into the clip and
        // speed 150, reading begins at 1000 + 2000 * 150 / 100 = 4000 ms.
        sourceMs = item.trimInMs + (clips.front().currentMs - item.startMs) * speed / 100;
        tempo = speed == 100 ? nullptr : std::make_unique<TempoFilter>(format, speed);
        ready.clear();
    }

    // If a clip is played faster, it ends with silence instead of sound that was cut off.
    std::vector<int16_t> Take(size_t count)
    {
        constexpr int64_t pieceMs = 200;
        const int64_t sourceEndMs = Item().trimInMs + Item().sourceRangeMs;
        for (std::vector<int16_t> piece; ready.size() < count && sourceMs < sourceEndMs;) {
            const int64_t lengthMs = std::min(pieceMs, sourceEndMs - sourceMs);
            if (!source->Read(sourceMs, lengthMs, piece) &&
                !reopening.Try(faults, Item().sourcePath, stop, [&] { return ReadAgain(lengthMs, piece); })) {
                faults.Report(Item().sourcePath);
                // Is silent where it can't be read. A disk may be connected again before the clip ends.
                piece.resize(size_t(SampleAt(sourceMs + lengthMs, format) - SampleAt(sourceMs, format)) *
                             format.channels);
            }
            // Moves on even after a failure, so that the rest of the clip stays in time.
            sourceMs += lengthMs;
            if (!tempo) ready.insert(ready.end(), piece.begin(), piece.end());
            // The filter takes an empty span as the end of the sound, so a piece without samples
            // must not be passed. The end follows once, when the source range is used up.
            if (tempo && !piece.empty()) tempo->Pass(piece, ready);
            if (tempo && sourceMs == sourceEndMs) tempo->Pass({}, ready);
        }
        // Due to rounding, a clip may end a sample before the next one. A zero between them would click.
        const size_t width = format.channels;
        // The index moves with the growing vector, so a stereo end of L, R is followed by L, R
        // again. Larger gaps become zeros below.
        if (ready.size() >= width && ready.size() + width == count)
            for (size_t i = 0; i < width; ++i) ready.push_back(ready[ready.size() - width]);
        ready.resize(std::max(ready.size(), count));
        std::vector<int16_t> taken(ready.begin(), ready.begin() + count);
        ready.erase(ready.begin(), ready.begin() + count);
        return taken;
    }

    bool ReadAgain(int64_t lengthMs, std::vector<int16_t>& piece)
    {
        // Replaces the current source only after a successful read, so a failed attempt leaves it
        // as it was.
        std::unique_ptr<ClipSound> again = ClipSound::Open(Item(), format, stop);
        std::vector<int16_t> samples;
        // A film that was cut short before this time gives nothing, but no error either.
        if (!again->Read(sourceMs, lengthMs, samples) || samples.empty()) return false;
        source = std::move(again);
        piece = std::move(samples);
        return true;
    }

    void AddWithLevels(std::span<int32_t> sums, std::span<const int16_t> samples, int64_t first) const
    {
        const TimelineItem& item = Item();
        const AudioItemSettings& levels = item.audioLevels;
        const int64_t fadeInStart = SampleAt(item.startMs - item.fadeInBeforeMs, format),
                      fadeOutEnd = SampleAt(item.EndMs() + item.fadeOutAfterMs, format);
        const auto faded = [this](int64_t distance, int hundredths) {
            // Fades are straight lines, given in hundredths of a second. With 200 of them at 48000
            // Hz, the factor at a distance of 24000 samples is 24000 * 100 / 200 / 48000 = 0.25.
            return hundredths > 0 ? std::min(1.0, distance * 100.0 / hundredths / format.sampleRate) : 1.0;
        };
        const double gain = source->Gain() * levels.volume / 100;
        const bool isPlain = gain == 1 && levels.fadeIn <= 0 && levels.fadeOut <= 0;
        for (size_t i = 0; i < samples.size(); ++i) {
            const int64_t at = first + int64_t(i) / format.channels;
            sums[i] += isPlain ? samples[i]
                               : int32_t(samples[i] * gain * faded(at - fadeInStart, levels.fadeIn) *
                                         faded(fadeOutEnd - at, levels.fadeOut));
        }
    }

    std::span<const RenderItem> clips; // that have not ended
    const PcmFormat format;
    SourceFaults& faults;
    const std::stop_token stop;

    const TimelineItem* begun = nullptr; // the following members belong to this clip
    std::unique_ptr<ClipSound> source;
    SourceReopening reopening;
    std::unique_ptr<TempoFilter> tempo;
    int64_t sourceMs = 0; // up to this time, the source has been read
    std::vector<int16_t> ready;
};

// The tracks point into the chains of the items. No chain may be empty, as its first clip tells
// the track type.
SoundMixer::SoundMixer(const RenderItems& items, int64_t startMs, const PcmFormat& format,
                       SourceFaults& faults, std::stop_token stop)
    : format(format), endMs(items.content->GetDuration()), position(SampleAt(startMs, format)),
      mix(format, position, [this](std::span<int32_t> sums, int64_t first) {
          for (TrackSound& track : tracks) track.AddTo(sums, first);
      })
{
    for (const std::vector<RenderItem>& chain : items.chains)
        if (chain.front().track->trackType == TrackType::Audio)
            tracks.emplace_back(chain, format, faults, stop);
}

// Defined here because the header only declares TrackSound, and destroying the vector needs the
// whole class.
SoundMixer::~SoundMixer() = default;

std::vector<int16_t> SoundMixer::MixUntil(int64_t ms)
{
    // Subtracts positions so that rounding doesn't add up: at 44100 Hz, steps to 33 and 66 ms give
    // 1455 and then 1456 samples. A time already passed gives 0.
    const int64_t count = std::max<int64_t>(SampleAt(std::min(ms, endMs), format) - position, 0);
    position += count;
    return mix.Take(count);
}

bool HasClips(const Sequence& sequence, TrackType type)
{
    return std::ranges::any_of(sequence.tracks, [type](const Track& track) {
        return track.trackType == type && std::ranges::any_of(track.items, &TimelineItem::lengthMs);
    });
}

PcmFormat SoundFormatOf(const Sequence& sequence, int sampleRate, int channels)
{
    constexpr int leastRate = 44100;
    // The least rate only applies if none is requested: a project with 16000 Hz gets 44100, but a
    // requested 8000 stays.
    if (sampleRate <= 0) sampleRate = std::max(sequence.audioFormat.sampleRate, leastRate);
    return {channels == 1 ? 1 : 2, 16, std::clamp(sampleRate, 4000, 192000)};
}
