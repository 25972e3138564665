// While the editor waits for a disk, the user or the recorder, nothing else may begin, because it could
// change what the waiting function works on.
#include "editor/app/resource.h"
#include "editor/timeline/resource.h"
#include "tests/editor/panels/filmeditor.h"
#include "tests/support/heldfolder.h"
#include "tests/support/waiting.h"

namespace {

class WaitingEditor : public FilmEditor
{
protected:
    // Does what an impatient user does. The window has not yet shown that it waits.
    void UseEverything()
    {
        for (const WORD key : {VK_DELETE, VK_SPACE, VK_RETURN}) PressKey(key);
        for (const WORD key : {'Z', 'Y', 'X', 'V'}) PressKey(key, VK_CONTROL);
        for (const int command : {ID_UNDO, ID_NEW_PROJECT, ID_ADD_MARKER, ID_CLIP_REMOVE}) Command(command);
        timeline.Send(WM_COMMAND, IDC_TOOL_DELETE);
    }

    TimelineWindow& timeline = *Find<TimelineWindow>(Window());
};

TEST_F(WaitingEditor, ClicksAndKeysHaveNoEffectWhileADiskIsSlow)
{
    Project().Select({ElementKind::Item, 0, 0});
    SetFocus(timeline);
    const ProjectContent before = Project().Content();
    CString title;
    HeldFolder disk(folder.path + "\\quarters.bmp");
    WhenItWaits(Window(), [&] {
        UseEverything();
        EXPECT_EQ(Project().Content(), before);
        WhenDialogOpens([&](CWnd& dialog) {
            title = dialog.GetText();
            dialog.Send(WM_COMMAND, IDCANCEL);
        });
        disk.Release();
    });
    timeline.Run(ID_CLIP_EDIT);
    EXPECT_NE(title, "");
    EXPECT_EQ(Project().Content(), before);
    EXPECT_EQ(TakeMessages(), "");
}

TEST_F(WaitingEditor, SaveAsWritesWhatTheUserHasSeen)
{
    Project().AddMarkerAtPosition();
    const CString target = folder.path + "\\Copy";
    SetFocus(timeline);
    HeldFolder disk(target);
    WhenItWaits(Window(), [&] {
        UseEverything();
        disk.Release();
    });
    chosenFiles = {target + ".umproj"};
    Command(ID_SAVE_PROJECT_AS);
    EXPECT_EQ(Project().Files().Path(), target + "\\Copy.umproj");
    const ProjectContent stored = Reopened();
    EXPECT_EQ(stored.sequence.tracks[0].ItemCount(), 2);
    EXPECT_EQ(stored.markers, Project().Content().markers);
    EXPECT_EQ(stored.markers.size(), 1u);
}

TEST_F(WaitingEditor, ALateAnswerUndoesNothing)
{
    Project().SetPlayPosition(15000);
    Project().InsertCaptionItem({.durationMs = 1000, .style = {.text = "moves with its clip"}});
    Project().Select({ElementKind::Item, 0, 0});
    answers = {IDYES};
    duringMessage = [this] {
        Project().SetPlayPosition(2000);
        Project().InsertCaptionItem({.durationMs = 1000, .style = {.text = "new"}});
    };
    timeline.Run(ID_CLIP_REMOVE);
    EXPECT_EQ(Project().Content().captions.size(), 2u);
}

// The editor is hidden while the recorder is used.
TEST_F(WaitingEditor, AsksNothingWhileItIsHidden)
{
    Project().SetPlayPosition(0);
    Project().InsertCaptionItem({.startMs = 0, .durationMs = 1000, .style = {.text = "moves with its clip"}});
    Project().SelectTrack(0);
    Window().Show(false);
    Project().DropMedia(folder.path + "\\yellow.bmp");
    PumpMessages(1500);
    EXPECT_EQ(FirstTrack().ItemCount(), 2);
    EXPECT_EQ(TakeMessages(), "");
    Window().Show();
    EXPECT_TRUE(WaitUntil([this] { return FirstTrack().ItemCount() == 3; }));
    EXPECT_NE(TakeMessages(), "");
}

} // namespace
