/*
 * Builds the welcome window from a table of commands and a list of recent projects. The
 * constructor binds the buttons to their commands, each of which ends the dialog with its own ID
 * as the result, and OnInitDialog then gives them pictures and labels. The checkbox for the next
 * startup is independent of that: it is saved as soon as it is clicked, however the window is
 * closed.
 */
#include "editor/app/welcomepage.h"

#include "common/files/paths.h"
#include "common/files/settings.h"
#include "editor/app/resource.h"
#include "editor/app/webpages.h"
#include "editor/panels/resource.h"
#include "editor/places.h"
#include "editor/resource.h"
#include "framework/app.h"
#include "skin/painting/heading.h"
#include "skin/painting/shades.h"
#include "skin/skinhost.h"

namespace {

constexpr int TilePicture = 64, RowPicture = 16;

// Entry i belongs to button i of `actions`, so the array in the header must have as many elements
// as this table. The size also decides the layout: entries with TilePicture become tiles with the
// label below, the others rows with the label beside the picture.
constexpr struct
{
    int command, picture, size;
} Actions[]{{ID_RECORD_SCREEN, IDB_RECORD_SCREEN_TILE, TilePicture},
            {ID_IMPORT_RECORDINGS, IDB_IMPORT_TILE, TilePicture},
            {ID_OPEN_PROJECT, IDB_FOLDER_OPEN, RowPicture},
            {ID_STARTING_GUIDE, IDB_TUTORIALS_LINK, RowPicture},
            {ID_LEARNING, IDB_HELP_LINK, RowPicture},
            {ID_SUPPORT, IDB_SUPPORT_LINK, RowPicture}};

} // namespace

WelcomePage::WelcomePage(HWND parent, CStringArray recent)
    : SkinDialog(IDD_WELCOME, parent), recentProjects(std::move(recent))
{
    title = "Welcome - Vestrel Pro";
    for (size_t i = 0; i < actions.size(); ++i) {
        Control(Actions[i].command, actions[i]);
        OnCommandRange(Actions[i].command, Actions[i].command, &WelcomePage::EndDialog);
    }
    for (size_t i = 0; i < recentRows.size(); ++i) Control(ID_RECENT_PROJECT + int(i), recentRows[i]);
    // With three rows, this covers ID_RECENT_PROJECT to ID_RECENT_PROJECT + 2. The result minus
    // ID_RECENT_PROJECT is thus the index in the list of projects.
    OnCommandRange(ID_RECENT_PROJECT, ID_RECENT_PROJECT + int(recentRows.size()) - 1,
                   &WelcomePage::EndDialog);
    Field(IDC_SHOW_WELCOME, &showAtStartup);
    OnCommand(IDC_SHOW_WELCOME, &WelcomePage::SaveShowAtStartup);
}

bool WelcomePage::IsShownAtStartup()
{
    return ReadProfileInt(Places().LogConfigPath(), "LogConfig", "ShowWelcome") != 0;
}

bool WelcomePage::OnInitDialog()
{
    SkinDialog::OnInitDialog();
    const COLORREF tileColor = Shade(SkinHost::Get().Look().dialogColor, -18);
    for (size_t i = 0; i < actions.size(); ++i) {
        const bool isTile = Actions[i].size == TilePicture;
        actions[i].LoadPicture(Actions[i].picture, Actions[i].size);
        actions[i].labelPlace = isTile ? ToolButton::Below : ToolButton::Beside;
        if (isTile) actions[i].plate = Gradient{tileColor, tileColor};
    }
    EnableWindow(Item(ID_SUPPORT), HasWebPage(WebPage::Support));
    ShowRecentProjects();
    // Since the focus is set here, the result must be false. Otherwise, Windows would move it to
    // the first control.
    SetFocus(Item(IDCANCEL));
    return false;
}

void WelcomePage::ShowRecentProjects()
{
    for (size_t i = 0; i < recentRows.size(); ++i) {
        ToolButton& row = recentRows[i];
        row.Show(i < recentProjects.size());
        // Fewer than three projects leave rows hidden, and projects after the third are not shown.
        if (i >= recentProjects.size()) continue;
        row.SetText(GetFileNameOfPath(recentProjects[i]));
        row.tip = recentProjects[i];
        row.labelPlace = ToolButton::Beside;
        row.LoadPicture(IDB_MEDIA_ITEM, RowPicture);
    }
    ShowWindow(Item(IDC_NO_RECENT_PROJECTS), recentProjects.empty() ? SW_SHOW : SW_HIDE);
}

void WelcomePage::OnPaint(const CDC& dc)
{
    PaintFrame(dc);
    DrawHeadings(*this, dc, {IDC_ACTIONS_HEADING, IDC_RECENT_HEADING, IDC_TRAINING_HEADING});
}

void WelcomePage::SaveShowAtStartup()
{
    UpdateData(true);
    if (!WriteProfileInt(Places().LogConfigPath(), "LogConfig", "ShowWelcome", showAtStartup))
        AfxMessageBox(IDS_OPERATION_FAILED);
}
