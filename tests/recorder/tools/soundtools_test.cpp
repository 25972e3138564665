/*
 * Runs the recorder's commands for dubbing, background music and volume on small generated films,
 * and then looks into the results. Use starts a command on a file, lets a given function operate
 * the dialogs and returns the messages, so one comparison covers the questions and their order.
 * The sounds to choose and the answer to questions must be set before. Pictures carry numbers, and
 * the test sound clicks at 500 ms and then every second, so a sound delayed by 200 ms is
 * recognized by clicks at 700 and 1700. Some tests replace system functions and put them back at
 * the end.
 */
#include "audio/mediafilegraph.h"
#include "audio/voice/resource.h"
#include "common/drawing/fitting.h"
#include "common/files/fileaccess.h"
#include "common/files/folders.h"
#include "framework/file.h"
#include "framework/wide.h"
#include "media/mediaprobes.h"
#include "playback/recordingclock.h"
#include "recfile/editing/recordingedit.h"
#include "recfile/overlays/dibcanvas.h"
#include "recfile/recordingdocument.h"
#include "recorder/tools/sound/dubtakes.h"
#include "tests/recorder/tools/tooltest.h"
#include "tests/support/fulldisk.h"
#include "tests/support/heldfolder.h"
#include "tests/support/libraryimports.h"
#include "tests/support/loopdevice.h"
#include "tests/support/media.h"
#include "tests/support/speech.h"
#include "tests/support/waiting.h"

namespace {

struct SoundTools : ToolTest
{
    // Takes the sound of a test clip and lets FFmpeg delay it, in the format that the extension of
    // the name asks for. The clip stays behind as s.avi in the test folder, where a list of the
    // files has to expect it.
    CString WriteClicks(const CString& name, double seconds, int delayMs = 0) const
    {
        EXPECT_TRUE(
            TestClip({.seconds = seconds, .options = "-c:v mpeg4 -c:a pcm_s16le"}).Write(In("s.avi")));
        EXPECT_EQ(0, RunFFmpeg(Format("-i \"%s\" -af adelay=%d:all=1 \"%s\"", In("s.avi").c_str(), delayMs,
                                      In(name).c_str())));
        return In(name);
    }
};

std::atomic<bool> isDiskHeld = false, isReading = false;
decltype(&ReadFile) systemRead;

// Stops a reader for as long as the flag is set. isReading is set inside the loop, so it becomes
// true only when a read is really held, and a test can wait for that moment.
BOOL WINAPI ReadFromHeldDisk(HANDLE file, LPVOID data, DWORD count, LPDWORD read, LPOVERLAPPED place)
{
    for (; isDiskHeld; Sleep(5)) isReading = true;
    return systemRead(file, data, count, read, place);
}

std::atomic<int> soundCardsOpened = 0;
decltype(&waveOutOpen) systemOpen;

MMRESULT WINAPI CountSoundCard(HWAVEOUT* device, UINT id, const WAVEFORMATEX* format, DWORD_PTR receiver,
                               DWORD_PTR owner, DWORD flags)
{
    ++soundCardsOpened;
    return systemOpen(device, id, format, receiver, owner, flags);
}

// Returns the number of the picture in the film's window.
int NumberInFilm(const UsedDialog& window)
{
    CRect view;
    GetWindowRect(GetDlgItem(window.window, IDC_FILM), &view);
    const CRect picture = FitInto({TestClip().width, TestClip().height}, view);
    const DibCanvas canvas(picture.Size());
    // Copied from the screen, not from the window's own drawing, so the number is that of the
    // picture the user sees. The window must not be covered.
    BitBlt(canvas, 0, 0, picture.Width(), picture.Height(), CClientDC(nullptr), picture.left, picture.top,
           SRCCOPY);
    return FrameNumber(canvas.Pixels().data(), picture.Width(), picture.Height());
}

// Switches the dialog to import and takes the next sound from choices, which the caller must have
// filled. The dialog is returned still open, because the tests go on with OK, Cancel or another
// import.
UsedDialog Importing()
{
    const UsedDialog dub(IDC_DUB_IMPORT);
    dub.Press(IDC_DUB_BY_IMPORT);
    dub.Press(IDC_DUB_IMPORT);
    return dub;
}

// Gives the highest sample of the mix, and 0 if the file can't be opened or read. Negative samples
// don't count, which is enough to compare the same sound before and after.
int Loudest(const CString& path)
{
    RecordingDocument document;
    std::vector<int16_t> samples;
    return document.Open(path) && document.GetMixedAudio(0, 2000, samples) ? std::ranges::max(samples) : 0;
}

} // namespace

