/*
 * Drives the production wizard as a user would, with key presses, clicks and typed text, and
 * checks the page shown, the messages, the stored settings and the files produced. GoToProduction
 * carries a test from the first page over the settings to the production page, unless a setting is
 * refused there. A production runs on while the test handles messages, so its end is awaited with
 * WaitUntil and HasEnded. Questions are answered from editor.answers, which has to be filled
 * before the step that asks, and are collected for TakeMessages. Opening a film or shutting down
 * ends in the fake calls of ProducingEditor, which record what was asked for.
 */
#include "editor/production/outputwizarddialog.h"

#include <fstream>

#include "common/files/fileaccess.h"
#include "common/files/folders.h"
#include "common/files/settings.h"
#include "common/files/textfile.h"
#include "editor/production/formatinfo.h"
#include "editor/resource.h"
#include "framework/file.h"
#include "framework/resources.h"
#include "framework/thread.h"
#include "framework/wide.h"
#include "skin/lists/pageditemgrid2.h"
#include "tests/editor/additems.h"
#include "tests/editor/production/wizarduser.h"
#include "tests/support/heldfile.h"
#include "tests/support/heldfolder.h"
#include "tests/support/input.h"
#include "tests/support/media.h"
#include "tests/support/testclip.h"
#include "tests/support/testrecording.h"
#include "tests/support/waiting.h"

namespace {

class OutputWizard : public WizardUser
{
protected:
    // Picks a format or device by its caption in the popup grid of the selector. The caption must
    // match an entry exactly, because the search loop ends on nothing else. A picture, if asked
    // for, is taken while the grid is still open.
    void ChooseEntry(const CString& name, const char* picture = nullptr)
    {
        Press(IDC_FORMAT_SELECTOR);
        // Pressing the selector moves the focus into the grid, so the focused window is the way to
        // find it. The cast gives null if something else has the focus, and the assertion then
        // leaves this helper but not the test.
        auto* const grid = dynamic_cast<PagedItemGrid2*>(CWnd::FromHandle(GetFocus()));
        ASSERT_TRUE(grid);
        int item = 0;
        while (grid->captionOf(item) != name) ++item;
        grid->Select(item);
        if (picture) TakePicture(*wizard, picture);
        PressKey(VK_RETURN);
    }
    // Reopens the wizard and passes the first page with its preset kind. If the last Next is
    // refused, for example for the name " ", the wizard stays on the settings page. Some tests use
    // this to stop there, while others press IDC_WIZARD_PREV afterwards to change settings.
    void GoToProduction(const CString& format, const CString& name)
    {
        Open();
        Press(IDC_WIZARD_NEXT);
        ChooseEntry(format);
        Type(IDC_OUTPUT_NAME, name);
        Press(IDC_WIZARD_NEXT);
    }
    // Adds a picture for half an hour, so that the production doesn't end before it is stopped.
    void AddLongFilm()
    {
        const CString path = editor.PathOf("still.png");
        // One frame of 1280x720 is enough, since the timeline stretches the still picture.
        RunFFmpeg("-f lavfi -i testsrc2=s=1280x720 -frames:v 1 \"" + path + "\"");
        std::vector<TimelineItem> items = BuildItemsFromMedia(path);
        ASSERT_EQ(items.size(), 1u);
        // 30 minutes are 30 * 60 * 1000 = 1,800,000 ms. The source range gets the same length as
        // the item, so that both agree.
        items[0].lengthMs = items[0].sourceRangeMs = 1'800'000;
        AddItemsAt(editor.Project(), 0, 0, items);
    }
};

// Returns lines such as "width=640". No other program reads our own format.
CString StreamsIn(const CString& path)
{
    // Other files are described by Probe with one "key=value" per line. Wqn files are imported
    // like media instead, and their properties are written in a similar form, so that one
    // substring search serves both.
    if (!path.ends_with(".wqn"))
        return Probe(path, "stream=codec_name,width,r_frame_rate,sample_rate,channels");
    // The format %g drops needless zeros, so a rate of 8.0 gives "rate=8", as the table in
    // EachSettingIsInTheFile expects.
    CString lines;
    for (const TimelineItem& item : BuildItemsFromMedia(path))
        lines +=
            item.itemKind == ItemKind::Audio
                ? Format("sample_rate=%d\nchannels=%d\n", item.audioInfo.sampleRate, item.audioInfo.channels)
                : Format("width=%d\nrate=%g\n", item.videoInfo.width, item.videoInfo.frameRate);
    return lines;
}

} // namespace

