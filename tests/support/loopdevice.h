// The silent sound device whose output can be recorded again. Programs play on another one, so only the
// tests of sound itself are heard here.
#pragma once

#include "audio/outputdevice.h"

// For WaveOutput::openDevice and WaveInput::inputDevice.
std::unique_ptr<OutputDevice> OpenLoop(const PcmFormat& format);
UINT LoopInput();

// One that opens, and is gone before its first sound.
struct UnpluggedDevice : OutputDevice
{
    bool Write(std::vector<uint8_t>) override { return false; }
    bool SetPaused(bool) override { return true; }
    std::optional<int64_t> PlayedFrames() override { return 0; }
};
