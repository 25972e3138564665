#include "recfile/recordingdocument.h"

#include <algorithm>

#include "audio/samples.h"
#include "recfile/recordingfile.h"
#include "recfile/segmentsound.h"

RecordingDocument::RecordingDocument() = default;
RecordingDocument::~RecordingDocument() = default;

bool RecordingDocument::Open(const CString& path, const CString& password)
{
    sounds.clear();
    streams.clear();
    file = std::make_unique<RecordingFile>();
    if (file->Open(path, password) != RecordingError::None) return false;
    for (const SoundSegment& segment : ListSoundSegments(*file, file->head)) streams.push_back(segment.info);
    return true;
}

int RecordingDocument::Rate() const
{
    return outputRate > 0 ? outputRate : streams.front().sampleRate;
}

int RecordingDocument::Channels() const
{
    return outputChannels > 0 ? outputChannels : streams.front().channels;
}

RecordingError RecordingDocument::Fault() const
{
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
    samples.resize(size_t(count) * Channels());
    return samples;
}

std::vector<int16_t> RecordingDocument::MixSamplesAt(int64_t first, int64_t count)
{
    std::vector<int16_t> mix = ReadSamples(0, first, count);
    for (size_t stream = 1; stream < streams.size(); ++stream)
        MixSamples(mix, ReadSamples(stream, first, count));
    return mix;
}

std::pair<int64_t, int64_t> RecordingDocument::SampleRange(int64_t positionMs, int64_t durationMs) const
{
    const int64_t start = std::max<int64_t>(positionMs, 0), first = start * Rate() / 1000;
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