TEST_F(SoundTools, DubsWithAnImportedSoundThatIsCutToTheFilm)
{
    // Both sounds last four seconds and the films two, so the excess has to be cut: the dialog
    // shows 2.0 for both. The delay of the second one proves later that it has replaced the first.
    const CString sound = WriteClicks("long.wav", 4), corrected = WriteClicks("new.wav", 4, 200);
    ASSERT_TRUE(TestRecording({.seconds = 2, .sampleRate = 0}).Write(In("a.wqz")));
    ASSERT_TRUE(TestClip({.seconds = 2, .sampleRate = 0}).Write(In("b.mp4")));
    ASSERT_TRUE(TestClip({.seconds = 2, .sampleRate = 0, .options = "-q:v 2"}).Write(In("c.avi")));
    ASSERT_TRUE(TestClip({.seconds = 2, .sampleRate = 0, .options = "-c:v wmv2 -q:v 2"}).Write(In("d.wmv")));
    for (const auto& [command, name] : {std::pair(ID_DUB_RECORDING, "a.wqz"),
                                        {ID_DUB_AVI, "b.mp4"},
                                        {ID_DUB_AVI, "c.avi"},
                                        {ID_DUB_WMV, "d.wmv"}}) {
        SCOPED_TRACE(name);
        choices = {{sound}};
        EXPECT_EQ(Said(IDS_DUBBED), Use(command, In(name), [&] {
                      const UsedDialog dub = Importing();
                      EXPECT_EQ("2.0", dub.Text(IDC_VIDEO_SECONDS));
                      EXPECT_EQ("2.0", dub.Text(IDC_AUDIO_SECONDS));
                      if (command == ID_DUB_RECORDING) dub.Look("recorder-dub");
                      dub.Press(IDOK);
                  }));
        // Two seconds have 50 pictures, 0 to 49, so none may be lost or repeated by the dubbing.
        EXPECT_EQ(Counting(0, 49), NumbersIn(In(name)));
        EXPECT_TRUE(AreNear(ClicksIn(In(name)), {500, 1500}, 50));

        const CString question = Said(IDS_FILE_HAS_SOUND) + Said(IDS_REPLACE_SOUND);
        recorder.answer = QuietRecorder::Preselected;
        // The file has sound now. The preselected answer leaves it alone, so no dialog opens and
        // no function is passed to operate one.
        EXPECT_EQ(question, Use(command, In(name)));
        recorder.answer = IDYES;
        choices = {{corrected}};
        EXPECT_EQ(question + Said(IDS_DUBBED), Use(command, In(name), [] { Importing().Press(IDOK); }));
        EXPECT_EQ(Counting(0, 49), NumbersIn(In(name)));
        EXPECT_TRUE(AreNear(ClicksIn(In(name)), {700, 1700}, 50));
    }
    EXPECT_EQ("a.wqz b.mp4 c.avi d.wmv long.wav new.wav s.avi", NamesIn(files.path));
}

