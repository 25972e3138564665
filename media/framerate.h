// Restores frame rates that were rounded.
#pragma once

#include "media/engine/ffmpeg.h"

// Returns 30000/1001 for 29.97, for example.
AVRational ExactFrameRate(double rate);
