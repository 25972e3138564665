// Cuts and joins MP3 in memory, between frames and without encoding it again. Times are those of the sound,
// and hold to one frame. Nothing here needs Windows.
#pragma once

#include <cstdint>
#include <span>
#include <vector>

// The frames from the one that holds the start up to the one that holds the end, without tags; an end that is
// not above 0 is that of the file.
std::vector<uint8_t> CutMp3(std::span<const uint8_t> file, double startSeconds, double endSeconds);

// The target with the frames of the piece at that time, or at its end when the time is not above 0. The
// target's tags stay, those of the piece are left out. Empty when one of the two has no frames, and when they
// differ in rate or channels.
std::vector<uint8_t> SpliceMp3(std::span<const uint8_t> target, std::span<const uint8_t> piece,
                               double seconds);