TEST_F(SoundTools, ASimpleVoiceDoesntSpoilTheMusicInThePlayer)
{
    // Filled by the player and read by the test. The flag hands it over: the test reads samples
    // only after isComplete is set, and the device adds nothing from then on.
    struct Heard
    {
        PcmFormat format;
        std::vector<int16_t> samples;
        std::atomic<bool> isComplete = false;
    } heard;
    struct Device : UnpluggedDevice
    {
        explicit Device(Heard& heard) : heard(heard) {}
        bool Write(std::vector<uint8_t> frames) override
        {
            if (heard.isComplete) return true;
            const auto* const first = reinterpret_cast<const int16_t*>(frames.data());
            heard.samples.insert(heard.samples.end(), first, first + frames.size() / 2);
            // 40,000 samples are 20,000 stereo pairs, about 0.45 s at 44,100 Hz.
            heard.isComplete = heard.samples.size() > 40'000;
            return true;
        }
        Heard& heard;
    };
    // A voice at 8000 Hz can only hold tones below 4000 Hz, and it has one channel. The music has
    // 10,000 Hz on the right side alone, so playing both in the format of the voice would lose it.
    ASSERT_TRUE(TestRecording({.seconds = 2, .sampleRate = 8000, .channels = 1}).Write(In("a.wqz")));
    ASSERT_EQ(0, RunFFmpeg("-f lavfi -i \"aevalsrc='0|0.5*sin(2*PI*10000*t)':s=44100:d=2\" -b:a 192k \"" +
                           In("music.mp3") + "\""));
    ASSERT_TRUE(SetBackgroundMusic(In("a.wqz"), In("music.mp3")));
    auto document = std::make_unique<RecordingDocument>();
    ASSERT_TRUE(document->Open(In("a.wqz")));
    RecordingClock clock;
    clock.openDevice = [&](const PcmFormat& format) {
        heard.format = format;
        return std::make_unique<Device>(heard);
    };
    clock.Open(std::move(document), 2000);
    clock.Run();
    ASSERT_TRUE(WaitUntil([&] { return heard.isComplete.load(); }));
    ASSERT_EQ((PcmFormat{2, 16, 44100}), heard.format);
    int left = 0, right = 0;
    // The samples alternate between left and right. Those from 20,000 to 40,000 cover about 227 to
    // 454 ms, before the first click of the voice at 500 ms, so only the music counts. At half
    // volume it reaches about 16,384.
    for (size_t i = 20'000; i < 40'000; i += 2) {
        left = std::max<int>(left, heard.samples[i]);
        right = std::max<int>(right, heard.samples[i + 1]);
    }
    EXPECT_LT(left, 1500);
    EXPECT_GT(right, 14'000);
}

TEST_F(SoundTools, ANewVoiceRecordingKeepsTheOlderOnes)
{
    TestMicrophone microphone;
    const CString folder = VoiceFolder(recorder.folder.path);
    EmptyFolder(folder);
    const CString cancelled = "The recording is kept:\n" + folder + "\\rec (2).wav\n";
    // Cancel in the second round keeps its file too, so the third take must move on to rec (3).wav
    // and overwrite nothing.
    for (const int button : {IDOK, IDCANCEL, IDOK})
        EXPECT_EQ(button == IDCANCEL ? cancelled : "", Use(ID_RECORD_AUDIO, "", [&] {
                      const UsedDialog voice(IDC_VOICE_RECORD);
                      voice.Press(IDC_VOICE_RECORD);
                      microphone.Say(500, 1000);
                      voice.Press(IDC_VOICE_STOP);
                      voice.PressAndContinue(button);
                  }));
    EXPECT_EQ("rec (2).wav rec (3).wav rec.wav", NamesIn(folder));
    EmptyFolder(folder);
}

TEST_F(SoundTools, DubsByVoiceWhileTheFilmPlays)
{
    TestMicrophone microphone;
    recorder.answer = IDYES; // confirms that the sound is shorter than the film
    const CString voices = VoiceFolder(recorder.folder.path);
    EmptyFolder(voices);
    ASSERT_TRUE(TestRecording({.seconds = 15, .sampleRate = 0}).Write(In("a.wqz")));
    ASSERT_TRUE(TestClip({.seconds = 15, .sampleRate = 0, .options = "-q:v 2"}).Write(In("b.avi")));
    for (const auto& [command, name] : {std::pair(ID_DUB_RECORDING, "a.wqz"), {ID_DUB_AVI, "b.avi"}}) {
        SCOPED_TRACE(name);
        EXPECT_EQ(Said(IDS_SOUND_IS_SHORTER) + Said(IDS_DUBBED), Use(command, In(name), [&] {
                      const UsedDialog dub(IDC_DUB_RECORD);
                      dub.PressAndContinue(IDC_DUB_RECORD);
                      const UsedDialog voice(IDC_VOICE_RECORD);
                      voice.Press(IDC_VOICE_RECORD);
                      const UsedDialog film(IDC_FILM);
                      Sleep(300);
                      EXPECT_EQ(0, NumberInFilm(film)) << "the film must wait for the first sound";
                      microphone.Say(500, 1000);
                      WaitUntil("the film", [&] { return NumberInFilm(film) > 5; });
                      // The call returns the state that was set before, so it reveals whether the
                      // playback asks for the display to stay on. Without ES_CONTINUOUS it changes
                      // nothing lasting.
                      EXPECT_TRUE(SetThreadExecutionState(ES_SYSTEM_REQUIRED) & ES_DISPLAY_REQUIRED);
                      voice.Press(IDC_VOICE_PAUSE);
                      film.Look("recorder-dub-film");
                      // Another picture may still appear after the pause.
                      WaitUntil("the film to stand", [&, before = 0]() mutable {
                          Sleep(500);
                          // Two looks half a second apart must show the same picture. The first
                          // comparison is with 0, which doesn't match as the film is already past
                          // picture 5.
                          const int now = NumberInFilm(film);
                          return std::exchange(before, now) == now;
                      });
                      EXPECT_GT(NumberInFilm(film), 5);
                      voice.PressAndContinue(IDOK);
                      WaitUntil("the end of the take", [&] { return dub.Text(IDC_AUDIO_SECONDS) == "1.0"; });
                      EXPECT_TRUE(NamesIn(voices).starts_with("dubbing_")) << "where a crash leaves it";
                      EXPECT_FALSE(IsWindow(film.window));

                      dub.Press(IDC_DUB_PLAY_VIDEO);
                      const UsedDialog again(IDC_FILM);
                      dub.Press(IDC_DUB_STOP);
                      EXPECT_FALSE(IsWindow(again.window));
                      dub.Press(IDOK);
                  }));
        // Fifteen seconds at 25 pictures each are 375, numbered 0 to 374.
        EXPECT_EQ(Counting(0, 374), NumbersIn(In(name)));
        EXPECT_EQ("", NamesIn(voices));
        const bool isRecording = command == ID_DUB_RECORDING;
        if (isRecording) {
            EXPECT_TRUE(SaveRecordingSound(In(name), In("a.wav"), [](double) { return true; }));
        }
        EXPECT_NEAR(1000, ToneMilliseconds(In(isRecording ? "a.wav" : name), 500), 50);
    }
}

TEST_F(SoundTools, AVoiceThatTheFilmDoesntContainIsKept)
{
    TestMicrophone microphone;
    const CString voices = VoiceFolder(recorder.folder.path);
    EmptyFolder(voices);
    ASSERT_TRUE(TestRecording({.seconds = 3, .sampleRate = 0}).Write(In("a.wqz")));
    choices = {{WriteClicks("music.wav", 3)}};
    // The order matters: a voice is taken, a second take is declined, and then an imported sound
    // displaces the voice. The take that the film doesn't use must be left on disk and reported.
    const CString messages = Use(ID_DUB_RECORDING, In("a.wqz"), [&] {
        const UsedDialog dub(IDC_DUB_RECORD);
        dub.PressAndContinue(IDC_DUB_RECORD);
        const UsedDialog voice(IDC_VOICE_RECORD);
        voice.Press(IDC_VOICE_RECORD);
        microphone.Say(500, 1000);
        voice.PressAndContinue(IDOK);
        WaitUntil("the end of the take", [&] { return dub.Text(IDC_AUDIO_SECONDS) != "0.0"; });
        dub.PressAndContinue(IDC_DUB_RECORD);
        const UsedDialog second(IDC_VOICE_RECORD);
        second.Press(IDC_VOICE_RECORD); // The user doesn't want to replace the first one.
        second.PressAndContinue(IDCANCEL);
        WaitUntil("the end of the dialog", [&] { return !IsWindow(second.window); });
        Importing().Press(IDOK);
    });
    const CString voice = NamesIn(voices);
    EXPECT_TRUE(voice.starts_with("voice_")) << voice;
    EXPECT_GT(GetMediaDuration(voices + "\\" + voice), 500);
    EXPECT_EQ(messages, Said(IDS_REPLACE_TAKE) + Said(IDS_DUBBED) + Said(IDS_TAKE_RECOVERED) + voices + "\\" +
                            voice + "\n");
    EXPECT_TRUE(AreNear(ClicksIn(In("a.wqz")), {500, 1500, 2500}, 50));
    EmptyFolder(voices);
}

// The microphone would record the music together with the voice.
TEST_F(SoundTools, MusicIsNotPlayedWhileAVoiceIsDubbed)
{
    TestMicrophone microphone;
    recorder.answer = IDYES;
    ASSERT_TRUE(TestRecording({.seconds = 15, .sampleRate = 0}).Write(In("a.wqz")));
    ASSERT_TRUE(SetBackgroundMusic(In("a.wqz"), WriteClicks("music.mp3", 15)));
    systemOpen = &waveOutOpen;
    ASSERT_TRUE(ReplaceImports(nullptr, systemOpen, &CountSoundCard));
    EXPECT_EQ("Delete this recording?\n", Use(ID_DUB_RECORDING, In("a.wqz"), [&] {
                  const UsedDialog dub(IDC_DUB_RECORD);
                  dub.PressAndContinue(IDC_DUB_RECORD);
                  const UsedDialog voice(IDC_VOICE_RECORD);
                  voice.Press(IDC_VOICE_RECORD);
                  const UsedDialog film(IDC_FILM);
                  microphone.Say(500, 500);
                  // After picture 5 the playback is well under way and would have opened a sound
                  // card for the music, so the count is conclusive.
                  WaitUntil("the film", [&] { return NumberInFilm(film) > 5; });
                  EXPECT_EQ(0, soundCardsOpened);
                  voice.PressAndContinue(IDCANCEL);
                  dub.PressAndContinue(IDCANCEL);
              }));
    ReplaceImports(nullptr, &CountSoundCard, systemOpen);
}

TEST_F(SoundTools, ADubThatFailsKeepsFilmSoundAndDialog)
{
    const CString film = In("a.avi");
    ASSERT_TRUE(TestClip({.seconds = 2, .sampleRate = 0, .options = "-q:v 2"}).Write(film));
    ASSERT_TRUE(ReplaceWholeFile(In("text.wav"), "no sound"));
    const auto before = ReadWholeFile(film);
    choices = {{In("text.wav")}, {WriteClicks("short.mp3", 1)}};
    recorder.answer = IDYES;
    // The messages follow the steps below: the text file can't be used as sound, OK without a
    // sound is refused, the short sound is confirmed but the film can't be replaced, and the last
    // OK succeeds after one more confirmation. In between, the finished film is kept under another
    // name.
    EXPECT_EQ(
        Said(IDS_DUB_FAILED) + Said(IDS_DUB_SOUND_NEEDED) + Said(IDS_SOUND_IS_SHORTER) +
            Said(IDS_NOT_CHANGED) +
            "The file or its folder is read-only, or in use by another program.\nThe new file is kept as \"" +
            In("a (2).avi") + "\".\n" + Said(IDS_SOUND_IS_SHORTER) + Said(IDS_DUBBED),
        Use(ID_DUB_AVI, film, [&] {
            const UsedDialog dub = Importing();
            dub.Press(IDOK);
            dub.Press(IDC_DUB_IMPORT);
            // This handle shares only reading, so nobody else can write, rename or delete the film
            // while it is open. The replacement fails until viewer is reset.
            CHandle viewer = OpenFileHandle(film, GENERIC_READ, FILE_SHARE_READ, OPEN_EXISTING);
            dub.Press(IDOK);
            EXPECT_TRUE(before == ReadWholeFile(film));
            viewer.Reset();
            dub.Press(IDOK);
        }));
    EXPECT_EQ(Counting(0, 49), NumbersIn(film));
    EXPECT_TRUE(AreNear(ClicksIn(film), {500}, 50));
}

// The user has stopped too early, and presses the space bar while still speaking.
TEST_F(SoundTools, ASoundOfAnotherLengthIsOnlyAddedOnPurpose)
{
    ASSERT_TRUE(TestRecording({.seconds = 2, .sampleRate = 0}).Write(In("a.wqz")));
    const auto before = ReadWholeFile(In("a.wqz"));
    choices = {{WriteClicks("short.mp3", 1)}};
    recorder.answer = QuietRecorder::Preselected;
    EXPECT_EQ(Said(IDS_SOUND_IS_SHORTER), Use(ID_DUB_RECORDING, In("a.wqz"), [] {
                  const UsedDialog dub = Importing();
                  dub.Press(IDOK);
                  dub.PressAndContinue(IDCANCEL);
              }));
    EXPECT_TRUE(before == ReadWholeFile(In("a.wqz")));
}

// The recording may be on another disk, where the user would make room in vain.
TEST_F(SoundTools, AFullDiskIsNamedByTheFileThatItCantTake)
{
    const CString recording = In("a.wqz"), temp = recorder.TempFolder() + "\\";
    const CString film = In("b.avi"), sound = WriteClicks("sound.wav", 2);
    ASSERT_TRUE(TestRecording({.seconds = 2, .codec = Mp3Sound}).Write(recording));
    ASSERT_TRUE(TestClip({.seconds = 2, .sampleRate = 0, .options = "-q:v 2"}).Write(film));
    // The expected message names the file in the temporary folder, not the recording, because that
    // is the disk that ran out.
    const auto full = [&](const char* file) {
        return Said(IDS_SOUND_NOT_PREPARED) + temp + file + "\nThe disk is full.\n";
    };
    // The optional lets the test fill and free the disk at a chosen moment: reset gives the space
    // back, and emplace takes it again while a dialog is open.
    std::optional<FullDisk> disk(std::in_place, recorder.TempFolder(), 1000);
    EXPECT_EQ(full("sfau.dat"), Use(ID_AUDIO_VOLUME, recording));
    choices = {{sound}};
    EXPECT_EQ(full("auzb.mp3"), Use(ID_DUB_AVI, film, [] { Importing().PressAndContinue(IDCANCEL); }));

    // The disk fills up at one of two moments. If it is full before the changed sound is first
    // played, sfaun.dat fails. If that play has succeeded, the next file is written at OK, and
    // sfau.mp3 fails.
    for (const bool isFullBefore : {true, false}) {
        disk.reset();
        EXPECT_EQ(full(isFullBefore ? "sfaun.dat" : "sfau.mp3"), Use(ID_AUDIO_VOLUME, recording, [&] {
                      const UsedDialog dialog(IDC_VOLUME_STEP);
                      SendDlgItemMessageW(dialog.window, IDC_VOLUME_STEP, WM_KEYDOWN, VK_LEFT, 0);
                      if (!isFullBefore) dialog.Press(IDC_PLAY_CHANGED);
                      disk.emplace(recorder.TempFolder(), 1000);
                      dialog.Press(isFullBefore ? IDC_PLAY_CHANGED : IDOK);
                      if (isFullBefore) dialog.PressAndContinue(IDCANCEL);
                  }));
    }

    // Music can be added without listening to the recording.
    choices = {{WriteClicks("music.mp3", 2, 200)}};
    // The disk is still full from the last round. Playing the old sound reports that, but OK must
    // succeed, as the music is added without it.
    EXPECT_EQ(full("sfau.dat") + Said(IDS_CHANGED), Use(ID_BACKGROUND_MUSIC, recording, [] {
                  const UsedDialog dialog(IDC_CHOOSE_MUSIC);
                  for (const int id : {IDC_CHOOSE_MUSIC, IDC_PLAY_OLD, IDOK}) dialog.Press(id);
              }));
    EXPECT_TRUE(AreNear(RecordedClicks(recording), {500, 700, 1500, 1700}, 50));
}

TEST_F(SoundTools, ChangesTheVolumeOnlyAfterOk)
{
    const CString path = In("a.wqz");
    ASSERT_TRUE(TestRecording({.seconds = 2, .codec = PcmSound}).Write(path));
    const int before = Loudest(path);
    // Returns the function that operates the dialog. Everything is captured by value, as it runs
    // after choosing has returned.
    const auto choosing = [](int step, const char* factor, int button) {
        return [=] {
            const UsedDialog dialog(IDC_VOLUME_STEP);
            // TBM_SETPOS moves the slider without telling the dialog, so it is set one step too
            // high and the Left key makes the last move. For 0.8 it is set to 9, and the key
            // brings it to 8.
            SendDlgItemMessageW(dialog.window, IDC_VOLUME_STEP, TBM_SETPOS, TRUE, step + 1);
            SendDlgItemMessageW(dialog.window, IDC_VOLUME_STEP, WM_KEYDOWN, VK_LEFT, 0);
            WaitUntil([&] { return dialog.Text(IDC_VOLUME_FACTOR) == factor; });
            dialog.Press(IDC_PLAY_CHANGED);
            if (button == IDOK) dialog.Look("recorder-volume");
            dialog.Press(button);
        };
    };
    EXPECT_EQ("", Use(ID_AUDIO_VOLUME, path, choosing(18, "9.0", IDCANCEL)));
    EXPECT_EQ(before, Loudest(path));
    EXPECT_EQ(Said(IDS_CHANGED), Use(ID_AUDIO_VOLUME, path, choosing(8, "0.8", IDOK)));
    // Uncompressed sound keeps its exact level, so two units are enough for rounding. The
    // compressed one below gets 6 % instead.
    EXPECT_NEAR(before * 0.8, Loudest(path), 2);
    EXPECT_EQ(Counting(0, 49), NumbersIn(path));
    EXPECT_TRUE(AreNear(ClicksIn(path), {500, 1500}, 3));

    // The sound is compressed to MP3 again, so its volume isn't exact.
    ASSERT_TRUE(TestRecording({.seconds = 2, .codec = Mp3Sound}).Write(path));
    const int packed = Loudest(path);
    const int64_t bytes = GetFileSizeByName(path);
    EXPECT_EQ(Said(IDS_CHANGED), Use(ID_AUDIO_VOLUME, path, choosing(8, "0.8", IDOK)));
    EXPECT_NEAR(packed * 0.8, Loudest(path), packed * 0.06);
    // The size stays nearly the same, which shows that the sound is packed again and not stored
    // uncompressed.
    EXPECT_NEAR(bytes, GetFileSizeByName(path), 4000);
    EXPECT_TRUE(AreNear(ClicksIn(path), {500, 1500}, 3));
}

TEST_F(SoundTools, AddsBackgroundMusicToARecording)
{
    // Some downloaded files only have the name of an MP3 file. Self-playing files couldn't read them.
    ASSERT_TRUE(MoveFileW(Wide(WriteClicks("music.m4a", 4, 200)).c_str(), Wide(In("other.mp3")).c_str()));
    for (const auto& [music, isSilent] :
         {std::pair(WriteClicks("music.mp3", 4, 200), false), {In("other.mp3"), true}}) {
        ASSERT_TRUE(TestRecording({.seconds = 2, .sampleRate = isSilent ? 0 : 44100}).Write(In("a.wqz")));
        choices = {{music}};
        EXPECT_EQ(Said(IDS_SELECT_MUSIC) + Said(IDS_CHANGED), Use(ID_BACKGROUND_MUSIC, In("a.wqz"), [&] {
                      const UsedDialog dialog(IDC_CHOOSE_MUSIC);
                      // The first OK comes too early and only asks for music. A silent recording
                      // has nothing to merge, so its music is played alone.
                      for (const int id :
                           {IDOK, IDC_CHOOSE_MUSIC, isSilent ? IDC_PLAY_MUSIC : IDC_PLAY_MERGED, IDOK})
                          dialog.Press(id);
                  }));
        const std::vector<double> alone{700, 1700}, both{500, 700, 1500, 1700};
        EXPECT_TRUE(AreNear(RecordedClicks(In("a.wqz")), isSilent ? alone : both, 5));
        RecordingDocument document;
        ASSERT_TRUE(document.Open(In("a.wqz")));
        EXPECT_EQ(document.Streams().back().codecKind, Mp3Sound);
    }
}

TEST_F(SoundTools, MusicOfASilentRecordingCanBeReplacedAndAVoiceAdded)
{
    const CString path = In("a.wqz");
    ASSERT_TRUE(TestRecording({.seconds = 2, .sampleRate = 0}).Write(path));
    // The second round must replace the music of the first: only clicks at 700 and 1700 may
    // remain, not those at 600 and 1600 as well.
    for (const int delay : {100, 200}) {
        choices = {{WriteClicks(Format("music%d.mp3", delay), 4, delay)}};
        EXPECT_EQ(Said(IDS_CHANGED), Use(ID_BACKGROUND_MUSIC, path, [&] {
                      const UsedDialog dialog(IDC_CHOOSE_MUSIC);
                      for (const int id : {IDC_CHOOSE_MUSIC, IDOK}) dialog.Press(id);
                  }));
        EXPECT_TRUE(AreNear(RecordedClicks(path), {500.0 + delay, 1500.0 + delay}, 5));
    }
    // Music doesn't count as the sound of the recording, so there is nothing whose volume could be
    // changed.
    EXPECT_EQ(Said(IDS_FILE_HAS_NO_SOUND), Use(ID_AUDIO_VOLUME, path));
    choices = {{WriteClicks("voice.wav", 2)}};
    EXPECT_EQ(Said(IDS_DUBBED), Use(ID_DUB_RECORDING, path, [] { Importing().Press(IDOK); }));
    EXPECT_TRUE(AreNear(RecordedClicks(path), {500, 700, 1500, 1700}, 50));
    EXPECT_EQ(Said(IDS_CHANGED), Use(ID_BACKGROUND_MUSIC, path, [&] {
                  const UsedDialog dialog(IDC_NO_MUSIC);
                  dialog.Press(IDC_NO_MUSIC);
                  dialog.Look("recorder-music");
                  dialog.Press(IDOK);
              }));
    EXPECT_TRUE(AreNear(RecordedClicks(path), {500, 1500}, 50));
    // The music is gone, so there is none to remove, and OK without a choice only asks for one.
    // The dialog then stays open and needs Cancel.
    EXPECT_EQ(Said(IDS_SELECT_MUSIC), Use(ID_BACKGROUND_MUSIC, path, [&] {
                  const UsedDialog dialog(IDC_NO_MUSIC);
                  EXPECT_FALSE(IsWindowEnabled(GetDlgItem(dialog.window, IDC_NO_MUSIC)));
                  dialog.Press(IDOK);
                  dialog.PressAndContinue(IDCANCEL);
              }));
}

// Voice takes, music and the editor's reminder are played like this.
TEST_F(SoundTools, ASoundOnASlowDiskCanBeCancelled)
{
    const CString sound = WriteClicks("take.wav", 1);
    MediaFileGraph graph;
    ASSERT_EQ(S_OK, graph.Init());
    HeldFolder disk(files.path);
    // Plays the user who gives up: the held folder doesn't respond, so Open ends with E_ABORT once
    // the job is cancelled.
    WhenItTakesLong([](ProgressDialog& progress) { progress.job->isCancelled = true; });
    EXPECT_EQ(E_ABORT, graph.Open(sound));
    disk.Release();

    EXPECT_EQ(S_OK, graph.Open(sound));
    graph.Stop();
    EXPECT_TRUE(graph.IsComplete());
}

TEST_F(SoundTools, ASoundStopsAtOnceWhileItsDiskDoesntRespond)
{
    MediaFileGraph graph;
    ASSERT_EQ(S_OK, graph.Init());
    // Thirty seconds are long enough that the graph is still reading the file after Open.
    ASSERT_EQ(S_OK, graph.Open(WriteClicks("take.wav", 30)));
    systemRead = &ReadFile;
    isDiskHeld = true;
    ASSERT_TRUE(ReplaceImports(nullptr, systemRead, &ReadFromHeldDisk));
    // Without this wait Stop might run before any read is stuck, and the test would prove nothing.
    ASSERT_TRUE(WaitUntil([] { return isReading.load(); }));

    CWnd window;
    window.Create({.style = 0, .parent = HWND_MESSAGE});
    bool hasWaited = false; // for the disk, while the windows handled their messages
    // This runs only when something handles the messages of this thread. If it is still waiting
    // after Stop, then Stop has returned without waiting in a message loop.
    window.Post([&] { hasWaited = true; });
    graph.Stop();
    EXPECT_FALSE(hasWaited);
    EXPECT_TRUE(graph.IsComplete());
    WhenItTakesLong([](ProgressDialog& progress) { progress.job->isCancelled = true; });
    graph.Close();
    isDiskHeld = false;
    ReplaceImports(nullptr, &ReadFromHeldDisk, systemRead);
}
