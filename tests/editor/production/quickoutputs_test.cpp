/*
 * Runs the editor's quick output, export and open-folder commands and checks the messages, the
 * files made and the paths shown to the user. The fixture puts a two-second recording on the
 * timeline. For an output command, Create fills in the dialog while the command runs and hands
 * back the messages. Tests then read frame numbers, frame counts or clicks from the result, so an
 * expected number follows from film length times frame rate. The last tests hold files or folders
 * so that they don't respond, and cancel the waiting.
 */
#include "common/files/fileaccess.h"
#include "common/files/settings.h"
#include "common/files/textfile.h"
#include "editor/app/resource.h"
#include "editor/panels/clipbox/clipboxpanel.h"
#include "editor/panels/resource.h"
#include "editor/production/formatparamspage.h"
#include "editor/resource.h"
#include "framework/file.h"
#include "framework/resources.h"
#include "framework/thread.h"
#include "framework/wide.h"
#include "skin/skinhost.h"
#include "tests/editor/production/producingeditor.h"
#include "tests/support/heldfile.h"
#include "tests/support/heldfolder.h"
#include "tests/support/input.h"
#include "tests/support/media.h"
#include "tests/support/testclip.h"
#include "tests/support/testrecording.h"
#include "tests/support/waiting.h"

namespace {

class QuickOutputs : public testing::Test
{
protected:
    QuickOutputs() { editor.Add(TestRecording{.seconds = 2}, editor.PathOf("clip.wqz")); }

    // Creates the output and returns the messages.
    CString Create(
        int command, const CString& name, std::function<void(HWND)> settle = [](HWND) {})
    {
        // The dialog callback refers to these locals and to the parameters, so it has to run
        // before Create returns.
        CString refusal;
        const bool agrees = editor.answers == std::deque{IDYES};
        editor.WhenDialogOpens([&](CWnd& dialog) {
            // The test's own changes come before OK, so they are part of the settings that are
            // accepted.
            settle(dialog);
            dialog.SetItemText(IDC_SAVE_TO, editor.PathOf(name));
            dialog.Send(WM_COMMAND, IDOK);
            // A message after OK means that the dialog asked or refused. It is then cancelled so
            // that the command can end, unless the test had set a single IDYES as the answer.
            if (!(refusal = editor.TakeMessages()).empty() && !agrees) dialog.Send(WM_COMMAND, IDCANCEL);
        });
        editor.Command(command);
        // Messages from the dialog come first, then those that arrived by the end of the command.
        return refusal + editor.TakeMessages();
    }

    ProducingEditor editor;
    // Comparing the result of Create with exactly this text also proves that there was no other
    // message.
    const CString completed = LoadText(IDS_OPERATION_COMPLETED);
};

} // namespace

TEST_F(QuickOutputs, MakeTheProgramsOwnFormatsAndFlash)
{
    EXPECT_EQ(Create(ID_QUICK_RECORDING_OUTPUT, "joined",
                     [](HWND dialog) { LookAt(dialog, IDC_CREATE_FULLY, "quick-recording"); }),
              completed);
    // The joined film has the same pictures as its source. The name was given without an
    // extension, and .wqn was added.
    EXPECT_EQ(RecordedNumbers(editor.PathOf("joined.wqn")), RecordedNumbers(editor.PathOf("clip.wqz")));

    // This file differs from the next output only in its extension. Making demo.EXE must leave it
    // in place.
    EXPECT_TRUE(WriteTextToFile(editor.PathOf("demo.wqn"), "the user's"));
    EXPECT_EQ(Create(ID_QUICK_EXE_OUTPUT, "demo.EXE",
                     [](HWND dialog) {
                         Click(Shown(dialog, IDC_CREATE_FULLY));
                         SetWindowTextW(Shown(dialog, IDC_FRAME_RATE), L"5");
                     }),
              completed);
    // Two seconds at 5 frames per second are 10 pictures. The source has 25 per second, so every
    // fifth one is taken: 0, 5, up to 45.
    EXPECT_EQ(RecordedNumbers(editor.PathOf("demo.EXE")),
              (std::vector{0, 5, 10, 15, 20, 25, 30, 35, 40, 45}));
    EXPECT_TRUE(FileExists(editor.PathOf("demo.wqn")));

    // The dialog starts with the values of the previous output.
    editor.Project().InsertQuizItem({});
    EXPECT_EQ(Create(ID_QUICK_SWF_OUTPUT, "movie",
                     [](HWND dialog) {
                         LookAt(dialog, IDC_FRAME_RATE, "quick-swf");
                         EXPECT_FALSE(IsWindowEnabled(Shown(dialog, IDC_SAMPLE_RATE)));
                     }),
              LoadText(IDS_QUIZZES_ARE_LOST) + "\n" + completed);
    // No rate was entered for this film. 10 frames in two seconds show that the 5 of the previous
    // output was used.
    EXPECT_EQ(ProbeNumber(editor.PathOf("movie.swf"), "v", "stream=nb_read_frames"), 10);
    // Each finished output is shown once, in the order of production and with its full name.
    EXPECT_EQ(editor.explored, (CStringArray{editor.PathOf("joined.wqn"), editor.PathOf("demo.EXE"),
                                             editor.PathOf("movie.swf")}));
}

