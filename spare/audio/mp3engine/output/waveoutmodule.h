// The output modules that play on the sound card.
#pragma once

#include <atomic>

#include "audio/waveoutput.h"
#include "spare/audio/mp3engine/output/outputmodule.h"

class PlayingPriority;

// Play waits while the device still has enough samples.
class WaveOutModule : public OutputModule
{
public:
    bool Init(const CString&) override;
    bool Config(PcmFormat& format) override;
    bool Play(const FixedSound& sound, AudioStatistics& statistics) override;
    bool Stop(bool flush) override;
    bool Finish() override;

protected:
    // Plays what is left in the previous format first. After a failure, nothing can be played.
    bool Open(const PcmFormat& format);

    WaveOutput output;

private:
    virtual bool Fail();
    bool Send();
    bool Drain();

    AudioBlock piece;             // has the device's format
    std::vector<uint8_t> samples; // collected for the next piece
    PcmConverter converter;
    std::shared_ptr<PlayingPriority> priority;
};

// An older form. It refuses a number of bits that can't be played, instead of choosing another one, and
// doesn't describe errors.
class PcmWaveOutput : public WaveOutModule
{
public:
    PcmWaveOutput() { current = this; }
    ~PcmWaveOutput() override;
    // Returns the object that was created last, or null if it doesn't exist any more.
    static PcmWaveOutput* Current() { return current; }

    bool Config(PcmFormat& format) override { return Open(format); }

private:
    bool Fail() override { return false; }

    static inline std::atomic<PcmWaveOutput*> current = nullptr;
};
