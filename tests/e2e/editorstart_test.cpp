/*
 * Starts the real programs in a fresh installation, or as a single copied file, and checks what
 * they show and what they leave on the disk. The editor is watched from its welcome page to its
 * exit, including a second start beside it, the way to the previewer, and a start without its data
 * files. What exists only while the editor runs is checked twice: it must be there before Exit and
 * gone afterwards.
 */
#include <gtest/gtest.h>

#include "common/files/folders.h"
#include "common/files/paths.h"
#include "common/files/textfile.h"
#include "common/system/process.h"
#include "common/system/sharedblock.h"
#include "editor/app/resource.h"
#include "editor/panels/resource.h"
#include "framework/wide.h"
#include "spare/common/fileaccess.h"
#include "spare/common/process.h"
#include "tests/e2e/runningeditor.h"
#include "tests/support/input.h"
#include "tests/support/picture.h"

TEST(EditorStart, ShowsItsWindowOnceAndEndsCleanly)
{
    const Installation product;
    const RunningEditor editor(product);
    EXPECT_EQ(editor.Dialog(), WaitForTitle("Welcome"));
    TakePicture(editor.Window(), "editor-start");
    {
        // This block ends before the editor does. Shared memory lives as long as anyone has it
        // open, so holding it longer would spoil the check after the exit.
        SharedBlock block;
        ASSERT_TRUE(block.Open());
        EXPECT_EQ(block.TakeEditorWindow(), nullptr);
        const Program second(product.path + "\\VtrlPro.exe");
        // The second program only shows a note and ends when it is closed, while the first goes on
        // running.
        PostMessageW(WaitForTitle("Note"), WM_CLOSE, 0, 0);
        EXPECT_NE(second.WaitForEnd(), -1);
    }
    EXPECT_TRUE(IsFolder(product.path + "\\Temp"));
    EXPECT_EQ(ReadTextFile(product.path + "\\Recorder\\LogConfig.dat"),
              ReadTextFile(product.path + "\\LogConfig.dat"));
    editor.CloseWelcome();

    EXPECT_EQ(editor.Exit(), 0);
    EXPECT_FALSE(SharedBlock().Open());
    EXPECT_FALSE(IsFolder(product.path + "\\Temp"));
    // Nothing was saved, so a mere start and exit must not leave a project behind.
    EXPECT_TRUE(IsFolderEmpty(product.path + "\\Proj"));
}

TEST(EditorStart, OffersSamplesThatThePreviewerPlays)
{
    const Installation product;
    const RunningEditor editor(product);
    editor.CloseWelcome();
    // The point lies in the first cell of the grid, so the first sample is selected.
    Click(WaitForControl(editor.Window(), IDC_CLIP_GRID), {40, 40});
    editor.Press(ID_PREVIEW);
    WaitUntil("the previewer", [] { return IsProcessRunning("Previewer.exe"); });
    // The previewer is a process of its own that nothing else here would end.
    TerminateProcessById(FindProcessIdByName("Previewer.exe"));
    EXPECT_TRUE(IsWindowEnabled(editor.Window()));
}

// Windows only unpacks the program itself if the user starts it from within a ZIP file.
TEST(EditorStart, AsksToUnpackTheFolderIfTheProgramIsAlone)
{
    for (const auto& [name, title] :
         {std::pair("\\VtrlPro.exe", "Vestrel Pro"), {"\\Recorder\\Vestrel.exe", "Vestrel"}}) {
        const TestFolder folder;
        // Both programs get the same neutral name, so the title of the message can't come from the
        // file name.
        const CString path = folder.path + "\\program.exe";
        ASSERT_TRUE(CopyFileW(Wide(ProductFolder() + name).c_str(), Wide(path).c_str(), TRUE));
        const Program program(path);
        const HWND message = program.WaitForWindow(title);
        // Windows gives this number to the text in its message boxes.
        constexpr int textId = 0xFFFF;
        EXPECT_NE(WindowText(GetDlgItem(message, textId)).find("unpack the whole folder"), CString::npos);
        PostMessageW(message, WM_CLOSE, 0, 0);
        EXPECT_EQ(program.WaitForEnd(), 1);
        EXPECT_EQ(ListSubfolders(folder.path), CStringArray()) << "the folder is deleted later";
    }
}

TEST(EditorStart, NeedsNoDataFiles)
{
    const Installation product;
    // Removes the data folder and the loose data files, but leaves the programs and their
    // libraries.
    ASSERT_TRUE(DeleteFolderTree(product.path + "\\Datas") && DeleteFilesInFolder(product.path, "*.dat") &&
                DeleteFilesInFolder(product.path, "*.txt"));
    const RunningEditor editor(product, true);
    editor.Command(ID_SAVE_PROJECT);
    editor.Answer(IDC_MESSAGE_FIRST);
    EXPECT_EQ(editor.Exit(), 0);
    // Saving without a chosen name must create exactly one project folder, even without the data
    // files.
    EXPECT_EQ(ListSubfolders(product.path + "\\Proj").size(), 1u);
}
