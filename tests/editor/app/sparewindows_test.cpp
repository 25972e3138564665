// Tests windows and menus that no program opens.
#include "editor/app/resource.h"
#include "spare/editor/app/taskpanelists.h"
#include "tests/editor/formuser.h"
#include "tests/editor/openeditor.h"
#include "tests/support/input.h"

TEST(TaskPaneTabStrip, ListsThePagesAndShowsOne)
{
    OpenEditor editor;
    TaskPaneHost& pane = editor.Window().TaskPane();
    TaskPaneTabStrip strip(pane);
    ASSERT_EQ(strip.entries.size(), 11u);
    strip.position = {40, 60};
    // The handler must be set before DoModal, which returns no earlier than the dialog closes.
    // Eight presses end at index 7, so the first one enters the list at index 0; the space bar
    // then chooses the page.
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
    const FormUser user;
    DrawingLibraries libraries;
    libraries.Load(Places().programFolder);
    TaskPaneGridPanel panel;
    ASSERT_TRUE(panel.Create(user.desk));
    panel.grid.Fill(libraries.captionMotions.entries);
    panel.Move(user.desk.ClientRect());
    Inspect(panel, "spare-grid");
    // The cells count row by row from 0, so the middle cell, in the second row and column, is 1 *
    // 3 + 1 = 4.
    Click(panel.grid, panel.grid.ClientRect().Center());
    EXPECT_EQ(panel.grid.Selected(), 4) << "the middle one of three by three";
}

TEST(ClipboxHint, NamesTheWaysToAddMedia)
{
    OpenEditor editor;
    editor.WhenDialogOpens([](CWnd& hint) {
        TakePicture(hint, "spare-clipbox-hint");
        EXPECT_GT(hint.ClientRect().Height(), hint.Scale(120)) << "three lines and a button";
        Click(hint.Item(IDC_MESSAGE_FIRST));
    });
    ShowClipboxHint(editor.Window());
}

TEST(SpareMenus, HaveTheMainWindowsCommands)
{
    OpenEditor editor;
    // Writes a plus for an item whose command the window has, otherwise a minus. A menu that can't
    // be loaded gives an empty text, because GetMenuItemCount then returns -1 and the loop doesn't
    // run.
    const auto live = [&](int id) {
        CString text;
        const HMENU popup = GetSubMenu(LoadMenuW(GetModuleHandleW(nullptr), MAKEINTRESOURCEW(id)), 0);
        for (int i = 0; i < GetMenuItemCount(popup); ++i)
            text += editor.Window().HasCommand(int(GetMenuItemID(popup, i))) ? "+" : "-";
        return text;
    };
    EXPECT_EQ(live(IDR_EDIT_AUDIO) + live(IDR_SMART_ZOOM) + live(IDR_ZOOM), "---+++");
}
