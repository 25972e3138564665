// Helpers for the tests of sound: a tone with clicks, and functions that find the clicks.
#pragma once

#include <gtest/gtest.h>
#include <functional>

#include "spare/audio/waveaudio.h"
#include "tests/support/folder.h"
#include "tests/support/loopdevice.h"

// Returns a quiet tone with clicks at 500 ms, 1500 ms and so on.
AudioBlock ClickingTone(const PcmFormat& format, int milliseconds);
// Expects clicks at these milliseconds of a file, which is decoded with FFmpeg's tool.
void ExpectClicks(const CString& path, const std::vector<double>& times);
// Returns the milliseconds of sound that FFmpeg's tool decodes.
double DecodedLength(const CString& path);
struct SoundTest : testing::Test
{
    CString Path(const CString& name) const { return folder.path + "\\" + name; }
    const TestFolder folder;
};
