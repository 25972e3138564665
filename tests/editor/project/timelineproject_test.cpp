/*
 * Tests the project of the editor with real files: edits and undo, selection, saving while other
 * programs interfere, and opening projects whose files are damaged, moved, copied, mixed or
 * replaced. All tests share a fixture that creates a project with SampleContent in a temporary
 * folder and registers a hidden window as its view. Edits go through Change or Preview, and saving
 * may still go on when these return. A test must therefore call FinishSaving, or OnDisk, which
 * does it, before it looks at the files. OnDisk reads them with a second project, and the reports
 * of opening and saving tell what the user would see.
 */
#include "editor/project/content/clipedits.h"
#include "editor/project/timelineproject.h"

#include <gtest/gtest.h>

#include <map>

#include "common/files/fileaccess.h"
#include "common/files/folders.h"
#include "common/files/movedfolder.h"
#include "common/files/paths.h"
#include "editor/effects/frames/effectid.h"
#include "editor/effects/pixels/filestamp.h"
#include "editor/project/files/companionfiles.h"
#include "editor/project/files/sourcemark.h"
#include "editor/project/files/structurefile.h"
#include "editor/project/mediaimport.h"
#include "editor/project/content/clipplaces.h"
#include "editor/project/content/effectplaces.h"
#include "editor/project/renderitems.h"
#include "editor/render/sound/clipsound.h"
#include "framework/file.h"
#include "framework/thread.h"
#include "framework/wide.h"
#include "media/engine/libraries.h"
#include "tests/editor/project/randomedits.h"
#include "tests/editor/testeditor.h"
#include "tests/support/input.h"
#include "tests/support/colorpictures.h"
#include "tests/support/libraryimports.h"
#include "tests/support/media.h"
#include "tests/support/otherprogram.h"
#include "tests/support/testrecording.h"
#include "tests/support/waiting.h"

namespace {

// A window that remembers what the project tells its views, so that tests can check the messages
// and their order.
struct View : CWnd
{
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override
    {
        if (message == UWM_PROJECT_CHANGED) parts = unsigned(wParam);
        // Keeps the messages from WM_USER + 681 to WM_USER + 699, in the order in which they
        // arrive. Others, such as those of Windows, would disturb the comparisons.
        if (message > WM_USER + 680 && message < WM_USER + 700) told.push_back(message);
        return CWnd::WindowProc(message, wParam, lParam);
    }
    // Hands over the messages and empties the list, so the next call only returns newer ones.
    // Tests that wait for a message look at `told` directly, which leaves it there.
    std::vector<UINT> Told() { return std::exchange(told, {}); }

    std::vector<UINT> told;
    // Flags of the last UWM_PROJECT_CHANGED. Each of these messages replaces the former value.
    unsigned parts = 0;
};

class Project : public testing::Test
{
protected:
    // The view is registered last, so it hears nothing of the first change, and `told` starts
    // without its messages. The sample is set with Change like an edit of the user, so it is saved
    // as well.
    Project()
    {
        project.New(path);
        project.Change([](ProjectContent& content) { content = SampleContent(); });
        view.Create({.style = WS_POPUP});
        project.RegisterView(view);
    }

    // Returns what another program start would find in the file. It finishes the saving of the
    // fixture's project only, so a test with a second project must finish that one itself. A
    // companion file that is missing or damaged fails the test here.
    ProjectContent OnDisk(const CString& file)
    {
        EXPECT_TRUE(project.FinishSaving());
        TimelineProject reopened;
        const OpenReport report = reopened.Open(file);
        EXPECT_EQ(report.unreadFiles, CStringArray{});
        return reopened.Content();
    }
    // Returns the bytes of each file by its name. Names with a tilde are left out, as these are
    // the temporary files of a save. A file that can't be read gets the text "in use", so that
    // comparing two results doesn't fail on an empty optional.
    std::map<CString, CString> AllFiles() const
    {
        std::map<CString, CString> files;
        for (const CString& name : ListFilesInFolder(folder))
            if (!name.starts_with('~')) files[name] = ReadWholeFile(folder + "\\" + name).value_or("in use");
        return files;
    }
    // Changes a marker, a caption and the name of a track at once, so that a save has to replace
    // several files. It needs at least one of each. Returns false if they already have this name,
    // as Change then finds no difference.
    bool Rename(const CString& name)
    {
        return project.Change([&](ProjectContent& content) {
            content.markers[0].name = content.captions[0].style.text = content.sequence.tracks[0].trackName =
                name;
        });
    }

    // Like Explorer, keeps the date.
    static bool Copy(const CString& from, const CString& to)
    {
        // FALSE lets it replace an existing file.
        return CopyFileW(WidePath(from).c_str(), WidePath(to).c_str(), FALSE) != FALSE;
    }

