// A source that doesn't respond must not stop the editor. Each test does what the user does while the source
// is still held, so a window that waits for it never gets to the end of the test.
#include <gtest/gtest.h>

#include "common/files/paths.h"
#include "editor/app/resource.h"
#include "editor/panels/clipbox/clipboxpanel.h"
#include "editor/panels/resource.h"
#include "framework/thread.h"
#include "tests/editor/additems.h"
#include "tests/editor/preview/shownpreview.h"
#include "tests/support/heldfile.h"
#include "tests/support/heldfolder.h"

namespace {

class HeldSources : public testing::Test
{
protected:
    HeldSources()
    {
        TestClip{.seconds = 4, .width = 160, .height = 120, .firstNumber = 500}.Write(slow);
        items = BuildItemsFromMedia(slow);
        held.emplace(slow);
    }

    // Puts the held film on the timeline, in the clip box, and onto the screen.
    void Show()
    {
        editor.Command(ID_NEW_PROJECT);
        AddItemsAt(editor.project, 0, 0, items);
        editor.chosenFiles = {slow};
        editor.Command(ID_IMPORT_MEDIA);
        held->AwaitReader();
    }
    void Play()
    {
        editor.Command(ID_PLAY_PAUSE);
        held->AwaitReader();
    }

    ShownPreview editor{4};
    const CString slow = editor.folder.path + "\\slow.mp4";
    std::vector<TimelineItem> items;
    std::optional<HeldFile> held;
};

} // namespace

TEST_F(HeldSources, AreLeftBehindWhenTheProjectIsPlayedStoppedAndReplaced)
{
    const CString other = editor.project.Files().Path();
    const std::function<void()> endings[]{
        [&] { editor.Command(ID_NEW_PROJECT); },
        [&] { ASSERT_TRUE(editor.project.Open(other).opened); },
        [&] { // like "Record screen"
            editor.Window().Show(false);
            editor.Window().Show();
        },
        [&] { editor.project.Undo(); },
    };
    for (const auto& end : endings)
        for (const bool plays : {false, true}) {
            Show();
            if (plays) Play();
            end();
            EXPECT_TRUE(WaitUntil([&] { return !editor.bar.IsPlaying(); }));
        }

    // The old results must not disturb the new project.
    Show();
    editor.Command(ID_NEW_PROJECT);
    editor.AddFilm();
    EXPECT_TRUE(editor.Shows(0));
    held->Release();
    CThread::JoinReleased(INFINITE);
    editor.Press(PlayerControlBar::NextFrame);
    EXPECT_TRUE(editor.Shows(1));
    EXPECT_EQ(editor.bar.Warning(), "");
}

TEST_F(HeldSources, DontKeepThePreviewWindowFromShowingAnotherFile)
{
    ProjectPlayerWindow& player = editor.Window().ProjectPlayer();
    player.OpenFile(slow);
    held->AwaitReader();
    player.OpenFile(editor.film);
    EXPECT_TRUE(WaitUntil([&] { return player.Bar().IsPlaying(); }));
    player.OpenFile(slow);
}

TEST_F(HeldSources, ASlowProjectCanBeOpenedOrCancelled)
{
    editor.AddFilm();
    ASSERT_TRUE(editor.project.FinishSaving());
    const CString slowProject = editor.project.Files().Path();
    editor.Command(ID_NEW_PROJECT);
    const CString current = editor.project.Files().Path();
    HeldFolder disk(GetFolderOfPath(slowProject));
    const auto open = [&](const auto& user) {
        editor.chosenFiles = {slowProject};
        WhenItTakesLong(user);
        editor.Command(ID_OPEN_PROJECT);
        EXPECT_TRUE(IsWindowEnabled(editor.Window()));
    };
    open([](ProgressDialog& progress) { progress.job->isCancelled = true; });
    EXPECT_EQ(editor.project.Files().Path(), current);
    open([&](ProgressDialog&) { disk.Release(); });
    EXPECT_EQ(editor.project.Files().Path(), slowProject);
    EXPECT_GT(editor.project.GetDuration(), 0);
}

TEST_F(HeldSources, DontKeepTheEditorOpen)
{
    Show();
    Play();
    editor.CloseWindow();
}
