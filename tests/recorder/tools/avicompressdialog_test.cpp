/*
 * Plays a user of the dialog that compresses films to AVI, and checks the resulting files and
 * messages. Use() runs a command with a script that works the open dialog; it returns the
 * collected messages, while `result` holds the path of the new film. `choices` supplies the
 * answers to file dialogs and recorder.answer those to questions, so both are set before the step
 * that asks. The test clips have numbered pictures and clicks at known times, which shows whether
 * anything was lost or moved, and the names in the folder reveal leftovers. The last two tests run
 * the job without the dialog.
 */
#include "common/files/fileaccess.h"
#include "common/files/textfile.h"
#include "framework/file.h"
#include "framework/filename.h"
#include "recorder/tools/avi/avicompression.h"
#include "recorder/tools/avi/resource.h"
#include "tests/recorder/tools/tooltest.h"
#include "tests/support/heldfile.h"
#include "tests/support/heldfolder.h"
#include "tests/support/input.h"
#include "tests/support/media.h"
#include "tests/support/waiting.h"

namespace {

using AviCompressing = ToolTest;

// The source then holds raw pictures and PCM sound, so it is exact, and far larger than the
// compressed film it is compared with.
constexpr char Uncompressed[] = "-c:v rawvideo -pix_fmt bgr24 -c:a pcm_s16le";

// Starts the compression, waits until the status no longer begins with "Compressing" and returns
// the final status. If the start was refused, there is nothing to wait for and the text is empty.
CString Compress(const UsedDialog& dialog)
{
    dialog.Press(IDC_START_COMPRESS);
    WaitUntil([&] { return !dialog.Text(IDC_COMPRESS_STATUS).starts_with("Compressing"); });
    return dialog.Text(IDC_COMPRESS_STATUS);
}

// Returns the number of the visible picture, which has the aspect ratio of the test clip.
int ShownNumber(const UsedDialog& dialog)
{
    const HWND video = GetDlgItem(dialog.window, IDC_COMPRESS_VIDEO);
    CRect place;
    GetClientRect(video, &place);
    // Takes the full height of the control and a width of 4:3, then copies from the middle, which
    // leaves out the margins beside the picture. In a control of 400 x 240, the canvas is 320 wide
    // and the copy starts at x = 40.
    const DibCanvas canvas({place.Height() * 4 / 3, place.Height()});
    const auto [width, height] = SIZE(canvas.Size());
    BitBlt(canvas, 0, 0, width, height, CClientDC(video), (place.Width() - width) / 2, 0, SRCCOPY);
    return FrameNumber(canvas.Pixels().data(), width, height);
}

} // namespace

TEST_F(AviCompressing, KeepsPicturesAndSoundAndPlaysTheResult)
{
    // Two seconds of 25 pictures each, numbered 100 to 149.
    ASSERT_TRUE((TestClip{.seconds = 2, .firstNumber = 100, .options = Uncompressed}.Write(In("clip.avi"))));
    const auto script = [&] {
        const UsedDialog dialog(IDC_START_COMPRESS);
        EXPECT_EQ(Compress(dialog), "Compression complete.");
        dialog.Press(IDC_PLAY_DESTINATION);
        // A number above 102 proves that the film is playing. After the stop, the first picture
        // must be back.
        WaitUntil([&] { return ShownNumber(dialog) > 102; });
        dialog.Press(IDC_COMPRESS_STOP);
        WaitUntil([&] { return ShownNumber(dialog) == 100; });
        dialog.Look("recorder-compress-avi");
        EXPECT_EQ(Compress(dialog), "Compression complete.") << "over the file that was played";
        dialog.PressAndContinue(IDCANCEL);
    };
    // The default answer is no, which would refuse the second run. The question is expected once,
    // as clipX.avi doesn't exist before the first run.
    recorder.answer = IDYES;
    EXPECT_EQ(Use(ID_COMPRESS_AVI, In("clip.avi"), script), Said(IDS_REPLACE_FILE) + In("clipX.avi") + "\n");
    EXPECT_EQ(result, In("clipX.avi"));
    EXPECT_EQ(NamesIn(files.path), "clip.avi clipX.avi");
    EXPECT_EQ(ProbeText(result, "v", "stream=codec_name"), "h264");
    EXPECT_LT(GetFileSizeByName(result), GetFileSizeByName(In("clip.avi")) / 10);
    EXPECT_EQ(FrameNumbers(result), Counting(100, 149));
    EXPECT_TRUE(AreNear(ClickTimes(result), {500, 1500}, 2));
}

