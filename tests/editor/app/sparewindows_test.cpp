// The older windows of the task pane.
#include "editor/app/spare/taskpanelists.h"
#include "tests/editor/openeditor.h"
#include "tests/support/input.h"
#include "tests/support/picture.h"

#include <gtest/gtest.h>

TEST(TaskPaneTabStrip, ListsThePagesAndBringsOneForward)
{
    OpenEditor editor;
    TaskPaneHost& pane = editor.Window().TaskPane();
    TaskPaneTabStrip strip(pane);
    ASSERT_EQ(strip.entries.size(), 11u);
    strip.position = {40, 60};
    editor.WhenDialogOpens([](CWnd& list) {
        TakePicture(list, "spare-page-list");
        for (int step = 0; step < 8; ++step) PressKey(VK_DOWN);
        PressKey(VK_SPACE);
    });
    EXPECT_EQ(strip.DoModal(), IDOK);
    EXPECT_EQ(strip.entries[7].text, "Markers");
    EXPECT_EQ(pane.ShownPage(), PageNumber::Markers);
}

TEST(TaskPaneGridPanel, ShowsALibrary)
{
    OpenEditor editor;
    editor.libraries.Load(Places().programFolder);
    TaskPaneGridPanel panel;
    ASSERT_TRUE(panel.Create(editor.Window()));
    panel.grid.Fill(editor.libraries.captionMotions.entries);
    panel.Move(CRect(20, 60, 620, 460));
    SetWindowPos(panel, HWND_TOP, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE | SWP_SHOWWINDOW);
    TakePicture(panel, "spare-grid");
    Click(panel.grid, panel.grid.ClientRect().Center());
    EXPECT_EQ(panel.grid.Selected(), 4) << "the middle one of three by three";
}
