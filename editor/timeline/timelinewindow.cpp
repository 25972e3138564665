/*
 * Joins the project, the layout, the painters and the commands in one window. Notices of the
 * project update the layout or the commands, and Refresh then brings the scroll bars, the tool bar
 * and the picture up to date. Keys, buttons and menus end in Run, which finds the command by its
 * id. Dropped files wait in drops until its callback imports them, and Undo can cancel them while
 * they wait. During a drag, Paint shows the content in dragged instead of that of the project.
 */
#include "editor/timeline/timelinewindow.h"

#include "common/drawing/capture.h"
#include "common/files/paths.h"
#include "editor/effects/libraries.h"
#include "editor/project/mediaimport.h"
#include "editor/timeline/chosencolors.h"
#include "editor/timeline/commandtable.h"
#include "editor/timeline/hittests.h"
#include "editor/timeline/rulerpainter.h"
#include "framework/app.h"
#include "framework/resources.h"
#include "framework/userwork.h"
#include "skin/controls/skinmenu.h"

TimelineWindow::TimelineWindow(TimelineProject& project, const DrawingLibraries& libraries)
    : CDialog(IDD_TIMELINE), project(project), commands(project, libraries),
      effects(libraries.effects.entries), rows([this, post = Poster()] { post([this] { OnThumbnail(); }); }),
      drops(*this, [this](MediaDrop drop) {
          // Removes the "Loading" label, even if the import changes nothing. The lambda needs
          // this-> for the project, because the constructor's parameter hides the member.
          Invalidate();
          // If the project has become shorter meanwhile, the clip must not leave a gap.
          const int64_t ms = std::min(drop.positionMs, this->project.GetDuration());
          commands.Import(drop.path, TrackOf(drop), ms, drop.items, drop.hasQuizzes);
          // The import is a step of its own. Without this line, Undo would take it for an edit and
          // revert it before it cancels the files that still wait.
          stepBeforeEdits = this->project.LastStep();
      })
{
    OnMessage(WM_SIZE, &TimelineWindow::OnSize);
    OnMessage(WM_DESTROY, &TimelineWindow::OnDestroy);
    OnMessage(WM_PAINT, &TimelineWindow::OnPaint);
    OnMessage(WM_PRINTCLIENT, &TimelineWindow::OnPrintClient);
    // Paint fills the whole window itself, so erasing it first would only make it flicker.
    OnMessage(WM_ERASEBKGND, &TimelineWindow::Ignore);
    OnMessage(WM_SETFOCUS, &TimelineWindow::Ignore); // a dialog would pass the focus to a button

    OnMessage(UWM_PROJECT_CHANGED, &TimelineWindow::OnProjectChanged);
    OnMessage(UWM_HISTORY_AMENDED, &TimelineWindow::OnHistoryAmended);
    OnMessage(UWM_SELECTION_CHANGED, &TimelineWindow::OnSelectionChanged);
    OnMessage(UWM_POSITION_CHANGED, &TimelineWindow::FollowPlayHead);
    OnMessage(UWM_RENDER_POSITION, &TimelineWindow::OnRenderPosition);
    OnMessage(UWM_MEDIA_DROP, &TimelineWindow::OnMediaDrop);
    OnMessage(UWM_SAVE_REPORT, &TimelineWindow::OnSaveReport);

    // Buttons and menu items send the id of their command, so one handler serves the whole table.
    for (const TimelineCommand& command : TimelineCommandTable())
        OnCommandRange(command.id, command.id, &TimelineWindow::Run);

    OnMessage(WM_LBUTTONDOWN, &TimelineWindow::OnLButtonDown);
    OnMessage(WM_LBUTTONUP, &TimelineWindow::OnLButtonUp);
    OnMessage(WM_LBUTTONDBLCLK, &TimelineWindow::OnDoubleClick);
    OnMessage(WM_RBUTTONDOWN, &TimelineWindow::OnRButtonDown);
    // The second of two quick right clicks arrives as a double click and not as another
    // button-down message.
    OnMessage(WM_RBUTTONDBLCLK, &TimelineWindow::OnRButtonDown);
    OnMessage(WM_RBUTTONUP, &TimelineWindow::OnRButtonUp);
    OnMessage(WM_MOUSEMOVE, &TimelineWindow::OnMouseMove);
    OnMessage(WM_MOUSELEAVE, &TimelineWindow::OnMouseLeave);
    // When another window takes the mouse capture, the button-up message may never arrive here, so
    // the grip ends now.
    OnMessage(WM_CAPTURECHANGED, &TimelineWindow::EndGrip);
    OnMessage(WM_TIMER, &TimelineWindow::OnTimer);
    OnMessage(WM_SETCURSOR, &TimelineWindow::OnSetCursor);

    OnMessage(WM_HSCROLL, &TimelineWindow::OnHScroll);
    OnMessage(WM_VSCROLL, &TimelineWindow::OnVScroll);
    OnMessage(WM_MOUSEWHEEL, &TimelineWindow::OnMouseWheel);
    OnMessage(UWM_SLIDER_POSITION, &TimelineWindow::OnZoomSlider);
}

