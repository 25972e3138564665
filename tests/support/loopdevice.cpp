/*
 * Finds both ends of a loopback sound device by name: the output "Loop" and the input that records
 * it. If one is missing, a test failure is recorded and the caller gets null or WAVE_MAPPER.
 */
#include "tests/support/loopdevice.h"

#include <gtest/gtest.h>

#include "audio/waveinput.h"
#include "framework/wide.h"

std::unique_ptr<OutputDevice> OpenLoop(const PcmFormat& format)
{
    WAVEOUTCAPSW description{};
    for (UINT device = 0; device < waveOutGetNumDevs(); ++device)
        if (!waveOutGetDevCapsW(device, &description, sizeof description) &&
            Narrow(description.szPname) == "Loop")
            return OpenSoundCard(format, device);
    ADD_FAILURE() << "There is no device \"Loop\".";
    return nullptr;
}

UINT LoopInput()
{
    const UINT device = WaveInput::FindInputDevice("Monitor of Loop");
    EXPECT_NE(WAVE_MAPPER, device) << testing::PrintToString(WaveInput::ListInputDevices());
    return device;
}