TEST_F(AviCompressing, RemembersTheEncoderAndTakesOtherFilms)
{
    ASSERT_TRUE((TestClip{.seconds = 1}.Write(In("film.mov"))));
    Use(ID_COMPRESS_AVI, In("film.mov"), [&] {
        const UsedDialog dialog(IDC_START_COMPRESS);
        // Start is disabled with the .mov film that the command passed, though the same film can
        // be compressed below once it is chosen in the dialog.
        EXPECT_FALSE(IsWindowEnabled(GetDlgItem(dialog.window, IDC_START_COMPRESS)));
        // Home selects the first encoder of the list. The dialog is then cancelled, yet the next
        // one must use that encoder: mpeg4 below, not the h264 of the previous test.
        SendDlgItemMessageW(dialog.window, IDC_COMPRESSOR, WM_KEYDOWN, VK_HOME, 0);
        dialog.PressAndContinue(IDCANCEL);
    });
    choices = {{In("film.mov")}};
    Use(ID_COMPRESS_AVI, "", [&] {
        const UsedDialog dialog(IDC_START_COMPRESS);
        dialog.Press(IDC_COMPRESS_CHOOSE_SOURCE);
        EXPECT_EQ(Compress(dialog), "Compression complete.");
        // Turns the sound off, so the second film has a single stream.
        dialog.Press(IDC_KEEP_SOUND);
        // The ".5" isn't taken for an extension: the film becomes "Lesson 2.5.avi".
        dialog.Type(IDC_COMPRESS_DESTINATION, "Lesson 2.5");
        EXPECT_EQ(Compress(dialog), "Compression complete.");
        dialog.PressAndContinue(IDCANCEL);
    });
    EXPECT_EQ(Probe(In("filmX.avi"), "stream=codec_name"), "codec_name=mpeg4\ncodec_name=mp3\n");
    EXPECT_EQ(FrameNumbers(In("filmX.avi")), Counting(0, 24));
    EXPECT_TRUE(AreNear(ClickTimes(In("filmX.avi")), {500}, 30));
    EXPECT_EQ(result, In("Lesson 2.5.avi"));
    EXPECT_EQ(Probe(result, "stream=codec_name"), "codec_name=mpeg4\n");
}

TEST_F(AviCompressing, KeepsTheSoundOfAFilmWhosePathIsTyped)
{
    const CString film = In("film.mov"), silent = In("silent.mov");
    ASSERT_TRUE(TestClip{.seconds = 1}.Write(film));
    // A sample rate of 0 gives a film without sound.
    ASSERT_TRUE((TestClip{.seconds = 1, .sampleRate = 0}.Write(silent)));
    choices = {{silent}};
    Use(ID_COMPRESS_AVI, "", [&] {
        const UsedDialog dialog(IDC_START_COMPRESS);
        for (const char* target : {"first.avi", "second.avi"}) {
            dialog.Type(IDC_COMPRESS_SOURCE, film);
            dialog.Type(IDC_COMPRESS_DESTINATION, target);
            EXPECT_EQ(Compress(dialog), "Compression complete.");
            EXPECT_TRUE(AreNear(ClickTimes(In(target)), {500}, 30)) << target;
            // After the first pass the silent film is chosen, and the second pass types the path
            // of the other one again. If the dialog kept the facts of the silent film, the second
            // result would have no clicks. After the second pass no choice is left, so the button
            // isn't pressed again.
            if (!choices.empty()) dialog.Press(IDC_COMPRESS_CHOOSE_SOURCE);
        }
        dialog.PressAndContinue(IDCANCEL);
    });
}