TimelineWindow::~TimelineWindow()
{
    Destroy(); // while the members that handle its last messages exist
}

// The controls must exist before OnSize, which returns early without them, and the layout needs
// the content before Refresh reads the scroll range. The result false keeps the dialog manager
// from setting the focus.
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
    // Messages about the size can arrive before OnInitDialog has created the controls. The
    // vertical bar is created last, so if it exists, the others do too.
    if (!vScrollBar.Exists() || ClientRect().IsEmpty()) return;
    // Scale(96) is the resolution of the window, for example 144 at 150%. The layout must know the
    // size first, because the controls are placed by its rectangles.
    layout.SetSize(ClientRect().Size(), Scale(96));
    toolbar.Place(layout);
    hScrollBar.Move(layout.HorizontalBar());
    vScrollBar.Move(layout.VerticalBar());
    Refresh();
}

// To be called after each change of the layout, the selection or anything else that decides which
// commands are possible. It only reads the layout, so the change itself must come first.
void TimelineWindow::Refresh()
{
    SyncScrollBars();
    toolbar.ShowZoom(layout.ZoomLevel());
    toolbar.EnableButtons([this](int command) { return IsPossible(command); });
    Invalidate();
}

// Painting.

void TimelineWindow::OnPaint()
{
    Paint(CPaintDC(*this));
}

// Paints the background of the toolbar's controls.
LRESULT TimelineWindow::OnPrintClient(WPARAM wParam, LPARAM)
{
    toolbar.Paint(CDC(HDC(wParam)), layout);
    return 0;
}

// If the window is hidden or has been scrolled, the other clips need no thumbnails now.
void TimelineWindow::OnThumbnail()
{
    rows.ForgetRequests();
    Invalidate();
}

void TimelineWindow::Paint(const CDC& dc)
{
    const ProjectContent& content = dragged ? dragged->content : project.Content();
    // The scene holds references to both objects, so they must live as long as it does. Without a
    // drag, both describe the same sequence.
    SoundSync soundSync(content.sequence), soundSyncBefore(project.GetCurrentSequence());
    const TimelineScene scene{.layout = layout,
                              .content = content,
                              .soundSync = soundSync,
                              .soundSyncBefore = soundSyncBefore,
                              .effects = effects,
                              .currentTrack = project.CurrentTrackIndex(),
                              .selection = dragged ? dragged->element : project.Selection(),
                              .cutItem = dragged ? Element{} : commands.CutItem(),
                              .marks = dragged ? std::nullopt : commands.SelectedPart(),
                              .playPositionMs = shownPositionMs,
                              .tipMs = tipMs,
                              .dragOutline = dragged ? dragged->outline : CRect(),
                              .colors = CurrentTimelineColors()};
    SetBkMode(dc, TRANSPARENT);
    dc.FillSolidRect(ClientRect(), scene.colors.ground);
    toolbar.Paint(dc, layout);
    // Later calls paint over earlier ones: the labels of waiting files cover the clips, and the
    // ruler comes last.
    rows.DrawRows(dc, scene);
    PaintDrops(dc, scene);
    DrawRuler(dc, scene);
}

