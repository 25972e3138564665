#include <gtest/gtest.h>

#include "audio/captureparams.h"
#include "recfile/recordingwriter.h"
#include "tests/support/folder.h"
#include "tests/support/testclip.h"

// The writer's threads are stopped while they wait. Sometimes, one of them used to miss the stop request.
TEST(Closing, ClosingARecordingNeverHangs)
{
    const TestFolder folder;
    for (int round = 0; round < 150; ++round) {
        RecordingWriter writer;
        ASSERT_TRUE(
            writer.Open({.outputPath = folder.path + "\\a.wqz", .frameRate = 10, .width = 40, .height = 20}));
        for (int frame = 0; frame < 10; ++frame)
            writer.AddFrame(TestClipPicture(frame, 40, 20).data(), 40 * 4);
        ASSERT_TRUE(writer.Close());
    }
}