// Walks through the pages in both directions and changes the format repeatedly, to show that a
// choice made for one format is still there after a detour over others. The final comparison of
// the settings as a whole proves it.
TEST_F(OutputWizard, ShowsItsPagesAndKeepsTheirChoices)
{
    editor.Add(TestRecording{.seconds = 1, .width = 800, .height = 600, .sampleRate = 48000},
               editor.PathOf("a.wqz"));
    Open();
    EXPECT_FALSE(Control(IDC_WIZARD_PREV));
    LookAt(*wizard, IDC_KIND_FILE, "wizard-kind");
    Press(IDC_KIND_DEVICE);
    Press(IDC_WIZARD_NEXT);
    EXPECT_EQ(Text(IDC_FORMAT_LABEL) + Text(IDC_FORMAT_SELECTOR), "Device:iPhone 6s");
    ChooseEntry("PSP", "wizard-devices");
    LookAt(*wizard, IDC_VIDEO_ENCODER, "wizard-device");

    // Going back and changing the kind must replace the device settings by those for files, which
    // here follow the recording: 800*600 at 48000 Hz.
    Press(IDC_WIZARD_PREV);
    Press(IDC_KIND_FILE);
    Press(IDC_WIZARD_NEXT);
    EXPECT_EQ(Text(IDC_RESOLUTION) + " " + Text(IDC_SAMPLE_RATE), "800*600 48000 Hz");
    EXPECT_FALSE(IsWindowEnabled(Control(IDC_FRAME_RATE))); // joining recordings has no settings
    // Creating fully encodes the film anew, which makes the frame rate editable.
    Press(IDC_CREATE_FULLY);
    LookAt(*wizard, IDC_CREATE_FULLY, "wizard-own-format");
    // This value has to survive the changes to Swf, MP3, MP4 and Pendrolix Exe below, although the
    // settings differ between them. It comes back as frameRate = 12.5.
    Type(IDC_FRAME_RATE, "12.5");
    ChooseEntry("Swf");
    LookAt(*wizard, IDC_FRAME_RATE, "wizard-swf");
    ChooseEntry("MP3");
    EXPECT_FALSE(IsWindowEnabled(Control(IDC_RESOLUTION)));
    LookAt(*wizard, IDC_VIDEO_ENCODER, "wizard-mp3");
    ChooseEntry("MP4", "wizard-formats");
    EXPECT_EQ(Text(IDC_RESOLUTION), "Original (800*600)");
    LookAt(*wizard, IDC_VIDEO_ENCODER, "wizard-mp4");

    ChooseEntry("Pendrolix Exe");
    Type(IDC_OUTPUT_NAME, "tour");
    // Answers the folder question that the next press opens, so it must be set before.
    editor.chosenFiles = {editor.folder.path};
    Press(IDC_BROWSE_OUTPUT);
    PressKey(VK_TAB);
    Press(IDC_WIZARD_NEXT);
    // The output path is put together from the chosen folder, the typed name and the extension of
    // the format: "tour" becomes tour.exe. Size and sample rate are still those of the recording.
    EXPECT_EQ(wizard->Settings(), (ExportSettings{.formatMode = FormatMode::SelfPlaying,
                                                  .createFully = true,
                                                  .outputFolder = editor.folder.path,
                                                  .outputPath = editor.PathOf("tour.exe"),
                                                  .frameRate = 12.5,
                                                  .width = 800,
                                                  .height = 600,
                                                  .keepShape = true,
                                                  .sampleRate = 48000,
                                                  .channels = 2}));
    EXPECT_EQ(ReadProfileString(Places().LogConfigPath(), "Creation", "Saveto"), editor.folder.path);
    EXPECT_FALSE(Control(IDC_WIZARD_NEXT));
    // No sound file was chosen in this test, so Start gives a reminder instead of producing. The
    // wizard can then be left without a question, and no tour.exe may exist.
    Select(IDC_ACTION_AFTER, "Sound");
    LookAt(*wizard, IDC_START_PRODUCTION, "wizard-production");
    Press(IDC_START_PRODUCTION);
    EXPECT_EQ(editor.TakeMessages(), LoadText(IDS_SELECT_REMINDER_SOUND));
    Press(IDC_WIZARD_EXIT);
    EXPECT_TRUE(HasEnded());
    EXPECT_FALSE(FileExists(editor.PathOf("tour.exe")));
}

