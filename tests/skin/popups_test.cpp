// Tests tooltips and command lists.
#include <gtest/gtest.h>

#include "spare/skin/commandlistpopup.h"
#include "skin/windows/tooltippopup.h"
#include "tests/skin/hosts.h"
#include "tests/support/input.h"
#include "tests/support/waiting.h"

namespace {

class Popups : public testing::Test
{
protected:
    void SetUp() override
    {
        ASSERT_TRUE(main.Create({.style = WS_POPUP | WS_VISIBLE, .rect = {100, 100, 700, 500}}));
        SetForegroundWindow(main);
        PumpMessages();
    }

    const EditorHost host;
    CWnd main;
};

TEST_F(Popups, AHintAppearsWithoutTakingTheFocus)
{
    TooltipPopup tip(main);
    ASSERT_TRUE(tip.Create());
    SetFocus(main);
    tip.SetTipText("Clipbox menu 菜单");
    tip.ShowAt({200, 200}, 600'000);
    EXPECT_TRUE(IsWindowVisible(tip));
    host.TakePicture(tip, "tooltip");
    EXPECT_EQ(GetFocus(), main);
    // It may cover the button that it describes.
    EXPECT_NE(WindowFromPoint(tip.WindowRect().Center()), HWND(tip));
    tip.HideTip();
    EXPECT_FALSE(IsWindowVisible(tip));

    tip.ShowAt({200, 200}, 300);
    EXPECT_TRUE(IsWindowVisible(tip));
    WaitUntil([&] { return !IsWindowVisible(tip); });
}

TEST_F(Popups, AHintStaysOnTheScreen)
{
    TooltipPopup tip(main);
    ASSERT_TRUE(tip.Create());
    tip.SetTipText("A hint at the edge");
    const int right = GetSystemMetrics(SM_CXSCREEN), bottom = GetSystemMetrics(SM_CYSCREEN);
    tip.ShowAt({right - 5, bottom - 5}, 1000);
    EXPECT_EQ(tip.WindowRect().BottomRight(), CPoint(right - 1, bottom - 1));

    // If there is no space below the button, the tooltip must be above it. Otherwise it would get the
    // button's clicks.
    tip.ShowFor(CRect(100, bottom - 36, 132, bottom - 4), 1000);
    EXPECT_EQ(tip.WindowRect().bottom, bottom - 37);
    tip.ShowFor(CRect(100, 100, 132, 132), 1000);
    EXPECT_EQ(tip.WindowRect().top, 133);
}

class CommandLists : public Popups
{
protected:
    void SetUp() override
    {
        Popups::SetUp();
        popup.entries = {{"Video", 11}, {"Sound", 12}, {"A text that is far too long for its button", 13}};
        popup.target = target;
        popup.position = {300, 150};
    }

    int Run(std::function<void()> whileOpen)
    {
        target.commands.clear();
        main.Post(whileOpen);
        return popup.DoModal();
    }

    class Target : public CWnd
    {
    public:
        Target()
        {
            Create({.style = WS_POPUP});
            OnCommandRange(1, 100, &Target::Note);
        }
        std::vector<int> commands;

    private:
        void Note(int id) { commands.push_back(id); }
    } target;
    CommandListPopup popup{main};
};

TEST_F(CommandLists, SendTheChosenCommand)
{
    EXPECT_EQ(Run([this] {
                  EXPECT_EQ(popup.ClientRect().Height(), 180);
                  host.TakePicture(popup, "commandlist");
                  Click(popup, {50, 55}); // between two buttons
                  EXPECT_TRUE(popup.Exists());
                  Click(popup, {50, 75});
              }),
              IDOK);
    EXPECT_EQ(target.commands, std::vector<int>{12});

    MoveMouseAway();
    EXPECT_EQ(Run([] {
                  PressKey(VK_UP);
                  PressKey(VK_RETURN);
                  PressKey(VK_SPACE);
              }),
              IDOK);
    EXPECT_EQ(target.commands, std::vector<int>{13});
}

TEST_F(CommandLists, CloseWithoutACommand)
{
    EXPECT_EQ(Run([this] { Click(popup, {-20, 40}); }), IDCANCEL);
    EXPECT_EQ(Run([] { PressKey(VK_ESCAPE); }), IDCANCEL);
    EXPECT_TRUE(target.commands.empty());
}

} // namespace
