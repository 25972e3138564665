/*
 * Converts short recordings to films and Flash movies, and checks that pictures and sound survive
 * and that a cancelled or failed run leaves the folder as it was. The callback passed to
 * ConvertRecording() gets the part done so far and cancels the run by returning false. A recording
 * with too many frames for a Flash movie gets a lower rate there, which AcceptsLosses() asks the
 * user about beforehand.
 */
#include "recorder/tools/convertrecording.h"

#include "common/files/downloaded.h"
#include "common/files/textfile.h"
#include "formats/swf.h"
#include "framework/resources.h"
#include "framework/writefault.h"
#include "recfile/recordingwriter.h"
#include "recorder/resource.h"
#include "recorder/tools/losses.h"
#include "tests/recorder/capture/capturefixture.h"
#include "tests/support/libraryimports.h"
#include "tests/support/testrecording.h"

namespace {

// The start and the 19 steps after it give 20 pictures, numbered 0 to 19. The result is the path
// of the first file.
CString RecordTwoSeconds(CaptureFixture& fixture)
{
    fixture.Start();
    fixture.Pass(19);
    return fixture.Finish().files.at(0);
}

} // namespace

TEST(ConvertRecording, KeepsEveryFrameAndTheSound)
{
    const std::tuple<OutputFormat, CString, std::vector<double>> cases[] = {
        {OutputFormat::Wqz, ".mp4", {500, 1500}},
        {OutputFormat::Wqz, ".swf", {}},
        {OutputFormat::Avi, ".3gp", {500, 1500}}};
    for (const auto& [format, extension, clicks] : cases) {
        SCOPED_TRACE(extension);
        CaptureFixture fixture(format);
        const CString source = RecordTwoSeconds(fixture),
                      target = fixture.settings.outputFolder + "\\film" + extension;
        std::vector<double> progress;
        ASSERT_TRUE(ConvertRecording(source, target, [&](double part) {
            progress.push_back(part);
            return true;
        }));
        // Progress must be reported at least once and may not go back.
        EXPECT_TRUE(!progress.empty() && std::ranges::is_sorted(progress));
        EXPECT_EQ(NamesIn(fixture.settings.outputFolder),
                  "film" + extension + " take" + InfoOf(format).extension);
        if (clicks.empty()) continue; // FFmpeg can't decode the pictures of a Flash movie
        EXPECT_EQ(NumbersIn(target), Counting(0, 19));
        EXPECT_TRUE(AreNear(ClicksIn(target), clicks, 50));
    }
}

TEST(ConvertRecording, CancellingLeavesTheOlderFileAndNothingElse)
{
    for (const auto& [format, name] : {std::pair(OutputFormat::Wqz, "film.mp4"),
                                       {OutputFormat::Wqz, "film.swf"},
                                       {OutputFormat::Avi, "film.mp4"}}) {
        CaptureFixture fixture(format);
        const CString source = RecordTwoSeconds(fixture),
                      target = fixture.settings.outputFolder + "\\" + name;
        EXPECT_TRUE(WriteTextToFile(target, "old"));
        // Refuses at the first report, so the run ends before it has a complete film to put in
        // place of the old one.
        EXPECT_FALSE(ConvertRecording(source, target, [](double) { return false; }));
        EXPECT_EQ(ReadTextFile(target), "old");
        EXPECT_EQ(NamesIn(fixture.settings.outputFolder), name + CString(" take") + InfoOf(format).extension);
    }
}

TEST(ConvertRecording, ACopyOfADownloadedProgramStaysMarked)
{
    const QuietRecorder recorder;
    const CString source = recorder.folder.path + "\\sent.exe", target = recorder.folder.path + "\\new.exe";
    // Windows marks a downloaded file in its stream Zone.Identifier, where zone 3 is the Internet.
    // A copy of the main content alone would lose that mark.
    ASSERT_TRUE(WriteTextToFile(source, "program") &&
                WriteTextToFile(source + ":Zone.Identifier", "[ZoneTransfer]\r\nZoneId=3"));
    ASSERT_TRUE(ConvertRecording(source, target, [](double) { return true; }));
    EXPECT_TRUE(IsDownloaded(target));
}

