// The commands of the main window. Commands that are missing in BindCommands are disabled in the menus.
#include "editor/app/editormainwindow.h"

#include "common/files/settings.h"
#include "common/text/strings.h"
#include "editor/app/recentprojects.h"
#include "editor/app/resource.h"
#include "editor/app/webpages.h"
#include "editor/app/welcomepage.h"
#include "editor/dialogs/lab/colortestdialog.h"
#include "editor/dialogs/lab/labdialog.h"
#include "editor/dialogs/project/projectinfodialog.h"
#include "editor/dialogs/project/videodimensiondialog.h"
#include "editor/panels/clipbox/clipboxpanel.h"
#include "editor/panels/effects/resource.h"
#include "editor/panels/library/resource.h"
#include "editor/panels/markers/resource.h"
#include "editor/panels/pagetable.h"
#include "editor/panels/resource.h"
#include "editor/project/content/clipedits.h"
#include "editor/project/content/clipplaces.h"
#include "editor/places.h"
#include "editor/project/content/effectplaces.h"
#include "editor/timeline/resource.h"
#include "framework/app.h"
#include "framework/wide.h"
#include "skin/controls/skinmenu.h"

namespace {

// A row connects a menu command with a page of the task pane. ID_ADD_MARKER, for example, shows
// the Markers page and then passes it ID_ADD_MARKER_ROW, because the page may know the action
// under another id. With forwardAs at 0, the command only shows the page.
struct PageCommand
{
    int command;
    PageNumber page;
    int forwardAs = 0;          // the command that is passed to the page
    bool onlyWhenShown = false; // otherwise, the command first shows the page
};
// OnPageCommand takes the first row with a matching command, so a command may appear only once.
// Several commands may share a page, as the transitions and the story board do.
constexpr PageCommand PageCommands[]{
    {ID_VIEW_CLIPBOX, PageNumber::Clipbox},
    {ID_VIEW_MEDIA_LIBRARY, PageNumber::MediaLibrary},
    {ID_VIEW_CALLOUTS, PageNumber::Callouts},
    {ID_VIEW_ZOOM, PageNumber::Effects},
    {ID_VIEW_CURSOR, PageNumber::CursorEffects},
    {ID_VIEW_TRANSITIONS, PageNumber::Transitions},
    {ID_VIEW_STORY_BOARD, PageNumber::Transitions},
    {ID_VIEW_QUIZ, PageNumber::Quiz},
    {ID_REMOVE_FROM_CLIPBOX, PageNumber::Clipbox, ID_REMOVE_FROM_CLIPBOX, true},
    {ID_CLIP_TO_LIBRARY, PageNumber::Clipbox, ID_ADD_TO_LIBRARY, true},
    {ID_NEW_LIBRARY_FOLDER, PageNumber::MediaLibrary, ID_NEW_LIBRARY_FOLDER},
    {ID_EXPORT_LIBRARY, PageNumber::MediaLibrary, ID_EXPORT_LIBRARY},
    {ID_IMPORT_LIBRARY, PageNumber::MediaLibrary, ID_IMPORT_LIBRARY},
    {ID_ADD_MARKER, PageNumber::Markers, ID_ADD_MARKER_ROW},
    {ID_SPLIT_BY_MARKERS, PageNumber::Markers, ID_SPLIT_TRACK_BY_ALL},
    {ID_REMOVE_ALL_MARKERS, PageNumber::Markers, ID_DELETE_ALL_MARKERS},
    {ID_REMOVE_MARKER, PageNumber::Markers, ID_DELETE_MARKER},
    {ID_RENAME_MARKER, PageNumber::Markers, ID_PROPERTIES},
    {ID_GO_TO_MARKER, PageNumber::Markers, ID_GO_TO_MARKER},
    {ID_ADD_ZOOM, PageNumber::Effects, ID_ADD_EFFECT},
    {ID_EDIT_ZOOM, PageNumber::Effects},
    {ID_REMOVE_ZOOM, PageNumber::Effects, ID_DELETE_EFFECT},
    {ID_REMOVE_ALL_ZOOM, PageNumber::Effects, ID_REMOVE_ALL_ZOOM},
};

struct WebCommand
{
    int command;
    WebPage page;
};
constexpr WebCommand WebCommands[]{{ID_STARTING_GUIDE, WebPage::StartingGuide},
                                   {ID_HELP_FILE, WebPage::Help},
                                   {ID_LEARNING, WebPage::Learning},
                                   {ID_SUPPORT, WebPage::Support},
                                   {ID_UPDATE_CHECK, WebPage::UpdateCheck},
                                   {ID_WEB_HOME, WebPage::Home}};

// Returns null for a command that opens no web page. IsPossible relies on this to tell the two
// kinds of commands apart.
const WebCommand* FindWebCommand(int command)
{
    const auto found = std::ranges::find(WebCommands, command, &WebCommand::command);
    return found == std::end(WebCommands) ? nullptr : found;
}

// Goes through the tracks in their order and then through the items of each, so a film on the
// first track wins even if one on another track starts earlier. The result points into the
// sequence and must not be kept across a change of it. Null means that there is no film.
const TimelineItem* FirstFilm(const Sequence& sequence)
{
    for (const Track& track : sequence.tracks)
        for (const TimelineItem& item : track.items)
            if (IsFilm(item)) return &item;
    return nullptr;
}

} // namespace

