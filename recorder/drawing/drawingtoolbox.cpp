/*
 * Lets the user choose the tool, colour and width with buttons, and writes the choice straight
 * into a style that belongs to the caller. A button's place in its group is also the index into
 * the table of that group, so both must have the same length and order. One handler serves all
 * these buttons and then marks the chosen ones again.
 */
#include "recorder/drawing/drawingtoolbox.h"

#include "recorder/drawing/resource.h"
#include "recorder/resource.h"
#include "skin/painting/smooth.h"

namespace {

// The order must be that of DrawingStyle::Tool, because Choose turns a button's index into this
// enum.
constexpr int ToolPictures[] = {IDB_PEN, IDB_LINE, IDB_RECTANGLE, IDB_ELLIPSE, IDB_ARROW};
constexpr COLORREF Colors[] = {DrawingStyle().color, RGB(255, 205, 0), RGB(30, 185, 70),
                               RGB(30, 110, 245),    RGB(0, 0, 0),     RGB(255, 255, 255)};
constexpr int Widths[] = {2, DrawingStyle().width, 10};
constexpr int PictureSize = 22, SwatchSize = 16, Gap = 12;
constexpr COLORREF DotColor = RGB(235, 235, 235);

// Draws the dot enlarged, so that it is smooth and stays sharp on high-resolution screens.
ImagePtr Dot(int diameter, COLORREF color)
{
    constexpr int zoom = 4, side = zoom * PictureSize;
    auto picture = std::make_unique<Gdiplus::Bitmap>(side, side, PixelFormat32bppARGB);
    const Gdiplus::SolidBrush brush(Opaque(color));
    // For a dot of 16, the picture is 88 wide and the circle 64, so it begins at 12.
    const int corner = (side - zoom * diameter) / 2;
    Gdiplus::Graphics(picture.get()).FillEllipse(&brush, corner, corner, zoom * diameter, zoom * diameter);
    return picture;
}

} // namespace

DrawingToolbox::DrawingToolbox(DrawingStyle& style, std::function<void()> clear)
    : SkinDialog(IDD_DRAWING_TOOLBOX), style(style), clear(std::move(clear))
{
    title = "Screen drawing";
    showBottomBand = false;
    hideOnClose = true;
    for (int i = 0; i < std::ssize(tools); ++i) Control(IDC_DRAWING_TOOL + i, tools[i]);
    for (int i = 0; i < std::ssize(colors); ++i) Control(IDC_DRAWING_COLOR + i, colors[i]);
    for (int i = 0; i < std::ssize(widths); ++i) Control(IDC_DRAWING_WIDTH + i, widths[i]);
    Control(IDC_CLEAR_DRAWING, clearButton);
    // The range ends before the clear button, whose id follows the last width.
    OnCommandRange(IDC_DRAWING_TOOL, IDC_CLEAR_DRAWING - 1, &DrawingToolbox::Choose);
    OnCommand(IDC_CLEAR_DRAWING, &DrawingToolbox::Clear);
}

bool DrawingToolbox::OnInitDialog()
{
    SkinDialog::OnInitDialog();
    for (size_t i = 0; i < tools.size(); ++i) tools[i].LoadPicture(ToolPictures[i], PictureSize);
    for (size_t i = 0; i < colors.size(); ++i) colors[i].SetPicture(Dot(SwatchSize, Colors[i]), PictureSize);
    for (size_t i = 0; i < widths.size(); ++i)
        widths[i].SetPicture(Dot(Widths[i] + 2, DotColor), PictureSize);
    clearButton.LoadPicture(IDB_CLEAR, PictureSize);
    clearButton.labelPlace = ToolButton::Beside;
    ShowStyle();
    return false;
}

void DrawingToolbox::PlaceAt(const CRect& area)
{
    MONITORINFO monitor{sizeof monitor};
    GetMonitorInfoW(MonitorFromRect(&area, MONITOR_DEFAULTTONEAREST), &monitor);
    const CRect room = monitor.rcWork;
    const CSize size = WindowRect().Size();
    const int gap = Scale(Gap), above = area.top - gap - size.cy, below = area.bottom + gap;
    // With a gap of 12, a height of 200 and a work area that begins at 0, an area with its top at
    // 300 gets the toolbox at 88. If there is no room above or below, the toolbox goes inside, a
    // gap below the top.
    const int top = above >= room.top                ? above
                    : below + size.cy <= room.bottom ? below
                                                     : int(std::max(area.top, room.top)) + gap;
    // The left edge is limited last, so it stays visible even if the toolbox is wider than the
    // work area.
    const int left = std::max(room.left, std::min(area.Center().x - size.cx / 2, room.right - size.cx));
    Move(CRect(CPoint(left, top), size));
}

void DrawingToolbox::Choose(int id)
{
    // The tests must go from the highest ids to the lowest. For example, 21507 is below the widths
    // and gives colour 1.
    if (id >= IDC_DRAWING_WIDTH)
        style.width = Widths[id - IDC_DRAWING_WIDTH];
    else if (id >= IDC_DRAWING_COLOR)
        style.color = Colors[id - IDC_DRAWING_COLOR];
    else
        style.tool = DrawingStyle::Tool(id - IDC_DRAWING_TOOL);
    ShowStyle();
}

void DrawingToolbox::ShowStyle()
{
    for (size_t i = 0; i < tools.size(); ++i) tools[i].SetChosen(i == style.tool);
    for (size_t i = 0; i < colors.size(); ++i) colors[i].SetChosen(Colors[i] == style.color);
    for (size_t i = 0; i < widths.size(); ++i) widths[i].SetChosen(Widths[i] == style.width);
}
