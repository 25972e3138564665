// Tests the converter in the recorder's folder, which is called like from a script.
#include <gtest/gtest.h>

#include "common/files/fileaccess.h"
#include "common/files/folders.h"
#include "framework/file.h"
#include "tests/e2e/program.h"
#include "tests/support/folder.h"
#include "tests/support/testclip.h"
#include "tests/support/testrecording.h"
#include "tests/support/waiting.h"

// Checks the exit codes first for calls that must fail and then for one that must succeed, all in
// the same folder, so that files left by a failed call would be noticed.
TEST(Converter, ReturnsAnExitCode)
{
    const TestFolder folder;
    // Both names are put in quotation marks behind the folder's path, because the test uses names
    // with spaces, which would otherwise be split into several arguments.
    const auto convert = [&](const CString& source, const CString& target) {
        const CString quoted = " \"" + folder.path + "\\";
        return Program("Recorder\\Gorvath.exe", quoted + source + "\"" + quoted + target + "\"").WaitForEnd();
    };
    ASSERT_TRUE(TestRecording{.seconds = 1}.Write(folder.path + "\\a take.wqz"));
    EXPECT_EQ(convert("missing.wqz", "film.mp4"), 1);
    EXPECT_EQ(convert("a take.wqz", "film.xyz"), 1);
    EXPECT_EQ(Program("Recorder\\Gorvath.exe").WaitForEnd(), 1);
    // After three failed calls, the recording is still the only file, so none of them has left a
    // partial film.
    EXPECT_EQ(ListFilesInFolder(folder.path).size(), 1u);

    // Explorer passes two recordings like this if the user drops them on the program.
    const CString other = folder.path + "\\other.wqz";
    ASSERT_TRUE(ReplaceWholeFile(other, "another recording"));
    EXPECT_EQ(convert("a take.wqz", "other.wqz"), 1);
    EXPECT_EQ(ReadWholeFile(other), "another recording");

    EXPECT_EQ(convert("a take.wqz", "für alle.mp4"), 0);
    const CString film = folder.path + "\\für alle.mp4";
    const std::vector<int> numbers = FrameNumbers(film);
    // One second has 25 pictures, numbered 0 to 24. Checking the count and both ends shows that
    // none is lost at the start or at the end.
    EXPECT_TRUE(numbers.size() == 25 && numbers.front() == 0 && numbers.back() == 24);
    ASSERT_EQ(ClickTimes(film).size(), 1u);
    EXPECT_NEAR(ClickTimes(film)[0], 500, 30);
}

TEST(Converter, IgnoresMissingFramesOfADamagedRecording)
{
    const TestFolder folder;
    const CString source = folder.path + "\\a.wqz", film = folder.path + "\\a.avi";
    // Both numbers are far above the 25 frames that are really there. The second is close to the
    // limit of int32_t, 2,147,483,647, so calculations with it overflow easily.
    for (const int32_t claimed : {200'000, 2'000'000'000}) {
        ASSERT_TRUE(TestRecording({.seconds = 1, .sampleRate = 0}).Write(source));
        // The head is at the start of the file, so the sum of the two offsets is the position of
        // the frame count in the file.
        const int64_t place = offsetof(RecordingHead, video) + offsetof(VideoStreamInfo, frameCount);
        ASSERT_TRUE(WriteFileAt(source, &claimed, sizeof claimed, place));
        // The exit code reports the damage although a film with the 25 existing frames is written.
        EXPECT_EQ(Program("Recorder\\Gorvath.exe", "\"" + source + "\" \"" + film + "\"").WaitForEnd(), 1);
        EXPECT_EQ(FrameNumbers(film).size(), 25u);
    }
}

// Otherwise, the recorder would take the pictures up to then for a recording.
TEST(Converter, LeavesNoFilmThatLooksLikeARecordingIfItIsEnded)
{
    const TestFolder folder;
    const CString source = folder.path + "\\2024-05-06_070809.wqz",
                  film = folder.path + "\\2024-05-06_070809.mp4";
    // The second pair of parentheses is needed because the macro would take the commas in the
    // braces for separators of its arguments. A minute of recording keeps the converter busy long
    // enough to be ended in the middle.
    ASSERT_TRUE((TestRecording{.seconds = 60, .width = 640, .height = 480}.Write(source)));
    {
        const Program converter("Recorder\\Gorvath.exe", "\"" + source + "\" \"" + film + "\"");
        // The source is the first entry of the folder. A second one, file or subfolder, shows that
        // the converter has begun to write.
        WaitUntil(
            [&] { return ListFilesInFolder(folder.path).size() + ListSubfolders(folder.path).size() > 1; });
        // If it had already finished, the check after the block would prove nothing. Leaving the
        // block destroys `converter` in the middle of its work.
        EXPECT_TRUE(converter.IsRunning());
    }
    EXPECT_EQ(ListFilesInFolder(folder.path, "*.part.*"), CStringArray());
}