void EditorMainWindow::BindCommands()
{
    using Self = EditorMainWindow;
    // A range passes its command id to the handler, which is how ShowMenu knows the button. The
    // ids of the menu buttons must therefore lie between these two, with no others among them.
    OnCommandRange(ID_MAIN_MENU, ID_PRODUCE_MENU, &Self::ShowMenu);
    OnCommand(ID_MAXIMIZE, &Self::ToggleMaximized);
    OnCommand(ID_MINIMIZE, &Self::OnMinimizeButton);
    OnCommand(ID_EXIT, &Self::Exit);

    OnCommand(ID_NEW_PROJECT, &Self::NewProject);
    OnCommand(ID_OPEN_PROJECT, &Self::OpenProject);
    // Each place in the list has its own id. The range includes its last id, hence the - 1.
    OnCommandRange(ID_RECENT_PROJECT, ID_RECENT_PROJECT + MostRecentProjects - 1, &Self::OpenRecentProject);
    OnCommand(ID_SAVE_PROJECT, &Self::SaveProject);
    OnCommand(ID_SAVE_PROJECT_AS, &Self::SaveProjectAs);
    OnCommand(ID_PROJECT_INFO, &Self::ShowProjectInfo);
    OnCommand(ID_VIDEO_DIMENSION, &Self::SetVideoDimension);
    OnCommand(ID_COLOR_TEST, &Self::ShowColorTest);
    OnCommand(ID_LAB, &Self::ShowLab);

    OnCommand(ID_IMPORT_MEDIA, &Self::ImportMedia);
    OnCommand(ID_IMPORT_RECORDINGS, &Self::ImportRecordings);
    OnCommand(ID_RECORD_SCREEN, &Self::RecordScreen);
    // Commands of a page that FindPage doesn't find stay without a handler, so IsPossible disables
    // them in the menu.
    for (const PageCommand& entry : PageCommands)
        if (FindPage(entry.page)) OnCommandRange(entry.command, entry.command, &Self::OnPageCommand);
    for (const int command : {ID_UNDO, ID_REDO, ID_CLIP_REMOVE, ID_CLIP_SPLIT, ID_GO_TO_START, ID_GO_TO_END})
        OnCommandRange(command, command, &Self::OnEditCommand);
    OnCommandRange(ID_PLAY_FROM_START, ID_PREVIOUS_FRAME, &Self::OnPlayCommand);

    for (const int command : ProductionCommands::Ids())
        OnCommandRange(command, command, &Self::OnProductionCommand);

    for (const WebCommand& entry : WebCommands)
        OnCommandRange(entry.command, entry.command, &Self::OnWebCommand);
    OnCommand(ID_SHOW_WELCOME, &Self::ShowWelcome);
    OnCommand(ID_ABOUT_EDITOR, &Self::OnHelpButton);
}

// The web commands are all bound, even those whose page has no address, so a handler alone isn't
// enough for them.
bool EditorMainWindow::IsPossible(int command) const
{
    const WebCommand* const web = FindWebCommand(command);
    return HasCommand(command) && (!web || HasWebPage(web->page));
}

// Title bar.

