#include "skin/controls/skinmenu.h"

#include <cstring>

#include "framework/resources.h"
#include "framework/wide.h"
#include "skin/painting/gradient.h"
#include "skin/painting/shades.h"
#include "skin/painting/smooth.h"
#include "skin/skinhost.h"

namespace {

constexpr int RowHeight = 24, SeparatorHeight = 7, MinimumWidth = 180, MaximumWidth = 480;
constexpr int BarWidth = 26, TextGap = 8, ShortcutGap = 24, ArrowWidth = 20;

// Windows draws the edges of popup menus in its own colours. While an object of this class exists, the menus
// of the thread get the program's colours.
class MenuEdges
{
public:
    MenuEdges() : hook(SetWindowsHookExW(WH_CALLWNDPROC, Watch, nullptr, GetCurrentThreadId())) {}
    MenuEdges(const MenuEdges&) = delete;
    ~MenuEdges() { UnhookWindowsHookEx(hook); }

private:
    static LRESULT CALLBACK Watch(int code, WPARAM wParam, LPARAM lParam)
    {
        constexpr ULONG_PTR PopupMenuClass = 32768;
        const auto& call = *reinterpret_cast<const CWPSTRUCT*>(lParam);
        if (code == HC_ACTION && call.message == WM_CREATE &&
            GetClassLongPtrW(call.hwnd, GCW_ATOM) == PopupMenuClass)
            SetWindowSubclass(call.hwnd, Procedure, 0, 0);
        return CallNextHookEx(nullptr, code, wParam, lParam);
    }

    static LRESULT CALLBACK Procedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam, UINT_PTR,
                                      DWORD_PTR)
    {
        const LRESULT result = DefSubclassProc(window, message, wParam, lParam);
        if (message == WM_PRINT) Paint(window, CDC(HDC(wParam)));
        if (message == WM_NCPAINT || message == WM_PAINT)
            Paint(window, CClientDC(window, CClientDC::WholeWindow));
        return result;
    }

    static void Paint(HWND window, const CDC& dc)
    {
        CRect whole, firstItem;
        GetWindowRect(window, &whole);
        const HMENU menu = HMENU(SendMessageW(window, MN_GETHMENU, 0, 0));
        if (!GetMenuItemRect(nullptr, menu, 0, &firstItem)) return;
        const SkinLook& look = SkinHost::Get().Look();
        const CRect edge({0, 0}, whole.Size());
        dc.FrameRect(edge, look.borderColor);
        for (int i = 1; i < firstItem.left - whole.left; ++i) dc.FrameRect(edge.Shrunk(i), look.panelColor);
    }

    HHOOK hook;
};

// Returns the letter that selects an item, or 0.
wchar_t AccessKey(std::wstring_view text)
{
    for (size_t i = 0; i + 1 < text.size(); ++i)
        if (text[i] == L'&' && text[++i] != L'&') return text[i];
    return 0;
}

// Items without such a letter are selected by their first letter, as in the menus that Windows draws.
wchar_t FirstLetter(std::wstring_view text)
{
    return text.empty() || AccessKey(text) ? 0 : text[0];
}

wchar_t Upper(wchar_t letter)
{
    return wchar_t(UINT_PTR(CharUpperW(LPWSTR(UINT_PTR(letter)))));
}

void EnableItems(HMENU menu, const std::function<bool(int id)>& isLive)
{
    for (int i = 0; i < GetMenuItemCount(menu); ++i) {
        if (const HMENU popup = GetSubMenu(menu, i))
            EnableItems(popup, isLive);
        else if (const int id = int(GetMenuItemID(menu, i)); id > 0)
            EnableMenuItem(menu, i, MF_BYPOSITION | (isLive(id) ? MF_ENABLED : MF_GRAYED));
    }
}

} // namespace

void SkinMenu::EnableCommands(const std::function<bool(int id)>& isLive)
{
    EnableItems(menu, isLive);
}

