/*
 * Opens a skinned popup menu above a test window, works it with simulated mouse and key input and
 * checks which command reaches the owner. Each test makes a MenuOwner, whose ChooseBy lets a
 * function act as the user while the menu is open and returns the chosen ID, or 0 if the menu
 * closed without a choice. Between the calls some tests change texts and states with the ordinary
 * Win32 menu functions, so the next opening has to show the menu as it is then.
 */
#include "skin/controls/skinmenu.h"

#include <gtest/gtest.h>

#include "tests/skin/hosts.h"
#include "tests/skin/menuuser.h"
#include "tests/support/input.h"
#include "tests/support/waiting.h"

namespace {

class MenuOwner : public CWnd
{
public:
    MenuOwner()
    {
        OnCommandRange(ID_SAMPLE_OPEN, ID_SAMPLE_CLOSE, &MenuOwner::OnChosen);
        Create({.style = WS_POPUP | WS_VISIBLE, .rect = {100, 100, 500, 400}});
        PumpMessages();
    }

    int ChooseBy(const std::function<void(HWND menu)>& user)
    {
        // Otherwise a menu closed with Escape would return the choice of the call before.
        chosen = 0;
        EXPECT_TRUE(TrackMenu(menu, *this, {150, 150}, user));
        PumpMessages();
        return chosen;
    }

    const EditorHost host;
    SkinMenu menu{IDR_SAMPLE_MENU};

private:
    void OnChosen(int id) { chosen = id; }

    int chosen = 0;
};

TEST(SkinMenu, WorksWithMouseAndKeys)
{
    MenuOwner owner;
    EXPECT_EQ(owner.ChooseBy([](HWND menu) { Click(menu, {60, 16}); }), ID_SAMPLE_OPEN);
    EXPECT_EQ(owner.ChooseBy([](HWND menu) {
        Click(menu, {60, 40});
        // A click on a grayed item leaves the menu open, so Escape has to end it.
        PressKey(VK_ESCAPE);
    }),
              0)
        << "grayed";
    EXPECT_EQ(owner.ChooseBy([](HWND) {
        PressKey(VK_UP);
        PressKey(VK_RETURN);
    }),
              ID_SAMPLE_CLOSE);
    EXPECT_EQ(owner.ChooseBy([](HWND) { PressKey('L'); }), ID_SAMPLE_CLOSE);
    EXPECT_EQ(owner.ChooseBy([](HWND) {
        PressKey('C');
        PressKey('G');
    }),
              ID_SAMPLE_GREEN);
    EXPECT_EQ(owner.ChooseBy([](HWND) { PressKey(VK_ESCAPE); }), 0);
}

TEST(SkinMenu, ItemsWithoutAnAccessKeyUseTheirFirstLetter)
{
    MenuOwner owner;
    const HMENU popup = GetSubMenu(owner.menu, 0);
    const auto rename = [popup](int id, const wchar_t* text) {
        ModifyMenuW(popup, id, MF_BYCOMMAND, id, text);
    };
    const auto pressF = [](HWND) {
        PressKey('F');
        // Ends the menu if F has chosen nothing; TrackMenu could not return otherwise.
        PressKey(VK_ESCAPE);
    };
    rename(ID_SAMPLE_CLOSE, L"Finish");
    EXPECT_EQ(owner.ChooseBy(pressF), ID_SAMPLE_CLOSE);
    rename(ID_SAMPLE_OPEN, L"Find");
    EXPECT_EQ(owner.ChooseBy(pressF), 0) << "it could be either";
    // Two texts already begin with F here. The marked access key of a third item wins over both
    // first letters.
    rename(ID_SAMPLE_GRID, L"Show &frames");
    EXPECT_EQ(owner.ChooseBy(pressF), ID_SAMPLE_GRID);
}

// A Russian keyboard types "ф" with the key of "A", as this one types "!" with that of "1".
TEST(SkinMenu, AKeyChoosesAnItemWhateverItTypes)
{
    MenuOwner owner;
    ModifyMenuW(GetSubMenu(owner.menu, 0), ID_SAMPLE_CLOSE, MF_BYCOMMAND, ID_SAMPLE_CLOSE, L"Clip &1");
    EXPECT_EQ(owner.ChooseBy([](HWND) {
        PressKey('1', VK_SHIFT);
        PressKey(VK_ESCAPE);
    }),
              ID_SAMPLE_CLOSE);
}

TEST(SkinMenu, IsANormalMenuForItsOwner)
{
    MenuOwner owner;
    const HMENU popup = GetSubMenu(owner.menu, 0);
    owner.ChooseBy([](HWND) { PressKey(VK_ESCAPE); });
    wchar_t text[64] = {};
    GetMenuStringW(popup, ID_SAMPLE_GRID, text, 64, MF_BYCOMMAND);
    EXPECT_STREQ(text, L"Show the &grid");
    // The whole state is compared, so a flag such as MF_OWNERDRAW that stayed behind after the
    // menu closed would fail here too.
    EXPECT_EQ(GetMenuState(popup, ID_SAMPLE_GRID, MF_BYCOMMAND), UINT(MF_CHECKED));
    EXPECT_EQ(GetMenuState(popup, ID_SAMPLE_SAVE, MF_BYCOMMAND), UINT(MF_GRAYED));
    EXPECT_NE(GetSubMenu(popup, 4), nullptr);

    // If the owner enables an item, it can be chosen the next time.
    EnableMenuItem(popup, ID_SAMPLE_SAVE, MF_ENABLED);
    EXPECT_EQ(owner.ChooseBy([](HWND menu) { Click(menu, {60, 40}); }), ID_SAMPLE_SAVE);
}

TEST(SkinMenu, UsesThePicturesOfAToolbar)
{
    MenuOwner owner;
    EXPECT_EQ(owner.menu.AddToolbarImages(IDR_SAMPLE_MENU), -1);
    EXPECT_EQ(owner.menu.AddToolbarImages(IDR_SAMPLE_TOOLBAR), 2);
    for (const UINT state : {MF_UNCHECKED, MF_CHECKED}) {
        CheckMenuItem(owner.menu, ID_SAMPLE_OPEN, state);
        bool hasPicture = false;
        owner.ChooseBy([&](HWND menu) {
            CPoint icon(14, 14);
            ClientToScreen(menu, &icon);
            // The menu paints itself in its own time, so the pixel is read from the screen until
            // it has the colour of the picture.
            hasPicture =
                WaitUntil([=] { return GetPixel(CClientDC(nullptr), icon.x, icon.y) == RGB(240, 200, 90); });
            PressKey(VK_ESCAPE);
        });
        EXPECT_TRUE(hasPicture) << state;
    }
}

} // namespace
