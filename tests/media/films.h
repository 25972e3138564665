// Sample films, made once for the tests of a suite, and short descriptions of what came out.
#pragma once

#include <gtest/gtest.h>

#include "media/engine/conversionengine.h"
#include "tests/support/folder.h"

struct Films
{
    Films();

    TestFolder folder;
    // 2 seconds: H.264 in 320x240 with 25 pictures a second, AAC in stereo with 44100 samples.
    CString film = folder.path + "\\film.mp4";
    // 1 second: Motion JPEG in 160x120 with 10 pictures a second, MP3 in mono with 22050 samples.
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

// "h264 320x240 50, aac 44100 2": codec, size and number of pictures, or codec, rate and channels.
CString Describe(const CString& path);
