#include "editor/timeline/timelinewindow.h"

#include "editor/timeline/rulerpainter.h"
#include "framework/app.h"
#include "framework/resources.h"
#include "skin/controls/skinmenu.h"

namespace {

// 0 for a key that means nothing here.
int CommandOfKey(WPARAM key)
{
    if (key == VK_DELETE) return ID_CLIP_REMOVE;
    if (GetKeyState(VK_CONTROL) >= 0 || GetKeyState(VK_MENU) < 0) return 0;
    return key == 'X' ? ID_CLIP_CUT : key == 'C' ? ID_CLIP_COPY : key == 'V' ? ID_CLIP_PASTE : 0;
}

} // namespace

TimelineWindow::TimelineWindow(TimelineProject& project, const DrawingLibraries& libraries)
    : CDialog(IDD_TIMELINE), project(project), commands(project, libraries),
      rows([this] { Post([this] { Invalidate(); }); }), drops(*this, [this](MediaDrop drop) {
          commands.Import(drop.path, drop.track, drop.positionMs, drop.items);
      })
{
    OnMessage(WM_SIZE, &TimelineWindow::OnSize);
    OnMessage(WM_DESTROY, &TimelineWindow::OnDestroy);
    OnMessage(WM_PAINT, &TimelineWindow::OnPaint);
    OnMessage(WM_PRINTCLIENT, &TimelineWindow::OnPrintClient);
    OnMessage(WM_ERASEBKGND, &TimelineWindow::Ignore);
    OnMessage(WM_SETFOCUS, &TimelineWindow::Ignore); // a dialog would hand it on to a button

    OnMessage(UWM_PROJECT_CHANGED, &TimelineWindow::OnProjectChanged);
    OnMessage(UWM_SELECTION_CHANGED, &TimelineWindow::OnSelectionChanged);
    OnMessage(UWM_POSITION_CHANGED, &TimelineWindow::FollowPlayHead);
    OnMessage(UWM_RENDER_POSITION, &TimelineWindow::OnRenderPosition);
    OnMessage(UWM_MEDIA_DROP, &TimelineWindow::OnMediaDrop);
    OnMessage(UWM_SPLIT_AT_TIME, &TimelineWindow::OnSplitAtTime);
    OnMessage(UWM_SAVE_FAILED, &TimelineWindow::OnSaveFailed);

    OnCommandRange(IDC_TOOL_TRACKS, IDC_TOOL_ZOOM_IN, &TimelineWindow::Run);
    for (const int command :
         {ID_CLIP_CUT, ID_CLIP_COPY, ID_CLIP_PASTE, ID_CLIP_REMOVE, ID_CLIP_SPLIT, ID_CLIP_EDIT, ID_TRACK_ADD,
          ID_TRACK_DELETE, ID_TRACK_LOCK, ID_TRACK_UP, ID_TRACK_DOWN})
        OnCommandRange(command, command, &TimelineWindow::Run);

    OnMessage(WM_LBUTTONDOWN, &TimelineWindow::OnLButtonDown);
    OnMessage(WM_LBUTTONUP, &TimelineWindow::OnLButtonUp);
    OnMessage(WM_LBUTTONDBLCLK, &TimelineWindow::OnDoubleClick);
    OnMessage(WM_RBUTTONDOWN, &TimelineWindow::OnRButtonDown);
    OnMessage(WM_RBUTTONDBLCLK, &TimelineWindow::OnRButtonDown);
    OnMessage(WM_RBUTTONUP, &TimelineWindow::OnRButtonUp);
    OnMessage(WM_MOUSEMOVE, &TimelineWindow::OnMouseMove);
    OnMessage(WM_MOUSELEAVE, &TimelineWindow::OnMouseLeave);
    OnMessage(WM_CAPTURECHANGED, &TimelineWindow::EndGrip);
    OnMessage(WM_TIMER, &TimelineWindow::OnDragTimer);
    OnMessage(WM_SETCURSOR, &TimelineWindow::OnSetCursor);

    OnMessage(WM_HSCROLL, &TimelineWindow::OnHScroll);
    OnMessage(WM_VSCROLL, &TimelineWindow::OnVScroll);
    OnMessage(WM_MOUSEWHEEL, &TimelineWindow::OnMouseWheel);
    OnMessage(UWM_SLIDER_POSITION, &TimelineWindow::OnZoomSlider);
}

