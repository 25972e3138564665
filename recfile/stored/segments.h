// Lists the video and sound segments of a recording. Empty and damaged ones are skipped.
#pragma once

#include "recfile/recordingformat.h"
#include "recfile/stored/bytesource.h"

// Segment 0 contains uncompressed samples. Each further one contains a whole sound file.
struct SoundSegment
{
    AudioStreamInfo info;
    int64_t position = 0;
};

std::vector<VideoStreamInfo> ListVideoSegments(const ByteSource& recording, const RecordingHead& head);
// The recording's own sound comes first, followed by background music.
std::vector<SoundSegment> ListSoundSegments(const ByteSource& recording, const RecordingHead& head);
// Returns whether it is background music. In files without marks, a single sound isn't.
inline bool IsMusic(const AudioStreamInfo& sound)
{
    return sound.unused1[0];
}
inline void MarkAsMusic(AudioStreamInfo& sound, bool isMusic)
{
    sound.unused1[0] = isMusic;
}
// Returns the index of the background music or of the recording's own sound, or -1. In files without marks,
// the second sound is music.
int FindSound(const std::vector<AudioStreamInfo>& sounds, bool isMusic);
// Returns whether any of them isn't background music.
bool HasOwnSound(const std::vector<AudioStreamInfo>& sounds);

AudioStreamInfo DescribeSound(int sampleRate, int channels, int codec);
// Sets where the sound is stored: the number of its segment, and its size there in bytes. The first segment
// contains uncompressed samples, so their duration follows from the size.
void PlaceSound(AudioStreamInfo& sound, const RecordingHead& head, int segment, int64_t bytes);
// Sets everything in the header that depends on the number of frames.
void SetFrameCount(RecordingHead& head, int frames);
