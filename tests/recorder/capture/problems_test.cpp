// Whatever goes wrong during a recording, its file must be readable and the user must get a message.
#include "tests/recorder/capture/capturefixture.h"

#include <dwmapi.h>

#include "common/files/fileaccess.h"
#include "common/files/folders.h"
#include "common/files/paths.h"
#include "framework/file.h"
#include "framework/resources.h"
#include "framework/wide.h"
#include "framework/writefault.h"
#include "media/engine/libraries.h"
#include "media/engine/output/outputio.h"
#include "recfile/recordinginfo.h"
#include "recfile/writing/partfile.h"
#include "recorder/app/afterrecording.h"
#include "recorder/capture/writing/filmwriter.h"
#include "recorder/capture/writing/ownformattarget.h"
#include "recorder/resource.h"
#include "tests/support/fulldisk.h"
#include "tests/support/input.h"
#include "tests/support/libraryimports.h"
#include "tests/support/otherprogram.h"
#include "tests/support/testclip.h"
#include "tests/support/otherwindow.h"
#include "tests/support/waiting.h"

namespace {

// Waits until the session has ended by itself, and returns the message.
CString Outcome(CaptureFixture& fixture)
{
    // A test that hasn't called Finish relies on the session ending for its own reasons here. If
    // it didn't, the test would hang instead of failing.
    WaitForSingleObject(fixture.session->Finished(), INFINITE);
    // This step also produces the messages that the tests read from fixture.recorder.messages, so
    // they check those after Outcome, not before. A split recording yields several files, of which
    // the first is returned. An empty string means that there is nothing to open.
    const CStringArray files =
        CompleteRecording(nullptr, fixture.session->Result(), fixture.settings.outputFormat);
    return files.empty() ? "" : files.front();
}

// Paints a test clip picture that carries a number, so that a test can read from each recorded
// picture what the window showed at that moment. It starts with a client area of 320 × 240 at
// (200, 100). Two of them cover each other unless one is moved, which some tests make use of.
struct NumberedWindow : CWnd
{
    NumberedWindow()
    {
        // The handler has to be there before Create, because the window is created visible and can
        // be asked to paint right away.
        OnMessage(WM_PAINT, &NumberedWindow::Paint);
        Create({.style = WS_POPUP | WS_VISIBLE, .rect = {200, 100, 520, 340}});
        MoveMouseAway();
    }
    // Invalidate merely requests a paint, so this waits until the number can be read from the
    // screen itself. Without the wait, the next recorded picture could still have the old number.
    void ShowNumber(int newNumber)
    {
        number = newNumber;
        Invalidate();
        const auto isSeen = [&] {
            const CSize size = WindowRect().Size();
            const DibCanvas seen(size);
            // Grabs a fixed rectangle and not the window, so the check doesn't depend on how a
            // source treats hidden, moved or fading windows.
            ScreenSource(WindowRect()).Grab(seen);
            return FrameNumber(seen.Pixels().data(), size.cx, size.cy) == number;
        };
        WaitUntil(isSeen);
    }
    void Paint()
    {
        const CSize size = ClientRect().Size();
        const DibCanvas picture(size);
        // The picture is generated in the current client size, so the number stays readable after
        // the window has grown.
        std::ranges::copy(TestClipPicture(number, size.cx, size.cy), picture.Pixels().begin());
        picture.DrawTo(CPaintDC(*this), CRect({}, size));
    }
    int number = 0;
};

// A black window with a white part.
struct MarkedWindow : CWnd
{
    // The place is in screen coordinates, the white part in those of the window. The part may be
    // larger than the window, which clips it: with a height of 480 it still reaches the bottom
    // when the window grows.
    MarkedWindow(const CRect& place, const CRect& white)
    {
        // The pictures are taken from the screen, so the window must stay on top of others.
        // WS_CLIPCHILDREN keeps the black background from being painted over the white child.
        Create({.className = L"Static",
                .style = WS_POPUP | WS_VISIBLE | WS_CLIPCHILDREN | SS_BLACKRECT,
                .exStyle = WS_EX_TOPMOST,
                .rect = place});
        part.Create({.className = L"Static",
                     .style = WS_CHILD | WS_VISIBLE | SS_WHITERECT,
                     .rect = white,
                     .parent = *this});
    }
    CWnd part;
};

} // namespace

TEST(RecordingProblems, TheDiskFillsUp)
{
    for (const OutputFormat format : {OutputFormat::Wqz, OutputFormat::Mp4}) {
        CaptureFixture fixture(format);
        int looks = 0;
        // The first look finds 201 MB and every later one 199, so the recording may start but has
        // to stop at the second look. The limit lies between the two numbers.
        fixture.sources.freeMegabytes = [&] { return ++looks < 2 ? 201 : 199; };
        fixture.Start();
        fixture.Pass(19);
        // Start records picture 0 and Pass(19) another 19, so 20 pictures are expected. Both
        // bounds of Counting are included. Finish isn't called: the session must stop by itself.
        EXPECT_EQ(NumbersIn(Outcome(fixture)), Counting(0, 19));
        EXPECT_TRUE(fixture.recorder.messages.starts_with("The disk is nearly full."));
    }
}

TEST(RecordingProblems, AWriteFails)
{
    // Lets eight pictures through, numbers 0 to 7, and refuses the ninth. The base class does the
    // real writing, so the file up to there is an ordinary one.
    struct FailingTarget : OwnFormatTarget
    {
        using OwnFormatTarget::OwnFormatTarget;
        Result AddFrame(const CapturedFrame& frame) override
        {
            return writer.FrameCount() < 8 ? OwnFormatTarget::AddFrame(frame) : Failed;
        }
    };
    CaptureFixture fixture;
    // Set before Start, so that the session writes to this target from its first picture on.
    fixture.sources.makeTarget = [&] {
        return std::make_unique<FailingTarget>(fixture.settings, CRect({}, fixture.size));
    };
    fixture.Start();
    fixture.Pass(12);
    const CString path = Outcome(fixture);
    EXPECT_EQ(NumbersIn(path), Counting(0, 7));
    // At ten pictures a second, eight pictures last 800 ms. The test sound clicks at 500 ms, 1500
    // ms and so on, so one click fits.
    EXPECT_TRUE(AreNear(ClicksIn(path), {500}, 2));
    EXPECT_EQ(fixture.recorder.messages,
              "The recording stopped because of an error. It was saved as " + path + "\n");
}