// Each refused value must keep the wizard on the settings page and name its reason, before a
// production could overwrite a source or fail.
TEST_F(OutputWizard, RefusesOutputsThatLoseAFileOrCannotBeWritten)
{
    Open();
    Press(IDC_WIZARD_NEXT);
    // The clip lies in the output folder itself, so an MP4 called "source" would overwrite a film
    // that the timeline still needs.
    editor.Add(TestClip{.seconds = 1}, editor.OutputOf("source.mp4"));
    EXPECT_TRUE(WriteTextToFile(editor.OutputOf("old.mp4"), "old"));
    // Tries one bad value and returns the messages it caused. The missing Start button shows that
    // the page didn't change. The former text is put back, so that each call tests a single fault.
    const auto refusal = [&](int id, const char* typed) {
        const CString before = Text(id);
        Type(id, typed);
        Press(IDC_WIZARD_NEXT);
        EXPECT_FALSE(Control(IDC_START_PRODUCTION)) << typed;
        Type(id, before);
        return editor.TakeMessages();
    };
    // The fields tested next are disabled while recordings are joined, so creating fully comes
    // first.
    Press(IDC_CREATE_FULLY);
    EXPECT_PRED2(Says, refusal(IDC_FRAME_RATE, "0"), "frame rate");
    EXPECT_PRED2(Says, refusal(IDC_RESOLUTION, "640"), "resolution");
    EXPECT_PRED2(Says, refusal(IDC_SAMPLE_RATE, "loud"), "sample rate");
    ChooseEntry("MP4");
    EXPECT_EQ(refusal(IDC_OUTPUT_NAME, " "), LoadText(IDS_NAME_NEEDED));
    // A name with a path in it could lead out of the output folder.
    EXPECT_PRED2(Says, refusal(IDC_OUTPUT_NAME, "..\\up"), "characters");
    EXPECT_PRED2(Says, refusal(IDC_OUTPUT_NAME, "1.2\tIntro"), "a tab");
    // With ".mp4" the name has 252 + 4 = 256 characters, one more than the 255 that Windows file
    // systems allow, so the message asks to remove 1.
    EXPECT_PRED2(Says, refusal(IDC_OUTPUT_NAME, CString(252, 'n').c_str()), "remove: 1.");
    // Windows ignores case in file names, so SOURCE.mp4 is the same file as source.mp4.
    EXPECT_PRED2(Says, refusal(IDC_OUTPUT_NAME, "SOURCE"), "used on the timeline");
    // An existing file that isn't on the timeline leads to a question rather than a refusal. No
    // answer was prepared, which counts as "No", and the page stays.
    EXPECT_EQ(refusal(IDC_OUTPUT_NAME, "old"), LoadText(IDS_FILE_EXISTS) + "\n" + editor.OutputOf("old.mp4") +
                                                   "\nThis file will be replaced.");
}

TEST_F(OutputWizard, StaysOnThePageIfTheOutputFolderDoesntRespond)
{
    GoToProduction("MP4", " "); // is refused
    editor.TakeMessages();
    Type(IDC_OUTPUT_NAME, "film");
    // From here until Release the folder doesn't answer, so the check made by Next lasts long
    // enough for the progress dialog.
    HeldFolder disk(Places().OutputFolder());
    // Cancels while the folder is still held. Next therefore has to return without waiting for the
    // disk, and without a message, since the user caused the end.
    WhenItTakesLong([](ProgressDialog& progress) { progress.job->isCancelled = true; });
    Press(IDC_WIZARD_NEXT);
    EXPECT_FALSE(Control(IDC_START_PRODUCTION));
    EXPECT_EQ(editor.TakeMessages(), "");
    // The cancelled attempt must leave nothing behind that blocks a second one.
    disk.Release();
    Press(IDC_WIZARD_NEXT);
    EXPECT_TRUE(Control(IDC_START_PRODUCTION));
}

TEST_F(OutputWizard, CommandsWhileADiskIsSlowLeadNoFurther)
{
    GoToProduction("MP4", " "); // is refused
    editor.TakeMessages();
    Type(IDC_OUTPUT_NAME, "film");
    HeldFolder disk(Places().OutputFolder());
    // A second Next arrives while the first is still waiting for the folder. It must be sent
    // before Release, as the first would otherwise be finished already.
    WhenItTakesLong([&](ProgressDialog&) {
        wizard->Send(WM_COMMAND, IDC_WIZARD_NEXT);
        disk.Release();
    });
    SetFocus(Control(IDC_WIZARD_NEXT));
    PressKey(VK_RETURN);
    EXPECT_TRUE(Control(IDC_START_PRODUCTION));
    // A single step back reaches the name field, so the two Next commands moved the wizard by one
    // page only.
    Press(IDC_WIZARD_PREV);
    EXPECT_TRUE(Control(IDC_OUTPUT_NAME));
}

// The check for sources must compare files rather than the text of their paths, as one folder can
// be written in several ways.
TEST_F(OutputWizard, RecognisesItsSourcesInAnySpellingOfTheFolder)
{
    editor.Add(TestClip{.seconds = 1}, editor.PathOf("source.mp4"));
    CString slashes = editor.folder.path;
    std::ranges::replace(slashes, '\\', '/');
    // For a folder C:\T\x the two spellings are C:/T/x and C:\T\x\..\x. Both lead to the folder
    // that holds source.mp4.
    for (const CString& folder :
         {slashes, editor.folder.path + "\\..\\" + GetFileNameOfPath(editor.folder.path)}) {
        WriteProfileString(Places().LogConfigPath(), "Creation", "Saveto", folder);
        // Agrees to replace the file, so that a question about an existing file couldn't be what
        // keeps the wizard on the page.
        editor.answers = {IDYES};
        GoToProduction("MP4", "source");
        EXPECT_PRED2(Says, editor.TakeMessages(), "used on the timeline");
        EXPECT_FALSE(Control(IDC_START_PRODUCTION)) << folder;
    }
}