TimelineWindow::~TimelineWindow()
{
    Destroy(); // while the members that answer its last messages are there
}

bool TimelineWindow::OnInitDialog()
{
    toolbar.Create(*this);
    CreateScrollBars();
    project.RegisterView(*this);
    layout.SetContent(project.Content());
    OnSize();
    return false;
}

void TimelineWindow::OnDestroy()
{
    project.UnregisterView(*this);
}

void TimelineWindow::OnSize()
{
    if (!vScrollBar.Exists() || ClientRect().IsEmpty()) return;
    layout.SetSize(ClientRect().Size(), Scale(96));
    toolbar.Place(layout);
    hScrollBar.Move(layout.HorizontalBar());
    vScrollBar.Move(layout.VerticalBar());
    Refresh();
}

void TimelineWindow::Refresh()
{
    SyncScrollBars();
    toolbar.ShowZoom(layout.ZoomLevel());
    for (int command = IDC_TOOL_TRACKS; command <= IDC_TOOL_ZOOM_IN; ++command)
        toolbar.Button(command).Enable(IsPossible(command));
    Invalidate();
}

// Painting.

void TimelineWindow::OnPaint()
{
    Paint(CPaintDC(*this));
}

// The tool bar's controls ask for what lies under them.
LRESULT TimelineWindow::OnPrintClient(WPARAM wParam, LPARAM)
{
    toolbar.Paint(CDC(HDC(wParam)), layout);
    return 0;
}

void TimelineWindow::Paint(const CDC& dc)
{
    const TimelineScene scene{.layout = layout,
                              .content = dragged ? dragged->content : project.Content(),
                              .currentTrack = project.CurrentTrack(),
                              .selection = dragged ? dragged->element : project.Selection(),
                              .cutItem = dragged ? Element{} : commands.CutItem(),
                              .marks = dragged ? std::nullopt : commands.Marks(),
                              .playPositionMs = shownPositionMs,
                              .tipMs = tipMs,
                              .dragOutline = dragged ? dragged->outline : CRect()};
    SetBkMode(dc, TRANSPARENT);
    dc.FillSolidRect(ClientRect(), scene.colors.ground);
    toolbar.Paint(dc, layout);
    rows.DrawRows(dc, scene);
    DrawRuler(dc, scene);
}

// The project's notices.

LRESULT TimelineWindow::OnProjectChanged(WPARAM, LPARAM replaced)
{
    // What the mouse holds may be another element now.
    if (grip == Grip::Element) EndGrip();
    if (replaced) {
        drops.Cancel();
        commands.Reset();
        rows.ForgetPictures();
        layout.SetZoomLevel(TimelineLayout::NormalZoom, 0, 0);
        layout.ScrollTo({});
    }
    layout.SetContent(project.Content());
    Refresh();
    return 0;
}

void TimelineWindow::OnSelectionChanged()
{
    commands.ClearMarks();
    ShowRow(project.CurrentTrack());
    Refresh();
}

LRESULT TimelineWindow::OnMediaDrop(WPARAM, LPARAM payload)
{
    drops.Add({reinterpret_cast<const MediaDropPayload*>(payload)->path, project.CurrentTrack(),
               project.playPositionMs});
    return TRUE;
}

LRESULT TimelineWindow::OnSplitAtTime(WPARAM ms, LPARAM track)
{
    return project.SplitTrackAt(int(track), int64_t(ms));
}

void TimelineWindow::OnSaveFailed()
{
    AfxMessageBox(LoadText(IDS_CHANGE_NOT_SAVED) + "\n" + project.Files().Path());
}

// Commands.

bool TimelineWindow::PreTranslateMessage(MSG& message)
{
    if (message.message != WM_KEYDOWN) return false;
    const bool repeated = HIWORD(message.lParam) & KF_REPEAT;
    const int command = CommandOfKey(message.wParam);
    if (message.wParam == VK_ESCAPE && grip != Grip::None)
        EndGrip();
    else if (!command)
        return false;
    else if (!repeated && grip == Grip::None)
        Run(command);
    return true;
}

