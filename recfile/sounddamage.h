// Finds damage in the MP3 sounds of a recording. Their frames have no checksums, and decoders skip what they
// can't read, so without this nobody would notice that speech is missing.
#pragma once

#include <stop_token>

#include "recfile/recordingfile.h"
#include "recfile/stored/segments.h"

// Returns the name under which FFmpeg reads this sound of the recording at the path.
CString NameOfSound(const RecordingFile& file, const CString& path, const SoundSegment& sound);

// Decodes the sounds between these times in milliseconds. Single changed bytes may go unnoticed.
bool IsSoundDamaged(const CString& recording, const std::stop_token& stop, int64_t fromMs = 0,
                    int64_t toMs = INT64_MAX);
