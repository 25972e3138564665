/*
 * Plays and edits a film whose frames carry their own number, and reads that number from the
 * screen to learn which picture is shown. A frame lasts 40 ms, so position / 40 is the expected
 * number as long as the clip is uncut. The bar, the canvas and the project share one play
 * position: buttons and keys change it, and changes from elsewhere must reach the picture.
 * Playback runs on its own time, so most tests wait for a state before they check it.
 */
#include <gtest/gtest.h>

#include "audio/mixercontrol.h"
#include "common/files/textfile.h"
#include "editor/app/resource.h"
#include "editor/project/content/frameclock.h"
#include "framework/wide.h"
#include "playback/quizpresentationwindow.h"
#include "tests/editor/preview/shownpreview.h"
#include "tests/support/picture.h"
#include "tests/support/waiting.h"

using enum PlayerControlBar::Button;

TEST(PreviewBar, TimesAreReadInFrames)
{
    EXPECT_EQ(TimeCode(120000, 15), "0:2:0;0");
    EXPECT_EQ(TimeCode(1500, 30), "0:0:1;15");
    // Parts of a frame are dropped: 500 ms at 25 frames a second are 12.5 frames and read as 12.
    // The last case below is 0.99 frames but counts as 1, because frame 1 starts at 66.67 ms and
    // times are whole milliseconds.
    EXPECT_EQ(TimeCode(3725500, 25), "1:2:5;12");
    EXPECT_EQ(TimeCode(62500, 15), "0:1:2;7");
    EXPECT_EQ(TimeCode(3 * 3600000 + 999, 29.97), "3:0:0;29");
    EXPECT_EQ(TimeCode(66, 15), "0:0:0;1"); // this is the time of the first frame after 0
}

TEST(PreviewBar, ThePictureFollowsThePositionAndEdits)
{
    ShownPreview editor;
    TimelineProject& project = editor.project;
    EXPECT_TRUE(editor.Shows(0));
    editor.Press(PreviousFrame);
    EXPECT_EQ(project.PlayPosition(), 0);
    editor.Press(NextFrame);
    PressKey(VK_RIGHT);
    EXPECT_TRUE(editor.Shows(2));
    editor.Command(ID_PREVIOUS_FRAME);
    EXPECT_TRUE(editor.Shows(1));

    const CWnd& track = *CWnd::FromHandle(editor.bar.Item(IDC_PLAYER_POSITION));
    Click(track);
    EXPECT_NEAR(project.PlayPosition(), 50000, 200);
    EXPECT_TRUE(editor.Shows(int(project.PlayPosition() / 40)));
    // The pointer ends 40 pixels above the track, so the drag has to go on outside it. NextFrame
    // must then not pass the end of the project.
    Drag(track, track.ClientRect().Center(), {track.ClientRect().right - 1, -40});
    editor.Press(NextFrame);
    EXPECT_EQ(project.PlayPosition(), project.GetDuration());

    project.SetPlayPosition(1000);
    project.SplitAt(0, {2000});
    project.Remove({ElementKind::Item, 0, 0});
    // With the first 2000 ms removed, the rest moves to the start, and position 1000 shows the
    // film at 3000 ms: 3000 / 40 = 75. Undo takes back just the removal, which gives 1000 / 40 =
    // 25.
    EXPECT_TRUE(editor.Shows(75));
    project.Undo();
    EXPECT_TRUE(editor.Shows(25));
    EXPECT_EQ(LayoutFaults(editor.bar), "");
    TakePicture(editor.bar, "player-bar");
}

TEST(PreviewBar, KeysReachEveryPlaceOfALongFilm)
{
    ShownPreview editor;
    TimelineProject& project = editor.project;
    project.SetPlayPosition(15000);
    project.InsertCalloutItem({.durationMs = 5000, .rect{60, 10, 20, 20}});
    const ProjectContent before = project.Content();
    const int64_t end = project.GetDuration();
    for (const HWND pane : {HWND(editor.bar), HWND(editor.canvas)}) {
        project.SetPlayPosition(15000); // where the arrow keys move the callout
        SetFocus(pane);
        // The rows build on one another, so their order matters. Page keys move by 10000 ms, from
        // 15000 to 25000, and stop at the end of the project.
        for (const auto& [key, ms] : std::initializer_list<std::pair<WORD, int64_t>>{
                 {VK_NEXT, 25000}, {VK_END, end}, {VK_NEXT, end}, {VK_PRIOR, end - 10000}, {VK_HOME, 0}}) {
            PressKey(key);
            EXPECT_EQ(project.PlayPosition(), ms) << key;
        }
    }
    EXPECT_EQ(project.Content(), before);
}

