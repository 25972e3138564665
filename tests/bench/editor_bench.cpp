// Measures how long a user of the editor has to wait.
#include <gtest/gtest.h>

#include <algorithm>

#include "common/files/fileaccess.h"
#include "common/files/folders.h"
#include "common/files/settings.h"
#include "editor/app/resource.h"
#include "editor/panels/captions/captiontexts.h"
#include "editor/panels/captions/resource.h"
#include "editor/panels/resource.h"
#include "framework/controls.h"
#include "framework/file.h"
#include "framework/wide.h"
#include "tests/bench/timing.h"
#include "tests/e2e/runningeditor.h"
#include "tests/support/testclip.h"

namespace {

struct EditorBench : testing::Test
{
    // The installation is a member, so it exists before this body writes to its folder. Each test
    // gets its own.
    EditorBench() { WriteProfileInt(product.path + "\\LogConfig.dat", "LogConfig", "ShowWelcome", 0); }

    const Installation product;
};

TEST_F(EditorBench, TakesInputSoonAfterItsStart)
{
    std::vector<double> runs;
    for (int run = 0; run < 3; ++run) {
        // The editor is created inside the measured part but has to live on after it, so that
        // answering the dialog and exiting aren't counted.
        std::optional<RunningEditor> editor;
        runs.push_back(SecondsOf([&] {
            editor.emplace(product).Command(ID_VIDEO_DIMENSION);
            editor->Dialog();
        }));
        editor->Answer(IDCANCEL);
        EXPECT_EQ(editor->Exit(), 0);
    }
    printf("start to first command: %.2f s, %.2f s, %.2f s\n", runs[0], runs[1], runs[2]);
    // The slowest start counts here, not the median.
    CompareWithGoal("seconds to the first command", std::ranges::max(runs), 2);
}

TEST_F(EditorBench, StaysAliveWhileFiftyFilmsAreImported)
{
    const CString film = product.folder.path + "\\film.mp4";
    ASSERT_TRUE((TestClip{.seconds = 1, .width = 1920, .height = 1080}.Write(film)));
    CStringArray paths;
    for (int i = 0; i < 50; ++i) {
        paths.push_back(Format("%s\\%d.mp4", product.folder.path.c_str(), i));
        CopyFileW(Wide(film).c_str(), Wide(paths.back()).c_str(), FALSE);
    }
    const RunningEditor editor(product);
    editor.Import(paths);

    // The progress window is visible while thumbnails are being created. On a fast computer, they are ready
    // before it appears.
    double longest = 0;
    bool shown = false, wasShown = false;
    const double whole = SecondsOf([&] {
        // Runs until the progress window has appeared and gone again. If it doesn't appear, the
        // loop gives up after 200 turns, which take at least a second because of the sleep.
        for (int turn = 0; shown || (!wasShown && turn < 200); ++turn, Sleep(5)) {
            // WM_NULL does nothing, but SendMessageW() returns only when the window's thread
            // handles messages again. The longest call is therefore the longest time in which the
            // editor didn't react.
            longest = std::max(longest, SecondsOf([&] { SendMessageW(editor.Window(), WM_NULL, 0, 0); }));
            shown = IsWindowVisible(FindWindowW(nullptr, L"Pendrolix Vestrel Pro"));
            wasShown |= shown;
        }
    });
    printf("50 films of 1920 x 1080: %.2f s; the window was busy for %.0f ms at most\n", whole,
           1000 * longest);
    CompareWithGoal("seconds without an answer", longest, 0.2);
    // On a slow computer the goal above may be missed, but a single wait must still stay below a
    // fifth of the whole import.
    EXPECT_LT(longest, whole / 5);

    const CString name = ListSubfolders(product.path + "\\Proj").at(0);
    EXPECT_GE(GetFileSizeByName(product.path + "\\Proj\\" + name + "\\" + name + ".clx"), 50 * 292);
}

TEST_F(EditorBench, ImportsTwoThousandCaptions)
{
    Captions captions;
    // Each caption starts 3000 after the previous one and lasts 2500, so they don't overlap.
    for (int i = 0; i < 2000; ++i)
        captions.push_back({i * 3000, 2500, {.text = Format("Caption %d\r\nin two lines", i)}});
    const CString file = product.folder.path + "\\many.srt";
    ASSERT_TRUE(ReplaceWholeFile(file, WriteSubRip(captions)));
    const RunningEditor editor(product);
    editor.Command(ID_NEW_PROJECT);
    PostMessageW(GetParent(WaitForControl(editor.Window(), IDC_PAGE_BUTTON)), WM_COMMAND, ID_PAGE_CAPTIONS,
                 0);
    editor.Press(ID_IMPORT_CAPTIONS);
    // Waits for the file dialog before the clock starts, so that opening it isn't counted.
    editor.Dialog();

    // Includes closing the file dialog, adding the undo step and writing the project's file.
    const double seconds = SecondsOf([&] {
        editor.ChooseFile(file);
        // The list answers only when the editor's thread is free, so this call also belongs to the
        // measured time. The message carries no pointer and therefore works across processes.
        EXPECT_EQ(SendMessageW(WaitForControl(editor.Window(), IDC_RECORD_LIST), LVM_GETITEMCOUNT, 0, 0),
                  2000);
    });
    printf("2000 captions: %.2f s\n", seconds);
    CompareWithGoal("seconds for the captions", seconds, 1);
}

} // namespace