TEST_F(QuickOutputs, JoiningIsOnlyPreselectedIfNothingIsLost)
{
    const ProjectContent plain = editor.Project().Content();
    EXPECT_FALSE(SettingsOf(plain).createFully);
    // Each edit adds one thing that joining would lose. Two of them rely on the recording's item
    // being the first on track 0.
    const std::pair<const char*, void (*)(ProjectContent&)> edits[]{
        {"callout", [](ProjectContent& c) { c.callouts.emplace_back(); }},
        {"caption", [](ProjectContent& c) { c.captions.emplace_back(); }},
        {"cursor", [](ProjectContent& c) { c.cursorEffects.emplace_back(); }},
        {"effect", [](ProjectContent& c) { c.sequence.tracks[0].effectSet.entries.emplace_back(); }},
        {"transition", [](ProjectContent& c) { c.sequence.tracks[0].items[0].itemTransition.emplace(); }},
        {"picture above", [](ProjectContent& c) {
             c.sequence.tracks[c.sequence.AddTrack(2, TrackType::Video)].items.emplace_back();
         }}};
    for (const auto& [name, edit] : edits) {
        // A fresh copy for each edit, so that an earlier edit can't be the reason for the result.
        ProjectContent content = plain;
        edit(content);
        EXPECT_TRUE(SettingsOf(content).createFully) << name;
    }

    EXPECT_EQ(Create(ID_QUICK_RECORDING_OUTPUT, "joined"), completed);
    // Track 1 holds the sound of the recording. Without it the output must still succeed, but
    // contain no clicks.
    editor.Project().Change([](ProjectContent& content) { content.sequence.tracks[1].items.clear(); });
    EXPECT_EQ(Create(ID_QUICK_RECORDING_OUTPUT, "silent.wqz"), completed);
    EXPECT_TRUE(RecordedClicks(editor.PathOf("silent.wqz")).empty());
}

TEST_F(QuickOutputs, TakeTheRateAndTheSoundOfEachFilm)
{
    // The returned function keeps references to the caller's strings and fills them while the
    // dialog is open, so both strings have to outlive the call of Create.
    const auto look = [&](CString& rate, CString& sound) {
        return [&](HWND dialog) {
            Click(Shown(dialog, IDC_CREATE_FULLY));
            rate = WindowText(Shown(dialog, IDC_FRAME_RATE));
            sound = WindowText(Shown(dialog, IDC_SAMPLE_RATE));
        };
    };
    CString rate, sound;
    Create(ID_QUICK_RECORDING_OUTPUT, "first", look(rate, sound));
    EXPECT_EQ(rate + " " + sound, "25 44100 Hz");
    // The film's formats change after the first output. The next dialog must show the new values,
    // not those used before.
    editor.Project().Change([](ProjectContent& content) {
        content.sequence.videoFormat.frameRate = 29.97f;
        content.sequence.audioFormat.sampleRate = 48000;
    });
    Create(ID_QUICK_RECORDING_OUTPUT, "second", look(rate, sound));
    EXPECT_EQ(rate + " " + sound, "29.97 48000 Hz");
    // 29.97 frames per second for two seconds are 59.94, which makes 60 frames.
    EXPECT_EQ(RecordedNumbers(editor.PathOf("second.wqn")).size(), 60u);
    Create(ID_QUICK_RECORDING_OUTPUT, "third", [](HWND dialog) {
        Click(Shown(dialog, IDC_CREATE_FULLY));
        // A comma is accepted as the decimal sign: 7.5 times two seconds gives 15 frames, while a
        // rate cut to 7 would give 14.
        SetWindowTextW(Shown(dialog, IDC_FRAME_RATE), L"7,5");
    });
    EXPECT_EQ(RecordedNumbers(editor.PathOf("third.wqn")).size(), 15u);
}

