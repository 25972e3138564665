// Prepares frames for pictures and samples that a caller provides in the format of a film.
#pragma once

#include "media/engine/conversionjob.h"

// Fills in the size of a picture, or the rate, the channels and the number of samples. They are those of the
// first input stream of that type. Returns false if there is none. Open the job first.
bool FillFrameDefaults(const ConversionJob& job, AVMediaType type, AVFrame& frame);

// Encodes a picture on its own as MPEG-1 video with a height of 288 pixels and 400 kbit/s. The rate is in
// frames per second. Ends the job if the picture can't be encoded.
std::vector<uint8_t> EncodeSinglePicture(const AVFrame& picture, int width, int rate);
