// The menu bar of a window in the look of the program. Destroy it before the window.
#pragma once

#include "skin/controls/skinmenu.h"

class SkinMenuBar : public SkinMenu
{
public:
    ~SkinMenuBar() override;

    // Loads a menu, and the pictures of a toolbar for its commands. Returns false if there is no such menu.
    bool LoadMenuWithImages(int menuId, int toolbarId, int imageWidth = 16);
    void AttachTo(HWND newWindow);

private:
    bool IsOnBar(ULONG_PTR item) const { return reinterpret_cast<const Item*>(item)->menu == *this; }
    void MeasureItem(MEASUREITEMSTRUCT& measure) const override;
    void DrawItem(const DRAWITEMSTRUCT& draw) const override;

    HWND window = nullptr;
};
