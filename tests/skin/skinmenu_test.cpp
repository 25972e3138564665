#include "skin/skinmenu.h"

#include <gtest/gtest.h>

#include "framework/thread.h"
#include "tests/skin/hosts.h"
#include "tests/support/input.h"
#include "tests/support/picture.h"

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

    // The menu has its own loop: the user acts from another thread.
    int ChooseBy(std::function<void(HWND menu)> user)
    {
        chosen = 0;
        CThread hands([&user](std::stop_token) {
            HWND window = nullptr;
            for (int i = 0; i < 100 && !(window && IsWindowVisible(window)); ++i) {
                Sleep(20);
                window = FindWindowW(L"#32768", nullptr);
            }
            user(window);
        });
        EXPECT_TRUE(menu.Track(*this, {150, 150}));
        hands.Join();
        PumpMessages();
        return chosen;
    }

    const EditorHost host;
    SkinMenu menu{IDR_SAMPLE_MENU};

private:
    void OnChosen(int id) { chosen = id; }

    int chosen = 0;
};

TEST(SkinMenu, IsChosenFromByMouseAndKeys)
{
    MenuOwner owner;
    EXPECT_EQ(owner.ChooseBy([](HWND menu) { Click(menu, {60, 16}); }), ID_SAMPLE_OPEN);
    EXPECT_EQ(owner.ChooseBy([](HWND menu) { Click(menu, {60, 40}); PressKey(VK_ESCAPE); }), 0) << "grayed";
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

TEST(SkinMenu, StaysAPlainMenuForItsOwner)
{
    MenuOwner owner;
    const HMENU popup = GetSubMenu(owner.menu, 0);
    owner.ChooseBy([](HWND) { PressKey(VK_ESCAPE); });
    wchar_t text[64] = {};
    GetMenuStringW(popup, ID_SAMPLE_GRID, text, 64, MF_BYCOMMAND);
    EXPECT_STREQ(text, L"Show the &grid");
    EXPECT_EQ(GetMenuState(popup, ID_SAMPLE_GRID, MF_BYCOMMAND), UINT(MF_CHECKED));
    EXPECT_EQ(GetMenuState(popup, ID_SAMPLE_SAVE, MF_BYCOMMAND), UINT(MF_GRAYED));
    EXPECT_NE(GetSubMenu(popup, 4), nullptr);

    // What the owner changes counts the next time.
    EnableMenuItem(popup, ID_SAMPLE_SAVE, MF_ENABLED);
    EXPECT_EQ(owner.ChooseBy([](HWND menu) { Click(menu, {60, 40}); }), ID_SAMPLE_SAVE);
}

TEST(SkinMenu, Looks)
{
    MenuOwner owner;
    EXPECT_EQ(owner.menu.AddToolbarImages(IDR_SAMPLE_TOOLBAR), 2);
    EXPECT_EQ(owner.menu.AddToolbarImages(IDR_SAMPLE_MENU), -1);
    owner.ChooseBy([](HWND) {
        PressKey('C');
        Sleep(100);
        const CClientDC screen(nullptr);
        const CSize size(500, 220);
        CMemoryDC memory(screen, size);
        BitBlt(memory, 0, 0, size.cx, size.cy, screen, 140, 140, SRCCOPY);
        SavePicture(memory.TakeBitmap(), "skinmenu");
        PressKey(VK_ESCAPE);
        PressKey(VK_ESCAPE);
    });
}

} // namespace