bool SkinMenu::Load(int menuId)
{
    menu.Reset(LoadMenuResource(menuId));
    return bool(menu);
}

int SkinMenu::AddToolbarImages(int toolbarId, int imageWidth)
{
    // The resource has a version, the pictures' size, the number of buttons, and their commands (0: gap).
    const std::span<const std::byte> bytes = LoadResourceBytes(toolbarId, MAKEINTRESOURCEW(241));
    std::vector<WORD> words(bytes.size() / sizeof(WORD));
    std::memcpy(words.data(), bytes.data(), words.size() * sizeof(WORD));
    ToolbarImages toolbar;
    for (size_t i = 4; i < words.size() && i < 4u + words[3]; ++i)
        if (words[i]) toolbar.commands.push_back(words[i]);
    toolbar.list.Reset(ImageList_LoadImageW(GetModuleHandleW(nullptr), MAKEINTRESOURCEW(toolbarId),
                                            imageWidth, 0, RGB(192, 192, 192), IMAGE_BITMAP,
                                            LR_CREATEDIBSECTION));
    if (toolbar.commands.empty() || !toolbar.list) return -1;
    images.push_back(std::move(toolbar));
    return int(images.back().commands.size());
}

bool SkinMenu::Track(HWND owner, CPoint point, int popup)
{
    return TrackPopup(owner, point, GetSubMenu(menu, popup));
}

bool SkinMenu::TrackPopup(HWND owner, CPoint point, HMENU shown)
{
    if (!shown) return false;
    BeginDrawing(owner, shown);
    BOOL done;
    MSG second;
    // The second click of a double click on the button of the menu would close it.
    do done = TrackPopupMenu(shown, TPM_LEFTALIGN | TPM_RIGHTBUTTON, point.x, point.y, 0, owner, nullptr);
    while (PeekMessageW(&second, nullptr, WM_LBUTTONDBLCLK, WM_LBUTTONDBLCLK, PM_REMOVE));
    EndDrawing(owner);
    return done;
}

void SkinMenu::BeginDrawing(HWND owner, HMENU shown)
{
    dpi = int(GetDpiForWindow(owner));
    font = MakeFont({}, dpi);
    background.Reset(CreateSolidBrush(SkinHost::Get().Look().panelColor));
    const MENUINFO info{
        .cbSize = sizeof info, .fMask = MIM_BACKGROUND | MIM_APPLYTOSUBMENUS, .hbrBack = background};
    SetMenuInfo(shown, &info);
    MakeOwnerDrawn(shown);
    SetWindowSubclass(owner, OwnerProcedure, UINT_PTR(this), DWORD_PTR(this));
    edges = std::make_shared<MenuEdges>();
}

void SkinMenu::EndDrawing(HWND owner)
{
    edges.reset();
    RemoveWindowSubclass(owner, OwnerProcedure, UINT_PTR(this));
    MakePlain();
}

void SkinMenu::MakeOwnerDrawn(HMENU popup)
{
    for (int position = 0; position < GetMenuItemCount(popup); ++position) {
        wchar_t text[256] = {};
        MENUITEMINFOW info{sizeof info};
        info.fMask = MIIM_FTYPE | MIIM_DATA | MIIM_STRING | MIIM_SUBMENU;
        info.dwTypeData = text;
        info.cch = 256;
        GetMenuItemInfoW(popup, position, TRUE, &info);
        info.fMask = MIIM_FTYPE | MIIM_DATA;
        const CString whole = Narrow(text);
        const size_t tab = std::min(whole.find('\t'), whole.size());
        items.push_back(std::make_unique<Item>(Item{popup, position, info, whole.substr(0, tab),
                                                    whole.substr(std::min(tab + 1, whole.size()))}));
        info.fType |= MFT_OWNERDRAW;
        info.dwItemData = ULONG_PTR(items.back().get());
        SetMenuItemInfoW(popup, position, TRUE, &info);
        if (info.hSubMenu) MakeOwnerDrawn(info.hSubMenu);
    }
}