TEST_F(QuickOutputs, KeepChoicesOnlyForTheProjectForWhichTheyWereMade)
{
    CString rate, size;
    bool isFull = false;
    const auto look = [&](HWND dialog) {
        rate = WindowText(Shown(dialog, IDC_FRAME_RATE));
        size = WindowText(Shown(dialog, IDC_RESOLUTION));
        // IsDlgButtonChecked only finds direct children, so it is given the button's own parent
        // instead of the dialog.
        isFull = IsDlgButtonChecked(GetParent(Shown(dialog, IDC_CREATE_FULLY)), IDC_CREATE_FULLY);
    };
    // While there is a caption, nobody chooses to create the film fully.
    editor.Project().Change([](ProjectContent& content) { content.captions.emplace_back(); });
    Create(ID_QUICK_RECORDING_OUTPUT, "1", look);
    EXPECT_TRUE(isFull);
    // Undo removes the caption. The full creation of output 1 came from the caption and not from a
    // click, so it must not be kept for output 2.
    editor.Project().Undo();
    Create(ID_QUICK_RECORDING_OUTPUT, "2", look);
    EXPECT_FALSE(isFull);

    // This time the user makes the choices, and output 4 must start with them.
    Create(ID_QUICK_RECORDING_OUTPUT, "3", [](HWND dialog) {
        Click(Shown(dialog, IDC_CREATE_FULLY));
        SetWindowTextW(Shown(dialog, IDC_FRAME_RATE), L"5");
        SetWindowTextW(Shown(dialog, IDC_RESOLUTION), L"160*120");
    });
    Create(ID_QUICK_RECORDING_OUTPUT, "4", look);
    EXPECT_EQ(rate + " " + size, "5 160*120");
    EXPECT_TRUE(isFull);

    // In a new project, the rate and size come from its own recording again, and joining is
    // preselected.
    editor.Command(ID_NEW_PROJECT);
    editor.Add(TestRecording{.seconds = 1}, editor.PathOf("other.wqz"));
    Create(ID_QUICK_RECORDING_OUTPUT, "5", look);
    EXPECT_EQ(rate + " " + size, "25 320*240");
    EXPECT_FALSE(isFull);
}

TEST_F(QuickOutputs, JoiningThatLosesSomethingIsAskedAbout)
{
    editor.Project().Change([](ProjectContent& content) { content.captions.emplace_back(); });
    // IDNO has to come first. After IDYES joined.wqn exists, and the check that refusing creates
    // no file would fail.
    for (const int answer : {IDNO, IDYES}) {
        editor.answers = {answer};
        // The caption preselects full creation, so the test has to click the quick way to be asked
        // about the loss.
        EXPECT_PRED2(Says,
                     Create(ID_QUICK_RECORDING_OUTPUT, "joined",
                            [](HWND dialog) { Click(Shown(dialog, IDC_CREATE_QUICKLY)); }),
                     "left out");
        EXPECT_EQ(FileExists(editor.PathOf("joined.wqn")), answer == IDYES);
    }
}

TEST_F(QuickOutputs, ReportWhyNothingWasProduced)
{
    EXPECT_TRUE(WriteTextToFile(editor.PathOf("old.swf"), "old"));
    // The question about replacing isn't agreed to, so its text is the whole result and the
    // completion message is missing.
    EXPECT_EQ(Create(ID_QUICK_SWF_OUTPUT, "old"),
              LoadText(IDS_FILE_EXISTS) + "\n" + editor.PathOf("old.swf") + "\nThis file will be replaced.");
    const CString message = Create(ID_QUICK_RECORDING_OUTPUT, "no folder\\a");
    EXPECT_TRUE(Says(message, "no folder") && !Says(message, completed)) << message;
    // After both failures no path was shown, and the main window accepts input again.
    EXPECT_TRUE(editor.explored.empty());
    EXPECT_TRUE(IsWindowEnabled(editor.Window()));

    editor.Command(ID_NEW_PROJECT);
    editor.Command(ID_PRODUCE_AND_SHARE);
    EXPECT_PRED2(Says, editor.TakeMessages(), "nothing to produce");
}