void EditorMainWindow::ShowMenu(int button)
{
    SkinMenu menu(IDR_MAIN_MENU);
    menu.EnableCommands([this](int command) { return IsPossible(command); });
    // Must follow EnableCommands. The item ID_RECENT_PROJECTS has no handler of its own and would
    // be disabled, and filling it enables it again.
    FillRecentProjects(menu);
    // These are positions in the menu resource, counted from 0 and including separators. The help
    // menu is the second popup, and the production menu hangs at the third place of the first one.
    // Moving entries in the resource requires new numbers here.
    HMENU popup = GetSubMenu(menu, button == ID_HELP_MENU ? 1 : 0);
    if (button == ID_PRODUCE_MENU) popup = GetSubMenu(popup, 2);
    menu.TrackPopup(*this, titleBar.DropPoint(button), popup);
}

void EditorMainWindow::FillRecentProjects(HMENU menu)
{
    // Keeps exactly the list that the menu shows, because the command that comes back carries only
    // an index into it.
    const CStringArray& paths = offeredProjects.emplace(ReadRecentProjects());
    if (paths.empty()) return;
    // The state is left at zero, which means enabled. If the list is empty, this is never reached,
    // and the item gets no submenu.
    MENUITEMINFOW item{sizeof item, MIIM_SUBMENU | MIIM_STATE};
    item.hSubMenu = CreatePopupMenu(); // owned by the menu from now on
    for (size_t i = 0; i < paths.size(); ++i)
        AppendMenuW(item.hSubMenu, MF_STRING, ID_RECENT_PROJECT + i, Wide(LabelText(paths[i])).c_str());
    // FALSE looks the item up by its id instead of its position, and finds it in submenus too.
    SetMenuItemInfoW(menu, ID_RECENT_PROJECTS, FALSE, &item);
}

void EditorMainWindow::ToggleMaximized()
{
    ShowWindow(*this, IsZoomed(*this) ? SW_RESTORE : SW_MAXIMIZE);
}

// Project.

// The list may have changed since the user has seen it.
void EditorMainWindow::OpenRecentProject(int command)
{
    // The kept list is used up by one command. Without one, the stored list is read afresh.
    const CStringArray paths = offeredProjects ? *std::exchange(offeredProjects, {}) : ReadRecentProjects();
    // The third entry has the id ID_RECENT_PROJECT + 2 and gives index 2. An index beyond the end
    // of the list is ignored; a negative one would become a huge size_t and be ignored as well.
    if (const size_t index = command - ID_RECENT_PROJECT; index < paths.size())
        commands.OpenProjectFile(paths[index]);
}

void EditorMainWindow::SaveProjectAs()
{
    commands.SaveProjectAs();
    // Also runs after a cancel, since the command doesn't report whether the path has changed.
    ShowProjectName();
}

void EditorMainWindow::ShowProjectInfo()
{
    ProjectInfoDialog(*this).DoModal();
}

// Offers the dialog four sizes: the current one, the automatic one, that of the first film and the
// one chosen last. Without a film, its size is 0 x 0.
void EditorMainWindow::SetVideoDimension()
{
    const VideoStreamInfo& format = project.GetCurrentSequence().videoFormat;
    const TimelineItem* const clip = FirstFilm(project.GetCurrentSequence());
    const auto recent = [](const char* key) {
        return ReadProfileInt(Places().LogConfigPath(), "LogConfig", key);
    };
    const VideoStreamInfo automatic = AutomaticFormat(project.GetCurrentSequence());
    VideoDimensionDialog dialog({format.width, format.height}, {automatic.width, automatic.height},
                                clip ? CSize(clip->videoInfo.width, clip->videoInfo.height) : CSize(),
                                {recent("RecentWidth"), recent("RecentHeight")}, *this);
    if (dialog.DoModal() != IDOK) return;
    // Remembers only a size that the user has really chosen. In a project of 1920 x 1080, entering
    // 1280 x 720 stores it, while OK without a change keeps the older entry. `format` refers to
    // the project itself, so this comparison must come before the change below.
    if (!dialog.isAutomatic && (dialog.width != format.width || dialog.height != format.height)) {
        WriteProfileInt(Places().LogConfigPath(), "LogConfig", "RecentWidth", dialog.width);
        WriteProfileInt(Places().LogConfigPath(), "LogConfig", "RecentHeight", dialog.height);
    }
    // A callout may be divided.
    project.ChangeAroundSelection([&](ProjectContent& content) {
        ChooseFrameSize(content, dialog.width, dialog.height);
        // Cleared after ChooseFrameSize, so that the flag is off whatever that call does with it.
        if (dialog.isAutomatic) content.sequence.sizeIsChosen = false; // so the first clip sets it again
    });
}

