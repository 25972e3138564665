// Cuts and joins MP3 data between frames, without encoding it again. Times are accurate to one frame. Nothing
// here needs Windows.
#pragma once

#include <cstdint>
#include <span>
#include <vector>

// Returns the frames from `startSeconds` to `endSeconds`, including those that contain these times, without
// tags. An end of 0 or less stands for the end of the file.
std::vector<uint8_t> CutMp3(std::span<const uint8_t> file, double startSeconds, double endSeconds);

// Inserts the frames of the piece at that time, or at the end if the time is 0 or less. Keeps the tags of the
// target and drops those of the piece. Returns nothing if one of them has no frames, or if their rates or
// channels differ.
std::vector<uint8_t> SpliceMp3(std::span<const uint8_t> target, std::span<const uint8_t> piece,
                               double seconds);
