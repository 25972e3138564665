// The silent sound device whose output can be recorded again. Programs play on another one, so only the
// tests of sound itself are heard here.
#pragma once

#include "audio/outputdevice.h"

// For WaveOutput::openDevice and WaveInput::inputDevice.
std::unique_ptr<OutputDevice> OpenLoop(const PcmFormat& format);
UINT LoopInput();