TEST(PreviewBar, SetsTheVolumeOfTheSpeakers)
{
    ShownPreview editor;
    const CWnd& bar = *CWnd::FromHandle(editor.bar.Item(IDC_PLAYER_BUTTON + Volume));
    WaitUntil([&] { return IsWindowEnabled(bar); });
    const CRect all = bar.ClientRect();
    // The middle case drags from the centre to the centre, so it relies on the volume being
    // changed by the case before it. The real volume of the machine is set and is at 100 percent
    // afterwards.
    for (const auto& [target, percent] :
         {std::pair{CPoint(all.left, all.top), 0}, {all.Center(), 50}, {CPoint(all.right, all.top), 100}}) {
        Drag(bar, all.Center(), target);
        MixerControl mixer;
        ASSERT_TRUE(mixer.Open(MixerOfUsualOutput()) && mixer.FindSpeakerVolume());
        EXPECT_TRUE(WaitUntil([&] { return std::abs(mixer.VolumePercent() - percent) < 3; })) << percent;
    }
}

TEST(PreviewBar, PlaysPausesAndStops)
{
    ShownPreview editor;
    editor.Press(PlayPause);
    ASSERT_TRUE(editor.PlaysOn());
    EXPECT_FALSE(IsWindowVisible(editor.canvas));
    PressKey(VK_SPACE);
    EXPECT_FALSE(editor.bar.IsPlaying());
    EXPECT_TRUE(IsWindowVisible(editor.canvas));
    EXPECT_TRUE(editor.Shows(int(editor.project.PlayPosition() / 40)));

    editor.Command(ID_PLAY_PAUSE);
    ASSERT_TRUE(editor.PlaysOn());
    // A position set from outside pauses playback, and the picture has to be the one at 40000 / 40
    // = 1000.
    editor.project.SetPlayPosition(40000); // like a click on the timeline
    EXPECT_FALSE(editor.bar.IsPlaying());
    EXPECT_TRUE(editor.Shows(1000));
    editor.Press(PlayPause);
    ASSERT_TRUE(editor.PlaysOn());
    EXPECT_GT(editor.project.PlayPosition(), 40000);

    editor.Command(ID_GO_TO_END);
    editor.Command(ID_PLAY_PAUSE);
    ASSERT_TRUE(editor.PlaysOn()) << "from the start";

    editor.Press(Stop);
    EXPECT_EQ(editor.project.PlayPosition(), 0);
    EXPECT_TRUE(editor.Shows(0));

    // With 200 ms left, playback runs into the end by itself. It then behaves like Stop: back to
    // position 0, with the canvas visible again.
    editor.project.SetPlayPosition(editor.project.GetDuration() - 200);
    editor.Command(ID_PLAY_PAUSE);
    WaitUntil([&] { return !editor.bar.IsPlaying(); });
    EXPECT_TRUE(editor.Shows(0));
    EXPECT_TRUE(IsWindowVisible(editor.canvas));
}

