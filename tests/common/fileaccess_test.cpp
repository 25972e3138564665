#include "common/files/fileaccess.h"

#include <gtest/gtest.h>
#include <atomic>

#include "spare/common/fileaccess.h"
#include "spare/common/lengthprefixedblock.h"
#include "spare/common/listfile.h"
#include "spare/common/lockedfile.h"
#include "common/files/paths.h"
#include "framework/file.h"
#include "framework/thread.h"
#include "framework/wide.h"
#include "tests/support/folder.h"

TEST(FileAccess, WritesAtEveryPosition)
{
    const TestFolder folder;
    const CString path = folder.path + "\\запись 录制.wqz";
    EXPECT_EQ(GetFileSizeByName(path), 0);
    EXPECT_TRUE(WriteFileAt(path, "abc", 3, 4));
    EXPECT_EQ(ReadWholeFile(path), CString("\0\0\0\0abc", 7));
    EXPECT_TRUE(WriteFileAt(path, "xy", 2));
    EXPECT_TRUE(WriteFileAt(path, "end", 3, -1));
    EXPECT_EQ(ReadWholeFile(path), CString("xy\0\0abcend", 10));
    EXPECT_EQ(GetFileSizeByName(path), 10);
    EXPECT_FALSE(WriteFileAt(folder.path + "\\missing\\file", "a", 1));

    char bytes[8];
    EXPECT_EQ(ReadFileAt(path, bytes, 8, 7), 3u);
    EXPECT_EQ(CString(bytes, 3), "end");
    EXPECT_EQ(ReadFileAt(path, bytes, 8, 50), 0u);
    EXPECT_EQ(ReadFileAlloc(path, 8), (std::vector<uint8_t>{'n', 'd'}));
    EXPECT_TRUE(ReadFileAlloc(path, 10).empty());
    EXPECT_TRUE(LoadFileToBuffer(path + ".missing").empty());
    EXPECT_FALSE(FileExists(path + ".missing"));

    SetFileAttributesW(WidePath(path).c_str(), FILE_ATTRIBUTE_READONLY);
    EXPECT_EQ(GetFileSizeByName(path), 10);
    EXPECT_TRUE(ForceDeleteFile(path));
    EXPECT_TRUE(CreateEmptyFile(path));
    EXPECT_TRUE(FileExists(path));
}

TEST(FileAccess, ChunksContinueAtTheEndOfTheLastOne)
{
    const TestFolder folder;
    const CString path = folder.path + "\\recording.wqz";
    CHandle writer, reader;
    int64_t position = 0;
    EXPECT_TRUE(WriteFileChunk(writer, path, "first,", 6, position));
    EXPECT_TRUE(WriteFileChunk(writer, path, "second", 6, position));
    EXPECT_EQ(position, 12);

    char bytes[6]; // the writer still has the file open
    EXPECT_EQ(ReadFileChunk(reader, path, bytes, 3), 3u);
    EXPECT_EQ(ReadFileChunk(reader, path, bytes, 3), 3u);
    EXPECT_EQ(CString(bytes, 3), "st,");
    EXPECT_EQ(ReadFileChunk(reader, path, bytes, 6, 8), 4u);
    EXPECT_EQ(CString(bytes, 4), "cond");
    EXPECT_EQ(ReadFileChunk(reader, path, bytes, 6), 0u);
    EXPECT_TRUE(reader);

    CHandle writeOnly = OpenFileHandle(path, GENERIC_WRITE, 3, OPEN_EXISTING);
    EXPECT_EQ(ReadFileChunk(writeOnly, path, bytes, 6), 0u);
    EXPECT_FALSE(writeOnly);
}

TEST(FileAccess, RecordingsBeyondFourGigabytes)
{
    const TestFolder folder;
    const CString path = folder.path + "\\long.wqz";
    const int64_t start = 5'000'000'000;
    CHandle file;
    int64_t position = start;
    ASSERT_TRUE(WriteFileChunk(file, path, "frame", 5, position));
    EXPECT_EQ(position, start + 5);
    EXPECT_EQ(GetFileSizeByName(path), start + 5);
    EXPECT_EQ(ReadFileAlloc(path, start + 3), (std::vector<uint8_t>{'m', 'e'}));
    EXPECT_TRUE(CopyFileTail(folder.path + "\\tail", path, 0, start));
    EXPECT_EQ(ReadWholeFile(folder.path + "\\tail"), "frame");
}

