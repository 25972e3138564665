// What a frame rate that was rounded means.
#pragma once

#include "media/engine/ffmpeg.h"

// 29.97 is short for 30000/1001.
AVRational ExactFrameRate(double rate);
