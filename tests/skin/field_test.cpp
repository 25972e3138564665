#include "skin/field.h"

#include <gtest/gtest.h>

#include "skin/skindialog.h"
#include "tests/skin/hosts.h"
#include "tests/support/input.h"

namespace {

class FieldDialog : public SkinDialog
{
public:
    FieldDialog() : SkinDialog(IDD_GALLERY_FIELDS)
    {
        noCaption = true;
        Choice(IDC_FIELD_COMBO_LIST, chosen);
        Control(IDC_FIELD_COMBO_LIST, combo);
        OnControl(IDC_FIELD_COMBO_LIST, CBN_SELCHANGE, &FieldDialog::Note);
    }

    // How many pixels of the closed box are light: its text.
    int Light() const
    {
        PumpMessages();
        const CClientDC dc(combo);
        int count = 0;
        for (int x = 3; x < combo.ClientRect().right / 2; ++x)
            for (int y = 3; y < combo.ClientRect().bottom - 3; ++y)
                count += GetRValue(GetPixel(dc, x, y)) > 150;
        return count;
    }

    CComboBox combo;
    int chosen = 0, changes = 0;

private:
    void Note() { ++changes; }
};

TEST(Fields, ComboBoxesShowWhatIsChosen)
{
    const EditorHost host;
    CWnd owner;
    ASSERT_TRUE(owner.Create({.style = WS_POPUP | WS_VISIBLE, .rect = {300, 300, 900, 700}}));
    FieldDialog dialog;
    ASSERT_TRUE(dialog.Create(owner));
    SetForegroundWindow(owner);
    SetFocus(dialog.combo);

    dialog.combo.Select(-1);
    EXPECT_EQ(dialog.Light(), 0);
    dialog.combo.Select(0);
    EXPECT_GT(dialog.Light(), 0);

    Click(dialog.combo);
    EXPECT_TRUE(dialog.combo.Send(CB_GETDROPPEDSTATE));
    PressKey(VK_DOWN);
    PressKey(VK_RETURN);
    EXPECT_FALSE(dialog.combo.Send(CB_GETDROPPEDSTATE));
    EXPECT_EQ(dialog.combo.Selected(), 1);
    EXPECT_EQ(dialog.changes, 1);
    TurnWheel(dialog.combo, {5, 5}, -1);
    EXPECT_EQ(dialog.combo.Selected(), 2);
}

} // namespace
