/*
 * Shows a property list page in a popup window, drives it with real key presses and clicks, and
 * compares the bound variables, the row texts and the recorded change notices with what is
 * expected. The fixture owns the window and the page, and its onChange callback collects the
 * notices. The rows write straight into variables of the test, so these must outlive the use of
 * the page.
 */
#include "editor/dialogs/properties/propertylistpage.h"

#include <gmock/gmock.h>

#include "editor/dialogs/properties/pickcolordialog.h"
#include "editor/dialogs/properties/resource.h"
#include "tests/editor/testeditor.h"
#include "tests/support/input.h"
#include "tests/support/picture.h"

using namespace testing;

namespace {

class PropertyList : public Test
{
protected:
    void SetUp() override
    {
        ASSERT_TRUE(window.Create({.style = WS_POPUP | WS_VISIBLE, .rect = {100, 100, 620, 400}}));
        SetForegroundWindow(window);
        page.showDefaultButtons = true;
        page.onChange = [this](int id, bool final) { changes.push_back({id, final}); };
        ASSERT_TRUE(page.Create(window));
        page.Move(window.ClientRect());
    }
    template<class Dialog>
    void PressAndThen(int id, std::function<void(Dialog&)> act)
    {
        // The action is posted before the command is sent because the command opens a popup that
        // runs until it is closed. The posted function then runs inside the popup's message loop.
        // The cast to a reference throws if another type of window popped up.
        page.Post([=, this] {
            PumpMessages();
            act(dynamic_cast<Dialog&>(*CWnd::FromHandle(GetLastActivePopup(window))));
        });
        page.Send(WM_COMMAND, id);
    }

    const TestEditor editor;
    CWnd window;
    PropertyListPage page;
    std::vector<std::pair<int, bool>> changes;
};

TEST_F(PropertyList, ChangesAndReturnsEachKindOfValue)
{
    struct
    {
        // The neighbour of the one-byte level reveals a write that is too wide: it must still be
        // 77 after every change.
        uint8_t level = 10, beside = 77;
        float zoom = 1.25f;
        int yes = 2, click = 0, turn = 400, anchor = 12;
        COLORREF color = RGB(0, 0, 255);
    } values;
    const auto now = [&v = values] {
        return std::tuple(v.level, v.beside, v.zoom, v.yes, v.click, v.turn, v.anchor, v.color);
    };
    const int level = page.AddSliderRow("Level", 0, 100, &values.level);
    const int zoom = page.AddSliderRow("Zoom", 0, 10, &values.zoom, true);
    const int yes = page.AddButtonRow("Border", &values.yes, RowYesNo);
    const int click = page.AddButtonRow("Use", &values.click, RowClickCheck);
    const int turn = page.AddButtonRow("Rotate", &values.turn, RowRotateClockwise);
    const int anchor = page.AddButtonRow("Alignment", &values.anchor, RowAnchor);
    const int color = page.AddButtonRow("Font Color", &values.color, RowColor);
    TakePicture(window, "property-list");
    EXPECT_EQ(LayoutFaults(page), "");
    EXPECT_THAT(changes, IsEmpty());

    SetFocus(page.Item(level));
    PressKey(VK_END);
    // One key press gives two notices, first a preliminary one and then the final one.
    EXPECT_THAT(changes, ElementsAre(Pair(level, false), Pair(level, true)));
    SetFocus(page.Item(zoom));
    PressKey(VK_RIGHT);
    for (const int id : {yes, click, click, turn}) Click(page.Item(id));
    PressAndThen<CDialog>(
        anchor, [](CDialog& popup) { Click(popup, popup.ClientRect().BottomRight() - CPoint(5, 5)); });
    // This click lands outside the popup and must leave the alignment chosen before it.
    PressAndThen<CDialog>(anchor, [this](CDialog&) { Click(page, {3, 3}); });
    page.pickImage = [] {
        auto image = std::make_unique<Gdiplus::Bitmap>(2, 1);
        image->SetPixel(0, 0, 0xFF00FF00);
        image->SetPixel(1, 0, 0xFFFF0000);
        return image;
    };
    // The left half of the picture is green and the right half red, so three pixels left of the
    // centre picks green.
    PressAndThen<PickColorDialog>(color, [](PickColorDialog& dialog) {
        TakePicture(dialog, "pick-color");
        Click(dialog, dialog.PictureRect().Center() - CPoint(3, 0));
    });
    // One step right moves the zoom from 1.25 to 1.26, and one click turns 400 into 90. The second
    // click on "Use" does not switch it back to 0.
    EXPECT_THAT(now(), FieldsAre(100, 77, FloatEq(1.26f), 1, 1, 90, 8, RGB(0, 255, 0)));
    EXPECT_EQ(page.ItemText(click) + page.ItemText(anchor), "YesBottom Right");

    Click(page.Item(IDC_PROPERTY_DEFAULT));
    // The default button brings back the values that the variables had when their rows were added,
    // even 400 and 12, which the rows show as "0" and "Top Left".
    EXPECT_THAT(now(), FieldsAre(10, 77, 1.25f, 2, 0, 400, 12, RGB(0, 0, 255)));
    EXPECT_EQ(page.ItemText(yes) + page.ItemText(click) + page.ItemText(turn) + page.ItemText(anchor),
              "NoClick0Top Left");
    EXPECT_THAT(changes.back(), Pair(0, true));
}

TEST_F(PropertyList, ScrollsWhenItHasManyRows)
{
    int value = 5;
    for (int row = 0; row < 15; ++row) page.AddSliderRow(Format("Row %d", row), 0, 10, &value);
    EXPECT_EQ(LayoutFaults(page), "");
}

} // namespace
