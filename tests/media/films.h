// Sample films, which are created once for all tests of a suite, and short descriptions of the results.
#pragma once

#include <gtest/gtest.h>

#include "media/engine/conversionengine.h"
#include "tests/support/folder.h"

struct Films
{
    Films();

    TestFolder folder;
    // 2 seconds: H.264 with 320x240 pixels and 25 frames per second, AAC in stereo with 44100 Hz.
    CString film = folder.path + "\\film.mp4";
    // 1 second: Motion JPEG with 160x120 pixels and 10 frames per second, MP3 in mono with 22050 Hz.
    CString clip = folder.path + "\\clip.mov";
};

class FilmTest : public testing::Test
{
protected:
    static void SetUpTestSuite() { films = std::make_unique<Films>(); }
    static void TearDownTestSuite() { films.reset(); }

    static inline std::unique_ptr<Films> films;
    TestFolder folder;
    ConversionEngine engine;
};

// Returns the codec, the size and the number of pictures, then the codec, the rate and the channels of the
// sound: "h264 320x240 50, aac 44100 2".
CString Describe(const CString& path);