TEST_F(OutputWizard, KeepsTheChosenFolderWhileItsDriveIsAway)
{
    editor.Add(TestClip{.seconds = 1}, editor.PathOf("source.mp4"));
    const auto setting = [] { return ReadProfileString(Places().LogConfigPath(), "Creation", "Saveto"); };
    // Relies on the test computer having no such folder on a drive Q:. The setting is written
    // before GoToProduction opens the wizard.
    WriteProfileString(Places().LogConfigPath(), "Creation", "Saveto", "Q:\\Films");
    GoToProduction("MP4", "film");
    // The wizard falls back to the standard folder for this production but must not store it.
    // Otherwise a drive that is unplugged once would cost the user the chosen folder.
    EXPECT_EQ(wizard->Settings().outputFolder, Places().OutputFolder());
    EXPECT_EQ(setting(), "Q:\\Films");
    Press(IDC_WIZARD_PREV);
    // A folder that the user enters does replace the stored one.
    Type(IDC_SAVE_TO, editor.folder.path);
    Press(IDC_WIZARD_NEXT);
    EXPECT_EQ(setting(), editor.folder.path);
}

TEST_F(OutputWizard, ProducesTheChoiceAndRunsTheChosenAction)
{
    editor.Add(TestClip{.seconds = 2}, editor.PathOf("film.mp4"));
    // The name has a space and letters outside ASCII, which have to survive on the way to the
    // encoder and into the file system.
    GoToProduction("AVI", "Урок 1");
    // GoToProduction has already passed the settings page, so a step back is needed to change its
    // lists.
    Press(IDC_WIZARD_PREV);
    Select(IDC_VIDEO_ENCODER, "MPEG4");
    Select(IDC_FRAME_RATE, "10");
    Select(IDC_CHANNELS, "1");
    Press(IDC_WIZARD_NEXT);
    EXPECT_FALSE(Control(IDC_SHUT_DOWN_NOTE));
    Select(IDC_ACTION_AFTER, "Shut down");
    EXPECT_TRUE(Control(IDC_SHUT_DOWN_NOTE));
    LookAt(*wizard, IDC_START_PRODUCTION, "wizard-shut-down");
    Press(IDC_START_PRODUCTION);
    ASSERT_TRUE(WaitUntil([&] { return HasEnded(); }));

    const CString path = editor.OutputOf("Урок 1.avi");
    EXPECT_EQ(editor.TakeMessages(), LoadText(IDS_PLAY_PRODUCTION));
    // The film's path was handed to StartExplorer exactly once, and the shutdown call was also
    // made once, although the question about playing came as well.
    EXPECT_EQ(editor.explored, CStringArray{path});
    EXPECT_EQ(editor.shutdowns, 1);
    EXPECT_NE(ReadProfileInt(Places().LogConfigPath(), "AferCreation", "Action"), 1) << "only for this film";
    EXPECT_EQ(Probe(path, "stream=codec_name,channels"), "codec_name=mpeg4\ncodec_name=mp3\nchannels=1\n");
    // 2 seconds at the chosen 10 frames per second give 20 frames.
    EXPECT_EQ(FrameNumbers(path).size(), 20u);
}

// Produces one film for each row, with a single setting changed, and looks for that setting in the
// finished file rather than in the wizard.
TEST_F(OutputWizard, EachSettingIsInTheFile)
{
    editor.Add(TestClip{.seconds = 1}, editor.PathOf("film.mp4"));
    // The expected text is searched for as a part of what StreamsIn returns, so it needs to be
    // just one of its lines.
    const struct
    {
        const char* format;
        int list;
        const char *choice, *expected;
    } settings[]{{"MP4", IDC_VIDEO_ENCODER, "MPEG4", "codec_name=mpeg4"},
                 {"MP4", IDC_FRAME_RATE, "10", "r_frame_rate=10/1"},
                 {"MP4", IDC_RESOLUTION, "640*360", "width=640"},
                 {"MP4", IDC_AUDIO_ENCODER, "MP3", "codec_name=mp3"},
                 {"MP4", IDC_SAMPLE_RATE, "48000", "sample_rate=48000"},
                 {"MP4", IDC_CHANNELS, "1", "channels=1"},
                 {"Wqn Video", IDC_FRAME_RATE, "8", "rate=8"},
                 {"Wqn Video", IDC_RESOLUTION, "240*160", "width=240"},
                 {"Wqn Video", IDC_SAMPLE_RATE, "32000", "sample_rate=32000"},
                 {"Wqn Video", IDC_CHANNELS, "Mono", "channels=1"},
                 {"Swf", IDC_FRAME_RATE, "8", "r_frame_rate=8/1"},
                 {"Swf", IDC_RESOLUTION, "240*160", "width=240"}};
    for (const auto& [format, list, choice, expected] : settings) {
        // No two rows share both format and list, so the names differ and no production has to ask
        // about replacing an earlier film.
        const CString name = Format("film %d %s", list, format);
        GoToProduction(format, name);
        Press(IDC_WIZARD_PREV);
        Select(list, choice);
        Press(IDC_WIZARD_NEXT);
        Press(IDC_START_PRODUCTION);
        ASSERT_TRUE(WaitUntil([&] { return HasEnded(); })) << name;
        EXPECT_PRED2(Says, StreamsIn(wizard->Settings().outputPath), expected) << name;
    }
}