void SkinMenu::MakePlain()
{
    for (const std::unique_ptr<Item>& item : items)
        SetMenuItemInfoW(item->menu, item->position, TRUE, &item->original);
    items.clear();
}

// Windows asks the owner of a menu to measure and draw the items. This function answers, so that the windows
// themselves need no code for it.
LRESULT CALLBACK SkinMenu::OwnerProcedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam, UINT_PTR,
                                          DWORD_PTR data)
{
    const SkinMenu& menu = *reinterpret_cast<const SkinMenu*>(data);
    if (message == WM_MEASUREITEM && reinterpret_cast<MEASUREITEMSTRUCT*>(lParam)->CtlType == ODT_MENU) {
        menu.MeasureItem(*reinterpret_cast<MEASUREITEMSTRUCT*>(lParam));
        return TRUE;
    }
    if (message == WM_DRAWITEM && reinterpret_cast<DRAWITEMSTRUCT*>(lParam)->CtlType == ODT_MENU) {
        menu.DrawItem(*reinterpret_cast<DRAWITEMSTRUCT*>(lParam));
        return TRUE;
    }
    if (message == WM_MENUCHAR) return menu.FindItemByKey(LOWORD(wParam), HMENU(lParam));
    return DefSubclassProc(window, message, wParam, lParam);
}

LRESULT SkinMenu::FindItemByKey(wchar_t key, HMENU popup) const
{
    // A keyboard for another script types no Latin letters, so the name of the key counts, too.
    const wchar_t latin = LOBYTE(VkKeyScanW(key));
    for (const auto& [letter, letterOf] :
         {std::pair(key, &AccessKey), {key, &FirstLetter}, {latin, &AccessKey}, {latin, &FirstLetter}}) {
        std::vector<int> found;
        int marked = -1;
        for (const std::unique_ptr<Item>& item : items) {
            if (item->menu != popup) continue;
            if (Upper(letterOf(Wide(item->text))) == Upper(letter)) found.push_back(item->position);
            if (GetMenuState(popup, item->position, MF_BYPOSITION) & MF_HILITE) marked = item->position;
        }
        if (found.size() == 1) return MAKELRESULT(found[0], MNC_EXECUTE);
        // If several items have the letter, the key selects the next one.
        const auto next = std::ranges::upper_bound(found, marked);
        if (!found.empty()) return MAKELRESULT(next == found.end() ? found[0] : *next, MNC_SELECT);
    }
    return MAKELRESULT(0, MNC_IGNORE);
}

void SkinMenu::MeasureItem(MEASUREITEMSTRUCT& measure) const
{
    const Item& item = *reinterpret_cast<const Item*>(measure.itemData);
    measure.itemWidth = Scale(MinimumWidth);
    measure.itemHeight = Scale(SeparatorHeight);
    if (item.original.fType & MFT_SEPARATOR) return;
    const CClientDC dc(nullptr);
    const SelectGuard selected(dc, font);
    int width = Scale(BarWidth + TextGap + ArrowWidth) + dc.TextSize(item.text).cx;
    if (!item.shortcut.empty()) width += Scale(ShortcutGap) + dc.TextSize(item.shortcut).cx;
    measure.itemWidth = std::clamp(width, Scale(MinimumWidth), Scale(MaximumWidth));
    measure.itemHeight = Scale(RowHeight);
}

