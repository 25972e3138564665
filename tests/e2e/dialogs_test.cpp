// Tests the editor with the real dialogs of Windows. The other tests of the editor replace them.
#include <gtest/gtest.h>

#include "common/files/paths.h"
#include "editor/app/resource.h"
#include "editor/panels/resource.h"
#include "editor/production/resource.h"
#include "editor/resource.h"
#include "framework/file.h"
#include "skin/windows/skinmessagebox.h"
#include "tests/e2e/editing.h"
#include "tests/support/input.h"
#include "tests/support/media.h"
#include "tests/support/picture.h"
#include "tests/support/testclip.h"

// Saves under names whose end looks like an extension. Cutting off ".1" would turn "Lesson 1.1"
// into "Lesson 1" and mix up the projects.
TEST(WindowsDialogs, AcceptNamesWithDotsAndWithoutExtension)
{
    const Installation product;
    const CString& folder = product.folder.path;
    const RunningEditor editor(product);
    editor.CloseWelcome();
    // "Lesson 1" comes last because the title is compared with it after the refused overwriting
    // below.
    for (const char* name : {"Lesson 1.1", "Lesson 1.2", "Lesson 1"}) {
        editor.Command(ID_SAVE_PROJECT_AS);
        editor.ChooseFile(folder + "\\" + name);
        WaitForTitle(CString(name) + " - ");
        EXPECT_TRUE(FileExists(folder + "\\" + name + "\\" + name + ".umproj")) << name;
    }
    // If the user answers "No", the older project is kept, and the open one keeps its name.
    editor.Command(ID_SAVE_PROJECT_AS);
    // The chosen path itself doesn't exist. The question appears because a project is saved in a
    // folder of its own name, and "Lesson 1.1\\Lesson 1.1.umproj" is already there.
    editor.ChooseFile(folder + "\\Lesson 1.1.umproj");
    TakePicture(editor.Dialog(), "save-as-exists");
    editor.Answer(IDC_MESSAGE_SECOND);
    // The " - " belongs to the check: a title with "Lesson 1.1 - " doesn't contain this text.
    EXPECT_TRUE(WaitForTitle("Lesson 1 - "));

    editor.Command(ID_OPEN_PROJECT);
    editor.ChooseFile(folder + "\\Lesson 1.2\\Lesson 1.2.umproj");
    WaitForTitle("Lesson 1.2 - ");
    EXPECT_EQ(editor.Exit(), 0);
}

TEST(WindowsDialogs, NameWhatIsExported)
{
    const Installation product;
    const CString& folder = product.folder.path;
    ASSERT_TRUE(TestClip{.seconds = 2}.Write(folder + "\\film.mp4"));
    const RunningEditor editor(product);
    editor.CloseWelcome();
    editor.Import({folder + "\\film.mp4"});
    // The project must be saved before the clip is added, since WaitForClips counts the clips in
    // the project file.
    const CString project = editor.SaveAs(folder, "Tour");
    editor.Press(ID_ADD_TO_TIMELINE);
    WaitForClips(project, 1, 1);

    editor.Command(ID_EXPORT_FRAME);
    // The name must become "Frame 1.1.bmp". If ".1" were taken for an extension, the file would
    // get another name and the wait would fail.
    editor.ChooseFile(folder + "\\Frame 1.1");
    WaitUntil("the frame", [&] { return FileExists(folder + "\\Frame 1.1.bmp"); });
    editor.Command(ID_EXPORT_AUDIO);
    editor.ChooseFile(folder + "\\sound");
    WaitUntil("the sound", [&] { return FileExists(folder + "\\sound.mp3"); });
    HWND explorer = nullptr; // shows it
    // The lambda stores the window in `explorer`, so that it can be closed afterwards and doesn't
    // cover the editor in later tests.
    WaitUntil("Explorer", [&] { return (explorer = FindWindowW(L"ExplorerWClass", nullptr)) != nullptr; });
    PostMessageW(explorer, WM_CLOSE, 0, 0);
    // The play head is still at the start, so the exported picture is number 0.
    EXPECT_EQ(FrameNumbers(folder + "\\Frame 1.1.bmp"), std::vector{0});
    // The film of two seconds has one click per second.
    EXPECT_EQ(ClickTimes(folder + "\\sound.mp3").size(), 2u);
    EXPECT_EQ(editor.Exit(), 0);
}

TEST(WindowsDialogs, AreNotBlockedByAPlaylistWithTheExtensionOfAFilm)
{
    const Installation product;
    const CString& folder = product.folder.path;
    // The film that the playlist names really exists. The refusal can therefore not come from a
    // missing entry.
    ASSERT_TRUE(TestClip{.seconds = 1}.Write(folder + "\\private.ts"));
    // The playlist has no end tag, so a reader would wait for more entries.
    ASSERT_TRUE(ReplaceWholeFile(folder + "\\holiday.mp4",
                                 "#EXTM3U\n#EXT-X-TARGETDURATION:1\n#EXTINF:1,\nprivate.ts\n"));
    const RunningEditor editor(product);
    editor.CloseWelcome();
    editor.Import({folder + "\\holiday.mp4"});
    // Importing alone brings no message here; it is answered after the clip is added.
    editor.Press(ID_ADD_TO_TIMELINE);
    editor.Answer(IDC_MESSAGE_FIRST); // the message says that it is not a film
    EXPECT_EQ(editor.Exit(), 0);
}