TEST(ConvertRecording, CanBeCancelledWhilePicturesAndSoundAreJoined)
{
    CaptureFixture fixture(OutputFormat::Wqz);
    const CString source = RecordTwoSeconds(fixture), folder = fixture.settings.outputFolder;
    EXPECT_TRUE(WriteTextToFile(folder + "\\film.avi", "old"));
    // Agrees up to 0.9, so the run is cancelled late. The pictures are done by then: the test of
    // the full disk takes 0.85 as their end.
    EXPECT_FALSE(ConvertRecording(source, folder + "\\film.avi", [](double part) { return part <= 0.9; }));
    EXPECT_EQ(ReadTextFile(folder + "\\film.avi"), "old");
    EXPECT_EQ(NamesIn(folder), "film.avi take.wqz");
}

TEST(ConvertRecording, EndsAsSoonAsTheDiskIsTooSmallForTheWholeFilm)
{
    CaptureFixture fixture;
    const CString source = RecordTwoSeconds(fixture), folder = fixture.settings.outputFolder;
    static decltype(&GetDiskFreeSpaceExW) system;
    system = &GetDiskFreeSpaceExW;
    // The call succeeds and reports no free space; a failed call would say nothing about the disk.
    decltype(system) ofFullDisk = [](LPCWSTR, PULARGE_INTEGER free, PULARGE_INTEGER, PULARGE_INTEGER) {
        free->QuadPart = 0;
        return TRUE;
    };
    ASSERT_TRUE(ReplaceImports(nullptr, system, ofFullDisk));
    double reached = 0;
    // Takes away a fault that may be left from earlier, so that the second call returns the one of
    // this run.
    TakeWriteFault();
    EXPECT_FALSE(ConvertRecording(source, folder + "\\film.avi", [&](double part) {
        reached = part;
        return true;
    }));
    // Restored before the checks, so that whatever follows sees the real disk again.
    ReplaceImports(nullptr, ofFullDisk, system);
    EXPECT_LT(reached, 0.85) << "before the last picture";
    EXPECT_EQ(TakeWriteFault(), "\nThe disk is full.");
    EXPECT_EQ(NamesIn(folder), "take.wqz");
}

TEST(ConvertRecording, ALongRecordingFitsIntoAFlashMovie)
{
    // A Flash movie is limited to 16,000 frames: 15 x 1066 = 15,990 fits, but 15 x 1067 = 16,005
    // doesn't, so the rate drops to 14.
    EXPECT_EQ(15, FlashRateFor(15, 1066));
    EXPECT_EQ(14, FlashRateFor(15, 1067));
    EXPECT_EQ(30, FlashRateFor(29.97, 60));

    QuietRecorder recorder;
    const CString source = recorder.folder.path + "\\a.wqz", target = recorder.folder.path + "\\a.swf";
    RecordingWriter writer;
    ASSERT_TRUE(writer.Open(RecordingParams(source, 16, 16, 25)));
    // 20,000 repeats at 25 a second last 800 seconds. Spread over that time, 16,000 frames allow
    // 20 a second.
    for (int frame = 0; frame < 20'000; ++frame) writer.AddRepeat();
    ASSERT_TRUE(writer.Close());
    recorder.answer = IDNO;
    EXPECT_FALSE(AcceptsLosses(source, target));
    EXPECT_EQ(recorder.messages, Format(LoadText(IDS_SWF_GETS_FEWER_FRAMES).c_str(), 20, 25) + "\n");
    // An MP4 film keeps the rate, so this succeeds although the user's answer is still no.
    EXPECT_TRUE(AcceptsLosses(source, recorder.folder.path + "\\a.mp4"));
    ASSERT_TRUE(ConvertRecording(source, target, [](double) { return true; }));
    const SwfHeader movie = ReadSwfHeader(target);
    EXPECT_EQ(20, movie.frameRate);
    // The movie has fewer frames but keeps its length of 800 seconds.
    EXPECT_NEAR(800, movie.frameCount / 20.0, 1);
}
