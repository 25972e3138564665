// Tests the test clip itself, because many other tests rely on it.
#include "tests/support/testclip.h"

#include <gmock/gmock.h>

#include "tests/support/folder.h"

using namespace testing;

TEST(Clip, IsTheSameInFilesAndInMemory)
{
    const TestFolder folder;
    const CString path = folder.path + "\\clip.mp4";
    ASSERT_TRUE((TestClip{.seconds = 2, .rate = "2", .firstNumber = 70000}.Write(path)));
    // Two seconds with two pictures each give four numbers. They lie above 65535, so 16 bits would
    // not be enough for them.
    EXPECT_THAT(FrameNumbers(path), ElementsAre(70000, 70001, 70002, 70003));
    EXPECT_EQ(FrameNumber(TestClipPicture(70001, 333, 77).data(), 333, 77), 70001);
    // A blank picture carries no number, which is reported as -1.
    EXPECT_EQ(FrameNumber(std::vector<uint32_t>(400).data(), 40, 10), -1);

    // One click is expected in the middle of each second.
    const auto clicks = ElementsAre(DoubleNear(500, 1), DoubleNear(1500, 1));
    EXPECT_THAT(ClickTimes(path), clicks);
    EXPECT_THAT(ClickTimes(TestClipSound(22050, 2, 2000), 22050, 2), clicks);
}
