#include "editor/timeline/timelinetoolbar.h"

#include "editor/resource.h"
#include "editor/timeline/timelinecolors.h"
#include "editor/tips.h"
#include "framework/resources.h"

namespace {

struct Tool
{
    int command, picture;
    bool startsGroup = false;
};

constexpr Tool Tools[]{
    {IDC_TOOL_CUT, IDB_CUT},
    {IDC_TOOL_DELETE, IDB_DELETE},
    {IDC_TOOL_COPY, IDB_COPY},
    {IDC_TOOL_PASTE, IDB_PASTE},
    {IDC_TOOL_SPLIT, IDB_SPLIT},
    {IDC_TOOL_MARK_IN, IDB_MARK_IN, true},
    {IDC_TOOL_MARK_OUT, IDB_MARK_OUT},
    {IDC_TOOL_UNDO, IDB_UNDO, true},
    {IDC_TOOL_REDO, IDB_REDO},
    {IDC_TOOL_ADD_MARKER, IDB_ADD_MARKER, true},
    {IDC_TOOL_PROPERTIES, IDB_PROPERTIES},
    {IDC_TOOL_ZOOM_OUT, IDB_ZOOM_OUT},
    {IDC_TOOL_ZOOM_IN, IDB_ZOOM_IN},
};

// Unscaled pixels.
constexpr int PictureSize = 20, Margin = 4, Gap = 3, GroupGap = 13, SliderWidth = 120, SliderHeight = 16;

} // namespace

void TimelineToolbar::Create(CWnd& parent)
{
    ToolButton& corner = Button(IDC_TOOL_TRACKS);
    corner.labelPlace = ToolButton::Beside;
    corner.dropArrow = true;
    corner.Create(parent, IDC_TOOL_TRACKS, LoadText(IDS_TRACKS));
    corner.LoadPicture(IDB_TRACKS, PictureSize);
    corner.Send(WM_SETFONT, WPARAM(parent.GetFont()));

    const Tips tips("tmltips");
    for (size_t i = 0; i < buttons.size(); ++i) buttons[i].tip = tips[i];
    for (const Tool& tool : Tools) {
        ToolButton& button = Button(tool.command);
        button.Create(parent, tool.command, button.tip);
        button.LoadPicture(tool.picture, PictureSize);
    }

    zoomSlider.Create({.className = TRACKBAR_CLASSW,
                       .style = WS_CHILD | WS_VISIBLE | TBS_BOTH | TBS_NOTICKS,
                       .rect{0, 0, parent.Scale(SliderWidth), parent.Scale(SliderHeight)},
                       .parent = parent,
                       .id = IDC_TOOL_ZOOM});
    zoomSlider.SetRange(TimelineLayout::LowestZoom, TimelineLayout::HighestZoom);
    zoomSlider.Send(TBM_SETPAGESIZE, 0, 1);
    zoomSlider.CreateThumb(IDB_SLIDER_THUMB, 6, 12);
}

void TimelineToolbar::Place(const TimelineLayout& layout)
{
    const CRect strip = layout.Toolbar().Shrunk(layout.Scale(Margin));
    const int side = strip.Height(), step = side + layout.Scale(Gap);
    const int slider = layout.Scale(SliderWidth);
    int x = layout.Ruler().left;
    Button(IDC_TOOL_TRACKS).Move(CRect(strip.left, strip.top, x - strip.left, strip.bottom));
    x += strip.left;
    for (const Tool& tool : Tools) {
        if (tool.startsGroup) x += layout.Scale(GroupGap - Gap);
        if (tool.command == IDC_TOOL_ZOOM_OUT) x = std::max<int>(x, strip.right - 2 * step - slider);
        if (tool.command == IDC_TOOL_ZOOM_IN) {
            const int height = layout.Scale(SliderHeight);
            zoomSlider.Move(CRect(CPoint(x, strip.Center().y - height / 2), CSize(slider, height)));
            x += slider + layout.Scale(Gap);
        }
        Button(tool.command).Move(CRect(CPoint(x, strip.top), CSize(side, side)));
        x += step;
    }
}

void TimelineToolbar::Paint(const CDC& dc, const TimelineLayout& layout) const
{
    const TimelineColors colors;
    const CRect strip = layout.Toolbar();
    dc.FillSolidRect(strip, colors.toolbar);
    dc.FillSolidRect(CRect(strip.left, strip.bottom - 1, strip.right, strip.bottom), colors.line);
    const auto divide = [&](int x) {
        dc.FillSolidRect(CRect(x, strip.top, x + 1, strip.bottom).Shrunk(0, layout.Scale(9)), colors.tick);
    };
    divide(layout.Ruler().left - 1);
    for (const Tool& tool : Tools)
        if (tool.startsGroup)
            divide(buttons[tool.command - IDC_TOOL_TRACKS].RectInParent().left - layout.Scale(GroupGap) / 2 -
                   1);
}

void TimelineToolbar::ShowZoom(int level)
{
    if (zoomSlider.Position() != level) zoomSlider.SetPosition(level);
}
