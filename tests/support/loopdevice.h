// A silent sound device whose output can be recorded. Other tests play on another device, so they don't
// disturb the recording.
#pragma once

#include "audio/outputdevice.h"

// The results are for WaveOutput::openDevice and WaveInput::inputDevice.
std::unique_ptr<OutputDevice> OpenLoop(const PcmFormat& format);
UINT LoopInput();

// A device that can be opened but is then removed before it plays any sound.
struct UnpluggedDevice : OutputDevice
{
    bool Write(std::vector<uint8_t>) override { return false; }
    bool SetPaused(bool) override { return true; }
    std::optional<int64_t> PlayedFrames() override { return 0; }
};