TEST_F(OutputWizard, SaysBeforeThatMostPlayersCannotShowAHugeFilm)
{
    editor.Add(TestClip{.seconds = 1}, editor.PathOf("film.mp4"));
    // The quiz adds its own warning to the summary of an MP4, so the warning about the size is
    // tested next to another one.
    editor.Project().InsertQuizItem({});
    editor.Project().Change([](ProjectContent& content) { content.sequence.videoFormat.width = 5120; });
    const auto isWarned = [&] { return Says(Text(IDC_SUMMARY_TEXT), "Too large for many players"); };
    GoToProduction("MP4", "film");
    EXPECT_TRUE(isWarned());
    LookAt(*wizard, IDC_START_PRODUCTION, "wizard-huge-film");
    Press(IDC_WIZARD_PREV);
    Select(IDC_RESOLUTION, "1920*1080");
    Press(IDC_WIZARD_NEXT);
    EXPECT_FALSE(isWarned());
    // The project is still 5120 wide, but the limits of common players don't matter for our own
    // format.
    GoToProduction("Wqn Video", "film");
    EXPECT_FALSE(isWarned());
}

TEST_F(OutputWizard, KnowsWhatThePlayersOfAFormatCanShow)
{
    editor.Add(TestClip{.seconds = 1}, editor.PathOf("film.mp4"));
    // The rows lie on both sides of the limits. MP4 accepts 3840*2160 = 8,294,400 pixels at 60
    // fps, but neither 4000*3000 = 12,000,000 pixels nor 120 fps. MPG already refuses a size that
    // MP4 accepts.
    const struct
    {
        const char* format;
        int width, height;
        float frameRate;
        const char* warning;
    } films[]{{"MPG", 2560, 1440, 30, "Too large"}, {"MPG", 1920, 1080, 30, ""},
              {"MP4", 2560, 1440, 30, ""},          {"MP4", 3840, 2160, 60, ""},
              {"MP4", 4000, 3000, 30, "Too large"}, {"MP4", 3840, 2160, 120, "Too many fps"}};
    for (const auto& [format, width, height, frameRate, warning] : films) {
        editor.Project().Change([&](ProjectContent& content) {
            content.sequence.videoFormat.width = width;
            content.sequence.videoFormat.height = height;
            content.sequence.videoFormat.frameRate = frameRate;
        });
        GoToProduction(format, "film");
        const CString summary = Text(IDC_SUMMARY_TEXT);
        // An empty warning means that none is expected. The next check can't tell this, because an
        // empty text is found in every summary, so the words common to both warnings are looked
        // for here.
        EXPECT_EQ(Says(summary, "for many players"), *warning != 0) << summary;
        EXPECT_PRED2(Says, summary, warning);
    }
    // Shows the last row, so the row with too many fps has to stay at the end of the table.
    LookAt(*wizard, IDC_START_PRODUCTION, "wizard-fast-film");
}

TEST_F(OutputWizard, OffersUprightSizesAndSaysThatOthersAreMostlyBars)
{
    editor.Add(TestClip{.seconds = 1}, editor.PathOf("film.mp4"));
    // A film of 1080*1920 would be only about 608 pixels wide in a frame of 1920*1080, with bars
    // on the rest.
    editor.Project().Change([](ProjectContent& content) {
        content.sequence.videoFormat.width = 1080;
        content.sequence.videoFormat.height = 1920;
    });
    const auto isWarned = [&] { return Says(Text(IDC_SUMMARY_TEXT), "Mostly black bars"); };
    GoToProduction("HD MP4", "film");
    EXPECT_TRUE(isWarned());
    LookAt(*wizard, IDC_START_PRODUCTION, "wizard-upright-film");
    Press(IDC_WIZARD_PREV);
    // 720/1280 equals 1080/1920, so the film fills this size without bars.
    Select(IDC_RESOLUTION, "720*1280");
    Press(IDC_WIZARD_NEXT);
    EXPECT_FALSE(isWarned());
}

TEST_F(OutputWizard, SaysBeforeAndAfterwardsThatAFilmHasNoQuizzes)
{
    editor.Add(TestClip{.seconds = 1}, editor.PathOf("film.mp4"));
    const CString warning = LoadText(IDS_QUIZZES_ARE_LOST) + "\n";
    // The round without a quiz has to come first, since the inserted quiz stays in the project.
    for (const bool hasQuiz : {false, true}) {
        if (hasQuiz) editor.Project().InsertQuizItem({});
        for (const auto& [format, name] :
             {std::pair("MP4", "film"), {"Wqn Video", "recording"}, {"Pendrolix Exe", "program"}}) {
            // Of the three formats only MP4 loses quizzes. The name is turned into a CString
            // because comparing two char pointers would compare addresses.
            const bool isLost = hasQuiz && name == CString("film");
            // The added words keep the second round from meeting the files of the first, which
            // would bring a question about replacing them.
            GoToProduction(format, name + CString(hasQuiz ? " with quiz" : ""));
            EXPECT_EQ(Says(Text(IDC_SUMMARY_TEXT), "no quizzes"), isLost) << name;
            Press(IDC_START_PRODUCTION);
            ASSERT_TRUE(WaitUntil([&] { return HasEnded(); }));
            EXPECT_EQ(editor.TakeMessages(), (isLost ? warning : "") + LoadText(IDS_PLAY_PRODUCTION)) << name;
        }
    }
}