// Shows which files are being read and where they will be, unless that only takes a moment.
void TimelineWindow::PaintDrops(const CDC& dc, const TimelineScene& scene) const
{
    // A file may wait at a place that is scrolled out, and its label would otherwise cover what is
    // beside the tracks.
    const ClipGuard clip(dc, layout.TrackArea());
    for (const MediaDrop& drop : drops.Waiting()) {
        const int track = commands.TrackFor(ClassifyMediaFile(drop.path), TrackOf(drop));
        // Without a suitable track there is no row for the label. A file dropped less than
        // DropPeriod ago is left out too.
        if (track < 0 || GetTickCount64() - drop.droppedAt < DropPeriod) continue;
        const CString text = "Loading " + GetFileNameOfPath(drop.path) + " ...";
        const CRect row = layout.Row(track);
        // The text is centred, so the additional 16 pixels at 100% leave 8 on each side.
        const int left = layout.XOf(drop.positionMs), width = dc.TextSize(text).cx + layout.Scale(16);
        const CRect label(left, row.top, left + width, row.bottom - 1);
        dc.FillSolidRect(label, scene.colors.currentHeader);
        dc.FrameRect(label, scene.colors.accent);
        SetTextColor(dc, scene.colors.text);
        // Without DT_NOPREFIX, an "&" in a file name would turn into an underline.
        dc.DrawText(text, label, DT_CENTER | DT_VCENTER | DT_SINGLELINE | DT_NOPREFIX);
    }
}

// Notices of the project.

LRESULT TimelineWindow::OnProjectChanged(WPARAM, LPARAM replaced)
{
    // The dragged element may have been replaced.
    if (grip == Grip::Element) EndGrip();
    // Another project has taken the place of the old one, so nothing that belongs to the old one
    // may stay: waiting files, the state of the commands, pictures, zoom and scroll position. This
    // comes before the commands and the layout take over the new content.
    if (replaced) {
        drops.Cancel();
        commands.Reset();
        rows.ForgetPictures();
        layout.SetZoomLevel(TimelineLayout::NormalZoom, 0, 0);
        layout.ScrollTo({});
    }
    commands.FollowProject();
    layout.SetContent(project.Content());
    Refresh();
    return 0;
}

// The parameter is the address of an edit that is read during this call, so the message must be
// sent and not posted.
LRESULT TimelineWindow::OnHistoryAmended(WPARAM, LPARAM change)
{
    commands.AmendClipboard(*reinterpret_cast<const TimelineProject::Edit*>(change));
    return 0;
}

// ShowRow does nothing if no track is current. Refresh is needed even if nothing scrolls, since
// the selection decides which buttons are enabled.
void TimelineWindow::OnSelectionChanged()
{
    commands.FollowSelection();
    ShowRow(project.CurrentTrackIndex());
    Refresh();
}

LRESULT TimelineWindow::OnMediaDrop(WPARAM, LPARAM payload)
{
    const CString& path = reinterpret_cast<const MediaDropPayload*>(payload)->path;
    // The track, the position and the state of the project are taken now, because the user can go
    // on working while the file is read.
    drops.Add({path, project.CurrentTrackIndex(), project.PlayPosition(), project.Snapshot()});
    // From here on, Undo cancels this file as long as no edit follows.
    stepBeforeEdits = project.LastStep();
    // If the timer is already running, this starts its period again.
    SetTimer(*this, DropTimer, DropPeriod, nullptr);
    Refresh();
    return TRUE;
}

// During a recording, the message would be visible in it. And a moved folder changes the project, so that the
// answer to an open question would no longer fit.
void TimelineWindow::OnSaveReport()
{
    // The report isn't taken here, so it stays with the project.
    if (!IsWindowVisible(GetAncestor(*this, GA_ROOT))) return;
    // Tries again later instead of interrupting the user. The report stays with the project until
    // then.
    if (IsUserAtWork(*this)) {
        SetTimer(*this, ReportTimer, ReportPeriod, nullptr);
        return;
    }
    project.FollowMovedFolder();
    // The message box handles messages while it is open, so the report is taken before it opens.
    if (const CString report = project.TakeSaveReport(); !report.empty()) AfxMessageBox(report);
}

// Commands.

// Selects what is at the play-head on the current track. Without a mouse, elements that are covered or fill
// only a part of the row can't be reached otherwise, so Enter selects one after the other.
void TimelineWindow::SelectAtPlayHead(CPoint point, bool next)
{
    const ProjectContent& content = project.Content();
    const int track = project.CurrentTrackIndex();
    std::vector<Element> there = ElementsOfRow(layout, content, track, {});
    // Keeps what crosses the play-head at any height. The right edge doesn't count: if one clip
    // covers 100 to 200 and the next 200 to 300, only the second is found at 200.
    std::erase_if(there, [&](const Element& element) {
        const CRect rect = layout.ElementRect(content, element, track);
        return point.x < rect.left || point.x >= rect.right;
    });
    const auto selected = std::ranges::find(there, project.Selection());
    if (selected == there.end()) {
        // Over a gap, an effect isn't at the point, which is in the middle of the row.
        if (there.empty() || ElementAt(point)) return SelectAtPoint(point);
        return Select(there.front(), track);
    }
    // With A, B and C at the play-head and B selected, Enter selects C, and the next time A. The
    // menu key keeps B, so that the menu is about the element the user has chosen.
    Select(!next ? *selected : selected + 1 == there.end() ? there.front() : selected[1], track);
}

