// Cuts and joins MP3 files by the rules of mp3splicing.h. The edits give 1, or 0 and leave the target as it
// was.
#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "framework/text.h"

// An end that is not above 0 is that of the file. Empty after a failure.
std::vector<uint8_t> ReadMp3Range(const CString& path, double startSeconds, double endSeconds);

// A time that is not above 0 is the end of the target.
int InsertMp3DataAt(std::span<const uint8_t> piece, const CString& path, double seconds);
int InsertMp3FileAt(const CString& source, const CString& target, double seconds);
// A missing or empty target becomes a copy.
int AppendMp3File(const CString& source, const CString& target);
