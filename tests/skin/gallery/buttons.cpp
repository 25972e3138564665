// Push buttons, toggles, check boxes and radio buttons in every state.
#include "skin/controls/flatbutton.h"
#include "skin/skindialog.h"
#include "tests/skin/gallery/gallery.h"
#include "tests/skin/resource.h"

namespace {

class ButtonSection : public SkinDialog
{
public:
    explicit ButtonSection(HWND gallery) : SkinDialog(IDD_GALLERY_BUTTONS, gallery)
    {
        noCaption = true;
        Control(IDC_BUTTON_PRESSED, pressed);
        Control(IDC_BUTTON_HOVERED, hovered);
        Control(IDC_BUTTON_GREEN, colored);
        Control(IDC_BUTTON_DROP, drop);
        Create();
    }

private:
    bool OnInitDialog() override
    {
        SkinDialog::OnInitDialog();
        SendMessageW(pressed, BM_SETSTATE, TRUE, 0);
        hovered.Send(WM_MOUSEMOVE);
        constexpr COLORREF green = RGB(40, 130, 60);
        colored.SetColors(green, green, green, green);
        drop.dropArrow = true;
        for (const int id :
             {IDC_BUTTON_TOGGLED, IDC_BUTTON_CHECKED, IDC_BUTTON_RADIO, IDC_BUTTON_CHECKED_DISABLED})
            CheckDlgButton(*this, id, BST_CHECKED);
        int x = 0;
        for (const FlatButton::Glyph glyph :
             {FlatButton::TwoBoxes, FlatButton::Cross, FlatButton::Bar, FlatButton::Box,
              FlatButton::ArrowLeft, FlatButton::ArrowRight, FlatButton::ArrowUp, FlatButton::ArrowDown,
              FlatButton::BentRight, FlatButton::BentLeft, FlatButton::DropMark}) {
            glyphs.push_back(std::make_unique<FlatButton>());
            glyphs.back()->glyph = glyph;
            glyphs.back()->Create(
                {.className = L"BUTTON",
                 .rect = CRect({x, ClientRect().bottom - Scale(26)}, {Scale(30), Scale(26)}),
                 .parent = *this});
            x += Scale(39);
        }
        return false;
    }

    FlatButton pressed, hovered, colored, drop;
    std::vector<std::unique_ptr<FlatButton>> glyphs;
};

const GallerySection section("Buttons", [](HWND gallery) -> std::unique_ptr<CWnd> {
    return std::make_unique<ButtonSection>(gallery);
});

} // namespace