    // Members are created in this order: the folder is built from the editor's temporary folder,
    // and the path from the folder. Moving them would read a member that doesn't exist yet.
    const TestEditor editor;
    const CString folder = editor.folder.path + "\\Proj\\Führung 教程",
                  path = folder + "\\Führung 教程.v2.umproj";
    TimelineProject project;
    View view;
};

TEST_F(Project, EveryRandomEditIsInTheFilesAndIsUndoneExactly)
{
    ASSERT_EQ(OnDisk(path), SampleContent());
    // The seed is fixed, so a failure happens again in the same round.
    std::mt19937 random(7);
    std::vector<ProjectContent> states{project.Content()};
    for (int round = 0; round < 25; ++round) {
        // The last state of the previous round becomes states[0]. Then 8 edits follow, which is
        // less than the 10 steps that can be undone. An edit that changes nothing makes no step,
        // so it isn't counted either.
        states.erase(states.begin(), states.end() - 1);
        while (states.size() <= 8)
            if (project.Change([&](ProjectContent& content) { EditAtRandom(content, random); }))
                states.push_back(project.Content());
        ASSERT_EQ(OnDisk(path), states.back()) << round;

        // Five steps back lead from states[8] to states[3]. The redo below goes forward to
        // states[4], the last of the 5 that are kept. The steps that could still be redone are
        // dropped by the first edit of the next round.
        for (int back = 7; back >= 3; --back) {
            ASSERT_TRUE(project.Undo());
            ASSERT_EQ(project.Content(), states[back]) << round;
        }
        ASSERT_TRUE(project.Redo());
        states.resize(5);
        ASSERT_EQ(project.Content(), states.back()) << round;
        ASSERT_EQ(OnDisk(path), states.back()) << round;
    }
}

TEST_F(Project, ACopyOfATrackKeepsItsOwnEffects)
{
    project.Change([](ProjectContent& content) {
        std::vector<Track>& tracks = content.sequence.tracks;
        tracks[0].trackId = "FEDCBA9876543210FEDCBA9876543210";
        // The copy takes the id along, so both tracks have the same one until the edit ends.
        // Change has to give the copy another id before it is saved.
        tracks.push_back(tracks[0]);
        // The effects now differ in one time, 36000 and 1000. If the files mixed up the two
        // tracks, the comparison with the saved content would show it.
        tracks.back().effectSet.entries[0].startMs = 1000;
    });
    const std::vector<Track>& tracks = project.Content().sequence.tracks;
    EXPECT_NE(tracks.back().trackId, tracks[0].trackId);
    EXPECT_EQ(OnDisk(path), project.Content());
}

TEST_F(Project, KeepsTenUndoStepsAndOnlyRealChanges)
{
    // Of 12 changes, the last 10 can be undone, which leads back to the name "2".
    for (int i = 1; i <= 12; ++i) Rename(Format("%d", i));
    // The name is the same as before, so this must neither report a change nor use up a step.
    EXPECT_FALSE(Rename("12"));
    int steps = 0;
    while (project.Undo()) ++steps;
    EXPECT_EQ(steps, 10);
    EXPECT_EQ(project.Content().markers[0].name, "2");
    // A new edit after Undo ends the possibility to redo the former ones.
    Rename("anew");
    EXPECT_FALSE(project.Redo());
    EXPECT_TRUE(project.Undo());
    project.ClearRedoList();
    EXPECT_FALSE(project.Redo());
    // Opening begins a new history, even if it is the same file.
    ASSERT_TRUE(project.Open(path).opened);
    EXPECT_FALSE(project.Undo());
}

TEST_F(Project, APreviewIsVisibleButOnlyACommitIsSaved)
{
    const auto slide = [&](float x) {
        // Only the callout changes, so the view must be told of PartCallouts and no other part.
        project.Preview([&](ProjectContent& content) { content.callouts[0].rect.x = x; });
    };
    slide(50);
    EXPECT_EQ(view.Told(), (std::vector{UWM_PROJECT_CHANGED, UWM_POSITION_CHANGED}));
    EXPECT_EQ(view.parts, PartCallouts);
    // OnDisk finishes the saving first, so this shows that the preview wasn't even waiting to be
    // saved.
    EXPECT_EQ(OnDisk(path), SampleContent());
    project.Revert();
    EXPECT_EQ(project.Content(), SampleContent());

    slide(60);
    slide(70);
    // Both previews become one step: the file gets the last position, and a single Undo returns to
    // the state before the first preview.
    EXPECT_TRUE(project.Commit());
    EXPECT_EQ(OnDisk(path).callouts[0].rect.x, 70);
    project.Undo();
    EXPECT_EQ(project.Content(), SampleContent());
}

TEST_F(Project, TheSelectionFollowsItsElementOrIsRemoved)
{
    project.SetPlayPosition(20000);
    // The captions of the sample start at 2000 and 22000, so one at 20000 is sorted in between and
    // gets index 1. Its text track becomes the current one.
    EXPECT_EQ(project.InsertCaptionItem({}), 1);
    EXPECT_EQ(project.CurrentTrackIndex(), 2);
    project.Remove({ElementKind::Caption, 0});
    // The same caption stays selected. Its index falls from 1 to 0 because the one before it is
    // gone, and Undo raises it again.
    EXPECT_EQ(project.Selected(ElementKind::Caption), 0);
    project.Undo();
    EXPECT_EQ(project.Selected(ElementKind::Caption), 1);
    // The text track is current, and it takes no effects.
    EXPECT_EQ(project.AddEffectAtPosition(0, "Zoom"), -1);

    project.Select({ElementKind::Item, 2, 0});
    view.Told();
    // The selected clip itself is deleted. Then nothing may be selected instead, and the view
    // hears of this between the change and the position.
    project.Change([](ProjectContent& content) { content.sequence.tracks[0].DeleteItem(2); });
    EXPECT_EQ(view.Told(), (std::vector{UWM_PROJECT_CHANGED, UWM_SELECTION_CHANGED, UWM_POSITION_CHANGED}));
    EXPECT_EQ(project.GetCurrentItem(), nullptr);
    // The video track is still the current one, so this works without a selected clip. The effect
    // begins at 20000, before those at 36000 and 60000, and so gets index 0.
    EXPECT_EQ(project.AddEffectAtPosition(0, "Zoom"), 0);

    project.New({});
    EXPECT_EQ(project.PlayPosition(), 0);
    project.InsertQuizItem({});
    // Inserting an item also chooses the track for its kind, here in a project that has just been
    // created.
    EXPECT_EQ(project.GetCurrentTrack()->trackType, TrackType::Survey);
}

TEST_F(Project, UndoGivesBackWhatWasSelectedBeforeTheEdit)
{
    project.Change([](ProjectContent& content) {
        content.sequence.tracks[0] = TrackOf(ItemKind::Video, {{0, 1000}, {1000, 3000}, {3000, 6000}});
    });
    const Element first{ElementKind::Item, 0, 0}, last{ElementKind::Item, 2, 0};
    // The marks belong to the first clip. They are compared below to make sure that Undo returns
    // them together with the selection.
    const MarkedPart marks{first, {0, 1000}, {200, 600}};
    project.TakeReplaced({}); // replaces every state of the history
    project.Select(first);
    project.marks = marks;
    project.Change([](ProjectContent& content) { MoveItem(content.sequence, 0, 0, 0, 2); });
    // Between the edit and Undo, the user selects something else and removes the marks. Undo must
    // return what was there before the edit, and Redo what was there at the time of Undo.
    project.Select(last);
    project.marks.reset();
    project.Undo();
    EXPECT_EQ(project.Selection(), first);
    ASSERT_TRUE(project.marks);
    EXPECT_EQ(project.marks->part, marks.part);
    project.Redo();
    EXPECT_EQ(project.Selection(), last);
    EXPECT_FALSE(project.marks);

    project.InsertCaptionItem({.durationMs = 500});
    project.InsertCaptionItem({.durationMs = 500});
    // The second caption is undone, so the first one is selected again and not the one that has
    // just disappeared.
    project.Undo();
    EXPECT_EQ(project.Selection(), (Element{ElementKind::Caption, 0}));
}

TEST_F(Project, ThePlayHeadStaysInAProjectThatGetsShorter)
{
    const int64_t end = project.GetDuration();
    // Adds 5 seconds behind the end. A play head at end + 3000 is then inside the new clip, and
    // outside the project as soon as the clip is gone.
    const auto append = [&](ProjectContent& content) {
        content.sequence.tracks[0].InsertAndPush(Clip(ItemKind::Video, end, 5000));
    };
    project.Change(append);
    project.SetPlayPosition(end + 3000);
    project.Undo();
    EXPECT_EQ(project.PlayPosition(), end);
    project.Redo();
    project.SetPlayPosition(end + 3000);
    // The sample has three clips on this track, so the appended one has index 3. Undo, Remove and
    // Revert are three different ways to shorten the project, and each must bring the play head
    // back to the end.
    project.Remove({ElementKind::Item, 3, 0});
    EXPECT_EQ(project.PlayPosition(), end);
    project.Preview(append);
    project.SetPlayPosition(end + 3000);
    project.Revert();
    EXPECT_EQ(project.PlayPosition(), end);
}

TEST_F(Project, WhatIsAddedNearTheEndIsVisible)
{
    // The titles of the sample are removed so that only the inserted ones count.
    project.Change([](ProjectContent& content) {
        content.captions.clear();
        content.callouts.clear();
    });
    const int64_t end = project.GetDuration();
    // Even with just 80 ms left, the new items reach exactly to the end and don't make the project
    // longer.
    for (const int leftMs : {2000, 600, 80}) {
        project.SetPlayPosition(end - leftMs);
        const int callout = project.InsertCalloutItem({}), caption = project.InsertCaptionItem({});
        EXPECT_EQ(project.Content().SpanOf({ElementKind::Callout, callout}).endMs, end) << leftMs;
        EXPECT_EQ(project.Content().SpanOf({ElementKind::Caption, caption}).endMs, end) << leftMs;
    }

    // At the end, the preview shows the last picture.
    project.SetPlayPosition(end);
    project.SelectTrack(0);
    const int effect = project.AddEffectAtPosition(EffectId::Blur, "Blur"),
              cursor = project.InsertCursorEffectItem({});
    // An effect that began exactly at the end would cover no picture. So it must begin early
    // enough to include the last millisecond.
    EXPECT_TRUE(project.GetCurrentSequence().tracks[0].effectSet.entries[effect].Covers(end - 1));
    EXPECT_LT(project.Content().cursorEffects[cursor].startMs, end);

    // A title follows it on black.
    EXPECT_EQ(project.Content().captions[project.InsertCaptionItem({})].startMs, end);
    // The caption begins at the end, so its usual length of 4000 ms is added to the project.
    EXPECT_EQ(project.GetDuration(), end + 4000);

    // The preview's slider ends at the last picture, which is too short for a title.
    project.SetPlayPosition(end - 1);
    const int title = project.InsertCalloutItem({});
    EXPECT_GT(project.Content().SpanOf({ElementKind::Callout, title}).endMs, end + 1000);
}

TEST_F(Project, EditsDontWaitForAFileInUse)
{
    for (const char* sharing : {Sharing::Explorer, Sharing::CloudFolder, Sharing::Player, Sharing::Nothing})
        for (const CString& file : {path, project.Files().CompanionPath(".mrk")}) {
            SCOPED_TRACE(sharing + file);
            // The former save must be over before the file is held. Otherwise it could still be
            // replacing the file.
            ASSERT_TRUE(project.FinishSaving());
            OtherProgram other = OtherProgram::Holding(file, sharing);
            Rename(CString("during ") + sharing);
            project.AddMarkerAtPosition();
            project.Undo();
            // Gives the save in the background time to meet the held file while the edits are
            // already done.
            Sleep(300);
            other.End();
            // OnDisk finishes the saving, so the edits made in the meantime must arrive as soon as
            // the other program ends.
            EXPECT_EQ(OnDisk(path), project.Content());
        }
    // Delivers messages that are still waiting, as a report among them would otherwise be missed
    // by the count.
    PumpMessages();
    EXPECT_EQ(std::ranges::count(view.Told(), UWM_SAVE_REPORT), 0);
}

TEST_F(Project, IsSavedWhileAScannerReadsEachNewFile)
{
    ASSERT_TRUE(project.FinishSaving());
    // The scanner opens each new file for 100 ms. A save that gives up at the first refusal would
    // fail or leave a report.
    const OtherProgram scanner = OtherProgram::Scanning(folder, Sharing::Player, 100);
    for (int i = 0; i < 10; ++i) {
        Rename(Format("%d", i));
        EXPECT_TRUE(project.FinishSaving());
        EXPECT_EQ(OnDisk(path), project.Content());
    }
    EXPECT_EQ(project.TakeSaveReport(), "");
}

// Replaces FlushFileBuffers and so must have the same signature and calling convention. It fails
// with the error that Windows uses for a function that a device doesn't support.
static BOOL WINAPI RefuseToFlush(HANDLE)
{
    SetLastError(ERROR_INVALID_FUNCTION);
    return FALSE;
}

// In a remote session, the disks of the user's own computer are like this.
TEST_F(Project, IsSavedOnADriveThatCantFlush)
{
    // The address is taken before the replacement, because it is needed to undo it.
    const auto flush = &FlushFileBuffers;
    ASSERT_TRUE(project.FinishSaving() && ReplaceImports(nullptr, flush, &RefuseToFlush));
    Rename("new");
    // This is EXPECT and not ASSERT, because leaving the test here would skip the next line and
    // keep the replacement for all later tests.
    EXPECT_TRUE(project.FinishSaving());
    ReplaceImports(nullptr, &RefuseToFlush, flush);
    EXPECT_EQ(OnDisk(path), project.Content());
}

TEST_F(Project, AFailureIsReportedAndEndsByItself)
{
    project.AddToClipBox({{"0123456789ABCDEF0123456789ABCDEF", "C:\\first.wqz"}});
    project.SaveClipBox();
    ASSERT_TRUE(project.FinishSaving());
    // Taken after everything is saved, so that any difference later comes from the failed save.
    const auto before = AllFiles();
    for (const CString& file : {path, project.Files().CompanionPath(".clx")}) {
        // The ".umproj" file is the last one to be replaced. If that fails, the other files must not have
        // been replaced before.
        OtherProgram player = OtherProgram::Holding(file, Sharing::Player);
        Rename("new");
        project.AddToClipBox({{"", file}});
        project.SaveClipBox();
        // Only counts the messages and leaves them in the list. The wait is needed because the
        // save fails in the background, some time after the edit.
        ASSERT_TRUE(WaitUntil([&] { return std::ranges::count(view.told, UWM_SAVE_REPORT) > 0; }));
        EXPECT_NE(project.TakeSaveReport().find("in use by another program"), CString::npos);
        EXPECT_FALSE(project.FinishSaving());
        if (file == path) {
            // Only applies to the project file. The clip box is saved in its own file, and while
            // that is held, the others may be replaced.
            EXPECT_EQ(AllFiles(), before);
        }
        // Removes a report that came from FinishSaving, so that it isn't taken for one of the next
        // round.
        project.TakeSaveReport();
        player.End();
        // No edit and no call of Save happens here. The project must try again by itself until the
        // file is free.
        EXPECT_TRUE(WaitUntil([&] { return !project.HasUnsavedChanges(); }));
        EXPECT_EQ(OnDisk(path), project.Content());
        // Without this, the wait of the next round would find the message of this one and end at
        // once.
        view.Told();
        // The next round sets the name "new" again, which is only a change if it is different now.
        Rename("old");
    }
    TimelineProject reopened;
    reopened.Open(path);
    EXPECT_EQ(reopened.ClipBox(), project.ClipBox());
}

// The user records the screen meanwhile, and only sees messages afterwards.
TEST_F(Project, AFailureThatIsOverIsNotReported)
{
    ASSERT_TRUE(project.FinishSaving());
    OtherProgram player = OtherProgram::Holding(path, Sharing::Player);
    Rename("new");
    // The report is ready now, but the user hasn't asked for it yet. It must be gone once the save
    // has succeeded.
    ASSERT_TRUE(WaitUntil([&] { return std::ranges::count(view.told, UWM_SAVE_REPORT) > 0; }));
    player.End();
    EXPECT_TRUE(WaitUntil([&] { return !project.HasUnsavedChanges(); }));
    EXPECT_EQ(project.TakeSaveReport(), "");
}

TEST_F(Project, EveryReplacedFilmIsNamed)
{
    OpenReport report{.opened = true};
    // A line for each of the 200 films would make the message higher than the screen. With at most
    // 20 line breaks, about 10 names must share a line.
    for (int i = 0; i < 200; ++i) report.replacedSources.push_back(Format("D:\\Films\\take%03d.mp4", i));
    const CString message = report.Message();
    for (const CString& film : report.replacedSources)
        EXPECT_NE(message.find(GetFileNameOfPath(film)), CString::npos) << film;
    EXPECT_LE(std::ranges::count(message, '\n'), 20) << "a message can't be scrolled";
}

// As in a folder that two computers share.
TEST_F(Project, ChangesFromElsewhereAreKeptBesideOurs)
{
    ASSERT_TRUE(project.FinishSaving());
    TimelineProject other;
    ASSERT_TRUE(other.Open(path).opened);
    // This save changes the files behind the back of `project`, which still knows the former ones.
    other.InsertCaptionItem({.style = {.text = "from elsewhere"}});
    ASSERT_TRUE(other.FinishSaving());

    project.AddMarkerAtPosition();
    EXPECT_TRUE(project.FinishSaving());
    const CString own = folder + "\\Führung 教程.v2 (2).umproj";
    // The project goes on in a second file instead of replacing the changes of the other. Its own
    // path changes, so later saves go there, too.
    EXPECT_EQ(project.Files().Path(), own);
    const CString report = project.TakeSaveReport();
    EXPECT_NE(report.find(own), CString::npos) << report;
    EXPECT_EQ(OnDisk(path), other.Content());
    EXPECT_EQ(OnDisk(own), project.Content());

    // Both go on without another copy.
    Rename("ours");
    other.AddMarkerAtPosition();
    EXPECT_TRUE(other.FinishSaving());
    EXPECT_EQ(OnDisk(path), other.Content());
    EXPECT_EQ(OnDisk(own), project.Content());
    // Now each has its own file, so neither finds a foreign change anymore.
    EXPECT_EQ(project.TakeSaveReport() + other.TakeSaveReport(), "");
}

TEST_F(Project, TheListOfAnInterruptedSaveCannotNameOtherFiles)
{
    ASSERT_TRUE(project.FinishSaving());
    // This looks like the rest of an interrupted save. One name leads out of the folder, and the
    // other isn't a file of the project. The next save must not move the two new files to these
    // places.
    EXPECT_TRUE(ReplaceWholeFile(folder + "\\~saving.lst", "..\\outside.cap\nprogram.exe\n"));
    for (const char* name : {"\\~0.new", "\\~1.new"}) EXPECT_TRUE(ReplaceWholeFile(folder + name, "foreign"));
    EXPECT_TRUE(project.Save());
    EXPECT_FALSE(FileExists(folder + "\\..\\outside.cap"));
    EXPECT_FALSE(FileExists(folder + "\\program.exe"));
}

// If the program is killed, the files stay as they are at that moment. So they must be readable at any time.
TEST_F(Project, ItsFileIsCompleteAtEveryMomentOfSaving)
{
    // Both threads use these counters, so they are atomic.
    std::atomic<int> read = 0, broken = 0;
    {
        // The inner block limits the life of the reader, so the counters don't change anymore when
        // they are checked below.
        const CThread reader([&](std::stop_token stop) {
            ProjectContent content;
            // A moment in which the file can't be opened isn't counted. What counts is whether the
            // bytes that were read form a complete project.
            for (; !stop.stop_requested(); Sleep(1))
                if (const auto bytes = ReadWholeFile(path))
                    ++(LoadStructure(*bytes, content) ? read : broken);
        });
        // Goes on after 50 saves until the file was also read 50 times. Otherwise a slow reader
        // could let the test succeed without having seen anything.
        for (int i = 0; i < 50 || read + broken < 50; ++i) {
            Rename(Format("%d", i));
            EXPECT_TRUE(project.FinishSaving());
        }
    }
    EXPECT_EQ(broken, 0);
}

TEST_F(Project, SaveAsCopiesEverythingAndRemovesAnOlderProject)
{
    project.AddToClipBox({{"0123456789ABCDEF0123456789ABCDEF", "C:\\Filme\\录像.wqz"}});
    // The project's own file can't be a folder, so this must fail, and the project must keep its
    // former path.
    EXPECT_FALSE(project.SaveAs(path + "\\below a file.umproj"));
    EXPECT_EQ(project.Files().Path(), path);
    const CString copy = editor.folder.path + "\\Copy\\Copy.umproj";
    ASSERT_TRUE(project.SaveAs(copy));
    // After saving as a copy, the project belongs to the copy, so the first file must keep the old
    // content.
    Rename("only in the copy");
    EXPECT_EQ(OnDisk(path), SampleContent());

    TimelineProject other;
    other.Open(copy);
    EXPECT_EQ(other.Content(), project.Content());
    EXPECT_EQ(other.ClipBox(), project.ClipBox());
    other.New({});
    // An empty project replaces a large one. If companion files of the former project stayed, its
    // captions or markers would appear in the new one.
    ASSERT_TRUE(other.SaveAs(copy));
    EXPECT_EQ(OnDisk(copy), other.Content());
    // The size of a project without content. The file was written anew and not just over the
    // beginning of the longer one.
    EXPECT_EQ(GetFileSizeByName(copy), 1140);
}

TEST_F(Project, DamagedFilesAreReportedAndKept)
{
    ASSERT_TRUE(project.FinishSaving());
    // The cut falls behind the first caption, so exactly that one can still be read.
    const CString captions = project.Files().CompanionPath(".cap"),
                  cut = ReadWholeFile(captions)->substr(0, 700);
    EXPECT_TRUE(ReplaceWholeFile(captions, cut));
    const OpenReport report = project.Open(path);
    ASSERT_TRUE(report.opened);
    EXPECT_NE(report.Message().find(captions), CString::npos);
    // The sound of the sample doesn't exist on this computer. Both problems must be in the same
    // message.
    EXPECT_NE(report.Message().find("C:\\Music\\Theme.mp3"), CString::npos);
    // Differences returns flags of the parts that differ. A damaged companion file must not affect
    // anything but its own part.
    EXPECT_EQ(project.Content().Differences(SampleContent()), PartCaptions);
    EXPECT_EQ(project.Content().captions, std::vector{SampleContent().captions.at(0)});
    // Opening alone leaves the damaged file as it is. Only the save after the next edit replaces
    // it, and first keeps its bytes under another name.
    EXPECT_EQ(ReadWholeFile(captions), cut);
    // Windows ignores the case of file names. So this is the project's own path, and saving must
    // not treat it as a foreign project to be removed.
    EXPECT_TRUE(project.SaveAs(folder + "\\FÜHRUNG 教程.V2.umproj")); // the same one
    project.InsertCaptionItem({});
    EXPECT_EQ(ReadWholeFile(captions + ".damaged"), cut);
    EXPECT_EQ(OnDisk(path), project.Content());

    const CString broken = folder + "\\broken.umproj";
    // With 300 bytes, nothing of the project can be opened, in contrast to a single damaged
    // companion file. The project that is open then stays open with its content and path.
    EXPECT_TRUE(ReplaceWholeFile(broken, ReadWholeFile(path)->substr(0, 300)));
    const ProjectContent open = project.Content();
    for (const CString& file : {broken, folder + "\\gone.umproj"}) {
        EXPECT_NE(project.Open(file).Message().find(file), CString::npos);
        EXPECT_EQ(project.Files().Path(), path);
        EXPECT_EQ(project.Content(), open);
    }
}

TEST_F(Project, ATruncatedOneOpensWithTheClipsBeforeTheDamage)
{
    ASSERT_TRUE(project.FinishSaving());
    // Where the third clip begins in the project file. The 300 bytes behind it contain only a part
    // of that clip, so two clips are left.
    constexpr size_t thirdClip = 2108;
    const CString cut = ReadWholeFile(path)->substr(0, thirdClip + 300),
                  effects = project.Files().CompanionPath(".spe"), allEffects = *ReadWholeFile(effects);
    ASSERT_TRUE(ReplaceWholeFile(path, cut));
    const OpenReport report = project.Open(path);
    ASSERT_TRUE(report.opened);
    EXPECT_NE(report.Message().find(path), CString::npos);
    // Later clips, tracks and sequences are lost with the end of the file. Captions, markers and
    // the like come from companion files and are complete.
    ProjectContent expected = SampleContent();
    expected.sequence.tracks.resize(1);
    expected.sequence.tracks[0].items.resize(2);
    expected.furtherSequences.clear();
    EXPECT_EQ(project.Content(), expected);

    // Changes the effects, so that their file is written, too. It wasn't damaged itself, but now
    // it would lose the effects of the missing tracks, and so its former bytes are kept as well.
    project.Change([](ProjectContent& content) { content.sequence.tracks[0].effectSet.entries.pop_back(); });
    ASSERT_TRUE(project.FinishSaving());
    EXPECT_EQ(ReadWholeFile(path + ".damaged"), cut);
    EXPECT_EQ(ReadWholeFile(effects + ".damaged"), allEffects) << "it also has those of the lost tracks";
    EXPECT_EQ(OnDisk(path), project.Content());
}

TEST_F(Project, ARenamedProjectFileReportsTheFilesThatItMisses)
{
    // An empty list must not count as a missing file later, so the captions are removed before the
    // project file gets its new name.
    project.Change([](ProjectContent& content) { content.captions.clear(); });
    EXPECT_TRUE(project.FinishSaving());
    const CString renamed = folder + "\\Renamed.umproj";
    // Only the project file gets another name. The companion files keep the old one, so the
    // project looks for them in vain.
    ASSERT_TRUE(MoveOver(path, renamed));
    TimelineProject opened;
    const OpenReport report = opened.Open(renamed);
    ASSERT_TRUE(report.opened);
    for (const char* extension : {".spe", ".cot", ".mrk", ".cse", ".sqz", ".clx"})
        EXPECT_TRUE(std::ranges::count(report.unreadFiles, folder + "\\Renamed" + extension)) << extension;
    EXPECT_FALSE(std::ranges::count(report.unreadFiles, folder + "\\Renamed.cap")) << "there were none";

    // From the next change on, the project is complete without them.
    opened.AddMarkerAtPosition();
    EXPECT_TRUE(opened.FinishSaving());
    EXPECT_EQ(OnDisk(renamed), opened.Content());
}

TEST_F(Project, UndoKeepsTheRecordsOfFilesThatTheUserHasRenamed)
{
    project.AddToClipBox({{"0123456789ABCDEF0123456789ABCDEF", "C:\\Filme\\录像.wqz"}});
    project.SaveClipBox();
    ASSERT_TRUE(project.FinishSaving());
    // The old path without its extension. Adding an extension gives the names of the companion
    // files that were left behind.
    const CString renamed = folder + "\\Renamed.umproj", title = path.substr(0, path.rfind('.'));
    ASSERT_TRUE(MoveOver(path, renamed));
    TimelineProject opened;
    ASSERT_TRUE(opened.Open(renamed).opened);
    const CaptionItem own{.startMs = 3000, .style = {.text = "own"}};
    // Two edits without the companion files: the first locks the text track and the second unlocks
    // it again. They are the steps that are undone below.
    for (const bool locked : {true, false})
        opened.Change([&](ProjectContent& content) { content.sequence.tracks[2].locked = locked; });
    // This edit is undone at once, so that there is also a step to redo when the files arrive.
    opened.Change([&](ProjectContent& content) { content.captions = {own}; });
    ASSERT_TRUE(opened.Undo());

    std::map<CString, CString> found;
    // Gives each companion file the name under which the project misses it, and collects its bytes
    // as a program does that notices the new files.
    for (const CString& missing : CStringArray(opened.MissingFiles())) {
        ASSERT_TRUE(MoveOver(title + GetFileExtension(missing), missing));
        found[missing] = ReadWholeFile(missing).value();
    }
    ASSERT_EQ(found.size(), 8u);
    // The records must come into each state of the history and not only into the current one.
    // Otherwise the next Undo would remove them again.
    opened.TakeFiles(found);
    EXPECT_EQ(opened.Content(), SampleContent());
    EXPECT_EQ(opened.ClipBox(), project.ClipBox());
    // The history goes back through these states in reverse: first the locked track, then the
    // unlocked one of the beginning. Both must have the records that came later.
    for (const bool locked : {true, false}) {
        ASSERT_TRUE(opened.Undo());
        ProjectContent expected = SampleContent();
        expected.sequence.tracks[2].locked = locked;
        EXPECT_EQ(opened.Content(), expected);
        ASSERT_TRUE(opened.FinishSaving());
        EXPECT_EQ(OnDisk(renamed), expected);
    }
    EXPECT_FALSE(opened.CanUndo());

    // Three steps forward lead to the state with the own caption. The captions from the file must
    // have been added to it and must not replace it.
    for (int i = 0; i < 3; ++i) ASSERT_TRUE(opened.Redo());
    std::vector<CaptionItem> both = SampleContent().captions;
    // The own caption starts at 3000, so it belongs between those at 2000 and 22000.
    InsertByTime(both, own);
    EXPECT_EQ(opened.Content().captions, both) << "the undone one is back, too";
    ASSERT_TRUE(opened.FinishSaving());
    EXPECT_EQ(OnDisk(renamed), opened.Content());
    EXPECT_EQ(opened.Files().Path(), renamed) << "nobody else has changed it";
}

TEST_F(Project, WhateverCanBeSavedCanBeOpenedAgain)
{
    std::mt19937 random(1);
    PixelPicture arrow{192, 192, std::vector<uint32_t>(192 * 192, 0xFF00FF00)},
        photo{256, 256, std::vector<uint32_t>(256 * 256)};
    // Random colours can hardly be compressed. Three random bytes for each of the 65536 pixels are
    // 196608 bytes, and 350 such pictures are about 69 MB.
    for (uint32_t& pixel : photo.pixels) pixel = 0xFF000000 | random();
    const auto withCursor = [](const PixelPicture& cursor, int count) {
        std::vector<CursorEffectItem> effects(count, {.cursorImage = cursor});
        for (int i = 0; i < count; ++i) effects[i].startMs = i * 100;
        return effects;
    };
    const CString text(10'000, 'x');
    const std::pair<const char*, TimelineProject::Edit> cases[]{
        {"a shipped cursor", [&](auto& content) { content.cursorEffects = withCursor(arrow, 500); }},
        {"a photo as a cursor, 70 MB",
         [&](auto& content) { content.cursorEffects = withCursor(photo, 350); }},
        {"many tracks",
         [&](auto& content) {
             // AddTrack returns a negative number when no further track is possible. So this makes
             // as many tracks as the program allows, each with a long name and an effect.
             while (content.sequence.AddTrack(0, TrackType::Video, text) >= 0)
                 content.InsertEffectEntry(0, {.label = text, .params = DefaultEffectParams(0)});
         }},
        {"long texts",
         [&](auto& content) {
             content.markers = {{0, text, text}};
             content.callouts[0].text = content.callouts[0].name = content.captions[0].style.text = text;
         }},
        {"many questions",
         [&](auto& content) {
             // The feedback has its own limit, so the text is cut to the greatest length that it
             // may have.
             const QuizAnswer answer{"So", text.substr(0, MaxAnswerFeedbackBytes), text};
             // The braces choose the constructor with a count and a value, so this makes
             // MaxQuizQuestions equal questions.
             content.quizItems[0].questions = {MaxQuizQuestions, {.text = "Why?"}};
             content.quizItems[0].questions[0].answers.resize(MaxQuizAnswers, answer);
             content.quizItems.resize(MaxQuizItems);
         }},
    };
    for (const auto& [name, edit] : cases) {
        // The assignment returns the content, so each case starts from the sample and not from the
        // result of the one before.
        project.Change([&](ProjectContent& content) { edit(content = SampleContent()); });
        ASSERT_TRUE(project.FinishSaving()) << name;
        project.AddMarkerAtPosition(); // It must still be possible to save.
        ASSERT_EQ(OnDisk(path), project.Content()) << name;
    }
}

TEST_F(Project, ACursorThatCannotBeReadLeavesTheOtherEffects)
{
    ASSERT_TRUE(project.FinishSaving());
    const CString cursors = project.Files().CompanionPath(".cse");
    CString damaged = *ReadWholeFile(cursors);
    // The last signature in the file belongs to the picture of the third cursor effect. A single
    // wrong byte makes just this picture unreadable.
    damaged[damaged.rfind("PNG")] = 'X';
    ASSERT_TRUE(ReplaceWholeFile(cursors, damaged));
    EXPECT_EQ(project.Open(path).unreadFiles, CStringArray{cursors});
    std::vector<CursorEffectItem> expected = SampleContent().cursorEffects;
    // The effect itself stays with its time and its other settings, and only loses its picture.
    expected[2].cursorImage = {};
    EXPECT_EQ(project.Content().cursorEffects, expected);
    project.InsertCursorEffectItem({});
    EXPECT_EQ(OnDisk(path), project.Content());
    EXPECT_EQ(ReadWholeFile(cursors + ".damaged"), damaged);
}

TEST_F(Project, ContinuesInItsFolderAfterThatWasRenamed)
{
    const CString above = GetFolderOfPath(folder), name = GetFileNameOfPath(path);
    const auto rename = [](const CString& from, const CString& to) {
        return MoveFileW(WidePath(from).c_str(), WidePath(to).c_str()) != FALSE;
    };
    // A further folder lies beside it. The project must recognise its own folder, as it can't
    // simply take the only one there.
    ASSERT_TRUE(project.FinishSaving() && CreateDirectoryW(WidePath(above + "\\Other").c_str(), nullptr));
    ASSERT_TRUE(rename(folder, above + "\\Lesson 1"));
    // The next save finds its folder under the new name. It must not create the old one again,
    // which would divide the project.
    Rename("new");
    EXPECT_EQ(OnDisk(above + "\\Lesson 1\\" + name), project.Content());
    EXPECT_FALSE(FileExists(folder));
    EXPECT_NE(project.TakeSaveReport().find("renamed while it was open"), CString::npos);

    const CString moved = above + " 2026";
    // This time the folder above gets another name, so the name of the project's own folder
    // doesn't help to find it.
    ASSERT_TRUE(rename(above, moved));
    Rename("newer");
    EXPECT_EQ(OnDisk(moved + "\\Lesson 1\\" + name), project.Content());
    EXPECT_FALSE(FileExists(above));
    // Takes the report of this step, so that the next check sees only the text about the move.
    project.TakeSaveReport();

    const CString done = moved + "\\Done";
    ASSERT_TRUE(CreateDirectoryW(WidePath(done).c_str(), nullptr) &&
                rename(moved + "\\Lesson 1", done + "\\Lesson 1"));
    Rename("done");
    EXPECT_EQ(OnDisk(done + "\\Lesson 1\\" + name), project.Content());
    EXPECT_FALSE(FileExists(moved + "\\Lesson 1"));
    EXPECT_NE(project.TakeSaveReport().find("moved or renamed"), CString::npos);

    // It was deleted. Then nothing is lost, and the user knows that there may be two versions.
    const CString bin = done + "\\$RECYCLE.BIN";
    // The folder lies in a recycle bin under a name as Windows gives it. The project must not
    // follow it there, but must create its last folder again and save everything.
    ASSERT_TRUE(CreateDirectoryW(WidePath(bin).c_str(), nullptr) &&
                rename(done + "\\Lesson 1", bin + "\\$R12ABC"));
    Rename("newest");
    EXPECT_EQ(OnDisk(done + "\\Lesson 1\\" + name), project.Content());
    EXPECT_NE(project.TakeSaveReport().find("moved or deleted"), CString::npos);
    // The report must come only once. Later saves go to the new folder as usual.
    Rename("last");
    EXPECT_TRUE(project.FinishSaving());
    EXPECT_EQ(project.TakeSaveReport(), "");
}

// For example, the camera numbers the films of each memory card from 1.
TEST_F(Project, NamesTheSourcesThatAnotherFileHasReplaced)
{
    const CString film = editor.folder.path + "\\MOV001.bmp", other = editor.folder.path + "\\kept.bmp";
    // Both files have the same bytes at first, but only one is replaced later. The other must not
    // be named then.
    for (const CString& file : {film, other}) ASSERT_TRUE(WritePlain(file, Colors::Red));
    project.Change([&](ProjectContent& content) {
        content.sequence.tracks[0].items = BuildItemsFromMedia(film);
        content.sequence.tracks[6].items = BuildItemsFromMedia(other);
    });
    ASSERT_TRUE(project.FinishSaving());
    EXPECT_EQ(project.Open(path).replacedSources, CStringArray());

    ASSERT_TRUE(WritePlain(film, Colors::Blue)); // has the same size
    const OpenReport report = project.Open(path);
    EXPECT_EQ(report.replacedSources, CStringArray{film});
    EXPECT_NE(report.Message().find("no longer the files"), CString::npos);
    // The next save stores the marks of the present files, so the user isn't told of the same
    // replacement again.
    Rename("checked");
    ASSERT_TRUE(project.FinishSaving());
    EXPECT_EQ(project.Open(path).replacedSources, CStringArray());
}

// They follow it only once, so the next edit must save them, too.
TEST_F(Project, CalloutsStayOnAReplacedFilmOfAnotherShape)
{
    const CString film = editor.folder.path + "\\screen.wqz";
    ASSERT_TRUE(TestRecording().Write(film));
    project.Change([&](ProjectContent& content) {
        content = {Sequence::WithTracks({TrackType::Video, TrackType::Callout})};
        ChooseFrameSize(content, 320, 240);
        // A failed ASSERT only leaves the lambda. The test itself then goes on with its next line.
        ASSERT_TRUE(AddMedia(content, 0, 0, BuildItemsFromMedia(film)));
    });
    const FloatRect first{80, 30, 10, 8};
    project.InsertCalloutItem({.durationMs = 1000, .rect = first});
    ASSERT_TRUE(project.FinishSaving());
    const auto place = [&] { return project.Content().callouts.at(0).rect; };

    ASSERT_TRUE(TestRecording{.height = 200}.Write(film));
    EXPECT_EQ(project.Open(path).replacedSources.size(), 1u);
    const FloatRect second = place();
    // The film is less high now, so its picture has another place in the frame, and the callout
    // must go with it.
    EXPECT_NE(second, first);
    // An edit of something else. If it saved only the markers and the new mark of the film, the
    // callout would have its old place at the next opening, and nothing would move it anymore.
    project.AddMarkerAtPosition();
    ASSERT_TRUE(project.FinishSaving());
    EXPECT_TRUE(project.Open(path).replacedSources.empty());
    EXPECT_EQ(place(), second);

    ASSERT_TRUE(TestRecording().Write(film));
    // The same happens while the project is open. TakeReplaced gets the new mark and the streams
    // for the path, and doesn't need the project to be opened again.
    project.TakeReplaced({{film, {ReadSourceMark(film), BuildItemsFromMedia(film)}}});
    const FloatRect third = place();
    EXPECT_NE(third, second);
    project.AddMarkerAtPosition();
    ASSERT_TRUE(project.FinishSaving());
    project.Open(path);
    EXPECT_EQ(place(), third);
}

// Productions that copy the pictures of recordings use the stored rate.
TEST_F(Project, ReadsTheStreamsOfAReplacedRecordingAgain)
{
    const CString recording = editor.folder.path + "\\screen.wqz";
    ASSERT_TRUE((TestRecording{.rate = 10, .sampleRate = 22050}.Write(recording)));
    project.Change([&](ProjectContent& content) {
        const std::vector<TimelineItem> streams = BuildItemsFromMedia(recording);
        ASSERT_EQ(streams.size(), 2u);
        for (int track = 0; track < 2; ++track)
            content.sequence.tracks[track].items = {streams[track].Part(1000, 3000)};
        content.sequence.tracks[1].items[0].audioLevels.volume = 50;
    });
    TimelineItem picture = *project.GetCurrentSequence().GetItem(0, 0),
                 sound = *project.GetCurrentSequence().GetItem(1, 0);
    ASSERT_TRUE(project.FinishSaving());
    ASSERT_TRUE((TestRecording{.rate = 20, .sampleRate = 44100}.Write(recording)));
    EXPECT_EQ(project.Open(path).replacedSources, CStringArray{recording});

    const std::vector<TimelineItem> present = BuildItemsFromMedia(recording);
    ASSERT_EQ(present.size(), 2u);
    // These are the only fields that may change: the properties of the streams and the mark of the
    // file. Everything else is compared with the clips from before.
    picture.videoInfo = present[0].videoInfo;
    sound.audioInfo = present[1].audioInfo;
    // Picture and sound come from one file, so they share its mark.
    picture.sourceMark = sound.sourceMark = present[0].sourceMark;
    EXPECT_EQ(picture.videoInfo.frameRate, 20);
    EXPECT_EQ(*project.GetCurrentSequence().GetItem(0, 0), picture); // the cuts and settings are kept
    EXPECT_EQ(*project.GetCurrentSequence().GetItem(1, 0), sound);
}

TEST_F(Project, TellsIfAReplacedFilmIsLargerLongerOrShorter)
{
    ASSERT_EQ(InitFFmpegLibraries(MediaFolder()), 0);
    const CString recording = editor.folder.path + "\\demo.wqz", film = editor.folder.path + "\\demo.mkv";
    const TestRecording usual{.seconds = 2, .rate = 10};
    // FFmpeg returns 0 if it succeeded. The length is a text because it becomes a part of the
    // command line.
    const auto writeFilm = [&](const char* length) {
        return RunFFmpeg(CString("-f lavfi -i testsrc2=s=320x240:r=10 -t ") + length + " \"" + film + "\"") ==
               0;
    };
    // Each case replaces the recording and the film, which both last 2 seconds at first. keptMs
    // tells how much of the clips is used, and 9000 means all of it. With 1000, the user has cut
    // off the rest. A new length of 3 seconds then isn't worth a message, and neither is 1 second,
    // as that is still enough.
    const struct
    {
        TestRecording recording;
        const char* length;
        int64_t keptMs;
        CStringArray longer, shorter;
        bool hasFormerSize;
    } cases[]{
        {{.seconds = 3, .rate = 10}, "2", 9000, {recording}, {}, false},
        {{.seconds = 2, .rate = 10, .firstNumber = 7}, "3", 9000, {film}, {}, false},
        {{.seconds = 3, .rate = 10}, "3", 1000, {}, {}, false}, // the user has cut off the end
        {{.seconds = 1, .rate = 10}, "1", 1000, {}, {}, false},
        {{.seconds = 2, .width = 640, .height = 480, .rate = 10}, "2", 9000, {}, {}, true},
        {{.seconds = 2, .width = 320, .height = 200, .rate = 10}, "2", 9000, {}, {}, true},
        {{.seconds = 2, .rate = 20}, "1", 9000, {}, {film}, false},
        {{.seconds = 1, .width = 160, .height = 120, .rate = 5}, "2", 9000, {}, {recording}, false},
    };
    // The files are written anew for each case, as the previous one has replaced them.
    for (const auto& [replacement, length, keptMs, longer, shorter, hasFormerSize] : cases) {
        ASSERT_TRUE(usual.Write(recording) && writeFilm("2"));
        project.Change([&](ProjectContent& content) {
            content = {Sequence::WithTracks({TrackType::Video, TrackType::Video, TrackType::Audio})};
            ASSERT_TRUE(AddMedia(content, 0, 0, BuildItemsFromMedia(recording)) &&
                        AddMedia(content, 1, 0, BuildItemsFromMedia(film)));
            // Without the minimum, a part longer than the clip would be requested, as 9000 is more
            // than its 2 seconds.
            for (Track& track : content.sequence.tracks)
                for (TimelineItem& item : track.items) item = item.Part(0, std::min(keptMs, item.EndMs()));
        });
        // The project must be saved with the marks and lengths of the first files before these are
        // replaced, because the comparison rests on them.
        ASSERT_TRUE(project.FinishSaving() && replacement.Write(recording) && writeFilm(length));
        const OpenReport report = project.Open(path);
        EXPECT_EQ(report.longerFilms, longer) << replacement.seconds << length;
        EXPECT_EQ(report.shorterFilms, shorter) << replacement.seconds << length;
        EXPECT_EQ(report.newSounds, CStringArray()) << "it comes with the pictures";
        EXPECT_EQ(report.hasFormerSize, hasFormerSize) << replacement.width << replacement.rate;
    }
}

// The user has added a sentence in a sound editor.
TEST_F(Project, TellsIfAReplacedSoundIsLongerOrShorter)
{
    ASSERT_EQ(InitFFmpegLibraries(MediaFolder()), 0);
    const struct
    {
        const char* name;
        int seconds;
        int64_t keptMs;
        bool isLonger, isShorter;
    } cases[]{
        {"voice.wav", 3, 9000, true, false},  {"voice.mp3", 3, 9000, true, false},
        {"talk.mp4", 3, 9000, true, false},   // its pictures are not in the film
        {"voice.wav", 3, 1000, false, false}, // the user has cut off the end
        {"voice.wav", 2, 9000, false, false}, {"voice.wav", 1, 9000, false, true},
    };
    for (const auto& [name, seconds, keptMs, isLonger, isShorter] : cases) {
        const CString sound = editor.folder.path + "\\" + name;
        // For a film, a red picture is added as a further input. For a pure sound, the text stays
        // empty and only the tone is written.
        const auto write = [&](int tone, int length) {
            const CString pictures = ClassifyMediaFile(sound) == ItemKind::Video
                                         ? Format("-f lavfi -i color=red:s=64x48:r=10:d=%d ", length)
                                         : CString();
            return RunFFmpeg(pictures + Format("-f lavfi -i sine=%d:d=%d \"", tone, length) + sound + "\"") ==
                   0;
        };
        ASSERT_TRUE(write(300, 2));
        project.Change([&](ProjectContent& content) {
            content = {Sequence::WithTracks({TrackType::Video, TrackType::Audio})};
            ASSERT_TRUE(AddMedia(content, 1, 0, BuildItemsFromMedia(sound)));
            // Only the sound is on the audio track. In the case of the film, this makes it a clip
            // whose pictures aren't used.
            TimelineItem& clip = content.sequence.tracks[1].items.at(0);
            clip = clip.Part(0, std::min(keptMs, clip.EndMs()));
        });
        // The tone changes from 300 to 900, so the file is a different one even if it lasts 2
        // seconds again. That case must be reported as replaced, but neither as longer nor as
        // shorter.
        ASSERT_TRUE(project.FinishSaving() && write(900, seconds));
        const OpenReport report = project.Open(path);
        EXPECT_EQ(report.replacedSources, CStringArray{sound});
        EXPECT_EQ(report.longerFilms, isLonger ? CStringArray{sound} : CStringArray()) << name << keptMs;
        EXPECT_EQ(report.shorterFilms, isShorter ? CStringArray{sound} : CStringArray()) << name << keptMs;
    }
}

// Teachers copy the last lesson and replace its films.
TEST_F(Project, ACopiedFolderUsesItsOwnFilesAndNotTheOriginals)
{
    ASSERT_TRUE(project.FinishSaving()); // creates the folder
    const auto fill = [](const CString& place, COLORREF color) {
        return WritePlain(place + "\\film.bmp", color) && WritePlain(place + "\\logo.bmp", color);
    };
    ASSERT_TRUE(fill(folder, Colors::Red));
    project.Change([&](ProjectContent& content) {
        content.sequence.tracks[0].items = BuildItemsFromMedia(folder + "\\film.bmp");
        content.callouts[0].imagePath = folder + "\\logo.bmp";
    });
    ASSERT_TRUE(project.FinishSaving());
    const CString copy = editor.folder.path + "\\Lesson 2", copied = copy + "\\" + GetFileNameOfPath(path);
    ASSERT_TRUE(CreateDirectoryW(WidePath(copy).c_str(), nullptr));
    // AllFiles includes the two pictures, so the copy has its own media. Its project files still
    // contain the paths of the first folder.
    for (const auto& [name, bytes] : AllFiles()) ASSERT_TRUE(ReplaceWholeFile(copy + "\\" + name, bytes));

    const auto sources = [](const ProjectContent& content) {
        return CStringArray{content.sequence.tracks[0].items.at(0).sourcePath,
                            content.callouts.at(0).imagePath};
    };
    const CStringArray own{copy + "\\film.bmp", copy + "\\logo.bmp"};
    TimelineProject lesson;
    // The copied film has the same bytes as the first one. So using it instead is no replacement
    // that the user must hear of.
    EXPECT_EQ(lesson.Open(copied).replacedSources, CStringArray());
    EXPECT_EQ(sources(lesson.Content()), own);

    // All files of the copy then know this place, whichever was edited.
    lesson.AddMarkerAtPosition();
    ASSERT_TRUE(lesson.FinishSaving());
    ASSERT_TRUE(fill(copy, Colors::Blue));
    // Now the copy's own film is another one, and this must be noticed at its new path. The film
    // in the first folder is still red and would hide the change.
    EXPECT_EQ(lesson.Open(copied).replacedSources, CStringArray{own[0]});
    EXPECT_EQ(sources(lesson.Content()), own);
    // The first project must not have been touched by the work on its copy.
    EXPECT_EQ(sources(OnDisk(path)), (CStringArray{folder + "\\film.bmp", folder + "\\logo.bmp"}));
}

// Only the lesson was moved. The folder above its new place has files with the same names.
TEST_F(Project, AMovedOneKeepsItsFilesElsewhereUnlessTheSameOnesAreBesideIt)
{
    const CString lessons = editor.folder.path + "\\Lessons", archive = lessons + "\\2025",
                  lesson = lessons + "\\Lesson 1", moved = archive + "\\Lesson 1";
    ASSERT_TRUE(CreateDirectoryW(WidePath(lessons).c_str(), nullptr) &&
                CreateDirectoryW(WidePath(archive).c_str(), nullptr));
    const CStringArray names{"\\film.bmp", "\\logo.bmp", "\\effect.bmp", "\\clip.bmp"};
    // The same names lie in both places but with different colours, so a wrong choice can be seen
    // from the bytes. Only same.bmp is equal in both.
    for (const CString& name : names)
        ASSERT_TRUE(WritePlain(lessons + name, Colors::Red) && WritePlain(archive + name, Colors::Blue));
    for (const CString& folder : {lessons, archive})
        ASSERT_TRUE(WritePlain(folder + "\\same.bmp", Colors::Red));
    project.New(lesson + "\\Lesson 1.umproj");
    project.AddToClipBox({{"", lessons + "\\clip.bmp"}});
    project.Change([&](ProjectContent& content) {
        // Each picture is added at the present end, so film.bmp becomes clip 0 and same.bmp clip
        // 1.
        for (const char* name : {"\\film.bmp", "\\same.bmp"})
            AddMedia(content, 0, content.GetDuration(), BuildItemsFromMedia(lessons + name));
        content.callouts = {{.durationMs = 1000, .imagePath = lessons + "\\logo.bmp"}};
        EffectEntry snow{.effectId = EffectId::PictureParticles,
                         .params = DefaultEffectParams(EffectId::PictureParticles)};
        snow.params.picturePath = lessons + "\\effect.bmp";
        content.InsertEffectEntry(0, snow);
    });
    // Calculated for the place before the move, as the project has stored it.
    const uint32_t former = HashOfFolder(lesson);
    ASSERT_TRUE(project.FinishSaving());
    // Leaves the project, so that nothing of it holds the folder when it is moved.
    project.New({});
    ASSERT_TRUE(
        WaitUntil([&] { return MoveFileW(WidePath(lesson).c_str(), WidePath(moved).c_str()) != FALSE; }));

    // The user may also have copied everything and replaced the films, and is asked.
    const CString path = moved + "\\Lesson 1.umproj";
    // Four files with the right name but other content lie near the new place. The fifth,
    // same.bmp, isn't in this list, because it can be used without a question.
    EXPECT_EQ(StoredProject(path).report.otherSources,
              (CStringArray{archive + "\\film.bmp", archive + "\\effect.bmp", archive + "\\logo.bmp",
                            archive + "\\clip.bmp"}));
    // With Keep, the clips stay with the files that they had before. These still exist, so there
    // is nothing to ask or to report.
    const OpenReport report = project.Open(StoredProject(path, UnclearPaths::Keep));
    EXPECT_EQ(report.Question() + report.Message(), "");
    const Track& track = project.GetCurrentSequence().tracks[0];
    EXPECT_EQ(track.items.at(0).sourcePath, lessons + "\\film.bmp");
    EXPECT_EQ(track.items.at(1).sourcePath, archive + "\\same.bmp");
    EXPECT_EQ(track.effectSet.entries.at(0).params.picturePath, lessons + "\\effect.bmp");
    EXPECT_EQ(project.Content().callouts.at(0).imagePath, lessons + "\\logo.bmp");
    EXPECT_EQ(project.ClipBox().at(0).path, lessons + "\\clip.bmp");
    // The same applies to files that were missing at first.
    const CString callouts = project.Files().CompanionPath(".cot");
    // An empty map means that no path is changed. Given the former folder, the callout's picture
    // stays where it was.
    EXPECT_EQ(FindSourcesOf({{callouts, *ReadWholeFile(callouts)}}, project.Content(), former),
              (std::map<CString, CString>()));
}

TEST_F(Project, NamesMissingPicturesAndThoseThatMayBeOthers)
{
    // The rest of the path is equal on both drives, so the picture below the temporary folder is a
    // candidate for the missing one.
    const CString name = "\\Pictures\\logo.bmp", other = editor.folder.path + name;
    ASSERT_TRUE(CreateDirectoryW(WidePath(GetFolderOfPath(other)).c_str(), nullptr) &&
                WritePlain(other, Colors::Blue));
    project.Change([&](ProjectContent& content) {
        content.sequence.tracks[0].items.clear();
        content.callouts[0].imagePath = "Q:" + name;
    });
    ASSERT_TRUE(project.FinishSaving());
    OpenReport report = project.Open(path);
    // The project knows that it wasn't moved, so it must not take the other picture. It keeps the
    // path and names it as missing.
    EXPECT_EQ(project.Content().callouts[0].imagePath, "Q:" + name);
    EXPECT_TRUE(std::ranges::count(report.missingSources, "Q:" + name));

    // An older project doesn't know whether it has been moved.
    ASSERT_TRUE(ReplaceWholeFile(path, StoreStructure(project.Content())));
    report = project.Open(path);
    EXPECT_EQ(report.unclearSources, CStringArray{other});
    EXPECT_EQ(project.Content().callouts[0].imagePath, other);
    // The user has refused the other picture. Then the path stays as it was, and the picture
    // counts as missing again instead of unclear.
    report = project.Open(StoredProject(path, UnclearPaths::Keep));
    EXPECT_EQ(report.unclearSources, CStringArray());
    EXPECT_TRUE(std::ranges::count(report.missingSources, "Q:" + name));
    EXPECT_EQ(project.Content().callouts[0].imagePath, "Q:" + name);
}

// Parts of a course often contain files with the same names.
TEST_F(Project, TellsIfAnotherFileWithTheNameIsUsed)
{
    const CString gone = editor.folder.path + "\\Module 1";
    ASSERT_TRUE(project.FinishSaving() && CreateDirectoryW(WidePath(gone).c_str(), nullptr));
    // The files beside the project have the same names but another colour, so they are found after
    // the first folder is gone, although they aren't the same.
    for (const char* name : {"\\title.bmp", "\\film.bmp"})
        ASSERT_TRUE(WritePlain(gone + name, Colors::Red) && WritePlain(folder + name, Colors::Blue));
    project.Change([&](ProjectContent& content) {
        content.sequence.tracks[0].items = BuildItemsFromMedia(gone + "\\film.bmp");
        content.callouts[0].imagePath = gone + "\\title.bmp";
    });
    ASSERT_TRUE(project.FinishSaving() && DeleteFolderTree(gone));
    const OpenReport report = project.Open(path);
    // Both are named, because only their names agree. The clip also has a mark of its file, which
    // proves that the film is a different one.
    EXPECT_EQ(report.unclearSources, (CStringArray{folder + "\\film.bmp", folder + "\\title.bmp"}));
    EXPECT_EQ(report.replacedSources, CStringArray{folder + "\\film.bmp"}) << "a blur may no longer fit";
}

// Their files don't tell where they were saved.
TEST_F(Project, ACopyOfAnOlderOneUsesItsOwnFilesIfTheyAreTheSame)
{
    const CString lesson = editor.folder.path + "\\Lesson 1", copy = editor.folder.path + "\\Lesson 2";
    ProjectContent content{Sequence::WithTracks({TrackType::Video})};
    for (const CString& place : {lesson, copy}) {
        ASSERT_TRUE(CreateDirectoryW(WidePath(place).c_str(), nullptr) &&
                    WritePlain(place + "\\same.bmp", Colors::Red) &&
                    WritePlain(place + "\\other.bmp", place == copy ? Colors::Blue : Colors::Red));
    }
    for (const char* name : {"\\same.bmp", "\\other.bmp"})
        ASSERT_TRUE(AddMedia(content, 0, content.GetDuration(), BuildItemsFromMedia(lesson + name)));
    // Without marks, the program can't compare a file with a stored one, but only the two files
    // with each other.
    for (TimelineItem& item : content.sequence.tracks[0].items) item.sourceMark = {};
    for (const CString& place : {lesson, copy})
        ASSERT_TRUE(ReplaceWholeFile(place + "\\Lesson 1.umproj", StoreStructure(content)));

    EXPECT_EQ(project.Open(copy + "\\Lesson 1.umproj").Message(), "");
    // The file beside the copy is equal to the first one and is used. The other differs, so the
    // clip stays with the file in the first folder.
    EXPECT_EQ(project.GetCurrentSequence().GetItem(0, 0)->sourcePath, copy + "\\same.bmp");
    EXPECT_EQ(project.GetCurrentSequence().GetItem(0, 1)->sourcePath, lesson + "\\other.bmp");
}

// Explorer copies large films last.
TEST_F(Project, ACopyThatWasOpenedBeforeItsFilmsCameFindsThemLater)
{
    const CString lesson = editor.folder.path + "\\Lesson 1", copy = editor.folder.path + "\\Copy",
                  name = "\\Lesson 1.umproj";
    for (const CString& folder : {lesson, copy})
        ASSERT_TRUE(CreateDirectoryW(WidePath(folder).c_str(), nullptr));
    ProjectContent content{Sequence::WithTracks({TrackType::Video})};
    for (const char* film : {"\\same.bmp", "\\other.bmp"}) {
        ASSERT_TRUE(WritePlain(lesson + film, Colors::Red));
        ASSERT_TRUE(AddMedia(content, 0, content.GetDuration(), BuildItemsFromMedia(lesson + film)));
    }
    ASSERT_TRUE(ReplaceWholeFile(lesson + name, StoreStructure(content)));
    const auto films = [&] {
        const std::vector<TimelineItem>& items = project.GetCurrentSequence().tracks[0].items;
        return CStringArray{items.at(0).sourcePath, items.at(1).sourcePath};
    };
    for (const uint32_t former : {HashOfFolder(lesson), 0u}) { // Older projects don't know their folder.
        // The project file lies alone in the copy and still has the paths of the first folder.
        ASSERT_TRUE(ReplaceWholeFile(copy + name, StoreStructure(content, {.folder = former})));
        ASSERT_TRUE(project.Open(copy + name).opened);
        // There are no films beside it yet, so it uses those of the first folder.
        EXPECT_EQ(films(), (CStringArray{lesson + "\\same.bmp", lesson + "\\other.bmp"}));
        // Makes the project save itself at this stage, with a further path into the first folder
        // in another of its files.
        project.InsertCalloutItem({.durationMs = 1000, .imagePath = lesson + "\\same.bmp"});
        ASSERT_TRUE(project.FinishSaving());
        ASSERT_TRUE(WritePlain(copy + "\\same.bmp", Colors::Red) &&
                    WritePlain(copy + "\\other.bmp", Colors::Blue));
        EXPECT_EQ(project.Open(copy + name).Message(), "");
        // After the edit the search must still happen. The equal film is taken from the copy, and
        // the different one stays with the first folder.
        EXPECT_EQ(films(), (CStringArray{copy + "\\same.bmp", lesson + "\\other.bmp"})) << former;
        // All its files then have the new paths, whichever is edited.
        project.AddMarkerAtPosition();
        ASSERT_TRUE(project.FinishSaving());
        // Only a marker was added. The file of the callouts must nevertheless be written, because
        // the path in it has changed.
        EXPECT_NE(ReadWholeFile(project.Files().CompanionPath(".cot"))->find(copy + "\\same.bmp"),
                  CString::npos);
        // The second round must begin without films again.
        ASSERT_TRUE(EmptyFolder(copy));
    }
}

// The user has copied them there to pass on the folder, and may delete the copies.
TEST_F(Project, KeepsItsFilmsInAnotherFolderOfItsNameIfCopiesLieBesideIt)
{
    const CString lesson = editor.folder.path + "\\Lesson 1", videos = editor.folder.path + "\\Videos",
                  films = videos + "\\Lesson 1", path = lesson + "\\Lesson 1.umproj";
    for (const CString& folder : {lesson, videos, films})
        ASSERT_TRUE(CreateDirectoryW(WidePath(folder).c_str(), nullptr));
    // The bytes are equal in both folders, and the folder names are, too. So neither of them can
    // be the reason to use the copy beside the project.
    for (const CString& folder : {lesson, films}) ASSERT_TRUE(WritePlain(folder + "\\film.bmp", Colors::Red));
    ProjectContent content{Sequence::WithTracks({TrackType::Video})};
    ASSERT_TRUE(AddMedia(content, 0, 0, BuildItemsFromMedia(films + "\\film.bmp")));
    for (const uint32_t former : {HashOfFolder(lesson), 0u}) { // Older projects don't know their folder.
        ASSERT_TRUE(ReplaceWholeFile(path, StoreStructure(content, {.folder = former})));
        EXPECT_EQ(project.Open(path).unreadFiles, CStringArray());
        EXPECT_EQ(project.GetCurrentSequence().GetItem(0, 0)->sourcePath, films + "\\film.bmp") << former;
    }
}

TEST_F(Project, AReplacedSourceKeepsItsShapeAndIsHeardOnce)
{
    const CString photo = editor.folder.path + "\\photo.png", film = editor.folder.path + "\\talk.mkv";
    const auto writePhoto = [&](int width) {
        return RunFFmpeg(Format("-f lavfi -i color=red:s=%dx240 -frames:v 1 \"", width) + photo + "\"") == 0;
    };
    // The parameter chooses which of the two tones are written, so the film can lose its second
    // sound.
    const auto writeFilm = [&](const CString& sounds) {
        const CString input =
            "-f lavfi -i testsrc2=s=320x240:d=2 -f lavfi -i sine=300:d=2 -f lavfi -i sine=900:d=2 ";
        return RunFFmpeg(input + "-map 0 " + sounds + " \"" + film + "\"") == 0;
    };
    ASSERT_EQ(InitFFmpegLibraries(MediaFolder()), 0);
    ASSERT_TRUE(writePhoto(320) && writeFilm("-map 1 -map 2"));
    project.Change([&](ProjectContent& content) {
        content = {Sequence::WithTracks({TrackType::Video, TrackType::Audio, TrackType::Audio})};
        ChooseFrameSize(content, 320, 240);
        ASSERT_TRUE(AddMedia(content, 0, 0, BuildItemsFromMedia(film)));
        ASSERT_TRUE(AddMedia(content, 0, content.GetDuration(), BuildItemsFromMedia(photo)));
    });
    const auto clip = [&](int track, int index) {
        return *project.GetCurrentSequence().GetItem(track, index);
    };
    const auto place = [&] { return PlacementOf(project.GetCurrentSequence(), 0, clip(0, 1)); };
    ASSERT_EQ(place(), (FloatRect{0, 0, 100, 100}));
    ASSERT_EQ(clip(0, 1).sourcePath, photo);
    ASSERT_EQ(clip(2, 0).sourcePath, film);
    ASSERT_TRUE(project.FinishSaving());

    // Reads a part from the middle of the clip. The samples are only 0 if the clip plays nothing
    // at all there.
    const auto isSilent = [&](int track) {
        std::vector<int16_t> samples;
        ClipSound::Open(clip(track, 0), {2, 16, 44100}, {})->Read(500, 500, samples);
        return std::ranges::all_of(samples, [](int sample) { return sample == 0; });
    };
    ASSERT_TRUE(writePhoto(640) && writeFilm("-map 1"));
    EXPECT_EQ(project.Open(path).replacedSources.size(), 2u);
    // A picture of 640 by 240 in a frame of 320 by 240 is shown at half its size, as 320 by 120.
    // That is the full width and 50 percent of the height, with 25 percent above it.
    EXPECT_EQ(place(), (FloatRect{0, 25, 100, 50}));
    EXPECT_FALSE(isSilent(1));
    // The second sound no longer exists in the file. Its clip must be silent, as playing the first
    // sound there would make it twice as loud.
    EXPECT_TRUE(isSilent(2));

    // The same happens while the project is open, and Undo doesn't return to the old file.
    project.AddMarkerAtPosition();
    // Returns to the first shape and to both sounds, so the values from before must appear again.
    ASSERT_TRUE(writePhoto(320) && writeFilm("-map 1 -map 2"));
    ReplacedSources replaced;
    for (const CString& file : {photo, film}) {
        const std::vector<TimelineItem> streams = BuildItemsFromMedia(file);
        replaced[file] = {streams.at(0).sourceMark, streams};
    }
    project.TakeReplaced(replaced);
    // The second round looks at the state before the marker was added. It must use the new files
    // as well, since the old ones are gone.
    for (int i = 0; i < 2; ++i) {
        EXPECT_EQ(place(), (FloatRect{0, 0, 100, 100}));
        EXPECT_FALSE(isSilent(1) || isSilent(2));
        project.Undo();
    }
}

// It knows neither the size of the picture nor the file itself.
TEST_F(Project, AReplacedPictureKeepsItsShapeInAnOlderOne)
{
    const CString photo = editor.folder.path + "\\photo.png";
    const auto write = [&](int width) {
        return RunFFmpeg(Format("-f lavfi -i color=red:s=%dx240 -frames:v 1 \"", width) + photo + "\"") == 0;
    };
    ASSERT_TRUE(write(320));
    ProjectContent content{Sequence::WithTracks({TrackType::Video})};
    ASSERT_TRUE(AddMedia(content, 0, 0, BuildItemsFromMedia(photo)));
    TimelineItem& clip = content.sequence.tracks[0].items[0];
    // Removes what an older project doesn't contain, so that opening has to find out the size and
    // the mark from the file.
    clip.sourceMark = {};
    clip.videoInfo = {};
    ASSERT_TRUE(project.FinishSaving() && ReplaceWholeFile(path, StoreStructure(content)));
    project.Open(path);
    // The edit saves what was read at the opening. Only with this can the next opening notice that
    // the picture has another shape.
    project.AddMarkerAtPosition();
    ASSERT_TRUE(project.FinishSaving() && write(640));
    EXPECT_EQ(project.Open(path).replacedSources, CStringArray{photo});
    const Sequence& sequence = project.GetCurrentSequence();
    EXPECT_EQ(PlacementOf(sequence, 0, *sequence.GetItem(0, 0)), (FloatRect{0, 25, 100, 50}));
}

// The user then chooses the size of the new film.
TEST_F(Project, WhatHidesSomethingStaysOnAReplacedFilmOfAnotherShape)
{
    const auto filmOf = [](int height) {
        TimelineItem clip = Clip(ItemKind::Video, 0, 10000, "screen.mp4");
        clip.videoInfo = {.width = 1920, .height = height, .frameRate = 25};
        return clip;
    };
    const FloatRect number{84, 30, 9.5, 5};
    ProjectContent content{Sequence::WithTracks({TrackType::Video, TrackType::Video})};
    // The frame and the picture must agree at first, so that places in the one are also places in
    // the other.
    ASSERT_TRUE(AddMedia(content, 0, 0, {filmOf(1080)}));
    content.sequence.tracks[1].items = {Clip(ItemKind::Picture, 0, 5000, "box.png")};
    content.sequence.tracks[1].items[0].pictureProps.placement = number;
    content.callouts = {{.durationMs = 5000, .rect = number}};

    TakeReplacedSources(content, {{"screen.mp4", {{.bytes = 1}, {filmOf(1200)}}}});
    const auto check = [&](const FloatRect& place, const char* name) {
        // Calculates back from the frame to the picture, because what is hidden belongs to a place
        // in the picture. In a frame of 1920 by 1080, the higher film is shown at 90 percent, and
        // a left edge of 84 moves to 5 + 84 * 0.9 = 80.6.
        const FloatRect part =
            ShownPlace(content.sequence, 0, content.sequence.tracks[0].items[0]).ToPicture(place);
        constexpr float rounding = 0.01f;
        EXPECT_LE(part.x, number.x + rounding) << name;
        EXPECT_GE(part.x + part.width, number.x + number.width - rounding) << name;
        // The cover may become a little larger but not by a fifth, as it would then hide its
        // surroundings.
        EXPECT_LT(part.width, number.width * 1.2) << name;
    };
    const FloatRect& box = content.sequence.tracks[1].items[0].pictureProps.placement;
    check(box, "picture");
    check(content.callouts[0].rect, "callout");
    // The frame now gets the shape of the film, so the film fills it again. The covers must move a
    // second time to stay on their place.
    ChooseFrameSize(content, 1920, 1200);
    check(box, "picture in the new frame");
    check(content.callouts[0].rect, "callout in the new frame");
}

// Such a folder copies each file for itself, with its date.
TEST_F(Project, TellsThatACloudFolderHasMixedTwoVersions)
{
    const CString captions = project.Files().CompanionPath(".cap"),
                  first = editor.folder.path + "\\first.cap", second = editor.folder.path + "\\second.cap";
    ASSERT_TRUE(project.FinishSaving() && Copy(captions, first));
    project.Change([](ProjectContent& content) { content.captions[0].style.text = "second version"; });
    ASSERT_TRUE(project.FinishSaving() && Copy(captions, second));
    EXPECT_FALSE(project.Open(path).isMixed);

    // The captions are now older than the project file, as if the folder had only copied one of
    // the two.
    ASSERT_TRUE(Copy(first, captions));
    const OpenReport report = project.Open(path);
    EXPECT_TRUE(report.isMixed);
    EXPECT_NE(report.Message().find("different versions"), CString::npos);
    // Whoever goes on nevertheless works with the same project, and only changes what was edited.
    project.AddMarkerAtPosition();
    ASSERT_TRUE(project.FinishSaving());
    EXPECT_EQ(project.Files().Path(), path);
    // Copying keeps the date, so equal stamps show that the save has not written this file again.
    EXPECT_EQ(ReadFileStamp(captions), ReadFileStamp(first));
    EXPECT_FALSE(project.Open(path).isMixed);
    // The other captions arrive late. They belong to the version that was saved at first, so this
    // is no mixture either.
    ASSERT_TRUE(Copy(second, captions));
    EXPECT_FALSE(project.Open(path).isMixed) << "it is complete now";
}

// Otherwise, each existing project would be reported as mixed, or its films as replaced.
TEST_F(Project, CalculatesTheSameAsEarlierVersions)
{
    const CString plain = editor.folder.path + "\\plain.umproj", film = editor.folder.path + "\\film.bin";
    project.New(plain);
    project.Change([](ProjectContent& content) { content.markers = {{.startMs = 1500, .name = "Start"}}; });
    ASSERT_TRUE(project.FinishSaving());
    EXPECT_EQ(HashesIn(ReadWholeFile(plain).value()).companions, 3007005134u);
    EXPECT_EQ(HashOfFolder("C:\\Lessons\\Tour"), 2320315661u);

    CString bytes;
    // A fixed pattern, so the result is the same in each run. The largest square is 19999 * 19999
    // = 399960001, which fits into an int.
    for (int i = 0; i < 20000; ++i) bytes += char(i * i >> 4);
    ASSERT_TRUE(ReplaceWholeFile(film, bytes));
    EXPECT_EQ(ReadSourceMark(film), (SourceMark{20000, 398825925}));
}

// Without its captions, the first edit of another one would replace them.
TEST_F(Project, IsReadWholeAlthoughABackupHoldsOneOfItsFilesForAMoment)
{
    ASSERT_TRUE(project.FinishSaving());
    // Nothing else can open the file for 100 ms. Opening must try again instead of going on
    // without the captions.
    const OtherProgram backup =
        OtherProgram::Holding(project.Files().CompanionPath(".cap"), Sharing::Nothing, 100);
    EXPECT_EQ(project.Open(path).unreadFiles, CStringArray());
    EXPECT_EQ(project.Content(), SampleContent());
}

TEST_F(Project, DoesntTellOfAMixtureWhereNothingIsWrong)
{
    const CString captions = project.Files().CompanionPath(".cap");
    // A new project opens the file each time, so nothing that was read before can influence the
    // result.
    const auto expectUnmixed = [](const CString& file) {
        const OpenReport report = TimelineProject().Open(file);
        EXPECT_TRUE(report.opened);
        EXPECT_FALSE(report.isMixed) << file;
    };
    ASSERT_TRUE(project.FinishSaving());
    const CString former = *ReadWholeFile(path);
    { // Another program holds a file while the project is opened.
        // A share mode of 0 keeps everyone else from opening the file until the end of this block.
        // So the project is opened and saved without its captions.
        const CHandle held = OpenFileHandle(captions, GENERIC_READ, 0, OPEN_EXISTING);
        ASSERT_TRUE(project.Open(path).opened);
        project.AddMarkerAtPosition();
        ASSERT_TRUE(project.FinishSaving());
    }
    expectUnmixed(path);

    // An older version of this program changes only the captions.
    ASSERT_TRUE(project.Open(path).opened && project.Save());
    CaptionItem other{.durationMs = 1000, .style = {.text = "other"}};
    // Replaces the captions without touching the project file, so their contents no longer fit
    // together. This must not count as a mixture.
    ASSERT_TRUE(ReplaceWholeFile(captions, StoreCaptionList({other})));
    expectUnmixed(path);
    // Another program writes addresses into the fields of the hashes.
    CString structure = *ReadWholeFile(path);
    // Each text has four bytes and none of them is 0, so the size of the file and everything
    // behind the fields stay as they are.
    structure.replace(4, 4, "\x10\x32\x54\x76");
    structure.replace(8 + 188, 4, "\x18\x32\x54\x76");
    ASSERT_TRUE(ReplaceWholeFile(path, structure));
    expectUnmixed(path);

    // The project is renamed, and its other files only after the next edit.
    const CString renamed = folder + "\\Renamed.umproj";
    // These are the bytes of the project from before. Under the new name, it has no companion
    // files when it is opened and edited.
    ASSERT_TRUE(ReplaceWholeFile(renamed, former) && project.Open(renamed).opened);
    project.AddMarkerAtPosition();
    ASSERT_TRUE(project.FinishSaving() && Copy(captions, project.Files().CompanionPath(".cap")));
    expectUnmixed(renamed);

    // Its only caption was undone, and somebody sends the project without the empty list.
    const CString single = folder + "\\Single.umproj", sent = editor.folder.path + "\\Single.umproj";
    project.New(single);
    project.InsertCaptionItem(other);
    // The caption is saved, undone and saved again, so the list on the disk is empty. Leaving out
    // an empty list loses nothing.
    ASSERT_TRUE(project.FinishSaving() && project.Undo() && project.FinishSaving());
    ASSERT_TRUE(Copy(single, sent));
    expectUnmixed(sent);
}

// A folder that is still being copied may contain old files beside new ones.
TEST_F(Project, KeepsWhatTheUserHasntChangedWhileAFileIsMissing)
{
    ASSERT_TRUE(project.FinishSaving()); // creates the folder
    ASSERT_TRUE(WritePlain(folder + "\\logo.bmp", Colors::Red));
    project.Change([&](ProjectContent& content) { content.callouts[0].imagePath = folder + "\\logo.bmp"; });
    ASSERT_TRUE(project.FinishSaving());
    const CString copy = editor.folder.path + "\\Copy", title = copy + "\\" + project.Files().Name(),
                  late = title + ".cap";
    ASSERT_TRUE(CreateDirectoryW(WidePath(copy).c_str(), nullptr));
    for (const auto& [name, bytes] : AllFiles())
        ASSERT_TRUE(name.ends_with(".cap") || Copy(folder + "\\" + name, copy + "\\" + name));
    const FileStamp callouts = ReadFileStamp(title + ".cot");

    TimelineProject lesson;
    EXPECT_EQ(lesson.Open(title + ".umproj").unreadFiles.front(), late);
    lesson.AddMarkerAtPosition();
    ASSERT_TRUE(lesson.FinishSaving());
    // The path of the callout's picture has changed in memory, but the user hasn't changed the
    // callouts. While a file is missing, theirs must stay as it is.
    EXPECT_EQ(ReadFileStamp(title + ".cot"), callouts);
    ASSERT_TRUE(Copy(project.Files().CompanionPath(".cap"), late));
    // The captions that came late are added to the open project. This must not lead to writing the
    // callouts either.
    lesson.TakeFiles({{late, *ReadWholeFile(late)}});
    ASSERT_TRUE(lesson.FinishSaving());
    EXPECT_EQ(ReadFileStamp(title + ".cot"), callouts);

    // At the next opening, the copied file still leads to the copied picture.
    EXPECT_FALSE(lesson.Open(title + ".umproj").isMixed);
    EXPECT_EQ(lesson.Content().captions, project.Content().captions);
    // The file still has the path of the first folder, so this also shows that the search works
    // after the saves in between.
    EXPECT_EQ(lesson.Content().callouts[0].imagePath, copy + "\\logo.bmp");
}

TEST_F(Project, ItsFilmsFollowTheFolderThatIsRenamedWhileItIsOpen)
{
    ASSERT_TRUE(project.FinishSaving()); // creates the folder
    ASSERT_TRUE(WritePlain(folder + "\\film.bmp", Colors::Red));
    project.AddToClipBox({{"0123456789ABCDEF0123456789ABCDEF", folder + "\\film.bmp"}});
    project.Change([&](ProjectContent& content) {
        content.sequence.tracks[0].items = BuildItemsFromMedia(folder + "\\film.bmp");
    });
    project.SaveClipBox();
    ASSERT_TRUE(project.FinishSaving());
    const CString renamed = editor.folder.path + "\\Proj\\Lesson 1";
    // Windows refuses to rename a folder while a file in it is open, so this is repeated until
    // nothing reads the film anymore.
    ASSERT_TRUE(
        WaitUntil([&] { return MoveFileW(WidePath(folder).c_str(), WidePath(renamed).c_str()) != FALSE; }));
    project.AddMarkerAtPosition();
    ASSERT_TRUE(project.FinishSaving());
    // The save has noticed the new folder and written there. The paths in the content only change
    // with this call.
    project.FollowMovedFolder();
    const auto film = [&] { return project.GetCurrentSequence().GetItem(0, 0)->sourcePath; };
    EXPECT_EQ(film(), renamed + "\\film.bmp");
    EXPECT_EQ(project.ClipBox()[0].path, renamed + "\\film.bmp");
    ASSERT_TRUE(project.Undo());
    // The state before the marker must have the new path, too, or Undo would lead to a film that
    // no longer exists.
    EXPECT_EQ(film(), renamed + "\\film.bmp");
    EXPECT_EQ(OnDisk(renamed + "\\" + GetFileNameOfPath(path)), project.Content());
}

TEST_F(Project, FilmsBesideItFollowARenamedFolderAbove)
{
    // The films lie beside the project's folder and not in it. Only the folder above both gets
    // another name.
    const CString above = editor.folder.path + "\\Proj", renamed = above + " 2026", last = above + " old",
                  film = "\\Films\\film.bmp";
    ASSERT_TRUE(project.FinishSaving() && CreateDirectoryW(WidePath(above + "\\Films").c_str(), nullptr) &&
                WritePlain(above + film, Colors::Red));
    project.Change([&](ProjectContent& content) {
        content.sequence.tracks[0].items = BuildItemsFromMedia(above + film);
    });
    ASSERT_TRUE(project.FinishSaving());
    const auto rename = [](const CString& from, const CString& to) {
        return WaitUntil([&] { return MoveFileW(WidePath(from).c_str(), WidePath(to).c_str()) != FALSE; });
    };
    ASSERT_TRUE(rename(above, renamed));
    project.AddMarkerAtPosition();
    ASSERT_TRUE(project.FinishSaving());
    project.FollowMovedFolder();
    EXPECT_EQ(project.GetCurrentSequence().GetItem(0, 0)->sourcePath, renamed + film);
    ASSERT_TRUE(project.FinishSaving());

    // The next one is only noticed when the user saves a copy.
    ASSERT_TRUE(rename(renamed, last));
    const CString copy = editor.folder.path + "\\Copy\\Copy.umproj";
    // No save has happened since the folder got its new name, so SaveAs must find this out itself
    // before it stores the paths.
    ASSERT_TRUE(project.SaveAs(copy));
    EXPECT_EQ(project.GetCurrentSequence().GetItem(0, 0)->sourcePath, last + film);
    EXPECT_EQ(OnDisk(copy), project.Content());
    EXPECT_FALSE(FileExists(renamed));
}

// A project stores a limited number of bytes, and many letters have three.
TEST_F(Project, FindsSourcesThatWereMovedIntoFoldersWithLongNames)
{
    const CString film = editor.folder.path + "\\Proj\\ภาพ.bmp";
    ASSERT_TRUE(project.FinishSaving()); // creates the folder
    ASSERT_TRUE(WritePlain(film, Colors::Red));
    project.Change(
        [&](ProjectContent& content) { content.sequence.tracks[0].items = BuildItemsFromMedia(film); });
    ASSERT_TRUE(project.FinishSaving());
    CString deep = editor.folder.path;
    for (int i = 0; i < 2; ++i) {
        deep += "\\";
        // 45 letters with three bytes each are 135 bytes, so two folders already have 270. For
        // Windows, these are only 90 characters.
        for (int letter = 0; letter < 45; ++letter) deep += "ก";
        ASSERT_TRUE(CreateDirectoryW(WidePath(deep).c_str(), nullptr));
    }
    ASSERT_TRUE(WaitUntil([&] { // possible when nothing reads the film anymore
        return MoveFileW(WidePath(editor.folder.path + "\\Proj").c_str(), WidePath(deep + "\\Proj").c_str());
    }));
    // Makes sure that the path is really too long to be stored. Otherwise the test would prove
    // nothing.
    ASSERT_GT((deep + "\\Proj\\ภาพ.bmp").size(), TimelineItem::LongestPath);

    const StoredProject moved(deep + path.substr(editor.folder.path.size()));
    ASSERT_TRUE(moved.report.opened);
    const CString found = moved.content.sequence.tracks[0].items.at(0).sourcePath;
    EXPECT_LE(found.size(), TimelineItem::LongestPath);
    // The stored path may be written with short names, so the files are compared and not the
    // texts.
    EXPECT_TRUE(IsSameFile(found, deep + "\\Proj\\ภาพ.bmp")) << found;

    // Short names don't help in a folder that is even deeper.
    const CString before = deep;
    // Each folder name has 8 plain letters, so its short form isn't any shorter. The loop adds 9
    // bytes at a time until the path can't fit in any form.
    while (deep.size() < before.size() + TimelineItem::LongestPath) {
        deep += "\\ABCDEFGH";
        ASSERT_TRUE(CreateDirectoryW(WidePath(deep).c_str(), nullptr));
    }
    ASSERT_TRUE(WaitUntil(
        [&] { return MoveFileW(WidePath(before + "\\Proj").c_str(), WidePath(deep + "\\Proj").c_str()); }));
    const OpenReport report = StoredProject(deep + path.substr(editor.folder.path.size())).report;
    // The film is there but can't be stored, so it belongs into this list and not among the
    // missing ones.
    EXPECT_EQ(report.longPaths, CStringArray{deep + "\\Proj\\ภาพ.bmp"});
    EXPECT_EQ(std::ranges::count(report.missingSources, "ภาพ.bmp", GetFileNameOfPath), 0)
        << "contradicts the other message";
}

TEST_F(Project, ACopyInAFolderWithALongNameUsesItsOwnFiles)
{
    CString deep = editor.folder.path;
    for (int i = 0; i < 2; ++i) {
        deep += "\\";
        for (int letter = 0; letter < 45; ++letter) deep += "ก";
        ASSERT_TRUE(CreateDirectoryW(WidePath(deep).c_str(), nullptr));
    }
    const CString lesson = deep + "\\Lesson 1", copy = deep + "\\Lesson 2";
    project.New(lesson + "\\Lesson 1.umproj");
    // The first save creates the folder, which must exist before the picture is written into it.
    project.AddMarkerAtPosition();
    ASSERT_TRUE(project.FinishSaving() && WritePlain(lesson + "\\film.bmp", Colors::Red));
    project.Change([&](ProjectContent& content) {
        ASSERT_TRUE(AddMedia(content, 0, 0, BuildItemsFromMedia(lesson + "\\film.bmp")));
    });
    // The copy gets a picture of another colour under the same name. Using the first one would be
    // easy to overlook, as its path is just as valid.
    ASSERT_TRUE(project.FinishSaving() && CopyFolderTree(lesson, copy) &&
                WritePlain(copy + "\\film.bmp", Colors::Blue));
    ASSERT_TRUE(project.Open(copy + "\\Lesson 1.umproj").opened);
    const CString found = project.GetCurrentSequence().GetItem(0, 0)->sourcePath;
    // Both folders have long names, so the path may be stored in a shorter form. What matters is
    // that it leads to the file in the copy.
    EXPECT_TRUE(IsSameFile(found, copy + "\\film.bmp")) << found;
}

TEST_F(Project, RenderItemsBeginAtThePositionAndSurviveEdits)
{
    // At 30000, the second and third clip of the first track are left, and the second sound, which
    // begins at 40000.
    const RenderItems prepared = PrepareRenderItems(project.Content(), 30000);
    // The render items must own what they need, as the project now drops the content from which
    // they were made.
    project.New({});
    ASSERT_EQ(prepared.chains.size(), 2u); // the clip on the second video track has already ended
    EXPECT_EQ(prepared.chains[0].size(), 2u);
    EXPECT_EQ(prepared.chains[0][0].timelineItem->trimInMs, 1234);
    EXPECT_EQ(prepared.chains[0][0].track->effectSet.entries.size(), 2u);
    // The sound begins after the position, so it starts at its own beginning and not at 30000.
    EXPECT_EQ(prepared.chains[1][0].currentMs, 40000);
    // A clip that is already running at the position starts there, at 31000 instead of its
    // beginning at 30000.
    EXPECT_EQ(PrepareRenderItems(*prepared.content, 31000).chains[0][0].currentMs, 31000);
}

} // namespace
