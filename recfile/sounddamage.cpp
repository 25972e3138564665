/*
 * Lets FFmpeg decode the MP3 segments where they lie in the recording, and stops at the first
 * damaged one. If the recording doesn't open, the result is false as well.
 */
#include "recfile/sounddamage.h"

#include <algorithm>

#include "media/damagesearch.h"

CString NameOfSound(const RecordingFile& file, const CString& path, const SoundSegment& sound)
{
    // Segment positions count from the start of the recording, which needn't be the start of the
    // file.
    const int64_t start = file.place.position + sound.position;
    return "subfile,,start," + std::to_string(start) + ",end," +
           std::to_string(start + sound.info.dataBytes) + ",,:file:" + path;
}

bool IsSoundDamaged(const CString& recording, const std::stop_token& stop, int64_t fromMs, int64_t toMs)
{
    RecordingFile file;
    if (file.Open(recording) != RecordingError::None) return false;
    return std::ranges::any_of(ListSoundSegments(file, file.head), [&](const SoundSegment& sound) {
        // The pictures may go on for years after the sound.
        const int64_t endMs = std::min(toMs, int64_t(sound.info.duration * 1000) + 1000);
        return sound.info.codecKind == Mp3Sound && fromMs < endMs &&
               IsFilmDamaged(NameOfSound(file, recording, sound), stop, fromMs, endMs);
    });
}
