#include "spare/common/sharedfile.h"

#include <gtest/gtest.h>

#include "framework/file.h"
#include "tests/support/folder.h"

TEST(SharedFile, TakesSeveralPieces)
{
    const TestFolder folder;
    const CString path = folder.path + "\\file.txt";
    ASSERT_TRUE(ReplaceWholeFile(path, "0123456789"));
    int64_t position = 2;
    EXPECT_TRUE(WriteSharedFile(path, "ab", 2, position));
    EXPECT_TRUE(WriteSharedFile(path, "cd", 2, position));
    EXPECT_EQ(6, position);
    EXPECT_TRUE(CloseSharedFile());
    EXPECT_FALSE(CloseSharedFile());
    EXPECT_EQ("01abcd6789", ReadWholeFile(path));
    EXPECT_FALSE(WriteSharedFile(folder.path + "\\missing\\file.txt", "a", 1, position));
}
