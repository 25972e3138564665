// Where played sound goes: the sound card, or what a test puts in its place. One thread at a time calls it.
#pragma once

#include <windows.h>
#include <mmsystem.h>
#include <memory>
#include <optional>

#include "audio/audioblock.h"

class OutputDevice
{
public:
    virtual ~OutputDevice() = default; // drops what is not played yet

    // Plays these frames behind those before. None of the three waits; they fail when the device is gone.
    virtual bool Write(std::vector<uint8_t> frames) = 0;
    virtual bool SetPaused(bool paused) = 0;
    virtual std::optional<int64_t> PlayedFrames() = 0;
};

// Null when there is none, or none for this format.
std::unique_ptr<OutputDevice> OpenSoundCard(const PcmFormat& format, UINT device = WAVE_MAPPER);

WAVEFORMATEX WaveFormatOf(const PcmFormat& format);
