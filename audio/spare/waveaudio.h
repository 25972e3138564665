// Sound out, sound in and WAV files in one object. Playing and recording do not touch each other.
#pragma once

#include "audio/wav/wavfiles.h"
#include "audio/waveinput.h"
#include "audio/waveoutput.h"

class WaveAudio : public WaveOutput, public WaveInput, public WavFiles
{
};