// The cancel question stays open until the film is finished. Yes must then still prevent the
// shutdown, while No lets it happen.
TEST_F(OutputWizard, AProductionThatEndsDuringTheQuestionShutsNothingDownAfterYes)
{
    editor.Add(TestClip{.seconds = 2}, editor.PathOf("film.mp4"));
    // IDYES must come first, because the counter of shutdowns isn't reset between rounds: it is 0
    // after Yes and 1 after No.
    for (const int answer : {IDYES, IDNO}) {
        const CString name = answer == IDYES ? "cancelled" : "wanted";
        GoToProduction("MP4", name);
        Select(IDC_ACTION_AFTER, "Shut down");
        // These commands are sent without handling messages in between, so that a fast production can't end
        // before the question.
        SendMessageW(GetParent(Control(IDC_START_PRODUCTION)), WM_COMMAND, IDC_START_PRODUCTION, 0);
        // Runs while the question is open. It waits for the finished file and then handles
        // messages for 300 ms more, so that the wizard learns of the end before the answer is
        // given.
        editor.duringMessage = [&] {
            ASSERT_TRUE(WaitUntil([&] { return FileExists(editor.OutputOf(name + ".mp4")); }));
            PumpMessages(300);
        };
        editor.answers = {answer};
        wizard->Send(WM_COMMAND, IDC_WIZARD_EXIT);
        ASSERT_TRUE(WaitUntil([&] { return HasEnded(); }));
        EXPECT_EQ(editor.shutdowns, answer == IDNO) << name;
        EXPECT_EQ(editor.TakeMessages(),
                  LoadText(IDS_CANCEL_PRODUCTION) + "\n" + LoadText(IDS_PLAY_PRODUCTION)); // the film exists
    }
}

TEST_F(OutputWizard, ReplacesNoFilmWhileTheUserIsAskedWhetherToCancel)
{
    editor.Add(TestClip{.seconds = 1}, editor.PathOf("film.mp4"));
    // The old film is written before any production could create the folder. An existing folder
    // makes the call fail, which doesn't matter here.
    CreateDirectoryW(WidePath(Places().OutputFolder()).c_str(), nullptr);
    const CString film = editor.OutputOf("old.mp4");
    const auto isOld = [&] { return ReadTextFile(film) == "old"; };
    for (const int answer : {IDYES, IDNO}) {
        ASSERT_TRUE(WriteTextToFile(film, "old"));
        // The second answer is for the question whether to cancel.
        editor.answers = {IDYES, answer}; // first agrees to replace it
        GoToProduction("MP4", "old");
        const HWND page = GetParent(Control(IDC_START_PRODUCTION));
        SendMessageW(page, WM_COMMAND, IDC_START_PRODUCTION, 0);
        // Even when the new film is finished, the old one must remain until the user has answered,
        // since Yes promises that it is kept.
        editor.duringMessage = [&] {
            PumpMessages(2500); // long enough for this film
            EXPECT_TRUE(isOld());
        };
        // The same command now asks to stop, because the production is running.
        SendMessageW(page, WM_COMMAND, IDC_START_PRODUCTION, 0);
        // After No the production completes and the wizard ends. After Yes the wizard stays and
        // its button reads "Start" again.
        ASSERT_TRUE(WaitUntil([&] { return HasEnded() || Text(IDC_START_PRODUCTION) == "Start"; }));
        EXPECT_EQ(isOld(), answer == IDYES);
    }
}

TEST_F(OutputWizard, ReportsAFailedActionAfterTheProduction)
{
    editor.Add(TestRecording{.seconds = 1}, editor.PathOf("clip.wqz"));
    GoToProduction("Pendrolix Exe", "tour");
    Select(IDC_ACTION_AFTER, "Shut down");
    // These two replace the fakes that the editor installed, so they are set after it exists. Its
    // destructor puts the real calls back.
    ShutdownCall = [](wchar_t*, wchar_t*, DWORD, DWORD, DWORD) { return OthersAreLoggedOn; };
    // Deletes the program at the moment it is to be opened, so that this step fails as well. Both
    // failures must be reported, not just the first.
    StartExplorer = [](const char*, const CString& path) { return ForceDeleteFile(path); };
    editor.answers = {IDOK};
    Press(IDC_START_PRODUCTION);
    ASSERT_TRUE(WaitUntil([&] { return HasEnded(); }));
    const CString messages = editor.TakeMessages();
    EXPECT_PRED2(Says, messages, "another person is logged on");
    EXPECT_PRED2(Says, messages, "could not be started:\n" + editor.OutputOf("tour.exe"));
}