TEST(PreviewBar, PlaybackContinuesAfterEditsAndEndsWithTheProject)
{
    ShownPreview editor;
    TimelineProject& project = editor.project;
    editor.Command(ID_PLAY_PAUSE);
    ASSERT_TRUE(editor.PlaysOn());
    project.SplitAt(0, {60000});
    project.Remove({ElementKind::Item, 0, 0});
    // Once the first 60000 ms are gone, the film starts with frame 60000 / 40 = 1500. Such a
    // number so early in the project shows that the running playback took over the edit.
    WaitUntil([&] { return NumberOnScreen(editor.bar) >= 1500; });
    EXPECT_LT(project.PlayPosition(), 40000);
    EXPECT_TRUE(editor.bar.IsPlaying());

    // An ASSERT in here leaves just the lambda and not the test. Undo relies on AddFilm being the
    // last step, which is why the film is added anew in each round.
    const std::function<void()> endings[]{
        [&] { editor.Command(ID_NEW_PROJECT); },
        [&] { ASSERT_TRUE(project.Open(project.Files().Path()).opened); },
        [&] { project.Undo(); }, // removes the only clip
    };
    // The waits let the ending arrive at different moments, from right after the start of playback
    // to well into it. The result has to be the same.
    for (const int wait : {0, 5, 120})
        for (const auto& end : endings) {
            editor.Command(ID_NEW_PROJECT);
            editor.AddFilm();
            editor.Command(ID_PLAY_FROM_START);
            ASSERT_TRUE(editor.bar.IsPlaying());
            if (wait) PumpMessages(wait);
            end();
            WaitUntil([&] { return !editor.bar.IsPlaying(); });
            EXPECT_EQ(project.PlayPosition(), 0);
            EXPECT_TRUE(IsWindowVisible(editor.canvas));
        }

    editor.AddFilm();
    editor.Command(ID_PLAY_PAUSE);
    editor.Press(FullScreen); // closes the full-screen window
    EXPECT_EQ(editor.TakeMessages(), "");
}

TEST(PreviewBar, PlaysOnTheFullScreenAndComesBack)
{
    ShownPreview editor;
    const CRect before = editor.bar.WindowRect();
    editor.Press(PlayPause);
    // Play was pressed once, before the loop, so PlaysOn also proves that changing to the full
    // screen and back doesn't stop playback.
    for (const bool byKey : {true, false}) {
        editor.Press(FullScreen);
        EXPECT_EQ(editor.bar.WindowRect(),
                  CRect(0, 0, GetSystemMetrics(SM_CXSCREEN), GetSystemMetrics(SM_CYSCREEN)));
        EXPECT_TRUE(editor.PlaysOn());
        const CRect screen = editor.bar.WindowRect();
        MoveWindow(GetParent(editor.bar), 0, 0, 3000, 2000, TRUE); // as if the screen had been larger
        // The message makes the window take the size of the screen again. The parent is asked for
        // anew, as the bar has another one on the full screen.
        SendMessageW(GetParent(editor.bar), WM_DISPLAYCHANGE, 0, 0);
        EXPECT_EQ(editor.bar.WindowRect(), screen);
        if (byKey) {
            PressKey(VK_ESCAPE);
        } else {
            SendMessageW(GetParent(editor.bar), WM_CLOSE, 0, 0);
        }
        WaitUntil([&] { return editor.bar.WindowRect() == before; });
        EXPECT_TRUE(editor.PlaysOn());
    }
}

TEST(PreviewBar, LeavesTheFullScreenByItsButtonAndKeepsTheKeys)
{
    ShownPreview editor;
    editor.Press(PlayPause);
    for (const bool byKey : {true, false}) {
        editor.Press(FullScreen);
        ASSERT_TRUE(WaitUntil([&] { return editor.bar.IsFullScreen(); }));
        byKey ? PressKey(VK_ESCAPE) : editor.Press(FullScreen);
        ASSERT_TRUE(WaitUntil([&] { return !editor.bar.IsFullScreen(); }));
        // Playback is running here, so the first press of the space bar has to pause and the
        // second to resume. Both work only if the keyboard focus is right after the full screen
        // was left.
        for (const bool plays : {false, true}) {
            PressKey(VK_SPACE);
            ASSERT_TRUE(WaitUntil([&] { return editor.bar.IsPlaying() == plays; })) << byKey;
        }
    }
    MoveMouseAway();
}

