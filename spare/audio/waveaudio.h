// Plays, records, and reads and writes WAV files. Playing and recording are independent.
#pragma once

#include "audio/wav/wavclip.h"
#include "audio/wav/wavfiles.h"
#include "audio/waveinput.h"
#include "audio/waveoutput.h"

class WaveAudio : public WaveOutput, public WaveInput, public WavFiles
{
public:
    // Writes only the header for the block's frames, and the caller appends the samples. The header has 48
    // bytes; readers take the last four for sound.
    static int SaveWavFile(const CString& path, const AudioBlock& block);
    // Creates the file if it is missing or empty.
    static int AppendWavData(const CString& path, const AudioBlock& block);
    // Writes only the samples to the target, without a header. The block gets their format and number.
    // Returns 0 if the source is no complete WAV file or the target can't be written.
    static int ExtractWavData(const CString& source, const CString& target, AudioBlock& block);
};

// Mixes the other clip into this one like MixSamples. Both clips must be stopped and have the same format.
// Returns 1, or 0 if that is not so.
int MixClips(WavClip& clip, WavClip& other);