void TimelineWindow::Run(int command)
{
    using Commands = TimelineCommands;
    constexpr std::pair<int, void (Commands::*)()> Edits[]{
        {IDC_TOOL_CUT, &Commands::Cut},
        {IDC_TOOL_DELETE, &Commands::Delete},
        {IDC_TOOL_COPY, &Commands::Copy},
        {IDC_TOOL_PASTE, &Commands::Paste},
        {IDC_TOOL_SPLIT, &Commands::SplitAtPlayHead},
        {IDC_TOOL_MARK_IN, &Commands::SetMarkIn},
        {IDC_TOOL_MARK_OUT, &Commands::SetMarkOut},
        {IDC_TOOL_ADD_MARKER, &Commands::AddMarker},
        {IDC_TOOL_PROPERTIES, &Commands::EditItemProperties},
        {ID_CLIP_CUT, &Commands::Cut},
        {ID_CLIP_COPY, &Commands::Copy},
        {ID_CLIP_PASTE, &Commands::Paste},
        {ID_CLIP_REMOVE, &Commands::RemoveFromTimeline},
        {ID_CLIP_SPLIT, &Commands::SplitAtPlayHead},
        {ID_CLIP_EDIT, &Commands::EditItemProperties},
        {ID_TRACK_ADD, &Commands::AddTrackWithDialog},
        {ID_TRACK_DELETE, &Commands::DeleteCurrentTrack},
        {ID_TRACK_LOCK, &Commands::LockCurrentTrack},
    };
    for (const auto& [id, edit] : Edits)
        if (id == command) (commands.*edit)();
    if (command == ID_TRACK_UP || command == ID_TRACK_DOWN)
        commands.MoveTrack(command == ID_TRACK_UP ? -1 : 1);
    if (command == IDC_TOOL_UNDO) project.Undo();
    if (command == IDC_TOOL_REDO) project.Redo();
    if (command == IDC_TOOL_ZOOM_OUT) ApplyZoom(layout.ZoomLevel() - 1);
    if (command == IDC_TOOL_ZOOM_IN) ApplyZoom(layout.ZoomLevel() + 1);
    if (command == IDC_TOOL_TRACKS) ShowMenu(IDR_TRACK_MAN, toolbar.Button(command).DropPoint());
    Refresh();
}

bool TimelineWindow::IsPossible(int command) const
{
    const Track* track = project.GetCurrentTrack();
    const bool editable = track && !track->locked;
    switch (command) {
    case IDC_TOOL_UNDO:
        return project.CanUndo();
    case IDC_TOOL_REDO:
        return project.CanRedo();
    case ID_CLIP_COPY:
        return project.GetCurrentItem();
    case ID_CLIP_PASTE:
    case IDC_TOOL_PASTE:
        return commands.CanPaste();
    case IDC_TOOL_ZOOM_OUT:
        return layout.ZoomLevel() > TimelineLayout::LowestZoom;
    case IDC_TOOL_ZOOM_IN:
        return layout.ZoomLevel() < TimelineLayout::HighestZoom;
    case ID_CLIP_REMOVE:
    case ID_CLIP_EDIT:
        return project.Selection() && editable;
    case ID_CLIP_CUT:
    case ID_CLIP_SPLIT:
        return project.GetCurrentItem() && editable;
    case ID_TRACK_ADD:
        return project.GetCurrentSequence().TrackCount() < Sequence::MostTracks;
    case ID_TRACK_DELETE:
        return editable;
    case ID_TRACK_LOCK:
        return track;
    case ID_TRACK_UP:
        return commands.CanMoveTrack(-1);
    case ID_TRACK_DOWN:
        return commands.CanMoveTrack(1);
    default:
        return HasCommand(command);
    }
}

void TimelineWindow::ShowMenu(int menuId, CPoint screenPoint)
{
    SkinMenu menu(menuId);
    menu.EnableCommands([this](int command) { return IsPossible(command); });
    if (project.GetCurrentTrack() && project.GetCurrentTrack()->locked)
        CheckMenuItem(menu, ID_TRACK_LOCK, MF_CHECKED);
    menu.Track(*this, screenPoint);
}