TEST(FileAccess, BlocksCheckTheirLength)
{
    const TestFolder folder;
    const CString path = folder.path + "\\blocks";
    ASSERT_TRUE(ReplaceWholeFile(path, {"\3\0\0\0abc\0\0\0\0\2\0\0\0de\xFF\xFF\xFF\x7Fxyz\1\0", 26}));
    CHandle file;
    int64_t position = 0;
    EXPECT_EQ(ReadLengthPrefixedBlock(file, path, position), (std::vector<uint8_t>{'a', 'b', 'c'}));
    EXPECT_TRUE(ReadLengthPrefixedBlock(file, path, position).empty());
    EXPECT_EQ(ReadLengthPrefixedBlock(file, path, position), (std::vector<uint8_t>{'d', 'e'}));
    EXPECT_EQ(position, 17);
    EXPECT_TRUE(ReadLengthPrefixedBlock(file, path, position).empty());
    position = 24; // the length is larger than the rest of the file
    EXPECT_TRUE(ReadLengthPrefixedBlock(file, path, position).empty());

    const CString others = folder.path + "\\short lengths";
    ASSERT_TRUE(ReplaceWholeFile(others, {"\3abc\2\0de\7", 9}));
    CHandle other;
    position = 0;
    EXPECT_EQ(ReadLengthPrefixedBlock(other, others, position, 1), (std::vector<uint8_t>{'a', 'b', 'c'}));
    EXPECT_EQ(ReadLengthPrefixedBlock(other, others, position, 2), (std::vector<uint8_t>{'d', 'e'}));
    EXPECT_EQ(position, 8);
    EXPECT_TRUE(ReadLengthPrefixedBlock(other, others, position, 1).empty());
}

TEST(FileAccess, CopiesRanges)
{
    const TestFolder folder;
    const CString source = folder.path + "\\source", target = folder.path + "\\target";
    CString content(25'000'003, '\0');
    for (size_t i = 0; i < content.size(); ++i) content[i] = char(i * 7 >> 8 ^ i);
    ASSERT_TRUE(ReplaceWholeFile(source, content));

    ASSERT_TRUE(ReplaceWholeFile(target, CString(25'000'100, 'x')));
    EXPECT_TRUE(CopyFileBytes(target, 2, source, 3, 24'999'000));
    EXPECT_TRUE(ReadWholeFile(target) == "xx" + content.substr(3, 24'999'000));
    EXPECT_TRUE(CopyFileTail(target, source, -1, 25'000'000));
    EXPECT_EQ(GetFileSizeByName(target), 24'999'005);
    EXPECT_EQ(ReadFileAlloc(target, 24'999'002), std::vector<uint8_t>(content.end() - 3, content.end()));
    // Asks for more bytes than the file contains.
    EXPECT_TRUE(CopyFileBytes(target, 1, source, 25'000'002, 100));
    EXPECT_EQ(ReadWholeFile(target), "x" + content.substr(25'000'002));

    EXPECT_TRUE(CopyFileBytes(target, 0, source, 0, 0));
    EXPECT_EQ(GetFileSizeByName(target), 2);
    EXPECT_FALSE(CopyFileTail(target, source, -1, -1));
    EXPECT_FALSE(CopyFileTail(target, source, -1, 25'000'003));
    EXPECT_FALSE(CopyFileBytes(target, 0, source + ".missing", 0, 10));
    EXPECT_FALSE(CopyFileBytes(folder.path + "\\missing\\target", 0, source, 0, 10));
    EXPECT_EQ(GetFileSizeByName(target), 2);
}

