#include <gtest/gtest.h>

#include "media/engine/ffmpeg.h"
#include "tests/support/media.h"

TEST(Libraries, StartOnceForTheProcess)
{
    EXPECT_EQ(0, InitFFmpegLibraries(MediaFolder()));
    EXPECT_EQ(0, InitFFmpegLibraries("C:\\nowhere")) << "a later call changes nothing";
    EXPECT_EQ("", FFmpegLibraryFault());
    EXPECT_EQ(LIBAVCODEC_VERSION_INT, avcodec_version());
}
