// One sound in memory, to be played or mixed with another. The results are 1, or 0 after a failure.
#pragma once

#include "audio/waveoutput.h"
#include "framework/text.h"

class WavClip
{
public:
    // Of a file that is cut off it takes what is there.
    int Load(const CString& path);
    int Save(const CString& path) const;
    void Close();

    // From the start, or on from a pause.
    int Play();
    void Pause() { output.Pause(); }
    void Stop() { output.Stop(); }
    bool IsStopped() { return output.IsFinished(); }

    // By the rule of MixSamples. Both clips must be stopped and have sound of one format.
    int MixFrom(WavClip& other);

    PcmFormat format;
    std::vector<uint8_t> data; // the channels in turn

private:
    WaveOutput output;
};
