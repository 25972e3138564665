/*
 * Delivers the samples of one sound segment in the rate and channels that the caller asked for.
 * The constructor decides whether something has to decode the segment, and Read then takes one of
 * four ways: the system's MP3 decoder, FFmpeg, the stored samples as they are, or the stored
 * samples after a conversion. Both decoders see the segment as a file of its own, which AsFile
 * makes up from the source. A failure is kept in `fault` and ends all further reading, so callers
 * must look at Fault to tell a failure from the end.
 */
#include "recfile/segmentsound.h"

#include "audio/mp3/systemmp3sound.h"
#include "audio/samples.h"
#include "audio/wav/wavlayout.h"
#include "media/engine/input/soundaccess.h"

SegmentSound::SegmentSound(const ByteSource& source, const SoundSegment& segment, int rate, int channels)
    : source(source), segment(segment), rate(rate), channels(channels)
{
    const AudioStreamInfo& info = segment.info;
    // Sound of segment 0 that has the wanted format already needs no decoder, because Read copies
    // it from the source.
    if (info.segment > 0 || info.sampleRate != rate || info.channels != channels) OpenDecoder();
}

// Defined here because the header only declares the two decoder classes, and their unique pointers
// need the complete types to delete them.
SegmentSound::~SegmentSound() = default;

// Uncompressed samples get the header of a WAV file.
EmbeddedFile SegmentSound::AsFile()
{
    const AudioStreamInfo& info = segment.info;
    CString header;
    if (info.segment == 0) header = BytesOf(WavHeader({info.channels, 16, info.sampleRate}, info.dataBytes));
    const int64_t headerBytes = std::ssize(header);
    return {info.codecKind == Mp3Sound ? "sound.mp3" : "sound.wav", headerBytes + info.dataBytes,
            [this, header, headerBytes](int64_t position, void* buffer, size_t count) {
                char* target = static_cast<char*>(buffer);
                // A read can start in the header and end in the samples. With a header of 44
                // bytes, 100 bytes from position 40 would be 4 from the header and 96 from the
                // start of the segment.
                if (position < headerBytes) {
                    const size_t copied = header.copy(target, count, size_t(position));
                    position += int64_t(copied);
                    target += copied;
                    count -= copied;
                }
                const bool isRead =
                    source.Read(segment.position + position - headerBytes, target, int64_t(count));
                // Otherwise, the decoder would take it for the end of the sound.
                if (!isRead) fault = RecordingError::NotARecording;
                return isRead;
            }};
}

void SegmentSound::OpenDecoder()
{
    // An incomplete sound would look like a shorter one.
    if (!source.Holds(segment.position, segment.info.dataBytes)) {
        fault = RecordingError::NotARecording;
        return;
    }
    // Self-playing files have no FFmpeg libraries.
    const bool isMp3 = segment.info.codecKind == Mp3Sound;
    // Without FFmpeg, MP3 goes to the system's decoder. Uncompressed sound then gets no decoder at
    // all, and Read converts it itself.
    if ((isMp3 || segment.info.segment == 0) && InitFFmpegLibraries() != 0) {
        if (isMp3) plainMp3 = std::make_unique<SystemMp3Sound>(AsFile(), rate, channels);
        return;
    }
    decoder = std::make_unique<SoundAccess>();
    if (decoder->OpenInput(AsFile(), rate, channels) < 0) fault = RecordingError::NotARecording;
}

std::vector<int16_t> SegmentSound::Read(int64_t first, int64_t count)
{
    if (fault != RecordingError::None) return {};
    if (plainMp3 || decoder) {
        const std::vector<int16_t> samples = plainMp3 ? plainMp3->Read(first, count) : Decode(first, count);
        // If nothing can be decoded, that is an error and not silence.
        if (samples.empty() && first == 0 && count > 0) fault = RecordingError::NotARecording;
        return samples;
    }
    const AudioStreamInfo& info = segment.info;
    if (info.sampleRate == rate && info.channels == channels) return ReadStored(first, count);
    // Reads a little more than the range, so that the conversion has the neighbours of its first
    // and last frame. For frames 100 to 200 at 48000 Hz from a sound with 44100 Hz, it reads the
    // stored frames 90 to 186.
    const int64_t end = first + count, from = std::max<int64_t>(first * info.sampleRate / rate - 1, 0);
    const std::vector<int16_t> stored = ReadStored(from, end * info.sampleRate / rate + 3 - from);
    return Converted({{info.channels, 16, info.sampleRate}, from, stored}, rate, channels, first, end);
}

std::vector<int16_t> SegmentSound::ReadStored(int64_t first, int64_t count)
{
    const int frameBytes = 2 * segment.info.channels;
    // A range behind the end becomes empty, which is no failure. The division drops an incomplete
    // last frame.
    count = std::clamp<int64_t>(segment.info.dataBytes / frameBytes - first, 0, count);
    std::vector<int16_t> samples(size_t(count) * segment.info.channels);
    if (count == 0 || source.Read(segment.position + first * frameBytes, samples.data(), count * frameBytes))
        return samples;
    fault = RecordingError::NotARecording;
    return {};
}

std::vector<int16_t> SegmentSound::Decode(int64_t first, int64_t count)
{
    // Seeks only if the range doesn't continue the last one. Otherwise, the samples left in
    // `ahead` are the next ones, and a seek would throw them away.
    if (first != next) {
        ahead.clear();
        decoder->SeekDecode(first * 1'000'000 / rate);
    }
    next = first + count;
    const size_t wanted = size_t(count) * channels;
    for (std::vector<int16_t> piece; ahead.size() < wanted;
         ahead.insert(ahead.end(), piece.begin(), piece.end())) {
        const int result = decoder->DecodeAudioRange(-1, 100'000, piece);
        // The end of the sound is no failure. The caller then gets fewer samples than it asked
        // for.
        if (result < 0 && result != AVERROR_EOF) fault = RecordingError::NotARecording;
        if (piece.empty()) break;
    }
    const auto end = ahead.begin() + std::min(wanted, ahead.size());
    std::vector<int16_t> samples(ahead.begin(), end);
    ahead.erase(ahead.begin(), end);
    return samples;
}

bool SegmentSound::ReadAll(const std::function<bool(std::string_view)>& take)
{
    // Reads one second at a time. The function may have received some parts already when a later
    // failure makes the result false.
    for (int64_t first = 0;; first += rate) {
        const std::vector<int16_t> samples = Read(first, rate);
        if (samples.empty()) return first > 0 && fault == RecordingError::None;
        if (!take({reinterpret_cast<const char*>(samples.data()), samples.size() * 2})) return false;
    }
}