TEST_F(QuickOutputs, ReportADamagedRecording)
{
    const CString recording = editor.PathOf("torn.wqz");
    editor.Add(TestRecording{.sampleRate = 0}, recording);
    CString bytes = *ReadWholeFile(recording);
    // The file has to be longer than start, as the subtraction is unsigned. If 800,000 bytes
    // follow start, the zeros begin 400,000 bytes into them and cover 100,000. The file keeps its
    // length, so only the contents are damaged.
    const size_t start = 1 << 20, size = bytes.size() - start; // the pictures are after the index
    ASSERT_TRUE(ReplaceWholeFile(recording, bytes.replace(start + size / 2, size / 8, size / 8, '\0')));
    editor.answers = {IDYES};
    const CString message = Create(ID_QUICK_RECORDING_OUTPUT, "joined",
                                   [](HWND dialog) { Click(Shown(dialog, IDC_CREATE_QUICKLY)); });
    EXPECT_TRUE(Says(message, "torn.wqz") && !Says(message, completed)) << message;
    // A production that fails midway must not leave a file under the chosen name.
    EXPECT_FALSE(FileExists(editor.PathOf("joined.wqn")));
}

TEST_F(QuickOutputs, NeverReplaceASourceOfTheFilm)
{
    const CString recording = editor.PathOf("own.wqn"), picture = editor.PathOf("logo.bmp");
    editor.Add(TestRecording{.seconds = 1}, recording);
    EXPECT_TRUE(WriteTextToFile(picture, "a picture"));
    editor.Project().Change([&](ProjectContent& content) {
        content.callouts.push_back({.startMs = 2500, .imagePath = picture});
    });
    const int64_t size = GetFileSizeByName(recording);
    CreateDirectoryW(Wide(editor.PathOf("sub")).c_str(), nullptr);
    // All four spellings lead to own.wqn, by an added extension, other case or a detour through
    // folders. Comparing the texts of the paths would not be enough to recognize the source.
    for (const char* spelling : {"own", "OWN.wqn", "sub\\..\\own", ".\\own"}) {
        EXPECT_PRED2(Says, Create(ID_QUICK_RECORDING_OUTPUT, spelling), "used on the timeline");
        // The frame export gets the same test with the callout's picture: its plain name first,
        // then a path with a detour, a slash and other case.
        editor.chosenFiles = {editor.PathOf(CString(spelling) == "own" ? "logo.bmp" : "sub/../LOGO.bmp")};
        editor.Command(ID_EXPORT_FRAME);
        EXPECT_PRED2(Says, editor.TakeMessages(), "used on the timeline");
    }
    // The messages alone don't prove that the sources were left alone, so size and text are
    // compared as well.
    EXPECT_EQ(GetFileSizeByName(recording), size);
    EXPECT_EQ(ReadTextFile(picture), "a picture");
}

TEST_F(QuickOutputs, ExportTheSoundAndTheCurrentFrame)
{
    editor.chosenFiles = {editor.PathOf("sound")};
    editor.Command(ID_EXPORT_AUDIO);
    const std::vector<double> clicks = ClickTimes(editor.PathOf("sound.mp3"));
    ASSERT_EQ(clicks.size(), 2u);
    EXPECT_NEAR(clicks[1], 1500, 5);

    // At 25 frames per second, the position of 1000 ms is frame 25.
    editor.Project().SetPlayPosition(1000);
    editor.chosenFiles = {editor.PathOf("frame")};
    editor.Command(ID_EXPORT_FRAME);
    EXPECT_EQ(FrameNumbers(editor.PathOf("frame.bmp")), std::vector{25});
    EXPECT_EQ(editor.TakeMessages(), "");
}

