/*
 * Walks through the segments of a recording and fills in the stream descriptions. The first video
 * and the first sound are described in the head, while each further one is a description directly
 * followed by its data, so its size leads to the next. The list ends where a description can't be
 * read or would reach into the following area. Unusable segments are left out, but the walk
 * continues behind them.
 */
#include "recfile/stored/segments.h"

#include <algorithm>

namespace {

constexpr int MaxSegments = 64;

int VideoCount(const RecordingHead& head)
{
    // At least 1, because the head itself describes video 0. The limit bounds the loops if the
    // count is damaged.
    return std::clamp(int(head.header.videoCount), 1, MaxSegments);
}

int32_t LengthMs(int frames, float rate)
{
    return int32_t(std::min<int64_t>(ConvertRecordingTime(frames, false, rate), INT32_MAX));
}

bool IsUsableSound(const AudioStreamInfo& sound)
{
    return sound.dataBytes > 0 && sound.sampleRate >= 1000 && sound.sampleRate <= 384000 &&
           (sound.channels == 1 || sound.channels == 2) && (sound.segment > 0 || sound.bits == 16);
}

} // namespace

std::vector<VideoStreamInfo> ListVideoSegments(const ByteSource& recording, const RecordingHead& head)
{
    std::vector<VideoStreamInfo> segments;
    VideoStreamInfo video = head.video;
    int64_t position = VideoDataPosition, next = FurtherVideoPosition(head);
    for (int number = 0; number < VideoCount(head); ++number) {
        if (number > 0) {
            position = next + sizeof video;
            if (position > FurtherAudioPosition(head) || !recording.Read(next, &video, sizeof video)) break;
            next = position + video.dataBytes;
        }
        // The number counts skipped segments too: if segment 1 of three is empty, the list
        // contains 0 and 2.
        video.segment = video.streamIndex = number;
        video.dataOffset = uint32_t(position);
        if (IsUsableVideo(video) && video.frameCount > 0) segments.push_back(video);
    }
    return segments;
}

std::vector<SoundSegment> ListSoundSegments(const ByteSource& recording, const RecordingHead& head)
{
    std::vector<SoundSegment> segments;
    SoundSegment sound{head.audio, SoundPosition(head)};
    int64_t next = FurtherAudioPosition(head);
    for (int number = 0; number < std::min(int(head.header.audioCount), MaxSegments); ++number) {
        if (number > 0) {
            sound.position = next + sizeof sound.info;
            if (sound.position > BlocksPosition(head) ||
                !recording.Read(next, &sound.info, sizeof sound.info))
                break;
            // Must happen before PlaceSound, which replaces the claimed size by the bytes that are
            // really there.
            next = sound.position + sound.info.dataBytes;
        }
        const int64_t there = std::clamp<int64_t>(recording.Size() - sound.position, 0, sound.info.dataBytes);
        PlaceSound(sound.info, head, number, there);
        // Sound that is longer than the pictures is cut.
        float most = float(LengthMs(head.video.frameCount, head.video.frameRate)) / 1000;
        constexpr float fewestMp3Bytes = 1000; // in a second
        if (sound.info.codecKind == Mp3Sound) most = std::min(most, 1 + float(there) / fewestMp3Bytes);
        // Written as a negation so that NaN is replaced too, like zero, negative and too long
        // durations.
        if (!(sound.info.duration > 0 && sound.info.duration < most)) sound.info.duration = most;
        if (IsUsableSound(sound.info)) segments.push_back(sound);
    }
    return segments;
}

// The flag also serves as the index of the music: 1 behind an own sound, otherwise 0. A single own
// sound gives 1 < 1, so there is no music, and an empty list gives -1 for both kinds.
int FindSound(const std::vector<AudioStreamInfo>& sounds, bool isMusic)
{
    const bool startsWithOwn = !sounds.empty() && !IsMusic(sounds.front());
    if (!isMusic) return startsWithOwn ? 0 : -1;
    return startsWithOwn < sounds.size() ? startsWithOwn : -1;
}

bool HasOwnSound(const std::vector<AudioStreamInfo>& sounds)
{
    return !std::ranges::all_of(sounds, IsMusic);
}

AudioStreamInfo DescribeSound(int sampleRate, int channels, int codec)
{
    return {
        .sampleRate = sampleRate, .bits = 16, .channels = channels, .sampleFormat = 1, .codecKind = codec};
}

// Sounds are numbered after the videos: with two videos, sound 0 becomes stream 2. For segment 0,
// 352800 bytes of stereo at 44100 Hz are 352800 / 2 / 2 / 44100 = 2 seconds. Further segments keep
// their own codec and duration.
void PlaceSound(AudioStreamInfo& sound, const RecordingHead& head, int segment, int64_t bytes)
{
    sound.segment = segment;
    sound.streamIndex = segment + VideoCount(head);
    sound.dataBytes = uint32_t(bytes);
    if (segment > 0 || sound.sampleRate <= 0 || sound.channels <= 0) return;
    sound.codecKind = PcmSound;
    sound.duration = float(double(bytes) / 2 / sound.channels / sound.sampleRate);
}

// The frame rate must be set before, because the duration is calculated from it.
void SetFrameCount(RecordingHead& head, int frames)
{
    head.video.frameCount = frames;
    head.header.durationMs = head.video.endMs = LengthMs(frames, head.video.frameRate);
}