// The editor plays a webcam film together with every film of the same name.
TEST_F(AviCompressing, SetsAsideTheWebcamFilmOfAReplacedFilmButNotItsOwn)
{
    ASSERT_TRUE(TestClip{.seconds = 1}.Write(In("tour.mov")));
    // Only the names matter here; none of these files holds a real film.
    for (const char* name : {"tour.avi", "tour_webcam.mp4", "other.avi", "other_webcam.mp4", "made.wqz",
                             "made.avi", "made_webcam.mp4"})
        ASSERT_TRUE(ReplaceWholeFile(In(name), "older"));
    recorder.answer = IDYES;
    choices = {{In("tour.mov")}};
    const CString replace = Said(IDS_REPLACE_FILE);
    EXPECT_EQ(Use(ID_COMPRESS_AVI, "",
                  [&] {
                      const UsedDialog dialog(IDC_START_COMPRESS);
                      dialog.Press(IDC_COMPRESS_CHOOSE_SOURCE);
                      // These are three cases. tour_webcam.mp4 belongs to the source tour.mov as
                      // well, so it stays. other_webcam.mp4 belonged only to the replaced film and
                      // is renamed with " (2)". made_webcam.mp4 stays for the sake of made.wqz,
                      // and a message says so.
                      for (const char* target : {"tour.avi", "other.avi", "made.avi"}) {
                          dialog.Type(IDC_COMPRESS_DESTINATION, target);
                          EXPECT_EQ(Compress(dialog), "Compression complete.");
                      }
                      dialog.PressAndContinue(IDCANCEL);
                  }),
              replace + In("tour.avi") + "\n" + replace + In("other.avi") + "\nCompression complete.\n" +
                  SaidAside(In("other_webcam.mp4"), In("other_webcam (2).mp4")) + replace + In("made.avi") +
                  "\nCompression complete.\n" + Said(IDS_WEBCAM_FILM_OF_OTHERS) + In("made.wqz") + "\n")
        << "The recording still needs its webcam film.";
    EXPECT_EQ(
        NamesIn(files.path),
        "made.avi made.wqz made_webcam.mp4 other.avi other_webcam (2).mp4 tour.avi tour.mov tour_webcam.mp4");
}

TEST_F(AviCompressing, NamesTheFurtherPartsOfTheFilm)
{
    const CString film = In("2026-12-28_120000.avi"), next = In("2026-12-28_120000_2.avi");
    // The ending "_2" makes the second file a further part of the first. Only the passed film is
    // compressed, and the message names the part that was left as it is.
    for (const CString& part : {film, next})
        ASSERT_TRUE((TestClip{.seconds = 1, .options = Uncompressed}.Write(part)));
    const auto script = [] {
        const UsedDialog dialog(IDC_START_COMPRESS);
        EXPECT_EQ(Compress(dialog), "Compression complete.");
        dialog.PressAndContinue(IDCANCEL);
    };
    EXPECT_EQ(Use(ID_COMPRESS_AVI, film, script),
              "Compression complete.\n" + Said(IDS_PARTS_NOT_CHANGED) + next + "\n");
}