void EditorMainWindow::ShowColorTest()
{
    ColorTestDialog(*this).DoModal();
}

void EditorMainWindow::ShowLab()
{
    LabDialog(*this).DoModal();
}

// Undo and redo have other ids on the timeline's toolbar and are translated here. Remove and split
// have the same id in both places and are passed on as they are.
void EditorMainWindow::OnEditCommand(int command)
{
    switch (command) {
    case ID_UNDO:
        return timeline.Run(IDC_TOOL_UNDO);
    case ID_REDO:
        return timeline.Run(IDC_TOOL_REDO);
    case ID_CLIP_REMOVE:
    case ID_CLIP_SPLIT:
        return timeline.Run(command);
    case ID_GO_TO_START:
        return project.SetPlayPosition(0);
    case ID_GO_TO_END:
        return project.SetPlayPosition(project.GetDuration());
    }
}

void EditorMainWindow::OnPlayCommand(int command)
{
    using enum PlayerControlBar::Button;
    // The order must match the ids that follow ID_PLAY_PAUSE: ID_PLAY_PAUSE + 2 selects NextFrame.
    // ID_PLAY_FROM_START has no place in this array and is handled before the index is calculated.
    constexpr PlayerControlBar::Button inOrder[]{PlayPause, Stop, NextFrame, PreviousFrame};
    if (command == ID_PLAY_FROM_START) return playerBar.PlayFromStart();
    playerBar.OnControlButton(inOrder[command - ID_PLAY_PAUSE]);
}

void EditorMainWindow::OnProductionCommand(int command)
{
    // Opening the folder doesn't use the timeline, so it needs none of these preparations and
    // works while a clip is loading. For the other commands, the project must be settled before
    // Run reads it.
    if (command != ID_OPEN_PRODUCTION_FOLDER) {
        if (timeline.IsLoading()) {
            AfxMessageBox("A clip is still being loaded and would be missing in the film.\nPlease wait until "
                          "it is on the timeline, or take it back with Undo.");
            return;
        }
        commands.FinishSaving();
        project.FollowMovedFolder(); // its notice may wait until the production is closed
        // The user may have returned with the click on this command. Blurs can miss their place on a new
        // film.
        commands.SettleReplacedFilms();
    }
    production.Run(command);
}

// Task pane.

void EditorMainWindow::OnPageCommand(int command)
{
    // The result of the search needs no check, because BindCommands binds this handler only to
    // commands from the table.
    const PageCommand& entry = *std::ranges::find(PageCommands, command, &PageCommand::command);
    // Removing from the Clipbox, for example, does nothing while another page is shown, so the
    // user can't lose an entry that isn't visible.
    if (entry.onlyWhenShown && taskPane.ShownPage() != entry.page) return;
    taskPane.ChoosePage(entry.page);
    // SendToPage isn't told which page is meant, so the right one must have been chosen before.
    if (entry.forwardAs) taskPane.SendToPage(entry.forwardAs);
}

// The same command imports into the library while its page is shown, and into the Clipbox in all
// other cases.
void EditorMainWindow::ImportMedia()
{
    if (taskPane.ShownPage() == PageNumber::MediaLibrary)
        taskPane.SendToPage(ID_IMPORT_MEDIA);
    else
        ImportRecordings();
}

void EditorMainWindow::ImportRecordings()
{
    taskPane.ChoosePage(PageNumber::Clipbox);
    taskPane.Clipbox().ImportRecordings();
}

void EditorMainWindow::RecordScreen()
{
    taskPane.ChoosePage(PageNumber::Clipbox);
    taskPane.Clipbox().RecordScreen();
}

// Help.

void EditorMainWindow::OnWebCommand(int command)
{
    // Only commands from WebCommands are bound to this handler, so the pointer isn't null here.
    OpenWebPage(FindWebCommand(command)->page);
}

void EditorMainWindow::ShowWelcome()
{
    // Kept for OpenRecentProject, as in FillRecentProjects: a project chosen in the window comes
    // back as an id that counts from ID_RECENT_PROJECT.
    offeredProjects = ReadRecentProjects();
    const int command = WelcomePage(*this, *offeredProjects).DoModal();
    // The window's result is a command id, which takes the same way as one from a menu, after the
    // window has closed. A result without a handler is dropped.
    if (HasCommand(command)) Send(WM_COMMAND, WPARAM(command));
}