TEST_F(OutputWizard, LeavesTheComputerOnToTellThatTheFilmLacksSomething)
{
    const CString source = editor.PathOf("damaged.mp4");
    // Passes ffmpeg a key frame distance of at most 25 frames, so that decoding can recover soon
    // after the damage.
    editor.Add(TestClip{.seconds = 9, .options = "-g 25"}, source);
    CString bytes = *ReadWholeFile(source);
    const size_t lost = bytes.size() / 12;
    // Overwrites a twelfth of the file from its middle on with as many zeros, so its length and
    // the positions behind stay the same. In a file of 1,200,000 bytes these would be the 100,000
    // bytes from 600,000 on.
    ASSERT_TRUE(ReplaceWholeFile(source, bytes.replace(bytes.size() / 2, lost, lost, '\0')));
    GoToProduction("MP4", "film");
    Select(IDC_ACTION_AFTER, "Shut down");
    Press(IDC_START_PRODUCTION);
    ASSERT_TRUE(WaitUntil([&] { return HasEnded(); }));
    // The film is produced nevertheless, but the message names the damaged source. A shutdown
    // would take that message off the screen, so it is skipped.
    EXPECT_PRED2(Says, editor.TakeMessages(), source);
    EXPECT_EQ(editor.shutdowns, 0);
}

TEST_F(OutputWizard, AFailureIsReportedAndNothingFollows)
{
    editor.Add(TestClip{.seconds = 1}, editor.PathOf("film.mp4"));
    GoToProduction("Wqn Video", "out");
    EXPECT_TRUE(wizard->Settings().createFully); // an imported film can't be joined
    Press(IDC_WIZARD_PREV);
    // Forces joining although the wizard had chosen to create fully, which makes the production
    // fail.
    Press(IDC_CREATE_QUICKLY);
    Press(IDC_WIZARD_NEXT);
    Select(IDC_ACTION_AFTER, "Shut down");
    // Starts and returns the first message that isn't empty. Each poll takes the messages out of
    // the editor, so the text has to be kept in the variable. Afterwards the page must be ready
    // for another start.
    const auto failure = [&] {
        CString message;
        Press(IDC_START_PRODUCTION);
        WaitUntil([&] { return !(message = editor.TakeMessages()).empty(); });
        EXPECT_EQ(Text(IDC_PRODUCTION_STATUS) + Text(IDC_START_PRODUCTION), "ReadyStart");
        return message;
    };
    EXPECT_PRED2(Says, failure(), "Create fully");

    Press(IDC_WIZARD_PREV);
    ChooseEntry("MP4");
    Press(IDC_WIZARD_NEXT);
    ASSERT_TRUE(WriteTextToFile(editor.PathOf("damaged.mp4"), "no film"));
    // The source is exchanged only after Next, so the fault is met by the production itself.
    editor.Project().Change([&](ProjectContent& content) {
        content.sequence.tracks[0].items[0].sourcePath = editor.PathOf("damaged.mp4");
    });
    EXPECT_PRED2(Says, failure(), "damaged.mp4");
    EXPECT_EQ(editor.shutdowns, 0);
    EXPECT_TRUE(editor.explored.empty());
    // Neither failure may leave a partly written file behind.
    EXPECT_TRUE(IsFolderEmpty(Places().OutputFolder()));
}

TEST_F(OutputWizard, StopsAndClosesWithoutWaitingForASource)
{
    editor.Add(TestClip{.seconds = 1}, editor.PathOf("source.mp4"));
    HeldFile source(editor.PathOf("source.mp4"));
    GoToProduction("MP4", "film");
    Press(IDC_START_PRODUCTION);
    // Waits until the production is stuck reading the source. Stopping earlier wouldn't test a
    // blocked reader.
    source.AwaitReader();
    EXPECT_EQ(Text(IDC_START_PRODUCTION), "Stop");
    // On a busy computer, real clicks may be too slow for a double click.
    for (const UINT event : {WM_LBUTTONDBLCLK, WM_LBUTTONUP})
        SendMessageW(Control(IDC_START_PRODUCTION), event, 0, MAKELPARAM(5, 5));
    EXPECT_EQ(editor.TakeMessages(), "") << "a double click only starts";
    editor.answers = {IDYES};
    Press(IDC_START_PRODUCTION);
    // The thread can't finish yet, so the wizard shows that it is stopping and can still be closed
    // without a second question.
    EXPECT_EQ(Text(IDC_PRODUCTION_STATUS), "Stopping ...");
    Press(IDC_WIZARD_EXIT);
    EXPECT_TRUE(HasEnded());
    // The wizard is destroyed before the source is released, so the thread has to finish and clean
    // up without it.
    wizard.reset();
    source.Release();
    // The folder can be checked only after the thread has ended, as it may still be removing its
    // file.
    CThread::JoinReleased(INFINITE);
    EXPECT_TRUE(IsFolderEmpty(Places().OutputFolder()));
    EXPECT_EQ(editor.TakeMessages(), LoadText(IDS_CANCEL_PRODUCTION));
}