TEST_F(AviCompressing, ReportsFailuresAndNeverChangesTheSource)
{
    ASSERT_TRUE((TestClip{.seconds = 2, .options = Uncompressed}.Write(In("clip.avi"))));
    const CString source = *ReadWholeFile(In("clip.avi"));
    // Serves twice: as an existing film that must not be replaced without consent, and as a
    // damaged source.
    EXPECT_TRUE(ReplaceWholeFile(In("short.avi"), source.substr(0, source.size() / 2)));
    const CString messages = Use(ID_COMPRESS_AVI, In("clip.avi"), [&] {
        const UsedDialog dialog(IDC_START_COMPRESS);
        // "CLIP.avi" is the source in another case, which Windows takes for the same file. For
        // short.avi, the question about replacing gets the default answer, no. Neither run starts,
        // so the status stays empty.
        for (const char* destination : {"CLIP.avi", "short.avi"}) {
            dialog.Type(IDC_COMPRESS_DESTINATION, In(destination));
            EXPECT_EQ(Compress(dialog), "");
        }
        dialog.Type(IDC_COMPRESS_DESTINATION, "Lesson 1: Start");
        EXPECT_EQ(Compress(dialog), "");
        // A missing folder isn't refused in advance like the colon above: the run begins and ends
        // with a status of its own.
        dialog.Type(IDC_COMPRESS_DESTINATION, In("no folder\\new.avi"));
        EXPECT_EQ(Compress(dialog), "Compression failed.");
        // Half a film still gives a result: part.avi is kept, as the list of names below shows.
        dialog.Type(IDC_COMPRESS_SOURCE, In("short.avi"));
        dialog.Type(IDC_COMPRESS_DESTINATION, In("part.avi"));
        EXPECT_TRUE(Compress(dialog).starts_with("The source is damaged"));
        dialog.PressAndContinue(IDCANCEL);
    });
    EXPECT_EQ(messages,
              Said(IDS_SAME_FILE) + Said(IDS_REPLACE_FILE) + In("short.avi") + "\n" + ObstacleToName(":") +
                  "\nCompression failed.\nIts folder does not exist, or its disk is not connected.\n");
    EXPECT_TRUE(ReadWholeFile(In("clip.avi")) == source);
    EXPECT_EQ(NamesIn(files.path), "clip.avi part.avi short.avi");
}

TEST_F(AviCompressing, AnswersWhileTheFilmDoesntRespond)
{
    ASSERT_TRUE((TestClip{.seconds = 8, .options = Uncompressed}.Write(In("clip.avi"))));
    for (const int activity : {IDC_PLAY_SOURCE, IDC_START_COMPRESS}) {
        // Lives outside the script, so that the file stays held until the dialog has ended.
        std::optional<HeldFile> held;
        Use(ID_COMPRESS_AVI, In("clip.avi"), [&] {
            const UsedDialog dialog(activity);
            dialog.Press(activity);
            // Pictures must be moving before the file is held, so that the hold hits the playing
            // and not the opening.
            if (activity == IDC_PLAY_SOURCE) WaitUntil([&] { return ShownNumber(dialog) > 2; });
            held.emplace(In("clip.avi"));
            held->AwaitReader();
            recorder.answer = IDNO;
            // While the answer is no, neither Stop nor Cancel may end the compression.
            if (activity == IDC_START_COMPRESS) {
                dialog.Press(IDC_COMPRESS_STOP);
                SendMessageW(dialog.window, WM_COMMAND, IDCANCEL, 0);
                EXPECT_TRUE(IsWindow(dialog.window)) << "a blank or Esc has ended the work";
            }
            recorder.answer = IDYES;
            dialog.Press(IDC_COMPRESS_STOP);
            dialog.PressAndContinue(IDCANCEL);
            // The file is still held here, so the dialog can end only if it doesn't wait for the
            // blocked reader.
            WaitUntil("the end of the dialog", [&] { return !IsWindow(dialog.window); });
        });
        held->Release();
        // Threads that outlived the dialog must end before the folder is listed, or a file that
        // they still have to delete could show up.
        CThread::JoinReleased(INFINITE);
        EXPECT_EQ(NamesIn(files.path), "clip.avi");
    }
}

TEST_F(AviCompressing, KeepsTheSoundIfTheUserDoesntWaitForTheFacts)
{
    ASSERT_TRUE((TestClip{.seconds = 1}.Write(In("clip.avi"))));
    // Held before the dialog opens, so the facts of the film can't be read, and the handler below
    // cancels that job. Without the facts, the sound counts as present: the box stays checked.
    HeldFile held(In("clip.avi"));
    WhenItTakesLong([](ProgressDialog& progress) { progress.job->isCancelled = true; });
    Use(ID_COMPRESS_AVI, In("clip.avi"), [&] {
        const UsedDialog dialog(IDC_KEEP_SOUND);
        EXPECT_EQ(BST_CHECKED, SendDlgItemMessageW(dialog.window, IDC_KEEP_SOUND, BM_GETCHECK, 0, 0));
        dialog.PressAndContinue(IDCANCEL);
    });
    held.Release();
    CThread::JoinReleased(INFINITE);
}

