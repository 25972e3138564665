/*
 * Draws the names of the pressed keys in white on a dark, framed box and returns it as a picture.
 */
#include "recorder/capture/writing/keycaption.h"

#include "framework/dc.h"
#include "framework/font.h"
#include "recfile/overlays/recordingoverlays.h"

ImagePtr MakeKeyCaption(const CString& keys)
{
    constexpr int Margin = 16;
    const CFont font = MakeFont({.points = 16, .weight = FW_SEMIBOLD});
    const CClientDC screen(nullptr);
    const SelectGuard measuring(screen, font);
    // Only the width follows the text: 100 pixels of text make a box of 132.
    const CRect rect(0, 0, screen.TextSize(keys).cx + 2 * Margin, KeyCaptionHeight);

    CMemoryDC dc(screen, rect.Size());
    {
        const SelectGuard drawing(dc, font);
        dc.FillSolidRect(rect, RGB(72, 72, 72));
        dc.FrameRect(rect, RGB(150, 150, 150));
        SetBkMode(dc, TRANSPARENT);
        SetTextColor(dc, RGB(255, 255, 255));
        // Without DT_NOPREFIX, an ampersand would underline the next character.
        dc.DrawText(keys, rect, DT_CENTER | DT_VCENTER | DT_SINGLELINE | DT_NOPREFIX);
    }
    return ImagePtr(Gdiplus::Bitmap::FromHBITMAP(dc.TakeBitmap(), nullptr));
}
