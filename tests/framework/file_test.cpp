#include "framework/file.h"

#include <gtest/gtest.h>

#include "common/files/folders.h"
#include "framework/filedraft.h"
#include "framework/thread.h"
#include "framework/wide.h"
#include "tests/support/flushes.h"
#include "tests/support/folder.h"

TEST(File, AnyNameAndAnyLength)
{
    const TestFolder folder;
    CString path = folder.path;
    while (path.size() < 400) {
        path += "\\教程 Übung";
        ASSERT_TRUE(CreateDirectoryW(WidePath(path).c_str(), nullptr)) << path;
    }
    path += "\\данные.txt";
    EXPECT_TRUE(ReplaceWholeFile(path, "first"));
    EXPECT_TRUE(ReplaceWholeFile(path, "second, longer"));
    EXPECT_EQ(ReadWholeFile(path), "second, longer");

    const CString longest = folder.path + "\\" + CString(251, 'n') + ".srt";
    EXPECT_TRUE(ReplaceWholeFile(longest, "first"));
    EXPECT_TRUE(ReplaceWholeFile(longest, "second"));
    EXPECT_EQ(ReadWholeFile(longest), "second");
}

TEST(File, FailureLeavesTheOldFile)
{
    const TestFolder folder;
    const CString path = folder.path + "\\settings.dat";
    ASSERT_TRUE(ReplaceWholeFile(path, "old"));
    {
        const CHandle held = OpenFileHandle(path, GENERIC_READ, 0, OPEN_EXISTING);
        EXPECT_FALSE(ReplaceWholeFile(path, "new"));
    }
    EXPECT_EQ(ReadWholeFile(path), "old");
    EXPECT_EQ(ReadWholeFile(folder.path + "\\missing"), std::nullopt);
}

TEST(File, MoveWaitsForAProgramThatScansTheNewFile)
{
    const TestFolder folder;
    const CString fresh = folder.path + "\\film.part", path = folder.path + "\\film.mp4";
    ASSERT_TRUE(ReplaceWholeFile(fresh, "film"));
    CHandle held = OpenFileHandle(fresh, GENERIC_READ, FILE_SHARE_READ, OPEN_EXISTING);
    ASSERT_TRUE(held);
    const CThread scanner([&](std::stop_token) {
        Sleep(600);
        held.Reset();
    });
    EXPECT_TRUE(MoveOver(fresh, path));
    EXPECT_EQ(ReadWholeFile(path), "film");
}

TEST(File, TheNewContentIsOnTheDiskBeforeTheOldIsDeleted)
{
    const TestFolder folder;
    const CString path = folder.path + "\\film.mp4";
    ASSERT_TRUE(ReplaceWholeFile(path, "old"));
    const RecordedFlushes flushes(path);
    ASSERT_TRUE(ReplaceWholeFile(path, "second"));
    {
        FileDraft draft(path), abandoned(path);
        EXPECT_EQ(GetFileAttributesW(Wide(draft.Path()).c_str()), INVALID_FILE_ATTRIBUTES);
        for (const FileDraft* one : {&draft, &abandoned}) ASSERT_TRUE(ReplaceWholeFile(one->Path(), "third"));
        EXPECT_TRUE(draft.Keep());
    }
    // The content of the target whenever a file was flushed to the disk. The old file must still exist when
    // the new one is flushed.
    EXPECT_EQ(flushes.Contents(), "old second second second ");
    EXPECT_EQ(ReadWholeFile(path), "third");
    EXPECT_EQ(ListFilesInFolder(folder.path), CStringArray{"film.mp4"});
}
