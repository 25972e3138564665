// Plays, records, and reads and writes WAV files. Playing and recording are independent.
#pragma once

#include "audio/wav/wavfiles.h"
#include "audio/waveinput.h"
#include "audio/waveoutput.h"

class WaveAudio : public WaveOutput, public WaveInput, public WavFiles
{
};
