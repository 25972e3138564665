/*
 * Lays out and paints a band of buttons and text at the top of a window. Create makes the buttons
 * as children of that window, Arrange places them from both ends of the band, and Paint writes the
 * names of the product and the project into the room between. Paint takes its positions from the
 * buttons, so Create and Arrange must come first, and Arrange again whenever the band changes.
 */
#include "editor/app/titlebar.h"

#include "editor/app/resource.h"
#include "editor/places.h"
#include "editor/resource.h"
#include "editor/tips.h"
#include "framework/font.h"
#include "framework/resources.h"
#include "skin/painting/gradient.h"
#include "skin/painting/shades.h"
#include "skin/skinhost.h"

namespace {

// tipLine is an index into the loaded tips and needn't follow the order of the buttons.
struct Button
{
    int command, picture, tipLine;
};
// They are placed from the right edge inwards in this order. ArrangeFromRight relies on the
// maximize button being at index 1.
constexpr Button WindowButtons[]{
    {ID_EXIT, IDB_CLOSE_WINDOW, 0}, {ID_MAXIMIZE, IDB_MAXIMIZE, 1}, {ID_MINIMIZE, IDB_MINIMIZE, 2}};
constexpr Button Tools[]{{ID_NEW_PROJECT, IDB_NEW_PROJECT, 3},   {ID_OPEN_PROJECT, IDB_OPEN_PROJECT, 4},
                         {ID_SAVE_PROJECT, IDB_SAVE_PROJECT, 5}, {ID_HELP_MENU, IDB_HELP, 7},
                         {ID_SUPPORT, IDB_SUPPORT, 6},           {ID_UPDATE_CHECK, IDB_UPDATE_CHECK, 8}};
constexpr size_t ToolsInGroup = 3;

constexpr int Margin = 6, ButtonSize = 34, ProgramWidth = 56, Gap = 2, GroupGap = 17, TextGap = 30;
constexpr Gradient ProduceColors{RGB(92, 104, 246), RGB(124, 62, 226)};

} // namespace

void TitleBar::Create()
{
    const Tips tips("maintips");
    const auto create = [&](ToolButton& button, const Button& entry, int size) {
        button.tip = tips[entry.tipLine];
        button.Create(window, entry.command, button.tip);
        button.LoadPicture(entry.picture, size);
    };
    for (size_t i = 0; i < tools.size(); ++i) create(tools[i], Tools[i], 24);
    for (size_t i = 0; i < windowButtons.size(); ++i) create(windowButtons[i], WindowButtons[i], 16);

    programButton.tip = LoadText(IDS_TIP_MAIN_MENU);
    programButton.Create(window, ID_MAIN_MENU, programButton.tip);
    programButton.LoadPicture(IDB_PROGRAM_BUTTON, 32);
    programButton.dropArrow = true;

    produceButton.Create(window, ID_PRODUCE_MENU, "Produce");
    produceButton.LoadPicture(IDB_PRODUCE, 24);
    produceButton.labelPlace = ToolButton::Beside;
    produceButton.plate = ProduceColors;
    produceButton.dropArrow = true;
}

void TitleBar::Arrange(const CRect& rect)
{
    band = rect;
    ArrangeTools();
    ArrangeFromRight();
}

void TitleBar::ArrangeTools()
{
    const CRect row = band.Shrunk(window.Scale(Margin), window.Scale(4));
    programButton.Move(CRect(row.TopLeft(), CSize(window.Scale(ProgramWidth), row.Height())));
    const int size = window.Scale(ButtonSize);
    int left = programButton.RectInParent().right;
    for (size_t i = 0; i < tools.size(); ++i) {
        // Tools 0 and 3 begin a group and get the wide gap before them, the others the narrow one.
        left += window.Scale(i % ToolsInGroup == 0 ? GroupGap : Gap);
        tools[i].Move(CRect({left, int(band.Center().y) - size / 2}, {size, size}));
        left += size;
    }
}

void TitleBar::ArrangeFromRight()
{
    const int size = window.Scale(ButtonSize), top = band.Center().y - size / 2;
    int right = band.right - window.Scale(Margin);
    for (ToolButton& button : windowButtons) {
        button.Move(CRect(right - size, top, right, top + size));
        button.Send(WM_MOUSELEAVE); // the window has moved away from the mouse
        right -= size + window.Scale(Gap);
    }
    // The picture follows the state of the window at this moment, so the bar must be arranged
    // again after the window is maximized or restored.
    windowButtons[1].LoadPicture(IsZoomed(window) ? IDB_RESTORE : IDB_MAXIMIZE, 16);
    right -= window.Scale(GroupGap);
    produceButton.Move(CRect(right - produceButton.WidthWithLabel(), top, right, top + size));
}

void TitleBar::Paint(const CDC& dc, const Gradient& colors, const CString& projectName) const
{
    const SkinLook& look = SkinHost::Get().Look();
    FillGradient(dc, band, colors);
    // Text and lines are matched to the middle colour of the gradient, as they lie around the
    // centre of the band.
    const COLORREF ground = Mix(colors.top, colors.bottom, 0.5);
    const COLORREF textColor = Readable(look.titleColor, ground);
    for (size_t i = 0; i < tools.size(); i += ToolsInGroup) {
        const CRect tool = tools[i].RectInParent().Shrunk(0, window.Scale(6));
        // Puts the line into the middle of the gap before the group. Without scaling it starts 9
        // pixels left of the tool, which leaves 8 of the 17 pixels on either side.
        const int left = tool.left - window.Scale(GroupGap + 1) / 2;
        dc.FillSolidRect(CRect(left, tool.top, left + 1, tool.bottom), Mix(ground, textColor, 0.18));
    }

    const int gap = window.Scale(TextGap);
    CRect room(tools.back().RectInParent().right + gap, band.top, produceButton.RectInParent().left - gap,
               band.bottom);
    constexpr UINT format = DT_SINGLELINE | DT_VCENTER | DT_END_ELLIPSIS | DT_NOPREFIX;
    SetBkMode(dc, TRANSPARENT);
    {
        // The font is declared before the guard, so the guard puts the former font back before
        // this one is deleted. The block ends here so that the project name is drawn in the former
        // font.
        const CFont bold = MakeFont({.points = 10, .weight = FW_SEMIBOLD}, int(GetDpiForWindow(window)));
        const SelectGuard font(dc, bold);
        SetTextColor(dc, textColor);
        dc.DrawText(Places().productName, room, format);
        room.left += dc.TextSize(Places().productName).cx + gap;
    }
    const CString project = LoadText(IDS_PROJECT_PREFIX) + projectName;
    // Centres the project name in the band, but never over the product name. With the centre at
    // 600 and a text 200 wide it starts at 500, or at 540 if the room only begins there.
    room.left = std::max(room.left, band.Center().x - dc.TextSize(project).cx / 2);
    SetTextColor(dc, Mix(textColor, ground, 0.2));
    // In a narrow window no room may be left, and the name is then omitted.
    if (!room.IsEmpty()) dc.DrawText(project, room, format);
}

CPoint TitleBar::DropPoint(int command) const
{
    // The command must belong to a button of this bar, because the child window found is taken for
    // a ToolButton without a check.
    return static_cast<const ToolButton*>(CWnd::FromHandle(window.Item(command)))->DropPoint();
}