void SkinMenu::DrawItem(const DRAWITEMSTRUCT& draw) const
{
    const Item& item = *reinterpret_cast<const Item*>(draw.itemData);
    const SkinLook& look = SkinHost::Get().Look();
    const CRect place = draw.rcItem, row({0, 0}, place.Size());
    const CRect bar({0, 0}, {Scale(BarWidth), row.Height()});
    const CMemoryDC dc(draw.hDC, row.Size());
    dc.FillSolidRect(row, look.panelColor);
    dc.FillSolidRect(bar, look.bottomBandColor);
    if (item.original.fType & MFT_SEPARATOR) {
        const int middle = row.Center().y;
        dc.FillSolidRect({int(bar.right) + Scale(TextGap), middle, int(row.right), middle + Scale(1)},
                         look.borderColor);
    } else {
        const bool grayed = draw.itemState & ODS_GRAYED, selected = draw.itemState & ODS_SELECTED;
        if (selected && grayed) dc.FrameRect(row, look.borderColor);
        if (selected && !grayed) FillGradient(dc, row, look.checkedButton);
        DrawItemIcon(dc, bar, item, draw);
        DrawItemText(dc, row, item, draw.itemState);
    }
    BitBlt(draw.hDC, place.left, place.top, row.Width(), row.Height(), dc, 0, 0, SRCCOPY);
    // This prevents Windows from drawing its own black arrow over ours.
    ExcludeClipRect(draw.hDC, place.left, place.top, place.right, place.bottom);
}

// Draws the picture of the command, with a frame if it is checked. A checked command without a picture gets a
// tick.
void SkinMenu::DrawItemIcon(const CDC& dc, const CRect& bar, const Item& item,
                            const DRAWITEMSTRUCT& draw) const
{
    const COLORREF color = TextColor(draw.itemState);
    const CPoint middle = bar.Center();
    const bool checked = draw.itemState & ODS_CHECKED;
    for (const ToolbarImages& toolbar : images) {
        const auto found = std::ranges::find(toolbar.commands, int(draw.itemID));
        if (found == toolbar.commands.end()) continue;
        int width = 0, height = 0;
        ImageList_GetIconSize(toolbar.list, &width, &height);
        const CRect place(middle - CPoint(width / 2, height / 2), CSize(width, height));
        ImageList_Draw(toolbar.list, int(found - toolbar.commands.begin()), dc, place.left, place.top,
                       ILD_TRANSPARENT | (draw.itemState & ODS_GRAYED ? ILD_BLEND50 : 0u));
        if (checked) dc.FrameRect(place.Shrunk(-Scale(2)), color);
        return;
    }
    if (!checked) return;
    SmoothGraphics graphics(dc, bar);
    const float unit = Scale(4), x = middle.x, y = middle.y;
    if (item.original.fType & MFT_RADIOCHECK) {
        const Gdiplus::SolidBrush brush(Opaque(color));
        graphics->FillEllipse(&brush, x - unit * 0.75f, y - unit * 0.75f, unit * 1.5f, unit * 1.5f);
    } else {
        graphics.DrawLine(color, unit / 2,
                          {{x - unit, y}, {x - unit / 4, y + unit * 0.75f}, {x + unit, y - unit * 0.75f}});
    }
}

void SkinMenu::DrawItemText(const CDC& dc, const CRect& row, const Item& item, UINT state) const
{
    const SelectGuard selected(dc, font);
    const COLORREF color = TextColor(state);
    SetBkMode(dc, TRANSPARENT);
    SetTextColor(dc, color);
    CRect place(Scale(BarWidth + TextGap), 0, row.right - Scale(ArrowWidth), row.bottom);
    constexpr UINT Line = DT_SINGLELINE | DT_VCENTER | DT_END_ELLIPSIS;
    if (!item.shortcut.empty()) {
        dc.DrawText(item.shortcut, place, Line | DT_RIGHT | DT_NOPREFIX);
        place.right -= dc.TextSize(item.shortcut).cx + Scale(TextGap);
    }
    dc.DrawText(item.text, place, Line | (state & ODS_NOACCEL ? DT_HIDEPREFIX : 0u));
    if (item.original.hSubMenu)
        DrawChevron(dc, CPoint(row.right - Scale(ArrowWidth) / 2, row.Center().y), Pointing::Right, Scale(4),
                    color);
}

COLORREF SkinMenu::TextColor(UINT state) const
{
    const SkinLook& look = SkinHost::Get().Look();
    return state & ODS_GRAYED ? look.disabledTextColor : look.staticTextColor;
}
