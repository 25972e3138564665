// A sound in memory that can be played or mixed with another one. The functions return 1, or 0 after a
// failure.
#pragma once

#include "audio/waveoutput.h"
#include "framework/text.h"

class WavClip
{
public:
    // Loads what exists of a truncated file.
    int Load(const CString& path);
    int Save(const CString& path) const;
    void Close();

    // Plays from the start, or continues after a pause.
    int Play();
    void Pause() { output.Pause(); }
    void Stop() { output.Stop(); }
    bool IsStopped() { return output.IsFinished(); }

    PcmFormat format;
    std::vector<uint8_t> data; // interleaved

private:
    WaveOutput output;
};
