/*
 * Shows modal message boxes in the looks of two hosts, answers them with clicks and keys, and
 * checks the answer, the focus and the size. A modal call returns only when its box is closed, so
 * the function that plays the user is posted to the main window first and runs inside the loop of
 * the box. It must therefore close the box itself, or the test would never end. Run does this for
 * ShowSkinMessage, while the last test posts its function by hand because it fills in a
 * SkinMessageBox and calls DoModal.
 */
#include "skin/windows/skinmessagebox.h"

#include <gtest/gtest.h>

#include "tests/skin/hosts.h"
#include "tests/support/input.h"
#include "tests/support/message.h"
#include "tests/support/picture.h"

namespace {

template<class Host>
class MessageBoxes : public testing::Test
{
protected:
    void SetUp() override
    {
        ASSERT_TRUE(main.Create({.style = WS_POPUP | WS_VISIBLE, .rect = {400, 300, 1000, 700}}));
        SetForegroundWindow(main);
        PumpMessages();
    }

    // Returns the message box of the main window and gives it the focus.
    CWnd* OpenBox() const
    {
        PumpMessages();
        // With no popup open, GetLastActivePopup returns the main window itself. A test below uses
        // that to notice a box that has closed too early.
        const HWND box = GetLastActivePopup(main);
        SetForegroundWindow(box);
        return CWnd::FromHandle(box);
    }
    // Shows a message box and calls the function while it is open.
    int Run(UINT type, std::function<void(CWnd& box)> whileOpen, const CString& text = "Is it right?")
    {
        main.Post([=, this] { whileOpen(*OpenBox()); });
        return ShowSkinMessage(text, type);
    }
    // The IDs of the buttons come from the look of the host, so the tests hold for both hosts
    // without knowing the IDs.
    HWND First(const CWnd& box) const { return box.Item(host.Look().messageBox.firstButton); }
    HWND Second(const CWnd& box) const { return box.Item(host.Look().messageBox.secondButton); }