TEST_F(OutputWizard, PausesStopsAndLeavesTheOlderFile)
{
    AddLongFilm();
    CreateDirectoryW(WidePath(Places().OutputFolder()).c_str(), nullptr);
    EXPECT_TRUE(WriteTextToFile(editor.OutputOf("old.mp4"), "old"));
    editor.answers = {IDYES};
    GoToProduction("MP4", "old");
    // Discards the question about replacing the old file, so that later checks see only new
    // messages.
    editor.TakeMessages();
    EXPECT_FALSE(IsWindowEnabled(Control(IDC_PAUSE_PRODUCTION)));
    Press(IDC_START_PRODUCTION);
    ASSERT_TRUE(WaitUntil([&] { return Text(IDC_PRODUCTION_STATUS) == LoadText(IDS_CREATING); }));
    EXPECT_FALSE(Control(IDC_WIZARD_PREV));
    Press(IDC_PAUSE_PRODUCTION);
    EXPECT_EQ(Text(IDC_PAUSE_PRODUCTION), "Continue");
    LookAt(*wizard, IDC_START_PRODUCTION, "wizard-producing");
    Press(IDC_START_PRODUCTION); // the question is answered with "No"
    // Declining to stop must not resume a paused production.
    EXPECT_EQ(Text(IDC_PAUSE_PRODUCTION), "Continue");
    editor.answers = {IDYES};
    Press(IDC_START_PRODUCTION);
    editor.TakeMessages();
    // Stopping takes a while. Both buttons must be back to their first texts, including the one
    // that read "Continue".
    ASSERT_TRUE(
        WaitUntil([&] { return Text(IDC_START_PRODUCTION) + Text(IDC_PAUSE_PRODUCTION) == "StartPause"; }));
    EXPECT_TRUE(Control(IDC_WIZARD_PREV));

    // Enter starts the production but doesn't stop it.
    for (const WORD key : {VK_RETURN, VK_RETURN, VK_ESCAPE}) PressKey(key);
    // One question for three keys: the first Enter starts, the second does nothing and Escape
    // asks. Without a prepared answer the production goes on.
    EXPECT_EQ(editor.TakeMessages(), LoadText(IDS_CANCEL_PRODUCTION));
    EXPECT_EQ(Text(IDC_START_PRODUCTION), "Stop");
    editor.answers = {IDYES};
    Press(IDC_WIZARD_EXIT);
    EXPECT_TRUE(HasEnded());
    wizard.reset();
    CThread::JoinReleased(INFINITE);
    // The unfinished film must be gone and the old file untouched, with the 3 bytes of "old".
    EXPECT_EQ(ListFilesInFolder(Places().OutputFolder()), CStringArray{"old.mp4"});
    EXPECT_EQ(GetFileSizeByName(editor.OutputOf("old.mp4")), 3);
}

TEST_F(OutputWizard, RemembersAndPlaysTheReminder)
{
    const CString sound = editor.PathOf("bell.wav"), settings = Places().LogConfigPath();
    RunFFmpeg("-f lavfi -i sine=d=0.05 \"" + sound + "\"");
    // Stores a sound that doesn't exist, before the wizard opens. The wizard must forget it
    // instead of failing later.
    WriteProfileStrings(settings, "AferCreation",
                        {{"Action", "0"}, {"SoundFile", editor.PathOf("gone.wav")}});
    GoToProduction("MP4", "out");
    EXPECT_EQ(ReadProfileString(settings, "AferCreation", "SoundFile"), "");
    editor.chosenFiles = {sound};
    Press(IDC_BROWSE_SOUND);
    EXPECT_EQ(ReadProfileString(settings, "AferCreation", "SoundFile"), sound);
    Press(IDC_PLAY_SOUND);
    // Ten times as long as the sound of 0.05 s, so the button shows that playing repeats.
    PumpMessages(500);
    EXPECT_EQ(Text(IDC_PLAY_SOUND), "Stop") << "after the file's end";
    // The temporary stream truncates the file, and closes it at the end of this statement.
    std::ofstream(sound) << "no sound"; // the error is detected when the sound is played again
    WaitUntil([&] { return Text(IDC_PLAY_SOUND) == "Play"; });
    Press(IDC_PLAY_SOUND);
    EXPECT_PRED2(Says, editor.TakeMessages(), "cannot be played");
    RunFFmpeg("-f lavfi -i sine=d=0.05 \"" + sound + "\"");
    Press(IDC_PLAY_SOUND);
    EXPECT_EQ(Text(IDC_PLAY_SOUND), "Stop");
    // The button's handle is fetched now, because the minimised editor hides the wizard and a
    // search among visible controls would not find it.
    const HWND editorWindow = GetAncestor(*wizard, GA_ROOTOWNER), playButton = Control(IDC_PLAY_SOUND);
    SendMessageW(editorWindow, WM_SYSCOMMAND, SC_MINIMIZE, 0);
    PumpMessages(500);
    EXPECT_FALSE(IsWindowVisible(*wizard));
    EXPECT_EQ(WindowText(playButton), "Stop") << "in the minimised editor";
    SendMessageW(editorWindow, WM_SYSCOMMAND, SC_RESTORE, 0);
    SetForegroundWindow(*wizard);
    Press(IDC_PLAY_SOUND);
    EXPECT_EQ(Text(IDC_PLAY_SOUND), "Play");
    EXPECT_EQ(editor.TakeMessages(), "");
}
