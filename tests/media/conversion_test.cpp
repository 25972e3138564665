#include <gtest/gtest.h>

#include "media/engine/conversionengine.h"
#include "tests/support/folder.h"
#include "tests/support/media.h"

namespace {

TEST(Conversion, WritesWhatTheCommandLineSays)
{
    const TestFolder folder;
    const CString source = folder.path + "\\source.mp4", target = folder.path + "\\target.mp4";
    ASSERT_EQ(0, RunFFmpeg("-f lavfi -i testsrc2=s=320x240:r=25:d=2 -f lavfi -i sine=d=2 " + source));
    ConversionEngine engine;
    EXPECT_EQ(0, engine.Main({"-y", "-i", source, "-s", "160x120", target})) << engine.Message();
    EXPECT_EQ(160, ProbeNumber(target, "v", "stream=width"));
    EXPECT_EQ(50, ProbeNumber(target, "v", "stream=nb_read_frames"));
}

} // namespace