    Host host;
    CWnd main;
};
using Hosts = testing::Types<EditorHost, RecorderHost>;
TYPED_TEST_SUITE(MessageBoxes, Hosts);

TYPED_TEST(MessageBoxes, CanPreselectTheHarmlessButton)
{
    for (const UINT preselected : {MB_DEFBUTTON1, MB_DEFBUTTON2})
        this->Run(MB_YESNO | preselected, [=, this](CWnd& box) {
            EXPECT_EQ(GetFocus(), preselected == MB_DEFBUTTON2 ? this->Second(box) : this->First(box));
            PressKeyInMessage(box, VK_ESCAPE);
        });
}

TYPED_TEST(MessageBoxes, AnswerWithTheButtonsOfTheirType)
{
    const auto first = [this](CWnd& box) { Click(this->First(box)); };
    const auto second = [this](CWnd& box) { Click(this->Second(box)); };
    const auto escape = [](CWnd& box) { PressKeyInMessage(box, VK_ESCAPE); };
    EXPECT_EQ(this->Run(MB_OK, first), IDOK);
    EXPECT_EQ(this->Run(MB_OKCANCEL, first), IDOK);
    EXPECT_EQ(this->Run(MB_OKCANCEL, second), IDCANCEL);
    EXPECT_EQ(this->Run(MB_OKCANCEL, escape), IDCANCEL);
    EXPECT_EQ(this->Run(MB_YESNO, first), IDYES);
    EXPECT_EQ(this->Run(MB_YESNO, second), IDNO);
    // Unlike the message box of Windows, a Yes/No box can be closed with Escape, and this counts
    // as No.
    EXPECT_EQ(this->Run(MB_YESNO, escape), IDNO);
    // The icon shares the number with the button set: MB_YESNO | MB_ICONQUESTION is 0x24, and only
    // the 4 may decide about the buttons.
    EXPECT_EQ(this->Run(MB_YESNO | MB_ICONQUESTION, second), IDNO);
    EXPECT_EQ(this->Run(MB_YESNOCANCEL, first), IDYES);
    EXPECT_EQ(this->Run(MB_YESNOCANCEL, second), IDNO);
    // With three answers Escape means Cancel, although the second button still means No.
    EXPECT_EQ(this->Run(MB_YESNOCANCEL, escape), IDCANCEL);
    // Other types only have the first button.
    EXPECT_EQ(this->Run(MB_RETRYCANCEL,
                        [this](CWnd& box) {
                            EXPECT_FALSE(IsWindowVisible(this->Second(box)));
                            Click(this->First(box));
                        }),
              IDOK);
}

TYPED_TEST(MessageBoxes, AreWorkedWithTheKeyboard)
{
    // Enter doesn't answer the question, because the user may have pressed it for another window.
    EXPECT_EQ(this->Run(MB_YESNO,
                        [this](CWnd& box) {
                            PressKeyInMessage(box, VK_RETURN);
                            EXPECT_EQ(GetFocus(), this->First(box));
                            PressKey(VK_TAB);
                            EXPECT_EQ(GetFocus(), this->Second(box));
                            // Space presses the button with the focus. IDNO thus shows that Tab
                            // has moved the focus and that Enter had not answered Yes before.
                            PressKey(VK_SPACE);
                        }),
              IDNO);
}

TYPED_TEST(MessageBoxes, IgnoreKeysThatWereMeantForTheWindowBelow)
{
    for (const WORD key : {VK_SPACE, VK_ESCAPE}) {
        // The key is queued before the box exists, so the loop of the box is what fetches it.
        QueueKey(key);
        EXPECT_EQ(this->Run(MB_YESNOCANCEL,
                            [this](CWnd& box) {
                                ASSERT_NE(&box, &this->main) << "closed without an answer";
                                // The key is still held, and repeats after the box has appeared.
                                PostMessageW(GetFocus(), WM_KEYDOWN, VK_SPACE, 1 | KF_REPEAT << 16);
                                PostMessageW(GetFocus(), WM_KEYUP, VK_SPACE, 1 | KF_REPEAT << 16);
                                PumpMessages();
                                // From here the keys are new and must work: Tab goes to the second
                                // button and Space presses it. A queued key that got through would
                                // have given IDYES or IDCANCEL instead of IDNO.
                                PressKeyInMessage(box, VK_TAB);
                                PressKey(VK_SPACE);
                            }),
                  IDNO);
    }
}

TYPED_TEST(MessageBoxes, GrowWithTheirText)
{
    CSize small, large;
    this->Run(MB_OK, [&](CWnd& box) {
        small = box.ClientRect().Size();
        this->host.TakePicture(box, "message-short");
        PressKeyInMessage(box, VK_ESCAPE);
    });
    CString text;
    for (int i = 0; i < 60; ++i) text += "The recording cannot be opened. ";
    // 300 characters without a space cannot be wrapped between words, so this line tests more than
    // the sentences above, which can.
    const CString path = "C:\\" + CString(300, 'x') + ".wqz";
    this->Run(
        MB_OKCANCEL,
        [&](CWnd& box) {
            large = box.ClientRect().Size();
            EXPECT_EQ(LayoutFaults(box), "");
            this->host.TakePicture(box, "message-long");
            PressKeyInMessage(box, VK_ESCAPE);
        },
        text + "\n" + path);
    EXPECT_GT(large.cx, small.cx);
    EXPECT_GT(large.cy, small.cy);
    EXPECT_GT(large.cx, large.cy);

    // The buttons must stay on the screen, even if the text is very long.
    this->Run(
        MB_OK,
        [&](CWnd& box) {
            EXPECT_LE(box.WindowRect().bottom, GetSystemMetrics(SM_CYSCREEN));
            Click(this->First(box));
        },
        [] {
            CString lines;
            // Even on a screen 2160 pixels high, 300 lines would have only 7.2 pixels each, so the
            // text cannot fit as a whole.
            for (int i = 0; i < 300; ++i) lines += "line\n";
            return lines;
        }());
}

TYPED_TEST(MessageBoxes, FitTheirTextAgainAfterAChangeOfScale)
{
    const auto change = [this](CWnd& box) {
        const CRect before = box.WindowRect();
        // Like after moving from a screen with a smaller scale, the text needs more space than the window
        // has.
        box.Move(CRect(before.TopLeft(), CSize(before.Width(), before.Height() / 2)));
        CRect suggested = box.WindowRect();
        // The suggested rectangle is the halved one. If the box simply took it, as windows usually
        // do, the text would be cut off; getting the old rectangle back shows that the text was
        // measured again.
        box.Send(WM_DPICHANGED, MAKEWPARAM(96, 96), LPARAM(&suggested));
        EXPECT_EQ(box.WindowRect(), before);
        Click(this->First(box));
    };
    this->Run(MB_OK, change, CString(400, 'x') + "\n" + CString(400, 'y'));
}

TYPED_TEST(MessageBoxes, HaveHeadingsAndACheckBox)
{
    SkinMessageBox box(this->main);
    box.lines = {"Video Stream #0", "Codec: h264", "Size: 1920 x 1080", "Audio Stream #1", "Codec: aac"};
    // There are five lines but only four kinds, so the box also has to accept a line without a
    // kind.
    box.lineKinds = {SkinMessageBox::Heading, SkinMessageBox::WrappedText, SkinMessageBox::WrappedText,
                     SkinMessageBox::Heading};
    box.width = 400;
    box.showNoTips = true;
    // The references stay valid, because DoModal runs this function while box and the fixture
    // still exist.
    this->main.Post([&] {
        CWnd& open = *this->OpenBox();
        EXPECT_EQ(open.ClientRect().Width(), open.Scale(400));
        EXPECT_NEAR(open.WindowRect().Center().x, this->main.WindowRect().Center().x, 1);
        EXPECT_EQ(LayoutFaults(open), "");
        this->host.TakePicture(open, "message-headings");
        Click(open.Item(this->host.Look().messageBox.noTips));
        Click(this->First(open));
    });
    EXPECT_EQ(box.DoModal(), IDOK);
    EXPECT_TRUE(box.noTips);
}

} // namespace
