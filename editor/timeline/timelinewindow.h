// The timeline with its tool bar, the ruler and a row for each track. It gets the project's notifications and
// updates itself. Mouse handling is in timelinemouse.cpp, and scrolling and zooming are in
// timelinescrolling.cpp.
#pragma once

#include "editor/timeline/mediadrops.h"
#include "editor/timeline/resource.h"
#include "editor/timeline/rowpainter.h"
#include "editor/timeline/timelinecommands.h"
#include "editor/timeline/timelinedrag.h"
#include "editor/timeline/timelinetoolbar.h"
#include "framework/dialog.h"
#include "skin/controls/skinscrollbar.h"

class TimelineWindow : public CDialog
{
public:
    // Call Create(parent) to create the window.
    TimelineWindow(TimelineProject& project, const DrawingLibraries& libraries);
    ~TimelineWindow() override;

    const TimelineLayout& Layout() const { return layout; }

    // Runs a command from commandtable.cpp. Unknown ids do nothing.
    void Run(int command);
    bool IsPossible(int command) const;

    // The commands use these members.
    TimelineProject& project;
    TimelineCommands commands;
    void ZoomBy(int levels) { ApplyZoom(layout.ZoomLevel() + levels); }
    bool CanZoomBy(int levels) const;
    // Returns whether a dropped file will still change the project.
    bool IsLoading() const { return !drops.Waiting().empty(); }
    // Takes back a clip that is being loaded, unless the user has edited the project since then.
    void Undo();
    bool CanUndo() const { return project.CanUndo() || IsLoading(); }
    void ShowTrackMenu() { ShowMenu(IDR_TRACK_MAN, toolbar.TrackMenuPoint()); }

    // Only tests and unused code call these.

    // Returns whether a dropped file is still being read.
    bool IsImporting() const { return drops.IsBusy(); }
    // Returns what the screen shows of the tracks, without their headers.
    CBitmap CaptureTracks() const;

private:
    static constexpr UINT_PTR DragTimer = 300, DropTimer = 301, ReportTimer = 302;
    static constexpr UINT DropPeriod = 400; // milliseconds until a waiting file is shown
    static constexpr UINT ReportPeriod = 300;

    // What the user is dragging.
    enum class Grip
    {
        None,
        PlayHead,
        MarkIn,
        MarkOut,
        Element
    };

    bool OnInitDialog() override;
    void OnOK() override {}
    void OnCancel() override {}
    bool PreTranslateMessage(MSG& message) override;
    void OnSize();
    void OnDestroy();
    void OnPaint();
    LRESULT OnPrintClient(WPARAM wParam, LPARAM);
    void OnThumbnail();
    void Paint(const CDC& dc);
    void PaintDrops(const CDC& dc, const TimelineScene& scene) const;
    // Returns where the track of a dropped file is now, or -1 if it doesn't exist any more.
    int TrackOf(const MediaDrop& drop) const
    {
        return project.Content().FindTrack(drop.track, *drop.content);
    }
    LRESULT Ignore(WPARAM, LPARAM) { return TRUE; }
    void Refresh();

    // The notifications of the project.
    LRESULT OnProjectChanged(WPARAM, LPARAM replaced);
    LRESULT OnHistoryAmended(WPARAM, LPARAM change);
    void OnSelectionChanged();
    LRESULT OnMediaDrop(WPARAM, LPARAM payload);
    void OnSaveReport();

    void SelectAtPlayHead(CPoint point, bool next);
    void ShowMenu(int menuId, CPoint screenPoint);

    // Mouse handling.
    Grip HandleAt(CPoint point) const;
    Element ElementAt(CPoint point) const;
    bool IsOnEndHandle(const Element& element, CPoint point) const;
    bool CanDrag(const Element& element, CPoint point) const;
    void SelectAtPoint(CPoint point);
    void Select(Element element, int track);
    void BeginGrip(Grip taken, CPoint point);
    void OnLButtonDown(UINT, CPoint point);
    void OnRButtonDown(UINT, CPoint point);
    void OnDoubleClick(UINT keys, CPoint point);
    void OnMouseMove(UINT, CPoint point);
    void DragTo(CPoint point);
    std::optional<int64_t> CutAt(int x, int reach) const;
    void DragElementTo(CPoint point);
    LRESULT OnTimer(WPARAM timer, LPARAM);
    void OnDragTimer();
    void OnLButtonUp(UINT, CPoint);
    void OnRButtonUp(UINT, CPoint point);
    void FinishDrag();
    void EndGrip();
    void Hover(CPoint point);
    void OnMouseLeave() { Hover({-1, -1}); }
    LRESULT OnSetCursor(WPARAM window, LPARAM);

    // Scrolling, zooming and the play position.
    void CreateScrollBars();
    void SyncScrollBars();
    void ScrollBy(int x, int y);
    LRESULT OnHScroll(WPARAM step, LPARAM control);
    LRESULT OnVScroll(WPARAM step, LPARAM);
    LRESULT OnMouseWheel(WPARAM wParam, LPARAM lParam);
    LRESULT OnZoomSlider(WPARAM, LPARAM level);
    void ApplyZoom(int level);
    void ShowRow(int track);
    void OnRenderPosition();
    void FollowPlayHead();

    const std::vector<LibraryEntry>& effects;
    TimelineLayout layout;
    TimelineToolbar toolbar;
    SkinHScrollBar hScrollBar;
    SkinVScrollBar vScrollBar;
    std::optional<TooltipPopup> markerTip;

    Grip grip = Grip::None;
    CPoint pressPoint, mousePoint;
    TimelineDrag drag;
    // The result of the current drag. It is set when the mouse has moved far enough.
    struct Dragged
    {
        ProjectContent content;
        Element element;
        CRect outline;
    };
    std::optional<Dragged> dragged;
    std::optional<int64_t> tipMs;
    Element hoveredMarker;
    int zoomTurn = 0; // of the mouse wheel since the last change of the zoom level
    int64_t shownPositionMs = 0;

    uint64_t stepBeforeEdits = 0; // the last one when a file was dropped or added

    // Declared last, because their worker threads post to the window and must end first.
    RowPainter rows;
    MediaDrops drops;
};
