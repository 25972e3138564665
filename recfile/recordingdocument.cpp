/*
 * Turns a time range into interleaved samples. The range is first converted to sample positions; a
 * single stream is then read directly, while several are added up through a LimitedMix that is
 * kept for the next range. Each stream's SegmentSound is made when it is first read and takes the
 * output format of that moment, so the output members must be set before. Open has to succeed
 * before any sound can be read.
 */
#include "recfile/recordingdocument.h"

#include <algorithm>

#include "audio/limitedmix.h"
#include "recfile/recordingfile.h"
#include "recfile/segmentsound.h"

// Defined here because the header only declares the classes that the unique pointers own, and
// destroying them needs the full types.
RecordingDocument::RecordingDocument() = default;
RecordingDocument::~RecordingDocument() = default;

bool RecordingDocument::Open(const CString& path, const CString& password)
{
    // The mix and the sounds were made from the old file, so they go before it is replaced. If
    // opening fails, the list of streams stays empty and both Get methods return false.
    mix.reset();
    sounds.clear();
    streams.clear();
    file = std::make_unique<RecordingFile>();
    if (file->Open(path, password) != RecordingError::None) return false;
    for (const SoundSegment& segment : ListSoundSegments(*file, file->head)) streams.push_back(segment.info);
    return true;
}

int RecordingDocument::Rate() const
{
    // Needs at least one stream, which the Get methods check first.
    return outputRate > 0 ? outputRate : streams.front().sampleRate;
}

int RecordingDocument::Channels() const
{
    return outputChannels > 0 ? outputChannels : streams.front().channels;
}

bool RecordingDocument::HasLostFile() const
{
    return file && file->whole.IsLost();
}

RecordingError RecordingDocument::Fault() const
{
    // Covers all sounds read so far, not only the one just asked for. An entry is null if its
    // segment wasn't found.
    for (const auto& [stream, sound] : sounds)
        if (sound && sound->Fault() != RecordingError::None) return sound->Fault();
    return RecordingError::None;
}

std::vector<int16_t> RecordingDocument::ReadSamples(size_t stream, int64_t first, int64_t count)
{
    std::unique_ptr<SegmentSound>& sound = sounds[stream];
    if (!sound) {
        const std::vector<SoundSegment> segments = ListSoundSegments(*file, file->head);
        if (stream < segments.size())
            sound = std::make_unique<SegmentSound>(*file, segments[stream], Rate(), Channels());
    }
    std::vector<int16_t> samples = sound ? sound->Read(first, count) : std::vector<int16_t>();
    // Fills the rest with zeros, which is silence. A count of 480 with two channels gives 960
    // values.
    samples.resize(size_t(count) * Channels());
    return samples;
}

std::vector<int16_t> RecordingDocument::MixSamplesAt(int64_t first, int64_t count)
{
    if (streams.size() == 1) return ReadSamples(0, first, count);
    const auto addSounds = [this](std::span<int32_t> sums, int64_t from) {
        for (size_t stream = 0; stream < streams.size(); ++stream) {
            // The sums are interleaved, so they hold one value per channel for each sample
            // position.
            const std::vector<int16_t> samples = ReadSamples(stream, from, int64_t(sums.size()) / Channels());
            std::ranges::transform(sums, samples, sums.begin(), std::plus());
        }
    };
    // A range that doesn't start where the last one ended needs a new mix from that position.
    if (!mix || first != mixedUntil)
        mix = std::make_unique<LimitedMix>(PcmFormat{Channels(), 16, Rate()}, first, addSounds);
    mixedUntil = first + count;
    return mix->Take(count);
}

std::pair<int64_t, int64_t> RecordingDocument::SampleRange(int64_t positionMs, int64_t durationMs) const
{
    const int64_t start = std::max<int64_t>(positionMs, 0), first = start * Rate() / 1000;
    // The number is the difference of two rounded positions, so that ranges join exactly. At 44100
    // Hz, 9 ms from 0 give samples 0 to 395, and the next 1 ms gives 45 samples from 396 on.
    return {first, (start + std::max<int64_t>(durationMs, 0)) * Rate() / 1000 - first};
}

bool RecordingDocument::GetAudio(int streamIndex, int64_t positionMs, int64_t durationMs,
                                 std::vector<int16_t>& samples)
{
    samples.clear();
    if (streams.empty()) return false;
    const auto named =
        std::ranges::find_if(streams, [&](const auto& one) { return one.streamIndex == streamIndex; });
    const auto [first, count] = SampleRange(positionMs, durationMs);
    samples = ReadSamples(named == streams.end() ? 0 : named - streams.begin(), first, count);
    return Fault() == RecordingError::None;
}

bool RecordingDocument::GetMixedAudio(int64_t positionMs, int64_t durationMs, std::vector<int16_t>& samples)
{
    samples.clear();
    if (streams.empty()) return false;
    const auto [first, count] = SampleRange(positionMs, durationMs);
    samples = MixSamplesAt(first, count);
    return Fault() == RecordingError::None;
}
