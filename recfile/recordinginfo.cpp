/*
 * Reads the basic facts of a recording through RecordingFile, without decoding its pictures.
 * ReadRecordingInfo delivers the header and the stream lists, and ProbeRecordingInfo turns them
 * into a MediaInfo. GetRecordingLength reads only the head.
 */
#include "recfile/recordinginfo.h"

#include "common/files/paths.h"
#include "recfile/recordingfile.h"
#include "recfile/stored/segments.h"

bool ReadRecordingInfo(const CString& path, RecordingHeader& header, std::vector<AudioStreamInfo>& audio,
                       std::vector<VideoStreamInfo>& video)
{
    RecordingFile file;
    if (file.Open(path) != RecordingError::None) return false;
    header = file.head.header;
    for (VideoStreamInfo& segment : ListVideoSegments(file, file.head)) {
        // Adds the position of the recording within the file, so that the offset counts from the
        // start of the file.
        segment.dataOffset += uint32_t(file.place.position);
        video.push_back(segment);
    }
    for (const SoundSegment& segment : ListSoundSegments(file, file.head)) audio.push_back(segment.info);
    return true;
}

bool ProbeRecordingInfo(const CString& path, MediaInfo& info, std::vector<AudioStreamInfo>& audio,
                        std::vector<VideoStreamInfo>& video)
{
    RecordingHeader header;
    if (!ReadRecordingInfo(path, header, audio, video)) return false;
    info.startMs = header.startMs;
    info.sourceRangeMs = info.lengthMs = header.durationMs;
    info.formatName = WholeCharacters(GetFileExtension(path).erase(0, 1), 19);
    return true;
}

double GetRecordingLength(bool inFrames, const CString& path)
{
    RecordingFile file;
    // Other errors go on, because a protected recording can still have a readable head.
    if (file.Open(path) == RecordingError::NotARecording) return 0;
    const VideoStreamInfo& video = file.head.video;
    if (!IsUsableVideo(video)) return 0; // encrypted
    // 150 frames at 15 per second are 10000 milliseconds.
    return inFrames ? video.frameCount : video.frameCount * 1000.0 / video.frameRate;
}

int GetRecordingDuration(const CString& path)
{
    // Limits the value first, because converting a larger double to int is undefined.
    return int(std::min<double>(GetRecordingLength(false, path), INT32_MAX));
}
