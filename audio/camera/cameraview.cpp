/*
 * Keeps the last picture and hint, and requests a repaint only if one of them changes. Painting
 * fits the picture into the window without distortion and fills the rest black.
 */
#include "audio/camera/cameraview.h"

#include "skin/skinhost.h"

CameraView::CameraView()
{
    OnMessage(WM_PAINT, &CameraView::Paint);
    OnMessage(WM_ERASEBKGND, &CameraView::EraseNothing);
}

void CameraView::ShowPicture(SharedCameraPicture newPicture, const CString& newHint)
{
    // Compares the pointers of the pictures, not their pixels.
    if (newPicture != picture || newHint != hint) Invalidate();
    picture = std::move(newPicture);
    hint = newHint;
}

void CameraView::Paint()
{
    const CPaintDC dc(*this);
    CRect room = ClientRect();
    if (picture) {
        const CSize size = picture->Size();
        // A 640 * 480 picture in a room of 400 * 400 would need 533 pixels of width, so it gets
        // 400 * 300.
        const int width = std::min<int>(room.Width(), MulDiv(room.Height(), size.cx, size.cy));
        const int height = MulDiv(width, size.cy, size.cx);
        const CRect place(CPoint((room.Width() - width) / 2, (room.Height() - height) / 2),
                          CSize(width, height));
        // The negative height marks rows stored from the top down.
        const BITMAPINFO format{{sizeof(BITMAPINFOHEADER), size.cx, -size.cy, 1, 32, BI_RGB}};
        SetStretchBltMode(dc, HALFTONE);
        StretchDIBits(dc, place.left, place.top, width, height, 0, 0, size.cx, size.cy,
                      picture->pixels.data(), &format, DIB_RGB_COLORS, SRCCOPY);
        // Keeps the black fill off the picture, which avoids flicker.
        ExcludeClipRect(dc, place.left, place.top, place.right, place.bottom);
    }
    dc.FillSolidRect(room, RGB(0, 0, 0));
    if (picture) return;
    const SelectGuard font(dc, GetFont());
    SetBkMode(dc, TRANSPARENT);
    SetTextColor(dc, SkinHost::Get().Look().disabledTextColor);
    room = room.Shrunk(Scale(12), 0);
    room.top = (room.bottom - dc.WrappedHeight(hint, room.Width())) / 2;
    dc.DrawText(hint, room, DT_CENTER | DT_WORDBREAK | DT_NOPREFIX);
}
