// Cuts and joins MP3 files, as described in mp3splicing.h. The functions that change a file return 1, or 0
// and leave it unchanged.
#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "framework/text.h"

// An end of 0 or less stands for the end of the file. Returns nothing after a failure.
std::vector<uint8_t> ReadMp3Range(const CString& path, double startSeconds, double endSeconds);
// Does the same with an open file and closes it.
std::vector<uint8_t> ReadMp3RangeFrom(int descriptor, double startSeconds, double endSeconds);

// A time of 0 or less stands for the end of the target.
int InsertMp3DataAt(std::span<const uint8_t> piece, const CString& path, double seconds);
int InsertMp3FileAt(const CString& source, const CString& target, double seconds);
int AppendMp3Data(std::span<const uint8_t> piece, const CString& path);
// If the target is missing or empty, it becomes a copy of the source.
int AppendMp3File(const CString& source, const CString& target);
// Appends the range to the target, together with the tags of the source. Returns the size of the range in
// bytes, or 0 after a failure.
int64_t CopyMp3FramesRange(const CString& source, double startSeconds, double endSeconds,
                           const CString& target);

// Returns how many bytes come before that time. A negative time stands for the end, without a tag. Returns -1
// after a failure.
int64_t Mp3ByteOffsetAt(const CString& path, double seconds);
int64_t Mp3BytesPerSecond(const CString& path);
// Returns the length in whole seconds.
int ProbeMp3File(const CString& path);
