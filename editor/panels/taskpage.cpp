/*
 * Gives the editor's pages a common frame: a bar with buttons and the title, and below it a
 * content area for the derived page. MenuButton and Tool only collect entries in bar, and
 * OnInitDialog creates the buttons from them, so both have to be called before the window exists.
 * From then on, the page is registered as a view of the project. Size changes reach the derived
 * page as Arrange and project changes as Refill, while IsLive decides which buttons and menu
 * commands are enabled.
 */
#include "editor/panels/taskpage.h"

#include "editor/panels/resource.h"
#include "editor/timeline/resource.h"
#include "framework/app.h"
#include "framework/resources.h"
#include "skin/controls/skinmenu.h"
#include "skin/painting/picture.h"
#include "skin/painting/shades.h"
#include "skin/skinhost.h"

namespace {

constexpr int BarHeight = 42, ButtonSize = 32, PictureSize = 24, Margin = 6, Gap = 2, NameMargin = 14;
constexpr int HintPicture = 64, HintGap = 16;

} // namespace

TaskPage::TaskPage(int templateId, PageHost& host, const CString& name)
    : SkinDialog(templateId), host(host), project(host.Project())
{
    noCaption = true;
    title = name;
}

TaskPage::~TaskPage()
{
    // WM_DESTROY may have unregistered the page already, and a page whose window was never created
    // wasn't registered at all, so UnregisterView has to accept both.
    project.UnregisterView(*this);
}

void TaskPage::MenuButton(int menuId, int tipId, int pictureId)
{
    // Numbers the menu buttons by counting the entries that have a menu: the third one gets
    // IDC_PAGE_MENU + 2. Four ids are reserved, so a page can have up to four of them.
    const int command = IDC_PAGE_MENU + int(std::ranges::count_if(bar, &BarButton::menuId));
    bar.emplace_back(command, pictureId, menuId, LoadText(tipId)).button.tip = LoadText(tipId);
    OnCommandRange(command, command, &TaskPage::OnMenuButton);
}

ToolButton& TaskPage::Tool(int command, int pictureId, const CString& label, const CString& tip)
{
    // The menu id 0 marks a plain command button, which MenuButton's count and the layout of the
    // bar rely on.
    ToolButton& button = bar.emplace_back(command, pictureId, 0, label).button;
    button.tip = tip.empty() ? label : tip;
    return button;
}

bool TaskPage::OnInitDialog()
{
    SkinDialog::OnInitDialog();
    SetText(title);
    for (BarButton& entry : bar) {
        entry.button.Create(*this, entry.command, entry.label);
        entry.button.LoadPicture(entry.pictureId, PictureSize);
        entry.button.Enable(IsLive(entry.command));
    }
    project.RegisterView(*this);
    return false;
}

// Handles these messages here, so that handlers of derived pages can't replace it.
LRESULT TaskPage::WindowProc(UINT message, WPARAM wParam, LPARAM lParam)
{
    if (message == WM_SIZE) {
        ArrangeBar();
        Arrange(ContentRect());
    } else if (message == UWM_PROJECT_CHANGED) {
        Refill(unsigned(wParam), lParam != 0);
    } else if (message == WM_DESTROY) {
        // The window is going away, so the project must stop notifying it, even if the page object
        // lives on.
        project.UnregisterView(*this);
    }
    return SkinDialog::WindowProc(message, wParam, lParam);
}

CRect TaskPage::BarRect() const
{
    CRect rect = ClientRect();
    rect.bottom = Scale(BarHeight);
    return rect;
}

CRect TaskPage::ContentRect() const
{
    CRect rect = ClientRect();
    rect.top = BarRect().bottom;
    return rect.Shrunk(Scale(Margin));
}

