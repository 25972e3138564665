/*
 * Lets the user take a colour from a picture, or from the system's colour dialog through the
 * button. PictureRect follows from the button and the client area, and both painting and hit
 * testing use it, so that they agree on where the picture is. Moving over the picture already
 * changes color and the swatch, and a click accepts that colour.
 */
#include "editor/dialogs/properties/pickcolordialog.h"

#include "common/drawing/fitting.h"
#include "editor/dialogs/properties/resource.h"
#include "editor/places.h"
#include "editor/resource.h"
#include "framework/commondialogs.h"
#include "framework/resources.h"
#include "framework/wide.h"
#include "skin/skinhost.h"

constexpr int Margin = 12;

PickColorDialog::PickColorDialog(HWND parent, COLORREF color, ImagePtr picture)
    : SkinDialog(IDD_PICK_COLOR, parent), color(color), picture(std::move(picture))
{
    showBottomBand = false;
    const int size = GetSystemMetricsForDpi(SM_CXCURSOR, GetDpiForSystem());
    // Without LR_SHARED the cursor belongs to the caller, so its Owner destroys it. If the file
    // cannot be loaded, TakeColorAt shows the system's cross instead.
    pointer.Reset(
        HCURSOR(LoadImageW(nullptr, WidePath(Places().DataFile("Cursors\\Images\\pick.cur")).c_str(),
                           IMAGE_CURSOR, size, size, LR_LOADFROMFILE)));
    OnCommand(IDC_SELECT_COLOR, &PickColorDialog::Select);
    OnMessage(WM_MOUSEMOVE, &PickColorDialog::OnMouseMove);
    OnMessage(WM_LBUTTONDOWN, &PickColorDialog::OnLButtonDown);
}

CRect PickColorDialog::SwatchRect() const
{
    const CRect button = FromHandle(Item(IDC_SELECT_COLOR))->RectInParent();
    return CRect(CPoint(button.right + Scale(Margin), button.top), CSize(Scale(80), button.Height()));
}

CRect PickColorDialog::PictureRect() const
{
    CRect area = ClientRect().Shrunk(Scale(Margin));
    area.top = SwatchRect().bottom + Scale(Margin);
    return FitInto(CSize(picture->GetWidth(), picture->GetHeight()), area);
}

void PickColorDialog::OnPaint(const CDC& dc)
{
    const SkinLook& look = SkinHost::Get().Look();
    PaintFrame(dc);
    const CRect swatch = SwatchRect(), place = PictureRect();
    dc.FillSolidRect(swatch, color);
    dc.FrameRect(swatch, look.borderColor);
    SetBkMode(dc, TRANSPARENT);
    SetTextColor(dc, look.staticTextColor);
    dc.DrawText(LoadText(IDS_CLICK_TO_PICK_COLOR),
                CRect(swatch.right + Scale(Margin), swatch.top, ClientRect().right, swatch.bottom),
                DT_SINGLELINE | DT_VCENTER);
    // Mouse moves invalidate just the swatch, and then the picture need not be drawn again.
    if (!RectVisible(dc, &place)) return;
    // Scaling is slow, so the first painting keeps its result for the later ones.
    if (!shown) shown = ResizeImage(picture.get(), place.Width(), place.Height());
    DrawImageToDC(dc, shown.get(), place.left, place.top, place.Width(), place.Height());
}

// Reads the colour from the original picture, because scaling mixes colours.
bool PickColorDialog::TakeColorAt(CPoint point)
{
    const CRect place = PictureRect(), swatch = SwatchRect();
    if (!place.Contains(point)) return false;
    // Windows resets the cursor before mouse moves, so it has to be set again on each of them.
    SetCursor(pointer ? HCURSOR(pointer) : LoadCursorW(nullptr, IDC_CROSS));
    Gdiplus::Color pixel;
    // Maps the place on the screen to the original pixel: if 1920 pixels are shown in 480, an
    // offset of 100 reads pixel 400. The product is 64 bits wide so that it cannot overflow.
    picture->GetPixel(int(int64_t(point.x - place.left) * picture->GetWidth() / place.Width()),
                      int(int64_t(point.y - place.top) * picture->GetHeight() / place.Height()), &pixel);
    color = pixel.ToCOLORREF();
    InvalidateRect(*this, &swatch, FALSE);
    return true;
}

void PickColorDialog::OnLButtonDown(UINT, CPoint point)
{
    if (TakeColorAt(point)) EndDialog(IDOK);
}

void PickColorDialog::Select()
{
    const std::optional<COLORREF> chosen = ChooseColorFrom(*this, color);
    // The colour dialog starts with the colour last touched in the picture. Cancelling it closes
    // this dialog too.
    color = chosen.value_or(color);
    EndDialog(chosen ? IDOK : IDCANCEL);
}

std::optional<COLORREF> PickColor(HWND parent, COLORREF color, ImagePtr picture)
{
    if (!picture) return ChooseColorFrom(parent, color);
    PickColorDialog dialog(parent, color, std::move(picture));
    // The dialog's colour changes with the mouse even if the user then cancels, so it counts only
    // after IDOK.
    return dialog.DoModal() == IDOK ? std::optional(dialog.color) : std::nullopt;
}