TEST(PreviewBar, WaitsForTheAnswersToAQuiz)
{
    ShownPreview editor;
    const auto commit = [&]() -> HWND {
        // The button sits one level below the children of the bar. The first child that has it
        // decides, and a hidden button counts as none.
        for (HWND child = GetWindow(editor.bar, GW_CHILD); child; child = GetWindow(child, GW_HWNDNEXT))
            if (const HWND button = GetDlgItem(child, QuizPresentationWindow::CommitButton))
                return IsWindowVisible(button) ? button : nullptr;
        return nullptr;
    };
    SetFocus(editor.canvas);
    editor.project.SetPlayPosition(400);
    editor.project.InsertQuizItem(
        {.questions{{.text = "Which tool cuts a clip in two?", .answers{{"Split"}, {"Paste"}}}}});
    EXPECT_TRUE(commit());
    EXPECT_EQ(GetFocus(), editor.canvas) << "whoever writes the quiz keeps the keyboard";
    editor.project.SetPlayPosition(0);
    EXPECT_FALSE(commit());

    editor.Press(PlayPause);
    ASSERT_TRUE(WaitUntil([&] { return commit() != nullptr; }));
    const int64_t askedAt = editor.project.PlayPosition();
    TakePicture(editor.bar, "player-bar-quiz");
    // Playback has to stand still at the question, so the position may not move in these 200 ms.
    // Committing goes on with the film, even with no answer chosen.
    PumpMessages(200);
    EXPECT_EQ(editor.project.PlayPosition(), askedAt);
    Click(commit());
    EXPECT_TRUE(editor.PlaysOn());
}

TEST(PreviewBar, ReportsAMissingSource)
{
    ShownPreview editor(2);
    editor.project.Change([](ProjectContent& content) {
        content.sequence.tracks[0].items[0].sourcePath = "C:\\Films\\Gone.mp4";
    });
    editor.Press(PlayPause);
    WaitUntil([&] { return editor.bar.Warning().find("Gone.mp4") != CString::npos; });
    TakePicture(editor.bar, "player-bar-warning");
}

// Its drive may have been connected again.
TEST(PreviewBar, ForgetsThatASourceWasMissing)
{
    ShownPreview editor(2);
    const CString later = editor.folder.path + "\\later.mp4";
    editor.project.Change(
        [&](ProjectContent& content) { content.sequence.tracks[0].items[0].sourcePath = later; });
    EXPECT_TRUE(WaitUntil([&] { return editor.bar.Warning().find("later.mp4") != CString::npos; }));
    ASSERT_TRUE(CopyFileW(WidePath(editor.film).c_str(), WidePath(later).c_str(), true));
    EXPECT_TRUE(WaitUntil([&] {
        // Changing between 0 and 40 makes the preview ask for another picture in each round, which
        // gives it a reason to try the file again.
        editor.project.SetPlayPosition(editor.project.PlayPosition() ? 0 : 40);
        PumpMessages(100);
        return editor.bar.Warning().empty();
    }));
    EXPECT_GE(NumberOnScreen(editor.bar), 0);
}

TEST(PreviewWindow, PlaysTheLastFileWithoutChangingTheProject)
{
    ShownPreview editor(1);
    const ProjectContent content = editor.project.Content();
    ProjectPlayerWindow& player = editor.Window().ProjectPlayer();
    const CString other = editor.folder.path + "\\other.mp4", broken = editor.folder.path + "\\broken.mp4";
    ASSERT_TRUE(
        (TestClip{.seconds = 60, .width = 160, .height = 120, .firstNumber = 5000, .sampleRate = 0}.Write(
            other)));
    editor.Window().TaskPane().PreviewMedia(editor.film);
    editor.Window().TaskPane().PreviewMedia(other);
    // The numbers of this film start at 5000, far above those of the first one, so a number over
    // 5002 proves that the film opened last is playing and has moved on.
    WaitUntil([&] { return NumberOnScreen(player.Bar()) > 5002; });
    TakePicture(player, "project-player");
    EXPECT_EQ(editor.project.Content(), content);
    EXPECT_EQ(editor.project.PlayPosition(), 0);

    PressKey(VK_ESCAPE);
    EXPECT_FALSE(IsWindowVisible(player));
    EXPECT_FALSE(player.Bar().IsPlaying());

    EXPECT_TRUE(WriteTextToFile(broken, "no film"));
    player.OpenFile(broken);
    WaitUntil([&] { return editor.TakeMessages().find("broken.mp4") != CString::npos; });
    EXPECT_FALSE(IsWindowVisible(player));
}
