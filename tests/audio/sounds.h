// What the tests of sound share: a tone with clicks, and ways to find them again.
#pragma once

#include <gtest/gtest.h>
#include <functional>

#include "audio/spare/waveaudio.h"
#include "tests/support/folder.h"
#include "tests/support/loopdevice.h"

// A quiet tone that clicks at 500 ms, 1500 ms and so on.
AudioBlock ClickingTone(const PcmFormat& format, int milliseconds);
// The milliseconds of the clicks in a file, as FFmpeg's tool reads it.
void ExpectClicks(const CString& path, const std::vector<double>& times);
// What FFmpeg's tool decodes, in milliseconds.
double DecodedLength(const CString& path);
struct SoundTest : testing::Test
{
    CString Path(const CString& name) const { return folder.path + "\\" + name; }
    const TestFolder folder;
};
