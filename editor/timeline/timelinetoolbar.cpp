/*
 * Builds the tool bar from the command table: a command with a picture gets a button, and the zoom
 * slider goes in front of the zoom-in button. Create must run first, since the other methods work
 * on the controls it makes. Place then lays them out in the order of the table, and Paint takes
 * its dividing lines from the places of the buttons, so they fit only after Place.
 */
#include "editor/timeline/timelinetoolbar.h"

#include <ranges>

#include "editor/resource.h"
#include "editor/timeline/chosencolors.h"
#include "editor/timeline/commandtable.h"
#include "editor/timeline/resource.h"
#include "editor/timeline/timelinecolors.h"
#include "editor/tips.h"
#include "framework/resources.h"

namespace {

// A command whose picture is 0 gets no button. Layout and tips need this list, because the map of
// buttons is sorted by id and not by place.
auto CommandsWithButton()
{
    return TimelineCommandTable() | std::views::filter(&TimelineCommand::picture);
}

// At 100% scaling.
constexpr int PictureSize = 20, Margin = 4, Gap = 3, GroupGap = 13, SliderWidth = 120, SliderHeight = 16;

} // namespace

void TimelineToolbar::Create(CWnd& parent)
{
    corner.labelPlace = ToolButton::Beside;
    corner.dropArrow = true;
    corner.Create(parent, IDC_TOOL_TRACKS, LoadText(IDS_TRACKS));
    corner.LoadPicture(IDB_TRACKS, PictureSize);
    corner.Send(WM_SETFONT, WPARAM(parent.GetFont()));

    // The first line belongs to the corner, and the others are in the order of the buttons.
    const Tips tips("tmltips");
    size_t line = 0;
    corner.tip = tips[line];
    for (const TimelineCommand& command : CommandsWithButton()) {
        ToolButton& button = buttons[command.id];
        button.tip = tips[++line];
        button.stepsTwice = command.steps;
        button.Create(parent, command.id, button.tip);
        button.LoadPicture(command.picture, PictureSize);
    }

    zoomSlider.Create({.className = TRACKBAR_CLASSW,
                       .style = WS_CHILD | WS_VISIBLE | TBS_BOTH | TBS_NOTICKS,
                       .rect{0, 0, parent.Scale(SliderWidth), parent.Scale(SliderHeight)},
                       .parent = parent,
                       .id = IDC_TOOL_ZOOM});
    zoomSlider.SetRange(TimelineLayout::LowestZoom, TimelineLayout::HighestZoom);
    // The positions of the slider are the zoom levels themselves, so a page is one level.
    zoomSlider.Send(TBM_SETPAGESIZE, 0, 1);
    zoomSlider.CreateThumb(IDB_SLIDER_THUMB, 6, 12);
}

void TimelineToolbar::Place(const TimelineLayout& layout)
{
    const CRect strip = layout.Toolbar().Shrunk(layout.Scale(Margin));
    const int side = strip.Height(), step = side + layout.Scale(Gap);
    const int slider = layout.Scale(SliderWidth);
    int x = layout.Ruler().left;
    corner.Move(CRect(strip.left, strip.top, x - strip.left, strip.bottom));
    x += strip.left;
    for (const TimelineCommand& command : CommandsWithButton()) {
        // The step after the previous button already contains Gap, so only the rest is added: 3 +
        // 10 = 13 at 100%.
        if (command.startsGroup) x += layout.Scale(GroupGap - Gap);
        // Moves the zoom controls to the right edge, unless the buttons before them need the
        // space. With a side of 28 at 100%, they take 28 + 3 + 120 + 3 + 28 = 182 pixels, which is
        // 2 * 31 + 120.
        if (command.id == IDC_TOOL_ZOOM_OUT) x = std::max<int>(x, strip.right - 2 * step - slider);
        if (command.id == IDC_TOOL_ZOOM_IN) {
            const int height = layout.Scale(SliderHeight);
            zoomSlider.Move(CRect(CPoint(x, strip.Center().y - height / 2), CSize(slider, height)));
            x += slider + layout.Scale(Gap);
        }
        buttons[command.id].Move(CRect(CPoint(x, strip.top), CSize(side, side)));
        x += step;
    }
}

void TimelineToolbar::Paint(const CDC& dc, const TimelineLayout& layout) const
{
    const TimelineColors colors = CurrentTimelineColors();
    const CRect strip = layout.Toolbar();
    dc.FillSolidRect(strip, colors.toolbar);
    dc.FillSolidRect(CRect(strip.left, strip.bottom - 1, strip.right, strip.bottom), colors.line);
    const auto divide = [&](int x) {
        dc.FillSolidRect(CRect(x, strip.top, x + 1, strip.bottom).Shrunk(0, layout.Scale(9)), colors.tick);
    };
    divide(layout.Ruler().left - 1);
    // The line is in the middle of the group gap: at 100%, it is 13 / 2 + 1 = 7 pixels left of the
    // button, with 6 free pixels on each side.
    for (const TimelineCommand& command : CommandsWithButton())
        if (command.startsGroup)
            divide(buttons.at(command.id).RectInParent().left - layout.Scale(GroupGap) / 2 - 1);
}

void TimelineToolbar::EnableButtons(const std::function<bool(int command)>& isPossible)
{
    for (auto& [command, button] : buttons) {
        const bool enable = isPossible(command);
        // A disabled button loses the keyboard, and Tab would skip the whole tool bar.
        if (!enable && GetWindowLongW(button, GWL_STYLE) & WS_TABSTOP) {
            button.ChangeStyle(WS_TABSTOP, 0);
            corner.ChangeStyle(0, WS_TABSTOP);
            // Disabling a window doesn't take the focus from it, and the keys would then go
            // nowhere.
            if (GetFocus() == button) SetFocus(GetParent(button));
        }
        button.Enable(enable);
    }
}

void TimelineToolbar::ShowZoom(int level)
{
    // Refresh calls this after all kinds of changes, so an equal level leaves the slider alone.
    if (zoomSlider.Position() != level) zoomSlider.SetPosition(level);
}
