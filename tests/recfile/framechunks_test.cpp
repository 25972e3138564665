#include "spare/recfile/framechunks.h"

#include <gtest/gtest.h>

#include "framework/file.h"
#include "tests/support/folder.h"
#include "tests/support/testrecording.h"

TEST(FrameChunks, ContainTheStoredDataOfAFrame)
{
    const TestFolder folder;
    const CString path = folder.path + "\\a.wqz", target = folder.path + "\\chunk";
    ASSERT_TRUE(TestRecording({.seconds = 1, .cursor = LoadCursorW(nullptr, IDC_ARROW)}).Write(path));
    const std::optional<FrameChunk> key = ReadFrameChunk(path, 0);
    ASSERT_TRUE(key);
    EXPECT_GE(key->marks.cursor.shape, 0);
    EXPECT_TRUE(ExtractFrameChunk(path, 0, target));
    EXPECT_EQ(ReadWholeFile(target), key->packed);
    EXPECT_TRUE(key->packed.starts_with("\x78")) << "zlib";
    EXPECT_FALSE(ReadFrameChunk(path, 25));
    EXPECT_FALSE(ExtractFrameChunk(target, 0, path));
}
