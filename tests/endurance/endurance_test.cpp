// Tests the real programs for a long time. ENDURANCE_MINUTES shortens the tests that run for a fixed time,
// and ENDURANCE_SEED changes the random input.
#include <gtest/gtest.h>

#include <cstdio>

#include "editor/app/resource.h"
#include "editor/panels/pagehost.h"
#include "editor/panels/resource.h"
#include "editor/project/notices.h"
#include "editor/timeline/resource.h"
#include "tests/endurance/testededitor.h"
#include "tests/endurance/randominput.h"
#include "tests/endurance/presser.h"
#include "tests/endurance/testedrecorder.h"
#include "tests/endurance/usage.h"
#include "tests/support/input.h"

namespace {

int Setting(const char* name, int usual)
{
    // A value that isn't a number becomes 0, because atoi reports no error.
    return std::getenv(name) ? std::atoi(std::getenv(name)) : usual;
}

// The test passes only with more than `least` presses, which notices a search that ends early
// because it has lost its way or found few controls. Ways without a result are printed for a
// person to read and don't fail the test.
void PressEverything(TestedProgram& tested, int least)
{
    Presser presser(tested);
    presser.PressEverything();
    for (const CString& way : presser.withoutResult)
        std::printf("No control or file changed: %s\n", way.c_str());
    std::printf("%d buttons and menu items were pressed.\n", presser.presses);
    EXPECT_GT(presser.presses, least);
}

void SurviveRandomInput(TestedProgram& tested)
{
    const int seconds = 60 * Setting("ENDURANCE_MINUTES", 10);
    const int actions = SendRandomInput(tested, unsigned(Setting("ENDURANCE_SEED", 1)), seconds);
    std::printf("%d random clicks and keys.\n", actions);
    // This expects more than one action in two seconds on average: the usual 10 minutes are 600
    // seconds and need at least 301 actions. A program that is mostly blocked or restarting fails
    // here.
    EXPECT_GT(actions, seconds / 2);
}

// Plays, seeks, splits a clip, opens the dialogs of callouts, captions and cursor effects, and undoes the
// split.
void WorkARound(TestedEditor& tested, int round)
{
    const RunningEditor& editor = tested.Editor();
    // The remainder keeps the position below 8000 ms while it varies from round to round: round 12
    // gives 8400 % 8000 = 400.
    MovePlayHead(editor, round * 700 % 8000);
    editor.Command(ID_PLAY_PAUSE);
    PumpMessages(4000);
    editor.Command(ID_STOP_PLAYING);

    SelectClip(editor, 0, 8000);
    // The number is read from the saved project before the split, so the two waits below can tell
    // that the split and then its undo have reached the file. The undo also gives the next round
    // the same clips to start from.
    const size_t clips = SavedProject(tested.ProjectPath()).Clips(0).size();
    MovePlayHead(editor, 5000 + round * 300 % 2000);
    editor.Press(IDC_TOOL_SPLIT);
    WaitForClips(tested.ProjectPath(), 0, clips + 1);
    editor.Press(IDC_TOOL_UNDO);
    WaitForClips(tested.ProjectPath(), 0, clips);

    // The dialogs are cancelled, so these visits are not meant to change the project that the next
    // round works on.
    for (const PageNumber page : {PageNumber::Callouts, PageNumber::CursorEffects, PageNumber::Captions}) {
        Ask(GetParent(WaitForControl(editor.Window(), IDC_PAGE_BUTTON)), UWM_SHOW_TASK_PAGE, 0, LPARAM(page));
        DoubleClick(WaitForControl(editor.Window(), IDC_RECORD_LIST), {60, 32});
        editor.Answer(IDCANCEL);
    }
    for (const int page : {ID_VIEW_ZOOM, ID_VIEW_TRANSITIONS, ID_VIEW_MEDIA_LIBRARY, ID_VIEW_CLIPBOX})
        editor.Command(page);
}

// Returns the minimum of several rounds, because decoders and worker threads are started and ended all the
// time.
Usage WorkFor(TestedEditor& tested, int seconds)
{
    const ULONGLONG end = GetTickCount64() + 1000ull * seconds;
    // The time is checked between rounds, so the last one may run past the end. A failure stops
    // the loop early, as further rounds would only repeat it.
    int round = 0;
    while (GetTickCount64() < end && !testing::Test::HasFailure()) WorkARound(tested, round++);
    Usage least{INT_MAX, INT_MAX, INT_MAX, INT_MAX};
    // The rounds that are measured count from 0 again. Two calls of different length are therefore
    // compared after the same work at the same positions.
    for (round = 0; round < 3; ++round) {
        WorkARound(tested, round);
        PumpMessages(2000);
        const Usage now = UsageOf(tested.Process());
        // The minimum is taken for each field by itself, so the four numbers may come from
        // different rounds.
        for (int Usage::*field : {&Usage::megabytes, &Usage::gdiObjects, &Usage::handles, &Usage::threads})
            least.*field = std::min(least.*field, now.*field);
    }
    std::printf("%d MB, %d GDI objects, %d handles, %d threads\n", least.megabytes, least.gdiObjects,
                least.handles, least.threads);
    return least;
}

} // namespace

TEST(Endurance, EverythingIsPressedInAnEmptyEditor)
{
    TestedEditor editor(TestedEditor::Empty);
    PressEverything(editor, 150);
}

TEST(Endurance, EverythingIsPressedInAFullEditor)
{
    TestedEditor editor(TestedEditor::Full);
    PressEverything(editor, 300);
}

TEST(Endurance, EverythingIsPressedInAPlayingEditor)
{
    TestedEditor editor(TestedEditor::Playing);
    PressEverything(editor, 300);
}

TEST(Endurance, EverythingIsPressedInTheRecorder)
{
    TestedRecorder recorder;
    PressEverything(recorder, 100);
}

TEST(Endurance, TheEditorSurvivesRandomInput)
{
    TestedEditor editor(TestedEditor::Playing);
    SurviveRandomInput(editor);
}

TEST(Endurance, TheRecorderSurvivesRandomInput)
{
    TestedRecorder recorder;
    SurviveRandomInput(recorder);
}

TEST(Endurance, AnHourOfWorkLeavesNothingBehind)
{
    TestedEditor editor(TestedEditor::Full);
    editor.ReturnToStart();
    // The declarators are evaluated from left to right, so `before` is measured first. Its 120
    // seconds also warm up the editor, which keeps caches and threads created on first use out of
    // the comparison.
    const Usage before = WorkFor(editor, 120), after = WorkFor(editor, 60 * Setting("ENDURANCE_MINUTES", 60));
    EXPECT_TRUE(before.megabytes > 0 && before.gdiObjects > 0 && before.handles > 0 && before.threads > 0);
    // Integer arithmetic allows a tenth more: 200 MB before permit up to 220 MB after.
    EXPECT_LE(after.megabytes, before.megabytes * 11 / 10);
    EXPECT_LE(after.gdiObjects, before.gdiObjects + 10);
    EXPECT_LE(after.handles, before.handles + 10);
    EXPECT_LE(after.threads, before.threads + 2);
    EXPECT_LE(after.threads,
              12 * int(std::thread::hardware_concurrency())); // a full thread pool doesn't grow any more
}
