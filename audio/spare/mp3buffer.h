// From MP3 bytes in memory back to samples, through the FFmpeg libraries.
#pragma once

#include <cstdint>
#include <span>

#include "framework/text.h"

// Up to so many microseconds from the start, in 16 bits with the channels in turn. 0, or -1 when nothing
// could be decoded. No file stays in the folder.
int DecodeMp3Buffer(std::span<const uint8_t> mp3, const CString& tempFolder, int sampleRate, int channels,
                    int64_t microseconds, std::vector<int16_t>& samples, int64_t& deliveredMilliseconds);