TEST_F(AviCompressing, ReplacesNoFilmWhileTheUserIsAskedWhetherToCancel)
{
    ASSERT_TRUE((TestClip{.seconds = 1, .options = Uncompressed}.Write(In("clip.avi"))) &&
                WriteTextToFile(In("clipX.avi"), "old"));
    // This yes answers two questions: whether to replace clipX.avi and whether to cancel.
    recorder.answer = IDYES;
    Use(ID_COMPRESS_AVI, In("clip.avi"), [&] {
        const UsedDialog dialog(IDC_START_COMPRESS);
        dialog.Press(IDC_START_COMPRESS);
        // Set only after the start, since the question about replacing is a message as well. The
        // pumping gives the compression time to finish while the question about cancelling is
        // open; even then, the old film may not be replaced before the answer.
        recorder.duringMessage = [] { PumpMessages(2500); }; // long enough for this film
        dialog.Press(IDC_COMPRESS_STOP);
        recorder.duringMessage = nullptr;
        WaitUntil([&] { return !dialog.Text(IDC_COMPRESS_STATUS).starts_with("Compressing"); });
        EXPECT_EQ(dialog.Text(IDC_COMPRESS_STATUS), "Compression cancelled.");
        dialog.PressAndContinue(IDCANCEL);
    });
    EXPECT_EQ(ReadTextFile(In("clipX.avi")), "old");
    EXPECT_EQ(NamesIn(files.path), "clip.avi clipX.avi");
}

TEST_F(AviCompressing, EveryEncoderAcceptsOddSizesAndCanBeCancelled)
{
    // Encoders that store the colours at half the resolution need even sizes, and here both the
    // width and the height are odd.
    ASSERT_TRUE(
        (TestClip{.seconds = 1, .options = CString("-s 321x241 ") + Uncompressed}.Write(In("odd.avi"))));
    for (int compressor = 0; compressor < std::ssize(AviCompressors()); ++compressor) {
        SCOPED_TRACE(AviCompressors()[compressor].name);
        const AviCompression job{In("odd.avi"), In("new.avi"), compressor, true};
        EXPECT_TRUE(WriteTextToFile(job.destination, "old"));
        // A callback that returns false cancels the run, which then reports Failed. The old film
        // must remain, with no partial one beside it.
        EXPECT_EQ(job.Run([](double) { return false; }), AviCompression::Failed);
        EXPECT_EQ(ReadTextFile(job.destination), "old");
        EXPECT_EQ(NamesIn(files.path), "new.avi odd.avi");
        EXPECT_EQ(job.Run([](double) { return true; }), AviCompression::Complete);
        EXPECT_EQ(FrameNumbers(job.destination), Counting(0, 24));
    }
}

TEST_F(AviCompressing, KeepsTheSilenceBeforeALateSound)
{
    ASSERT_TRUE((TestClip{.seconds = 3, .options = Uncompressed}.Write(In("late.avi"))));
    CString film = *ReadWholeFile(In("late.avi"));
    const uint32_t start = TestClip().sampleRate; // one second, in the header of the sound
    // In the stream header of an AVI file, the start lies 28 bytes after the beginning of the type
    // "auds". For PCM it counts sample frames, so a value equal to the sample rate means one
    // second.
    std::memcpy(&film[film.find("auds") + 28], &start, sizeof start);
    ASSERT_TRUE(ReplaceWholeFile(In("late.avi"), film));
    const AviCompression job{In("late.avi"), In("new.avi"), 0, true};
    EXPECT_EQ(job.Run([](double) { return true; }), AviCompression::Complete);
    // The clicks at 500, 1500 and 2500 ms have moved by that second.
    EXPECT_TRUE(AreNear(ClickTimes(job.destination), {1500, 2500, 3500}, 30));
}