void TaskPage::ArrangeBar()
{
    const CRect room = BarRect().Shrunk(Scale(Margin), 0);
    const int size = Scale(ButtonSize), top = room.Center().y - size / 2;
    const auto widthOf = [&](const BarButton& entry, bool labelled) {
        return labelled && !entry.menuId ? entry.button.WidthWithLabel() : size;
    };
    int needed = 0;
    for (const BarButton& entry : bar) needed += widthOf(entry, true) + Scale(Gap);
    // Either all command buttons show their labels or none does. Two buttons of 100 and 90 pixels
    // need 194 with a gap of 2 after each; in a room of 180, both shrink to their pictures. Menu
    // buttons show just the picture in either case.
    const bool labelled = needed <= room.Width();
    int left = room.left;
    for (BarButton& entry : bar) {
        entry.button.labelPlace = labelled && !entry.menuId ? ToolButton::Beside : ToolButton::NoLabel;
        entry.button.Move(CRect({left, top}, {widthOf(entry, labelled), size}));
        entry.button.Invalidate();
        left += widthOf(entry, labelled) + Scale(Gap);
    }
}

void TaskPage::OnPaint(const CDC& dc)
{
    const SkinLook& look = SkinHost::Get().Look();
    SkinHost::Get().FillSkinBackground(*this, dc);
    CRect rect = BarRect();
    dc.FillSolidRect(CRect(rect.left, rect.bottom - 1, rect.right, rect.bottom), Shade(look.panelColor, -14));
    // The title gets the room to the right of the last button. If it doesn't fit there, it is left
    // out entirely rather than cut off.
    if (!bar.empty()) rect.left = bar.back().button.RectInParent().right;
    rect = rect.Shrunk(Scale(NameMargin), 0);
    SetBkMode(dc, TRANSPARENT);
    SetTextColor(dc, look.accentColor);
    if (dc.TextSize(title).cx <= rect.Width())
        dc.DrawText(title, rect, DT_RIGHT | DT_VCENTER | DT_SINGLELINE | DT_NOPREFIX | DT_NOCLIP);
}

void TaskPage::DrawHint(const CDC& dc, Gdiplus::Image* picture, const CString& hint) const
{
    const CRect room = ContentRect().Shrunk(Scale(HintGap), 0);
    const int size = Scale(HintPicture), above = size + Scale(HintGap);
    // Centres the picture, the gap and the wrapped text as one block. At 100% scaling with a text
    // 40 high, the block is 64 + 16 + 40 = 120 high; around a centre at 300, the picture starts at
    // 240 and the text at 320. The picture's space is kept even if there is none.
    const int top = room.Center().y - (above + dc.WrappedHeight(hint, room.Width())) / 2;
    if (picture) DrawPicture(dc, *picture, CRect({room.Center().x - size / 2, top}, {size, size}));
    const SkinLook& look = SkinHost::Get().Look();
    SetTextColor(dc, Mix(look.staticTextColor, look.panelColor, 0.2));
    dc.DrawText(hint, CRect(room.left, top + above, room.right, room.bottom),
                DT_CENTER | DT_WORDBREAK | DT_NOPREFIX);
}

void TaskPage::OnMenuButton(int command)
{
    // The search needs no check for a miss, because MenuButton registers this handler just for the
    // commands that it has put into bar.
    const BarButton& entry = *std::ranges::find(bar, command, &BarButton::command);
    ShowMenu(entry.menuId, entry.button.DropPoint());
}

void TaskPage::ShowMenu(int menuId, CPoint point)
{
    SkinMenu menu(menuId);
    menu.EnableCommands([this](int command) { return IsLive(command); });
    PrepareMenu(menu);
    menu.Track(*this, point);
}

bool TaskPage::MayChangeRecords(ElementKind kind) const
{
    const Track* track = project.GetCurrentSequence().LockedTrackOfType(TrackTypeOf(kind));
    if (!track) return true;
    AfxMessageBox(LoadText(IDS_OTHER_TRACK_IS_LOCKED) + "\n" + track->trackName);
    return false;
}

bool TaskPage::RequireSelection(int index, size_t count)
{
    // A negative index means that nothing is selected. An empty list refuses any index.
    if (index >= 0 && size_t(index) < count) return true;
    AfxMessageBox(LoadText(IDS_SELECT_AN_ITEM) + "\n" + LoadText(IDS_CHOOSE_ROW_FIRST));
    return false;
}
