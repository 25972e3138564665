// A device that plays sound: the sound card, or a replacement in tests. Use it on one thread at a time.
#pragma once

#include <windows.h>
#include <mmsystem.h>
#include <memory>
#include <optional>

#include "audio/audioblock.h"

class OutputDevice
{
public:
    virtual ~OutputDevice() = default; // drops what hasn't been played

    // Queues these frames. These three functions never wait, and return false if the device was removed.
    virtual bool Write(std::vector<uint8_t> frames) = 0;
    virtual bool SetPaused(bool paused) = 0;
    virtual std::optional<int64_t> PlayedFrames() = 0;
};

// Returns null if there is no device, or none that supports this format.
std::unique_ptr<OutputDevice> OpenSoundCard(const PcmFormat& format, UINT device = WAVE_MAPPER);

WAVEFORMATEX WaveFormatOf(const PcmFormat& format);
