// A popup menu in the look of the program. Until it is shown it is a plain menu, so use Windows' functions to
// disable, check, rename or remove items.
#pragma once

#include <windows.h>
#include <commctrl.h>

#include <functional>
#include <memory>
#include <vector>

#include "framework/dc.h"
#include "framework/font.h"

class SkinMenu
{
public:
    SkinMenu() = default;
    explicit SkinMenu(int menuId) { Load(menuId); }
    SkinMenu(const SkinMenu&) = delete;
    virtual ~SkinMenu() = default;
    bool Load(int menuId);
    operator HMENU() const { return menu; }

    // Shows one of the menu's popups at a point of the screen. The owner gets the chosen command as
    // WM_COMMAND.
    bool Track(HWND owner, CPoint point, int popup = 0);
    // Does the same for a popup at any depth.
    bool TrackPopup(HWND owner, CPoint point, HMENU shown);
    // Disables all commands for which the function returns false: [&](int id) { return HasCommand(id); }
    void EnableCommands(const std::function<bool(int id)>& isLive);

    // Only tests and unused code call these.

    // Adds the pictures of a toolbar resource to the items with the same commands. Returns their number, or
    // -1 if there is no such toolbar.
    int AddToolbarImages(int toolbarId, int imageWidth = 16);

protected:
    struct Item
    {
        HMENU menu;
        int position;
        MENUITEMINFOW original;
        CString text, shortcut;
    };

    // Between these calls, the owner's menu is drawn in the look of the program.
    void BeginDrawing(HWND owner, HMENU shown);
    void EndDrawing(HWND owner);
    virtual void MeasureItem(MEASUREITEMSTRUCT& measure) const;
    virtual void DrawItem(const DRAWITEMSTRUCT& draw) const;
    int Scale(int pixels) const { return MulDiv(pixels, dpi, 96); }
    COLORREF TextColor(UINT state) const;

    // Used while the menu is shown.
    CFont font;

private:
    struct ToolbarImages
    {
        Owner<HIMAGELIST, ImageList_Destroy> list;
        std::vector<int> commands;
    };

    void MakeOwnerDrawn(HMENU popup);
    void MakePlain();
    static LRESULT CALLBACK OwnerProcedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam,
                                           UINT_PTR id, DWORD_PTR data);
    void DrawItemIcon(const CDC& dc, const CRect& bar, const Item& item, const DRAWITEMSTRUCT& draw) const;
    void DrawItemText(const CDC& dc, const CRect& row, const Item& item, UINT state) const;
    LRESULT FindItemByKey(wchar_t key, HMENU popup) const;

    CBrush background;
    CMenuHandle menu;
    std::vector<ToolbarImages> images;

    // Used while the menu is shown.
    std::vector<std::unique_ptr<Item>> items;
    std::shared_ptr<const void> edges;
    int dpi = 96;
};
