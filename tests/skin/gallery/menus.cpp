// A menu with an open submenu. It is shown as a picture, because a menu can't stay open.
#include "skin/skinhost.h"
#include "tests/skin/gallery/gallery.h"
#include "tests/skin/gallery/page.h"
#include "tests/skin/menuuser.h"
#include "tests/support/input.h"

namespace {

class MenuSection : public GalleryPage
{
public:
    explicit MenuSection(HWND gallery)
        : GalleryPage(gallery, {GalleryWidth, 146}), photo(CClientDC(*this), ClientRect().Size())
    {
        SkinMenu menu(IDR_SAMPLE_MENU);
        menu.AddToolbarImages(IDR_SAMPLE_TOOLBAR);
        // The keys are only sent to a visible window.
        CWnd owner;
        owner.Create({.style = WS_POPUP | WS_VISIBLE, .rect = ClientRect()});
        PumpMessages();
        SkinHost::Get().FillDialogBackground(owner, CClientDC(owner));
        TrackMenu(menu, owner, {0, 0}, [this](HWND) {
            PressKey('C'); // opens the submenu
            PumpMessages(100);
            CopyPixels(CClientDC(nullptr), photo);
            PressKey(VK_ESCAPE);
            PressKey(VK_ESCAPE);
        });
    }

private:
    void OnPaint(const CDC& dc) override { CopyPixels(photo, dc); }

    void CopyPixels(const CDC& from, const CDC& to) const
    {
        BitBlt(to, 0, 0, photo.Size().cx, photo.Size().cy, from, 0, 0, SRCCOPY);
    }

    const CMemoryDC photo;
};

const GallerySection section("Menus", [](HWND gallery) -> std::unique_ptr<CWnd> {
    return std::make_unique<MenuSection>(gallery);
});

} // namespace