TEST(RecordingProblems, TheDiskIsFullBeforeItIsChecked)
{
    CaptureFixture fixture;
    fixture.Start();
    fixture.Pass(9);
    {
        // Leaves room for 0 more bytes from the second second on. The block ends before Outcome,
        // so completing the recording happens with a normal disk again.
        const FullDisk disk(fixture.settings.outputFolder, 0);
        fixture.Pass(30);
        EXPECT_EQ(fixture.Finish().ending, RecordingResult::Failed);
    }
    EXPECT_EQ(Outcome(fixture), "");
    const CString& messages = fixture.recorder.messages;
    EXPECT_TRUE(messages.starts_with("The recording stopped because of an error.")) << messages;
    // The line breaks on both sides make sure that the reason stands on a line of its own, after
    // the general message.
    EXPECT_NE(messages.find("\nThe disk is full.\n"), CString::npos) << messages;
}

TEST(RecordingProblems, TheDiskHasNoRoomForTheFirstPicture)
{
    for (const OutputFormat format : {OutputFormat::Wqz, OutputFormat::Mp4}) {
        SCOPED_TRACE(InfoOf(format).key);
        CaptureFixture fixture(format);
        // Noise can hardly be compressed, so even the first picture needs more than the room given
        // below. The state lives on in the mutable lambda, so the next picture differs too. The
        // shift drops the low bits, which repeat quickly in such a generator: the first state,
        // 1664526, gives the pixel 6502.
        fixture.change = [noise = 1u](const DibCanvas& picture) mutable {
            for (uint32_t& pixel : picture.Pixels()) pixel = (noise = noise * 1664525 + 1) >> 8;
        };
        // The limit is in bytes and must be in force before Start. A raw picture of 320 × 240 has
        // 230,400 bytes with three bytes per pixel.
        const FullDisk disk(fixture.settings.outputFolder, 10'000);
        fixture.Start();
        fixture.Pass(9);
        fixture.Finish();
        EXPECT_EQ(Outcome(fixture), "");
        EXPECT_EQ(fixture.recorder.messages, LoadText(IDS_NOTHING_SAVED) + "\nThe disk is full.\n");
        // Nothing was saved, so no part file may stay behind either.
        EXPECT_EQ(NamesIn(fixture.settings.outputFolder), "");
    }
}

TEST(RecordingProblems, TheDiskFillsUpWhileAFilmIsFinished)
{
    for (const OutputFormat format : {OutputFormat::Mp4, OutputFormat::ThreeGp, OutputFormat::Avi,
                                      OutputFormat::Wmv, OutputFormat::Flv}) {
        int64_t whole = 0; // the size of the first film, which is finished
        // The first round has an unlimited disk and measures the size of a complete film. The
        // others allow none, half and 99 percent of it, so that writing fails at the start, in the
        // middle and near the end of the film.
        for (const double share : {1.0, 0.0, 0.5, 0.99}) {
            SCOPED_TRACE(Format("%s %.2f", InfoOf(format).extension, share));
            CaptureFixture fixture(format);
            fixture.Start();
            std::optional<FullDisk> disk;
            // Progress is reported while the film is being finished, so the disk fills up in that
            // phase and not during the recording. The limit is set at the first report; later
            // reports must not renew it, or the film would get fresh room each time.
            fixture.session->onProgress = [&](double) {
                if (whole && !disk) disk.emplace(fixture.settings.outputFolder, int64_t(whole * share));
                return true;
            };
            fixture.Pass(9);
            const RecordingResult& result = fixture.Finish();
            // The limit is lifted before the files are measured and read.
            disk.reset();
            if (!whole) {
                whole = GetFileSizeByName(result.files.at(0));
                continue;
            }
            EXPECT_EQ(result.ending, RecordingResult::Failed);
            EXPECT_EQ(result.writeFault, "\nThe disk is full.");
            // The finished film is missing, but the file named in the result must still have all
            // ten pictures.
            EXPECT_EQ(NumbersIn(result.files.at(0)), Counting(0, 9));
        }
    }
}

TEST(RecordingProblems, TheDiskHasNoRoomToJoinTheFilmOfTheWebcam)
{
    CaptureFixture fixture(OutputFormat::Mp4);
    // This is above the limit of about 200 MB, so free space alone wouldn't stop the recording.
    // The webcam film of 3 MB must be counted as well: 201.5 - 3 = 198.5.
    fixture.sources.freeMegabytes = [] { return 201.5; };
    // The name must be that of the fixture's recording with "_webcam" added, since this is how the
    // session finds the file. Its content doesn't matter, just its size.
    ASSERT_TRUE(ReplaceWholeFile(fixture.settings.outputFolder + "\\take_webcam.mp4", CString(3 << 20, 'x')));
    fixture.Start();
    fixture.Pass(30);
    EXPECT_EQ(fixture.Finish().ending, RecordingResult::DiskFull);
}

// Each part needs as much space again when its pictures and sound are joined.
TEST(RecordingProblems, TheDiskHasNoRoomToJoinAnEarlierPart)
{
    CaptureFixture fixture(OutputFormat::Mp4);
    // Atomic because the session works on a thread of its own while the test changes the value.
    std::atomic<bool> isSecond = false;
    // A part may have 3 MB, so the first one is about that large when the second begins.
    fixture.sources.largestFile = [] { return 3 << 20; };
    fixture.sources.freeMegabytes = [&] { return isSecond ? 201.5 : 1000; };
    // Noise fills the first part quickly. Black pictures then keep the second part tiny, so that
    // it can't be the reason for the missing space.
    fixture.change = [&, noise = 1u](const DibCanvas& picture) mutable {
        for (uint32_t& pixel : picture.Pixels()) pixel = isSecond ? 0 : (noise = noise * 1664525 + 1) >> 8;
    };
    fixture.Start();
    while (!FileExists(fixture.settings.outputFolder + "\\take_2.part.mkv")) fixture.Pass(1);
    // The disk may become small only after the first part is complete. From here on 201.5 MB are
    // free, and joining the first part needs about 3 of them, which leaves less than 200.
    isSecond = true;
    fixture.Pass(30);
    EXPECT_EQ(fixture.Finish().ending, RecordingResult::DiskFull);
}

// USB sticks with FAT32 have such a limit.
TEST(RecordingProblems, TheDiskHoldsOnlySmallFiles)
{
    for (const OutputFormat format : {OutputFormat::Mp4, OutputFormat::Avi}) {
        constexpr int64_t largest = 600'000;
        CaptureFixture fixture(format);
        fixture.sources.largestFile = [] { return largest; };
        // The noise is limited to rows 80 to 159, which start at pixel 25,600. It makes the files
        // grow quickly but leaves the number in the picture readable, as the numbers are compared
        // at the end.
        fixture.change = [noise = 1u](const DibCanvas& picture) mutable {
            for (uint32_t& pixel : picture.Pixels().subspan(320 * 80, 320 * 80))
                pixel = (noise = noise * 1664525 + 1) >> 8;
        };
        fixture.Start();
        fixture.Pass(99);
        const RecordingResult& result = fixture.Finish();
        EXPECT_EQ(result.ending, RecordingResult::Stopped);
        // With a single file the checks below would say nothing about the change from one file to
        // the next.
        EXPECT_GT(result.files.size(), 1u);
        std::vector<int> numbers;
        for (const CString& file : result.files) {
            // The header and the index don't matter in a film of 4 GB.
            EXPECT_LE(GetFileSizeByName(file), largest + 30'000) << file;
            for (const int number : NumbersIn(file)) numbers.push_back(number);
        }
        // The files are read in their order, so a picture that is lost, repeated or swapped where
        // a new file begins would show up here.
        EXPECT_EQ(numbers, Counting(0, 99));
    }
}

TEST(RecordingProblems, AFileThatGrowsTooLargeIsNotAFullDisk)
{
    const TestFolder folder;
    // A limit of 4,294,967,295 bytes is the largest size of a file on FAT32. It is reached by the
    // size of one file here, not by the amount of data on the disk.
    const FullDisk disk(folder.path, UINT32_MAX);
    const CString fault = "\nA file on this disk can have at most 4 GB. Please choose another disk.";
    PartFile recording(folder.path + "\\a.wqz");
    EXPECT_TRUE(recording.Resize(UINT32_MAX - 10)); // needs no space on the disk
    // Writing 20 bytes at 4,294,967,285 would end 10 bytes beyond the limit.
    EXPECT_FALSE(recording.Append(CString(20, 'x')));
    EXPECT_EQ(TakeWriteFault(), fault);

    ASSERT_EQ(0, InitFFmpegLibraries());
    AVIOContext* film = nullptr;
    ASSERT_EQ(0, OpenOutput(film, folder.path + "\\a.mp4"));
    // The same situation for files written through FFmpeg: the position is 10 bytes before the
    // limit, and the text written next is longer than that. The text merely serves as data.
    avio_seek(film, UINT32_MAX - 10, SEEK_SET);
    avio_write(film, reinterpret_cast<const uint8_t*>(fault.data()), int(fault.size()));
    // avio_write fills a buffer and returns no error. The failure appears when closing flushes the
    // buffer, so the result of CloseOutput matters.
    EXPECT_EQ(AVERROR(EFBIG), CloseOutput(film));
    EXPECT_EQ(TakeWriteFault(), fault);
}

TEST(RecordingProblems, TheFolderIsGone)
{
    for (const OutputFormat format : {OutputFormat::Wqz, OutputFormat::Mp4}) {
        CaptureFixture fixture(format);
        // The fixture has created this folder, so it is removed between the setup and the start.
        DeleteFolderTree(fixture.settings.outputFolder);
        fixture.Start();
        // Finished must be signalled even when nothing could be started, or this would wait
        // forever.
        EXPECT_EQ(Outcome(fixture), "");
        EXPECT_TRUE(fixture.recorder.messages.starts_with("The recording could not be started"));
    }
}

TEST(RecordingProblems, TheFilmCannotBeJoinedUntilTheNextStart)
{
    for (const OutputFormat format : {OutputFormat::Mp4, OutputFormat::ThreeGp, OutputFormat::Wmv}) {
        CaptureFixture fixture(format);
        fixture.name = "2024-05-06_070809"; // the format of the recorder's own names
        fixture.Start();
        // Read after Start, when the path for the chosen name is set.
        const CString path = fixture.settings.recordingPath, folder = fixture.settings.outputFolder;
        // A directory now has the name that the film needs. The parts have other names and can
        // still be written, so it is the joining at the end that fails.
        CreateDirectoryA(path.c_str(), nullptr);
        fixture.Pass(9);
        EXPECT_EQ(fixture.Finish().ending, RecordingResult::Failed);
        EXPECT_EQ(NumbersIn(fixture.session->Result().files.at(0)), Counting(0, 9));
        EXPECT_EQ(Outcome(fixture), "") << "the editor would get a silent film that is about to go";
        EXPECT_TRUE(fixture.recorder.messages.ends_with("when the recorder is started again.\n"));

        // The name is free again, as it may be when the recorder is started the next time.
        RemoveDirectoryA(path.c_str());
        const CStringArray films = ListUnfinishedFilms(folder);
        ASSERT_EQ(films.size(), 1u);
        {
            // The first attempt fails for lack of space and must leave the parts as they are,
            // because the second attempt below needs them.
            const FullDisk disk(folder, 0);
            EXPECT_EQ(RecoverRecordings(folder, films, ""),
                      LoadText(IDS_RECORDING_NOT_COMPLETED) + "\n" + films[0] + "\nThe disk is full.");
        }
        EXPECT_EQ(RecoverRecordings(folder, ListUnfinishedFilms(folder), ""),
                  "An unfinished recording was recovered.\n" + path);
        // The parts must be gone once the film is complete.
        EXPECT_EQ(NamesIn(folder), fixture.name + InfoOf(format).extension);
        // Ten pictures last one second, which has one click, at 500 ms. So the sound was joined
        // too.
        EXPECT_EQ(ClicksIn(path).size(), 1u);
    }
}

// They may share a folder on a server.
TEST(RecordingProblems, ARecorderThatStartsLeavesTheFilmOfAnotherOneAlone)
{
    for (const OutputFormatInfo& info : OutputFormats) {
        // Covers the formats that are encoded and the recorder's own one.
        if (!info.isEncoded && info.format != OutputFormat::Wqz) continue;
        for (const bool isSplit : {false, true}) {
            SCOPED_TRACE(CString(info.key) + (isSplit ? ", split" : ""));
            CaptureFixture fixture(info.format);
            fixture.name = "2024-05-06_070809";
            // Any size is above 0, so a new part begins with each picture.
            if (isSplit) fixture.settings.splitBySize = true, fixture.settings.splitValue = 0;
            const CString folder = fixture.settings.outputFolder;
            // Does what a second recorder does with the folder when it starts. An empty answer
            // means that it found nothing to recover, so the files in use were left alone.
            const auto startAnother = [&] {
                return RecoverRecordings(folder, ListUnfinishedFilms(folder), "");
            };
            fixture.Start();
            EXPECT_EQ(startAnother(), "");
            // Split, the recording has 1 + 1 + 1 pictures in three parts; otherwise it has 1 + 9 +
            // 5 = 15 pictures in one. The second recorder looks right after the start and again in
            // the middle, when a split recording already has a part that is complete.
            fixture.Pass(isSplit ? 1 : 9);
            EXPECT_EQ(startAnother(), "");
            fixture.Pass(isSplit ? 1 : 5);
            EXPECT_EQ(fixture.Finish().ending, RecordingResult::Stopped);
            const CString path = fixture.settings.recordingPath;
            EXPECT_EQ(PartsOf(path).size(), isSplit ? 3u : 1u);
            // The parts found by name in the folder must be those that the session reports, in the
            // same order.
            EXPECT_EQ(PartsOf(path), fixture.session->Result().files);
            std::vector<int> numbers;
            for (const CString& part : PartsOf(path))
                std::ranges::copy(NumbersIn(part), std::back_inserter(numbers));
            EXPECT_EQ(numbers, Counting(0, isSplit ? 2 : 14));
        }
    }
}

TEST(RecordingProblems, AnInterruptedRecordingWaitsForRoomOnTheDisk)
{
    const QuietRecorder recorder;
    // Plays the folder of a recorder that was killed. It gets a copy of a part file that is still
    // being written, so no process has to be ended for the test.
    const TestFolder killed;
    const CString name = "\\2024-05-06_070809.wqz", part = killed.path + name + ".part";
    RecordingWriter writer;
    ASSERT_TRUE(writer.Open(
        {.outputPath = recorder.folder.path + name, .frameRate = 10, .width = 320, .height = 240}));
    for (int frame = 0; frame < 5; ++frame) writer.AddFrame(TestClipPicture(frame, 320, 240).data(), 320 * 4);
    // The pictures don't reach the file at once. A copy made too early would be an empty
    // recording, which is treated differently.
    WaitUntil([&] { return GetRecordingLength(true, recorder.folder.path + name + ".part") > 0; });
    EXPECT_TRUE(CopyFileW(Wide(recorder.folder.path + name + ".part").c_str(), Wide(part).c_str(), FALSE));
    // Comes after the copy, since the writer gives up its own recording here.
    writer.Abort();
    {
        const FullDisk disk(killed.path, 0);
        // The list of films is empty because RecoverRecordings finds parts of the recorder's own
        // format by itself. On the full disk it names the part file, which must survive for the
        // next attempt; then the name without ".part" is reported.
        EXPECT_EQ(RecoverRecordings(killed.path, {}, ""),
                  LoadText(IDS_RECORDING_NOT_COMPLETED) + "\n" + part + "\nThe disk is full.");
    }
    EXPECT_EQ(RecoverRecordings(killed.path, {}, ""),
              LoadText(IDS_RECORDING_RECOVERED) + "\n" + killed.path + name);
}

TEST(RecordingProblems, TheWindowMovesGrowsHidesAndCloses)
{
    constexpr int wide = 700'000; // fills the whole width of the picture
    NumberedWindow window;
    window.ShowNumber(1);
    CaptureFixture fixture;
    // The source follows the window, not the place where it was. Its pictures keep the size of the
    // start.
    fixture.sources.pictures = std::make_unique<ScreenSource>(WindowPart(window));
    fixture.Start();
    // 400 × 300 has the same proportions as 320 × 240, so the grown window fills the picture
    // completely.
    window.Move(CRect(700, 500, 1100, 800));
    window.ShowNumber(wide);
    fixture.Pass(1);
    ShowWindow(window, SW_MINIMIZE);
    fixture.Pass(2);
    ShowWindow(window, SW_RESTORE);
    window.ShowNumber(3);
    // A window that comes back isn't recorded before this time has passed; until then the last
    // picture is repeated. Without the pause, the number 3 could appear one picture late.
    Sleep(TimeToFadeIn);
    fixture.Pass(1);
    // Entirely to the left of the screen, so the last picture is repeated, as for a minimized
    // window.
    window.Move(CRect(-2000, 0, -1000, 300));
    fixture.Pass(1);
    window.Destroy();
    fixture.Pass(1);
    // Start gives 1, the grown window one picture, and the two while it is minimized repeat that.
    // The number 3 is recorded once and repeated twice: outside the screen and after the window
    // was closed.
    EXPECT_EQ(NumbersIn(Outcome(fixture)), (std::vector{1, wide, wide, wide, 3, 3, 3}));
    EXPECT_EQ(fixture.recorder.messages, "The recorded window was closed.\n");
}

TEST(RecordingProblems, TheWindowIsHiddenForLong)
{
    NumberedWindow window;
    window.ShowNumber(1);
    CaptureFixture fixture;
    fixture.sources.pictures = std::make_unique<ScreenSource>(WindowPart(window));
    // The source was made while the window could be seen. Now the session has no earlier picture
    // that it could repeat.
    window.Show(false); // before the first picture
    fixture.Start();
    fixture.Pass(30);
    // 30 pictures at ten a second are 3 seconds.
    EXPECT_NEAR(fixture.session->SecondsAway(), 3, 0.2);
    window.Show();
    window.ShowNumber(2);
    Sleep(TimeToFadeIn);
    fixture.Pass(1);
    // SecondsAway covers the current absence and begins anew when the window returns. The message
    // at the end adds up all of them: 3 + 10 = 13 seconds.
    EXPECT_EQ(fixture.session->SecondsAway(), 0);
    ShowWindow(window, SW_MINIMIZE);
    fixture.Pass(100);
    fixture.Finish();
    Outcome(fixture);
    EXPECT_NE(fixture.recorder.messages.find("could not be seen for 0:00:13."), CString::npos)
        << fixture.recorder.messages;
}

// Windows lets it fade in, and what lies behind it can be seen through it.
TEST(RecordingProblems, AReturningWindowIsOnlyRecordedWhenItCanNoLongerBeSeenThrough)
{
    NumberedWindow window;
    // The braces matter: with parentheses, this would declare a function with a parameter named
    // window.
    ScreenSource source{WindowPart(window)};
    const DibCanvas picture({320, 240});
    EXPECT_EQ(source.Grab(picture), PictureSource::Grabbed);
    // The absence can be noticed in two ways: by a Grab that fails, or by Watch when no picture is
    // due while the window is hidden. In both cases the source must wait before it grabs the
    // window again.
    for (const bool isBetweenPictures : {false, true}) {
        // Taken before the window is hidden, so the measured time is at least as long as the time
        // since its return.
        const ULONGLONG start = GetTickCount64();
        window.Show(false);
        if (isBetweenPictures)
            source.Watch();
        else
            EXPECT_EQ(source.Grab(picture), PictureSource::Unavailable);
        window.Show();
        EXPECT_TRUE(WaitUntil([&] { return source.Grab(picture) == PictureSource::Grabbed; }));
        EXPECT_GE(GetTickCount64() - start, TimeToFadeIn);
    }
}

// The user has brought it back for a single picture.
TEST(RecordingProblems, AWindowThatReturnsDuringAPauseIsInTheNextPicture)
{
    NumberedWindow window;
    window.ShowNumber(1);
    CaptureFixture fixture;
    fixture.sources.pictures = std::make_unique<ScreenSource>(WindowPart(window));
    fixture.Start();
    window.Show(false);
    fixture.Pass(1);
    fixture.session->Pause();
    fixture.Skip(0);
    window.Show();
    window.ShowNumber(2);
    Sleep(TimeToFadeIn);
    // RecordOneFrame returns before the picture is recorded. The growing length shows that it has
    // been, and Finish must not come earlier.
    const int64_t before = fixture.session->Milliseconds();
    fixture.session->RecordOneFrame();
    while (fixture.session->Milliseconds() == before) Sleep(1);
    fixture.Skip(0);
    // The second 1 is the repetition while the window was hidden. The single picture must have the
    // 2 and not another repetition.
    EXPECT_EQ(NumbersIn(fixture.Finish().files.at(0)), (std::vector{1, 1, 2}));
}

TEST(RecordingProblems, TheWindowClosesWhileOnlySoundIsRecorded)
{
    NumberedWindow window;
    CaptureFixture fixture;
    fixture.settings.recordVideo = false;
    // No pictures are recorded, but the source still tells the session whether the window exists.
    fixture.sources.pictures = std::make_unique<ScreenSource>(WindowPart(window));
    fixture.Start();
    fixture.Pass(3);
    window.Destroy();
    fixture.Pass(1);
    // The session must begin to save before Finish is called. Otherwise Finish might be what stops
    // it, and the ending would prove nothing.
    EXPECT_TRUE(WaitUntil([&] { return fixture.session->GetState() == RecordingSession::Saving; }));
    EXPECT_EQ(fixture.Finish().ending, RecordingResult::WindowClosed);
}

TEST(RecordingProblems, AGrownWindowKeepsItsScaleAtTheEdgeOfTheScreen)
{
    MarkedWindow window({200, 100, 520, 340}, {0, 0, 160, 480});
    ScreenSource source{WindowPart(window)};
    const DibCanvas picture({320, 240});
    // Counts the white pixels in row 50 of the picture. The lowest byte is enough to tell white
    // from black, and the threshold in the middle also decides about grey pixels at a scaled edge.
    const auto whitePixels = [&] {
        source.Grab(picture);
        return std::ranges::count_if(picture.Pixels().subspan(320 * 50, 320),
                                     [](uint32_t pixel) { return (pixel & 0xFF) > 0x7F; });
    };
    EXPECT_TRUE(WaitUntil([&] { return whitePixels() == 160; }));
    // The window is twice as wide and has to fit into 320 pixels, so it is halved, and the 160
    // white pixels become 80.
    window.Move(CRect(200, 100, 840, 340));
    EXPECT_TRUE(WaitUntil([&] { return whitePixels() == 80; }));
    // On a screen with a width of 1920, the left 320 pixels of the window remain visible. If the
    // scale came from this visible part, it would be 1 and the count would be 160 again.
    window.Move(CRect(1600, 100, 2240, 340));
    EXPECT_TRUE(WaitUntil([&] { return whitePixels() == 80; })) << whitePixels();
    window.Move(CRect(200, 100, 520, 340));
    EXPECT_TRUE(WaitUntil([&] { return whitePixels() == 160; }));
}

TEST(RecordingProblems, TheVisiblePartOfAWindowStaysAtItsPlace)
{
    const OtherWindow ground(CRect(0, 0, 1000, 600));
    MarkedWindow window({200, 100, 520, 340}, {240, 0, 640, 480});
    ScreenSource source{WindowPart(window)};
    const DibCanvas picture({320, 240});
    // Returns the column where the white begins in row 50, or 320 if there is none.
    const auto firstWhite = [&] {
        source.Grab(picture);
        const auto row = picture.Pixels().subspan(320 * 50, 320);
        return std::ranges::find_if(row, [](uint32_t pixel) { return (pixel & 0xFF) > 0x7F; }) - row.begin();
    };
    EXPECT_TRUE(WaitUntil([&] { return firstWhite() == 240; }));
    // The first 100 columns of the window are outside the screen. Column 240 must stay at 240 in
    // the picture; if the visible part were moved to the left edge, the white would begin at 140.
    window.Move(CRect(-100, 100, 220, 340));
    EXPECT_TRUE(WaitUntil([&] { return firstWhite() == 240; })) << firstWhite();
    EXPECT_EQ(source.Shown().place.TopLeft(), CPoint(-100, 100)) << "for the cursor";
    window.Move(CRect(100, 100, 740, 340)); // is reduced to a half
    EXPECT_TRUE(WaitUntil([&] { return firstWhite() == 120; })) << firstWhite();
    // Both at once: the window is halved and partly outside, and 240 / 2 = 120 must still hold.
    window.Move(CRect(-100, 100, 540, 340));
    EXPECT_TRUE(WaitUntil([&] { return firstWhite() == 120; })) << firstWhite();
}

// As after a notebook was taken from its large monitor.
TEST(RecordingProblems, AWindowLargerThanTheScreenKeepsItsScale)
{
    MarkedWindow window({0, 100, 2500, 140}, {1000, 0, 2500, 40});
    ScreenSource source{WindowPart(window)};
    const DibCanvas picture(source.Area().Size());
    // At -580 the right edges of the window and of a screen with 1920 columns meet, as 2500 - 580
    // = 1920. The white then begins at 1000 - 580 = 420. A picture reduced to fit the whole window
    // would give other columns. The last 0 checks that moving back restores the first state.
    for (const int left : {0, -580, -100, 0}) {
        window.Move(CRect(left, 100, left + 2500, 140));
        EXPECT_TRUE(WaitUntil([&] {
            source.Grab(picture);
            const auto row = picture.Pixels().first(picture.Size().cx);
            const auto isWhite = [](uint32_t pixel) { return (pixel & 0xFF) > 0x7F; };
            return std::ranges::find_if(row, isWhite) - row.begin() == 1000 + left;
        })) << left;
    }
}

// Programs destroy and hide their inner windows while they are used, as Explorer does for each folder.
TEST(RecordingProblems, AnInnerWindowIsDestroyedReplacedAndHidden)
{
    CWnd program;
    program.Create({.className = L"Static",
                    .text = "Notes",
                    .style = WS_POPUP | WS_VISIBLE | SS_WHITERECT,
                    .rect = {180, 60, 560, 360}});
    // Optional, so that the page can be destroyed and created again under the same name.
    std::optional<NumberedWindow> page(std::in_place);
    const auto put = [&](int number) {
        // SetParent doesn't change these styles, so the window has to become a child before it
        // gets its parent.
        page->ChangeStyle(WS_POPUP, WS_CHILD);
        SetParent(*page, program);
        // From here on the coordinates are those of the program's client area, no longer of the
        // screen.
        page->Move(CRect(20, 40, 340, 280));
        page->ShowNumber(number);
    };
    put(1);
    const WindowPart part(*page);
    EXPECT_EQ(part.Describe(), "320 × 240 in Notes");
    CaptureFixture fixture;
    fixture.sources.pictures = std::make_unique<ScreenSource>(part);
    fixture.Start();
    // Destroys the first page and creates another window. The source has to find the new one in
    // the same place inside the program.
    page.emplace();
    put(2);
    fixture.Pass(1);
    // The page moves along with its program, and the recording has to follow.
    program.Move(CRect(300, 200, 680, 500));
    page->ShowNumber(3);
    fixture.Pass(1);
    page->Show(false); // the tab of another page is chosen
    NumberedWindow other;
    other.ChangeStyle(WS_POPUP, WS_CHILD);
    SetParent(other, program);
    // Exactly the place of the hidden page, so the recording continues with what is visible there.
    other.Move(CRect(20, 40, 340, 280));
    other.ShowNumber(4);
    fixture.Pass(1);
    program.Destroy();
    fixture.Pass(1);
    // One number for each step: the first page, its replacement, the moved program and the other
    // page. The last picture is repeated when the program is closed.
    EXPECT_EQ(NumbersIn(Outcome(fixture)), (std::vector{1, 2, 3, 4, 4}));
    EXPECT_EQ(fixture.recorder.messages, "The recorded window was closed.\n");
}

// A plain function takes the place of the system's, and it can't capture anything. So the test
// controls its answer through this variable.
static bool isElsewhere = false;

// Has the signature of DwmGetWindowAttribute and answers for every window alike. Attributes other
// than the cloaked state fail, so callers have to manage without them.
static HRESULT WINAPI AttributeOfOtherDesktop(HWND, DWORD attribute, void* value, DWORD)
{
    if (attribute != DWMWA_CLOAKED) return E_FAIL;
    constexpr DWORD byShell = 2;
    *static_cast<DWORD*>(value) = isElsewhere ? byShell : 0;
    return S_OK;
}

// Windows says that such a window is visible, but the screen shows something else in its place.
TEST(RecordingProblems, TheWindowIsOnAnotherVirtualDesktop)
{
    // The address in the loaded library is the one that the import table contains, so it can be
    // found there and exchanged.
    const auto system = reinterpret_cast<decltype(&DwmGetWindowAttribute)>(
        GetProcAddress(GetModuleHandleW(L"dwmapi.dll"), "DwmGetWindowAttribute"));
    ASSERT_TRUE(ReplaceImports(nullptr, system, &AttributeOfOtherDesktop));
    NumberedWindow window, other;
    other.Show(false);
    window.ShowNumber(1);
    CaptureFixture fixture;
    fixture.sources.pictures = std::make_unique<ScreenSource>(WindowPart(window));
    fixture.Start();
    isElsewhere = true;
    other.Show();
    BringWindowToTop(other);
    // Both windows have the same place, and this returns once the 7 is really on the screen. If
    // the cloaked window were still grabbed, the 7 would be in the recording.
    other.ShowNumber(7);
    fixture.Pass(2);
    other.Show(false);
    isElsewhere = false;
    window.ShowNumber(2);
    Sleep(TimeToFadeIn);
    fixture.Pass(1);
    // The two pictures from the other desktop repeat the 1.
    EXPECT_EQ(NumbersIn(fixture.Finish().files.at(0)), (std::vector{1, 1, 1, 2}));
    // The exchange applies to the whole process, so later tests need the system's function back.
    ReplaceImports(nullptr, &AttributeOfOtherDesktop, system);
}

TEST(RecordingProblems, AreasOutsideTheScreenAreBlack)
{
    CWnd window;
    window.Create({.className = L"Static",
                   .style = WS_POPUP | WS_VISIBLE | SS_WHITERECT,
                   .rect = {1820, 0, 1920, 100}});
    const DibCanvas picture({200, 10});
    // The right half lies beyond a screen with a width of 1920: column 99 of the picture is column
    // 1919 of the screen, and column 100 is the first one outside.
    ScreenSource partly(CRect(1820, 50, 2020, 60));
    do {
        PumpMessages();
        // Filled anew in each round with a colour that is neither black nor white, so that pixels
        // the source doesn't write can't pass for black. The loop goes on until the window has
        // been painted.
        std::ranges::fill(picture.Pixels(), 0x123456);
        ASSERT_EQ(partly.Grab(picture), PictureSource::Grabbed);
    } while ((picture.Pixels()[99] & 0xFFFFFF) != 0xFFFFFF);
    EXPECT_EQ(picture.Pixels()[100] & 0xFFFFFF, 0u);
    // When no part of the area is on the screen, there is no picture at all instead of a black
    // one.
    EXPECT_EQ(ScreenSource(CRect(2000, 0, 2200, 10)).Grab(picture), PictureSource::Unavailable);
}

TEST(RecordingProblems, TheScreenShrinksAndGrowsAgain)
{
    NumberedWindow window;
    window.Move(CRect(1400, 100, 1720, 340));
    window.ShowNumber(1);
    CaptureFixture fixture;
    // A fixed area, not a window. It begins at column 1400, so it is completely outside once the
    // screen has 1280 columns.
    fixture.sources.pictures = std::make_unique<ScreenSource>(window.WindowRect());
    fixture.Start();
    DEVMODEW mode{.dmSize = sizeof mode,
                  .dmFields = DM_PELSWIDTH | DM_PELSHEIGHT,
                  .dmPelsWidth = 1280,
                  .dmPelsHeight = 720};
    // CDS_FULLSCREEN makes the change temporary. The call with nullptr further down returns to the
    // mode stored in the registry.
    ASSERT_EQ(ChangeDisplaySettingsW(&mode, CDS_FULLSCREEN), DISP_CHANGE_SUCCESSFUL);
    EXPECT_EQ(GetSystemMetrics(SM_CXVIRTUALSCREEN), 1280);
    fixture.Pass(2);
    ChangeDisplaySettingsW(nullptr, 0);
    window.ShowNumber(2);
    fixture.Pass(1);
    // While the area doesn't exist, the last picture is repeated twice. A source for an area needs
    // no time to fade in, so the 2 follows immediately.
    EXPECT_EQ(NumbersIn(fixture.Finish().files.at(0)), (std::vector{1, 1, 1, 2}));
}

TEST(RecordingProblems, TheResolutionOfTheWholeScreenRises)
{
    DEVMODEW mode{.dmSize = sizeof mode,
                  .dmFields = DM_PELSWIDTH | DM_PELSHEIGHT,
                  .dmPelsWidth = 1280,
                  .dmPelsHeight = 720};
    // The resolution is lowered first, so that it can rise during the recording.
    ASSERT_EQ(ChangeDisplaySettingsW(&mode, CDS_FULLSCREEN), DISP_CHANGE_SUCCESSFUL);
    NumberedWindow window;
    window.Move(CRect(0, 0, 1280, 720));
    window.ShowNumber(1);
    CaptureFixture fixture;
    fixture.sources.pictures = std::make_unique<ScreenSource>();
    fixture.Start();
    ChangeDisplaySettingsW(nullptr, 0);
    // The window covers the larger screen again, whose sides have grown by a factor of 1.5. The
    // recording keeps its size, so the number is readable only if the whole screen is reduced to
    // fit.
    window.Move(CRect(0, 0, 1920, 1080));
    window.ShowNumber(700'000); // fills the whole width of the picture
    fixture.Pass(1);
    EXPECT_EQ(NumbersIn(fixture.Finish().files.at(0)), (std::vector{1, 700'000}));
}

TEST(RecordingProblems, TheSoundDeviceIsMissingForAWhile)
{
    for (const int seconds : {1, 4}) {
        SCOPED_TRACE(seconds);
        CaptureFixture fixture;
        fixture.Start();
        fixture.Pass(10);
        fixture.soundIsLost = true;
        fixture.Pass(10 * seconds);
        EXPECT_TRUE(fixture.session->IsSilent());
        fixture.soundIsLost = false;
        fixture.Pass(20);
        EXPECT_FALSE(fixture.session->IsSilent());
        fixture.Finish();
        // The time when the device answers again, in milliseconds. With 4 seconds it is 5000, and
        // the clicks are expected at 5500 and 6500. So the gap must be filled with silence of the
        // right length, or the later sound would be too early.
        const double back = 1000 + 1000 * seconds;
        EXPECT_TRUE(AreNear(ClicksIn(Outcome(fixture)), {500, back + 500, back + 1500}, 2));
        EXPECT_TRUE(fixture.recorder.messages.starts_with("The sound device did not answer."));
    }
}

// The user would otherwise look for a loose cable.
TEST(RecordingProblems, ASoundDeviceOfAnotherProgramIsNotCalledRemoved)
{
    CaptureFixture fixture;
    fixture.soundIsBusy = true;
    fixture.Start();
    fixture.Pass(5);
    EXPECT_TRUE(fixture.session->IsSilent());
    // This tells a device that never opened from one that was lost during the recording, which
    // gets another message.
    EXPECT_FALSE(fixture.session->HasOpenedSound());
    fixture.Finish();
    Outcome(fixture);
    EXPECT_EQ(fixture.recorder.messages, LoadText(IDS_RECORDING_IS_SILENT) + "\n");
}

TEST(RecordingProblems, TheSoundBeginsWhenTheOtherProgramReleasesTheDevice)
{
    CaptureFixture fixture;
    fixture.soundIsBusy = true;
    fixture.Start();
    fixture.Pass(20);
    EXPECT_TRUE(fixture.session->IsSilent());
    fixture.soundIsBusy = false;
    fixture.Pass(20);
    EXPECT_FALSE(fixture.session->IsSilent());
    fixture.Finish();
    // The clicks at 500 and 1500 ms are missing because the device was busy for two seconds. The
    // later ones must be at their real times, not moved to the start.
    EXPECT_TRUE(AreNear(ClicksIn(Outcome(fixture)), {2500, 3500}, 2));
    EXPECT_TRUE(fixture.recorder.messages.starts_with("The sound device did not answer."));
}

TEST(RecordingProblems, TheMicrophoneIsMutedAtTheStart)
{
    CaptureFixture fixture;
    fixture.soundIsMuted = true;
    fixture.Start();
    // A microphone that has given no sound yet is reported after somewhere between 4 and 10
    // seconds.
    fixture.Pass(40);
    EXPECT_FALSE(fixture.session->IsMuted()) << "the user may not have spoken yet";
    fixture.Pass(60);
    EXPECT_TRUE(fixture.session->IsMuted());
    fixture.soundIsMuted = false;
    fixture.Pass(20);
    EXPECT_FALSE(fixture.session->IsMuted());
    fixture.soundIsMuted = true;
    // Once there has been sound, 15 seconds of silence are no longer enough.
    fixture.Pass(150);
    EXPECT_FALSE(fixture.session->IsMuted()) << "a noise filter removes what isn't speech";
}

TEST(RecordingProblems, TheBatteryOfTheMicrophoneIsEmptyInTheMiddle)
{
    CaptureFixture fixture;
    fixture.Start();
    // Goes on in steps of one second, with or without sound, and tells whether the microphone then
    // counts as muted.
    const auto pass = [&](int seconds, bool isMuted) {
        fixture.soundIsMuted = isMuted;
        for (int i = 0; i < seconds; ++i) fixture.Skip(Second);
        return fixture.session->IsMuted();
    };
    pass(10, false);
    EXPECT_FALSE(pass(150, true)) << "the user thinks";
    fixture.session->Pause();
    // The time in a pause must not count: 150 + 300 seconds would be far above the limit.
    EXPECT_FALSE(pass(300, true)) << "of a pause";
    fixture.session->Continue();
    // A single second with sound starts the count anew. Otherwise 150 + 170 seconds would be
    // reported below.
    pass(1, false);
    EXPECT_FALSE(pass(170, true)) << "again";
    // The silence has now lasted 170 + 30 = 200 seconds, so the limit lies between 170 and 200.
    EXPECT_TRUE(pass(30, true));
    EXPECT_FALSE(pass(5, false));
    EXPECT_TRUE(pass(220, true));
    fixture.Finish();
    const CString note = fixture.session->MuteNote();
    // Silences that reached the limit are added up in full: 200 + 220 = 420 seconds. The first 150
    // seconds and the pause aren't part of it.
    EXPECT_NE(note.find("no sound for 0:07:00."), CString::npos) << note;
}

TEST(RecordingProblems, WhatCannotBeRecoveredIsReportedAndDeleted)
{
    const QuietRecorder recorder;
    const TestFolder killed;
    const CString folder = recorder.folder.path, name = "\\2024-05-06_070809";
    // Copies a file while its writer still has it open, which leaves it as if the recorder had
    // been killed at that moment.
    const auto keep = [&](const CString& file) {
        EXPECT_TRUE(CopyFileW(Wide(folder + file).c_str(), Wide(killed.path + file).c_str(), FALSE)) << file;
    };
    // Both are killed before their first picture.
    FilmWriter film;
    ASSERT_TRUE(film.Open(folder + name + ".mp4", {320, 240}, 10, 44100, 2));
    for (const char* part : {".part.mkv", ".part.mp3"}) keep(name + part);
    film.Discard();
    RecordingWriter own;
    ASSERT_TRUE(
        own.Open({.outputPath = folder + name + ".wqz", .frameRate = 10, .width = 320, .height = 240}));
    keep(name + ".wqz.part");
    own.Abort();

    const CString pictures = killed.path + name + ".part.mkv";
    const auto recover = [&] { return RecoverRecordings(killed.path, ListUnfinishedFilms(killed.path), ""); };
    const CString text = LoadText(IDS_RECORDING_WAS_EMPTY) + "\n";
    {
        // While another program holds the file without sharing, it can't be read. So it must be
        // neither reported as empty nor deleted, unlike the other recording, which is dealt with
        // in the same call.
        const OtherProgram scanner = OtherProgram::Holding(pictures, Sharing::Nothing);
        EXPECT_EQ(recover(), text + killed.path + name + ".wqz");
        EXPECT_TRUE(FileExists(pictures)) << "nobody knows what it contains";
    }
    // The file can be opened again, so the next start finds out that it is empty. The sound file
    // that belongs to it must disappear too, although the message names just the pictures.
    EXPECT_EQ(recover(), text + pictures);
    EXPECT_EQ(NamesIn(killed.path), "");
}
