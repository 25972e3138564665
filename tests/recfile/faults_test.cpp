// Tests a full disk, the size limit of recordings, and killed programs.
#include "common/files/fileaccess.h"
#include "common/system/process.h"
#include "recfile/editing/recordingedit.h"
#include "recfile/recordinginfo.h"
#include "recfile/editing/recordingjoiner.h"
#include "tests/recfile/recordingtest.h"
#include "tests/support/fulldisk.h"
#include "tests/support/otherprogram.h"
#include "tests/support/textscreen.h"
#include "tests/support/waiting.h"

namespace {

using RecordingFaults = RecordingTest;

void WaitForFrames(const CString& part, int count)
{
    WaitUntil([&] { return GetRecordingLength(true, part) >= count; });
}

TEST_F(RecordingFaults, TheRecordingOfAnEndedProgramCanBeCompleted)
{
    for (const int codec : {PcmSound, Mp3Sound}) {
        const CString target = In("ended.wqz");
        EmptyFolder(folder.path);
        const CHandle program =
            RunCommandLine(GetModuleFolder() + "\\endlessrecorder.exe", {target, Format("%d", codec)});
        ASSERT_TRUE(program);
        WaitForFrames(target + ".part", 20);
        EXPECT_EQ(CStringArray(), RecoverUnfinishedRecordings(folder.path)) << "it is still written";
        TerminateProcess(program, 1);
        WaitForSingleObject(program, INFINITE);

        ASSERT_EQ(CStringArray{target}, RecoverUnfinishedRecordings(folder.path));
        EXPECT_EQ((CStringArray{"ended.wqz", "ended.wqz.count"}), Files());
        const std::vector<int> numbers = RecordedNumbers(target);
        EXPECT_GE(numbers.size(), 20u);
        EXPECT_EQ(Counting(0, int(numbers.size())), numbers);
        EXPECT_NEAR(500, RecordedClicks(target).at(0), 5);
        RecordingReader reader;
        ASSERT_TRUE(reader.Open(target));
        EXPECT_EQ(2u, reader.overlays->cursors.size());
        EXPECT_EQ(1u, reader.overlays->keys.size());
        const DecodedFrame last = reader.DecodeFrame(int(numbers.size()) - 1);
        EXPECT_EQ(std::pair(1, 0), std::pair(int(last.marks.cursor.shape), last.marks.key));
    }
}

TEST_F(RecordingFaults, ACopyReportsOneWrongByteInAFrame)
{
    ASSERT_TRUE((TestRecording{.seconds = 2, .sampleRate = 0}.Write(path)));
    CString bytes = Content(path);
    constexpr int frame = 25, data = 9; // `data` is the size of the fields before the frame's data
    bytes[VideoDataPosition + IntAt(bytes, VideoDataPosition + 4 * frame) + data + 10] ^= 1;
    ASSERT_TRUE(ReplaceWholeFile(path, bytes));
    for (const auto& [endMs, isDamaged] : {std::pair(1000, false), {2000, true}}) {
        bool foundDamage = false;
        EXPECT_TRUE(CopyRecordingRangeByPath(In("copy.wqz"), path, 0, endMs, {}, &foundDamage));
        EXPECT_EQ(isDamaged, foundDamage) << endMs;
    }
}

TEST_F(RecordingFaults, RecoveryReplacesNoFileAndIgnoresOtherFiles)
{
    RecordingWriter writer;
    ASSERT_TRUE(writer.BeginAudio(8000, 1) && writer.Open(RecordingParams(path, 8, 8, 25)) &&
                writer.AddRepeat());
    WaitForFrames(path + ".part", 1); // waits without calling the writer, like during a pause
    CString left = Content(path + ".part");
    writer.Abort();
    EXPECT_EQ(CStringArray(), Files());

    const CString letter = In("letter.txt");
    left.replace(1032, letter.size() + 1, letter + '\0');
    for (const auto& [name, content] : {std::pair{"a.wqz.part", left},
                                        {"b.wqz.part", left},
                                        {"b.wqz", "old"},
                                        {"c.mp4.part", "other"},
                                        {"letter.txt", "secret"}})
        EXPECT_TRUE(ReplaceWholeFile(In(name), content));
    EXPECT_EQ(CStringArray{In("a.wqz")}, RecoverUnfinishedRecordings(folder.path));
    EXPECT_EQ((CStringArray{"a.wqz", "b.wqz", "b.wqz.part", "c.mp4.part", "letter.txt"}), Files());
    EXPECT_EQ(CString::npos, Content(In("a.wqz")).find("secret"));
}

TEST_F(RecordingFaults, AFullDiskLosesNeitherTheOldFileNorTheWrittenFrames)
{
    ASSERT_TRUE(TestRecording{.seconds = 1}.Write(path));
    const CString old = Content(path), second = In("second.wqz");
    RecordingWriter writer;
    writer.tempFolder = folder.path;
    const std::vector<int16_t> sound = TestClipSound(44100, 2, 4000);
    ASSERT_TRUE(writer.BeginAudio(44100, 2) && writer.WriteAudio(sound.data(), sound.size() * 2));
    ASSERT_TRUE(writer.Open(RecordingParams(second, 320, 240, 25)));
    for (int frame = 0; frame < 25; ++frame)
        writer.AddFrame(TestClipPicture(frame, 320, 240).data(), 320 * 4);
    WaitForFrames(second + ".part", 25);
    {
        const FullDisk disk(folder.path, GetFileSizeByName(second + ".part") + 1000);
        EXPECT_FALSE(SetRecordingHeadText(path, "", "new"));
        for (TextScreen screen({320, 240}); writer.AddFrame(screen.Pixels().data(), screen.Stride());)
            screen.Noise({0, 0, 320, 240});
        EXPECT_EQ(RecordingError::WriteFailed, writer.lastError);
        EXPECT_FALSE(writer.Close());
    }
    EXPECT_TRUE(old == Content(path));
    ASSERT_EQ(CStringArray{second}, RecoverUnfinishedRecordings(folder.path));
    EXPECT_EQ(Counting(0, 25), RecordedNumbers(second));
    ExpectClicks({500}, RecordedClicks(second));
    EXPECT_EQ(2u, Files().size());
}

// Otherwise, it would have to be copied, and the original would return when the user deletes the recording.
TEST_F(RecordingFaults, ASlowScannerCannotKeepTheUnfinishedName)
{
    for (const char* sharing : {Sharing::CloudFolder, Sharing::Player}) {
        SCOPED_TRACE(sharing);
        EmptyFolder(folder.path);
        const OtherProgram scanner = OtherProgram::Scanning(folder.path, sharing, 20'000);
        RecordingWriter writer;
        ASSERT_TRUE(writer.Open(RecordingParams(path, 8, 8, 25)) && writer.AddRepeat());
        WaitForFrames(path + ".part", 1);
        EXPECT_TRUE(writer.Close());
        EXPECT_THAT(Files(), testing::ElementsAre(GetFileNameOfPath(path)));
    }
}

TEST_F(RecordingFaults, AFullDiskAtTheLastFramesIsReported)
{
    RecordingWriter writer;
    TextScreen screen({320, 240});
    screen.Noise({0, 0, 320, 240});
    ASSERT_TRUE(writer.Open(RecordingParams(path, 320, 240, 25)) && writer.AddRepeat());
    WaitForFrames(path + ".part", 1);
    {
        // There is enough space for the blocks at the end, but not for the frame.
        const FullDisk disk(folder.path, GetFileSizeByName(path + ".part") + 20'000);
        EXPECT_TRUE(writer.AddFrame(screen.Pixels().data(), screen.Stride()));
        EXPECT_FALSE(writer.Close());
        EXPECT_EQ(RecordingError::WriteFailed, writer.lastError);
    }
    EXPECT_EQ(CStringArray{path}, RecoverUnfinishedRecordings(folder.path));
}

TEST_F(RecordingFaults, ACopyWithoutEnoughSpaceLeavesNoFile)
{
    ASSERT_TRUE(TestRecording{.seconds = 1}.Write(path));
    const FullDisk disk(folder.path, GetFileSizeByName(path) - 3000);
    EXPECT_FALSE(CopyRecordingRangeByPath(In("copy.wqz"), path, 0, 1000));
    EXPECT_EQ(1u, Files().size());
}

TEST_F(RecordingFaults, AtTheSizeLimitTheNextFileContinues)
{
    RecordingWriter writer;
    writer.sizeLimit = 5'000'000;
    const std::vector<int16_t> sound(1764 * 2, 1000);
    std::minstd_rand random;
    int frame = 0;
    for (const CString& part : {path, In("next.wqz")}) {
        const int first = frame;
        ASSERT_TRUE(writer.BeginAudio(44100, 2) && writer.Open(RecordingParams(part, 320, 240, 25)));
        for (;; ++frame) {
            std::vector<uint32_t> pixels = TestClipPicture(frame, 320, 240);
            for (uint32_t& pixel : pixels) pixel ^= random() & 0x070707;
            if (!writer.AddFrame(pixels.data(), 320 * 4)) break;
            ASSERT_TRUE(writer.WriteAudio(sound.data(), sound.size() * 2));
        }
        EXPECT_EQ(RecordingError::TooLong, writer.lastError);
        EXPECT_TRUE(writer.WriteAudio(sound.data(), sound.size() * 2)) << "sound may lag behind";
        const int64_t announced = writer.BytesWritten();
        ASSERT_TRUE(writer.Close());
        EXPECT_NEAR(announced, GetFileSizeByName(part), 100);
        EXPECT_LE(GetFileSizeByName(part), 5'000'000);
        EXPECT_GT(GetFileSizeByName(part), 4'500'000);
        EXPECT_EQ(Counting(first, frame - first), RecordedNumbers(part));
    }
}

TEST_F(RecordingFaults, ADamagedFrameShowsTheLastGoodOneUntilTheNextKeyFrame)
{
    ASSERT_TRUE(TestRecording{.sampleRate = 0}.Write(path));
    const CString whole = Content(path);
    const auto recordOf = [&](int frame) { return 1996 + IntAt(whole, 1996 + 4 * frame); };
    const auto isKey = [&](int frame) { return IntAt(whole, recordOf(frame) + 1) == -1; };
    for (const bool hitsKey : {true, false})
        for (const int offset : {0, 4, 8, 20}) { // the offsets of its flag, key, length and data
            int damaged = 30, nextKey;
            while (isKey(damaged) != hitsKey) ++damaged;
            for (nextKey = damaged + 1; !isKey(nextKey);) ++nextKey;
            CString file = whole;
            file[recordOf(damaged) + offset] ^= 0x55;
            EXPECT_TRUE(ReplaceWholeFile(path, file));
            std::vector<int> wanted = Counting(0, 100);
            std::fill(&wanted[damaged], &wanted[nextKey], damaged - 1);
            EXPECT_EQ(wanted, RecordedNumbers(path)) << offset;
            RecordingReader reader;
            reader.Open(path);
            EXPECT_EQ(damaged - 1, FrameNumber(reader.DecodeFrame(nextKey - 1).bitmap.get()))
                << "after a jump";
        }
}

} // namespace

TEST_F(RecordingFaults, SoundThatAnotherProgramReadsIsNotLost)
{
    for (const int milliseconds : {1000, 0}) { // 0: longer than the writer waits
        EmptyFolder(folder.path);
        RecordingWriter writer;
        writer.tempFolder = folder.path;
        const std::vector<int16_t> sound = TestClipSound(44100, 2, 1000);
        ASSERT_TRUE(writer.BeginAudio(44100, 2) && writer.WriteAudio(sound.data(), sound.size() * 2));
        ASSERT_TRUE(writer.Open(RecordingParams(path, 320, 240, 25)));
        for (int frame = 0; frame < 25; ++frame)
            writer.AddFrame(TestClipPicture(frame, 320, 240).data(), 320 * 4);
        writer.EndAudio();
        OtherProgram scanner = OtherProgram::Holding(writer.audioFilePath, Sharing::Nothing, milliseconds);
        EXPECT_EQ(milliseconds > 0, writer.Close());
        scanner.End();
        if (!milliseconds) {
            EXPECT_EQ(CStringArray{path}, RecoverUnfinishedRecordings(folder.path));
        }
        ExpectClicks({500}, RecordedClicks(path));
        EXPECT_EQ(1u, Files().size());
    }
}