TEST_F(QuickOutputs, DontStopTheEditorIfADiskDoesntRespond)
{
    const auto cancel = [](ProgressDialog& progress) { progress.job->isCancelled = true; };
    {
        const HeldFolder disk(Places().OutputFolder()); // which the dialog offers
        WhenItTakesLong(cancel);
        // Only the folder that the dialog offers is held. The film goes elsewhere, so it is
        // completed although the wait was cancelled.
        EXPECT_EQ(Create(ID_QUICK_RECORDING_OUTPUT, "joined"), completed);
    }
    editor.explored.clear();
    HeldFolder disk("\\VirtualStore"); // where Explorer's files are looked for
    WhenItTakesLong(cancel);
    editor.Command(ID_OPEN_PRODUCTION_FOLDER);
    // The folder responds now, and the threads left behind are waited for. Only then does an empty
    // list prove that a late answer opens nothing after Cancel.
    disk.Release();
    CThread::JoinReleased(INFINITE);
    EXPECT_EQ(editor.explored, CStringArray()) << "after Cancel";
}

TEST_F(QuickOutputs, TheDefaultFolderReplacesAMissingOne)
{
    WriteProfileString(Places().LogConfigPath(), "Creation", "Saveto", editor.PathOf("gone"));
    editor.Command(ID_OPEN_PRODUCTION_FOLDER);
    EXPECT_EQ(editor.explored, CStringArray{Places().OutputFolder()});
    EXPECT_TRUE(IsFolder(Places().OutputFolder()));
    // The setting is corrected too, not just the folder that is opened.
    EXPECT_EQ(ReadProfileString(Places().LogConfigPath(), "Creation", "Saveto"), Places().OutputFolder());
}

// An import and a production run at the same time. Both wait for files that don't respond.
TEST_F(QuickOutputs, HaveTheirOwnProgressAndCanBeCancelledAtOnce)
{
    // Goes through the top-level windows from the front and returns the first visible, enabled
    // dialog with this control, or null.
    const auto dialogWith = [](int id) {
        for (HWND window = GetTopWindow(nullptr); window; window = GetWindow(window, GW_HWNDNEXT))
            if (CWnd* const dialog = CWnd::FromHandle(window);
                dialog && dialog->Item(id) && IsWindowVisible(window) && IsWindowEnabled(window))
                return dialog;
        return static_cast<CWnd*>(nullptr);
    };
    const int cancel = SkinHost::Get().Look().progressWindow.cancel;
    const CString slow = editor.PathOf("slow.mp4"), source = editor.PathOf("source.mp4");
    ASSERT_TRUE(TestClip{.seconds = 1}.Write(slow));
    editor.Add(TestClip{.seconds = 1}, source);
    // The files are held only after the source was added, as adding it needs to read it.
    HeldFile imported(slow), produced(source);
    editor.chosenFiles = {slow};
    editor.Command(ID_IMPORT_MEDIA);
    CWnd* import = nullptr;
    // The import's window is remembered here, so that the production's progress can be told apart
    // from it below.
    ASSERT_TRUE(WaitUntil("the progress of the import", [&] { return (import = dialogWith(cancel)); }));

    // Plays the user while the production runs. It posts itself again until the production's own
    // progress window offers Cancel.
    std::function<void()> user = [&] {
        if (CWnd* const settings = dialogWith(IDC_SAVE_TO)) {
            settings->SetItemText(IDC_SAVE_TO, editor.PathOf("demo"));
            settings->Send(WM_COMMAND, IDOK);
        }
        auto* const progress = dynamic_cast<ProgressDialog*>(dialogWith(cancel));
        if (!progress || progress == import || !progress->showCancel) return editor.Window().Post(user);
        imported.Release();
        WaitUntil([&] { return editor.Window().TaskPane().Clipbox().Thumbnails().Waiting() == 0; });
        PumpMessages(1300); // the windows look at their progress every second
        EXPECT_TRUE(progress->Exists()) << "the import has ended, not the production";
        // The source is still held, so the production has to end without waiting for the file.
        progress->job->isCancelled = true;
    };
    // Queued before the command, so that it can run while the command is still at work.
    editor.Window().Post(user);
    editor.Command(ID_QUICK_SWF_OUTPUT);
    EXPECT_TRUE(IsWindowEnabled(editor.Window()));
    EXPECT_EQ(editor.TakeMessages(), "");
    EXPECT_FALSE(FileExists(editor.PathOf("demo.swf")));
}