// While the timeline itself has the focus, the up and down keys choose a track, Enter selects what is at the
// play-head, and the menu key or Shift+F10 opens its menu.
bool TimelineWindow::PreTranslateMessage(MSG& message)
{
    const int track = project.CurrentTrackIndex();
    if (message.hwnd == *this && grip == Grip::None && track >= 0) {
        // Windows reports F10 as a system key, hence the other message.
        const bool isMenuKey =
            (message.message == WM_KEYDOWN && message.wParam == VK_APPS) ||
            (message.message == WM_SYSKEYDOWN && message.wParam == VK_F10 && GetKeyState(VK_SHIFT) < 0);
        CPoint point(layout.XOf(shownPositionMs), layout.Row(track).Center().y);
        if (isMenuKey || (message.message == WM_KEYDOWN && message.wParam == VK_RETURN)) {
            SelectAtPlayHead(point, !isMenuKey);
            // Only now, because SelectAtPlayHead needs the point in coordinates of the window,
            // while the menu needs those of the screen.
            ClientToScreen(*this, &point);
            if (isMenuKey) ShowMenu(IDR_COMMON_EDIT, point);
            return true;
        }
        // Down gives track + 1 and up gives track - 1. For other keys, next stays equal to track
        // and the code below handles them.
        const int next = track + (message.wParam == VK_DOWN) - (message.wParam == VK_UP);
        if (message.message == WM_KEYDOWN && next != track) {
            // Beyond the first or last track nothing is selected, but the key counts as handled.
            // Otherwise the dialog would use it to move the focus to a control.
            if (project.GetCurrentSequence().GetTrack(next)) project.SelectTrack(next);
            return true;
        }
    }
    if (message.message != WM_KEYDOWN) return false;
    // A key that is held down runs its command only once. Its repetitions still count as handled,
    // as do the keys of commands during a drag.
    const bool repeated = HIWORD(message.lParam) & KF_REPEAT;
    const TimelineCommand* const command = FindTimelineCommandOfKey(int(message.wParam));
    if (message.wParam == VK_ESCAPE && grip != Grip::None)
        EndGrip();
    else if (!command)
        return false;
    else if (!repeated && grip == Grip::None)
        Run(command->id);
    return true;
}

// An unknown id only leads to a Refresh. This doesn't ask IsPossible, so the function of a command
// can't take the answer for granted.
void TimelineWindow::Run(int command)
{
    if (const TimelineCommand* const found = FindTimelineCommand(command)) found->run(*this);
    Refresh();
}

// A command without a condition is always possible, and an id that isn't in the table never is.
bool TimelineWindow::IsPossible(int command) const
{
    const TimelineCommand* const found = FindTimelineCommand(command);
    return found && (!found->isPossible || found->isPossible(*this));
}

void TimelineWindow::Undo()
{
    // If the last step was 7 when a file was dropped and still is, Undo cancels the file. After an
    // edit it is 8, so the edit is undone first. If no file waits, CancelLast returns false and
    // the project goes back a step.
    if (stepBeforeEdits != project.LastStep() || !drops.CancelLast()) project.Undo();
}

// Both limits are valid levels. The argument is negative for zooming out.
bool TimelineWindow::CanZoomBy(int levels) const
{
    const int level = layout.ZoomLevel() + levels;
    return level >= TimelineLayout::LowestZoom && level <= TimelineLayout::HighestZoom;
}

void TimelineWindow::ShowMenu(int menuId, CPoint screenPoint)
{
    SkinMenu menu(menuId);
    // The menu asks the same question as the tool bar, so the two agree.
    menu.EnableCommands([this](int command) { return IsPossible(command); });
    if (project.GetCurrentTrack() && project.GetCurrentTrack()->locked)
        CheckMenuItem(menu, ID_TRACK_LOCK, MF_CHECKED);
    menu.Track(*this, screenPoint);
}

CBitmap TimelineWindow::CaptureTracks() const
{
    CRect area = layout.TrackArea();
    // The rectangle is converted as two points. The null pointer stands for the screen, whose
    // coordinates the capture needs.
    MapWindowPoints(*this, nullptr, reinterpret_cast<POINT*>(&area), 2);
    return CaptureScreenRect(area);
}
