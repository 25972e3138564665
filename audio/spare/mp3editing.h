// Cuts and joins MP3 files by the rules of mp3splicing.h. The edits give 1, or 0 and leave the target as it
// was.
#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "framework/text.h"

// An end that is not above 0 is that of the file. Empty after a failure.
std::vector<uint8_t> ReadMp3Range(const CString& path, double startSeconds, double endSeconds);
// The same of an open file, which is closed.
std::vector<uint8_t> ReadMp3RangeFrom(int descriptor, double startSeconds, double endSeconds);

// A time that is not above 0 is the end of the target.
int InsertMp3DataAt(std::span<const uint8_t> piece, const CString& path, double seconds);
int InsertMp3FileAt(const CString& source, const CString& target, double seconds);
int AppendMp3Data(std::span<const uint8_t> piece, const CString& path);
// A missing or empty target becomes a copy.
int AppendMp3File(const CString& source, const CString& target);
// Adds the range to the target with the source's tags around it. Returns the bytes of the range, 0 after a
// failure.
int64_t CopyMp3FramesRange(const CString& source, double startSeconds, double endSeconds,
                           const CString& target);

// How many bytes lie before that time; before the end, without a tag there, for a negative one. -1 after a
// failure.
int64_t Mp3ByteOffsetAt(const CString& path, double seconds);
int64_t Mp3BytesPerSecond(const CString& path);
// The length in whole seconds.
int ProbeMp3File(const CString& path);
