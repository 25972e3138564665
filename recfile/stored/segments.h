// The video and sound segments of a recording. Empty and damaged ones are left out.
#pragma once

#include "recfile/recordingformat.h"
#include "recfile/stored/bytesource.h"

// Segment 0 holds bare samples, each further one a whole sound file.
struct SoundSegment
{
    AudioStreamInfo info;
    int64_t position = 0;
};

std::vector<VideoStreamInfo> ListVideoSegments(const ByteSource& recording, const RecordingHead& head);
// The recording's own sound is the first; a second one is background music, and so is one that says it.
std::vector<SoundSegment> ListSoundSegments(const ByteSource& recording, const RecordingHead& head);
// Marked as background music. Older files have no such mark: there, the only sound is the recording's own.
inline bool IsMusic(const AudioStreamInfo& sound)
{
    return sound.unused1[0];
}
inline void MarkAsMusic(AudioStreamInfo& sound, bool isMusic)
{
    sound.unused1[0] = isMusic;
}
// Whether any of them is not background music.
bool HasOwnSound(const std::vector<AudioStreamInfo>& sounds);

AudioStreamInfo DescribeSound(int sampleRate, int channels, int codec);
// Gives a segment its number and its length. Of bare samples the duration follows from it.
void PlaceSound(AudioStreamInfo& sound, const RecordingHead& head, int segment, int64_t bytes);
// Sets everything in the head that follows from the number of frames.
void SetFrameCount(RecordingHead& head, int frames);
