// Decodes MP3 data in memory with the FFmpeg libraries.
#pragma once

#include <cstdint>
#include <span>

#include "framework/text.h"

// Returns up to that many microseconds from the start as interleaved 16-bit samples. The result is 0, or -1
// if nothing could be decoded. Temporary files are deleted.
int DecodeMp3Buffer(std::span<const uint8_t> mp3, const CString& tempFolder, int sampleRate, int channels,
                    int64_t microseconds, std::vector<int16_t>& samples, int64_t& deliveredMilliseconds);