TEST(FileAccess, LockedBytesAreExclusive)
{
    const TestFolder folder;
    const CString path = folder.path + "\\shared";
    ASSERT_TRUE(ReplaceWholeFile(path, "0123456789"));
    const auto Busy = LockedAccess::Busy, Done = LockedAccess::Done, Failed = LockedAccess::Failed;
    char bytes[4];
    size_t read = 0;
    {
        const CHandle other = OpenFileForWrite(path);
        OVERLAPPED range{};
        range.Offset = 8;
        ASSERT_TRUE(LockFileEx(other, LOCKFILE_EXCLUSIVE_LOCK, 0, 2, 0, &range));
        EXPECT_EQ(WriteFileAtLocked(path, "xy", 2, 7), Busy);
        EXPECT_EQ(ReadFileAtLocked(path, bytes, 4, read, 6), Busy);
        EXPECT_EQ(ClearFileLocked(path), Busy);
        EXPECT_EQ(ReadTextFileLocked(path), "");
        EXPECT_EQ(WriteFileAtLocked(path, "ab", 2), Done);
    }
    EXPECT_EQ(ReadTextFileLocked(path), "ab23456789");
    EXPECT_EQ(ReadFileAtLocked(path, bytes, 4, read, 8), Done);
    EXPECT_EQ(CString(bytes, read), "89");
    EXPECT_EQ(WriteFileAtLocked(path, "c\0d", 3, 2, true), Done);
    EXPECT_EQ(ReadTextFileLocked(path), "abc");
    EXPECT_EQ(ReadWholeFile(path), CString("abc\0d", 5));
    EXPECT_EQ(ClearFileLocked(path), Done);
    EXPECT_EQ(ReadWholeFile(path), "");
    EXPECT_EQ(ReadFileAtLocked(path + ".missing", bytes, 4, read), Failed);
    EXPECT_FALSE(FileExists(path + ".missing"));
}

TEST(FileAccess, LockedAccessesNeverMix)
{
    const TestFolder folder;
    const CString path = folder.path + "\\shared", longText(50'000, 'x');
    std::atomic<int> appended = 0;
    const auto append = [&](std::stop_token) {
        for (int i = 0; i < 500; ++i) appended += WriteFileAtLocked(path, "x", 1, -1) == LockedAccess::Done;
    };
    {
        const CThread threads[] = {CThread(append), CThread(append), CThread(append), CThread(append)};
    }
    EXPECT_EQ(GetFileSizeByName(path), appended);
    ASSERT_EQ(ClearFileLocked(path), LockedAccess::Done);

    const CThread appending([&](std::stop_token stop) {
        while (!stop.stop_requested()) WriteFileAtLocked(path, ".", 1, -1);
    });
    const CThread rewriting([&](std::stop_token stop) {
        while (!stop.stop_requested()) {
            WriteFileAtLocked(path, "x.", 2, 0, true);
            WriteFileAtLocked(path, (longText + ".").data(), longText.size() + 1, 0, true);
        }
    });
    CString bytes(60'000, '\0');
    int torn = 0, holes = 0;
    for (int i = 0; i < 400; ++i) {
        const CString text = ReadTextFileLocked(path);
        torn += !text.empty() && !text.ends_with('.');
        ClearFileLocked(path);
        size_t read = 0;
        ReadFileAtLocked(path, bytes.data(), bytes.size(), read);
        holes += bytes.find('\0') < read;
    }
    EXPECT_EQ(torn, 0);
    EXPECT_EQ(holes, 0);
}

TEST(FileAccess, ReadsAFileThatIsBeingReplaced)
{
    const TestFolder folder;
    const CString path = folder.path + "\\project";
    ASSERT_TRUE(ReplaceWholeFile(path, "new"));
    // After the file was moved, Windows may keep it open like this for a moment.
    const DWORD everything = FILE_SHARE_READ | FILE_SHARE_WRITE | FILE_SHARE_DELETE;
    const CHandle moved = OpenFileHandle(path, DELETE, everything, OPEN_EXISTING);
    char bytes[3];
    EXPECT_EQ(LoadFileToBuffer(path), (std::vector<uint8_t>{'n', 'e', 'w'}));
    EXPECT_EQ(ReadFileAt(path, bytes, 3), 3u);
}

TEST(FileAccess, FilesOfNumbers)
{
    const TestFolder folder;
    const CString path = folder.path + "\\numbers";
    ASSERT_TRUE(ReplaceWholeFile(path, {"\xFF\xFF\2\0\1", 5}));
    EXPECT_EQ(ReadInt16ArrayFile(path), (std::vector{-1, 2}));
    EXPECT_EQ(ReadInt32ArrayFile(path), std::vector{0x2FFFF});
    ASSERT_TRUE(ReplaceWholeFile(path, "5, 95 ,x,-3,,12 frames"));
    EXPECT_EQ(ReadNumberListFile(path, ","), (std::vector{5, 95, 12}));
    EXPECT_TRUE(ReadInt16ArrayFile(path + ".missing").empty());
}
