/*
 * Paints the backgrounds and captions of dialogs and picks the colours of their controls, with the
 * values in look. A global pointer holds the single host: the constructor sets it, Get returns it
 * and the destructor clears it. Code that calls Get therefore has to run between the two.
 */
#include "skin/skinhost.h"

#include <commctrl.h>

#include <cassert>

#include "skin/controls/field.h"
#include "skin/painting/background.h"
#include "skin/painting/gradient.h"
#include "skin/painting/picture.h"

namespace {

SkinHost* host = nullptr;

constexpr int Margin = 8, PictureSize = 20, CaptionButtonsWidth = 84;

} // namespace

SkinHost::SkinHost()
{
    assert(!host);
    host = this;
}

SkinHost::~SkinHost()
{
    host = nullptr;
}

SkinHost& SkinHost::Get()
{
    assert(host);
    return *host;
}

void SkinHost::FillDialogBackground(const CWnd& window, const CDC& dc) const
{
    dc.FillSolidRect(window.ClientRect(), look.dialogColor);
}

void SkinHost::FillSkinBackground(const CWnd& window, const CDC& dc) const
{
    dc.FillSolidRect(window.ClientRect(), look.panelColor);
}

void SkinHost::DrawCaptionBand(const CWnd& window, std::string_view title, const CRect& band,
                               const CDC& dc) const
{
    FillGradient(dc, band, look.caption);
    // This line covers the lowest pixels of the gradient, so it has to be drawn after it.
    dc.FillSolidRect({int(band.left), int(band.bottom) - window.Scale(1), int(band.right), int(band.bottom)},
                     look.bandLineColor);
    // At 100% scaling, in a band that starts at 0, the picture takes pixels 8 to 28 and the title
    // starts at 36, or at 8 if there is no picture.
    int left = band.left + window.Scale(Margin);
    if (look.captionImage) {
        const int size = window.Scale(PictureSize), top = band.Center().y - size / 2;
        DrawPicture(dc, *look.captionImage, CRect({left, top}, {size, size}));
        left += size + window.Scale(Margin);
    }
    SetBkMode(dc, TRANSPARENT);
    SetTextColor(dc, look.titleColor);
    const CRect place(left, band.top, band.right - window.Scale(CaptionButtonsWidth), band.bottom);
    dc.DrawText(title, place, DT_SINGLELINE | DT_VCENTER | DT_END_ELLIPSIS | DT_NOPREFIX);
}

HBRUSH SkinHost::CtlColorTransparent(HDC dc, HWND control) const
{
    const bool enabled = IsWindowEnabled(control);
    // The fields below keep this text colour, as they set only a background.
    SetTextColor(dc, enabled ? look.staticTextColor : look.disabledTextColor);
    // These controls ignore colours and draw in black. Their picture is recoloured afterwards.
    if (IsClass(control, DATETIMEPICK_CLASSW) || IsClass(control, HOTKEY_CLASSW)) {
        SetTextColor(dc, RGB(0, 0, 0));
        SetBkColor(dc, RGB(255, 255, 255));
        return HBRUSH(GetStockObject(WHITE_BRUSH));
    }
    for (const wchar_t* field : {L"Edit", L"ListBox", L"ComboBox", L"ComboLBox"})
        if (IsClass(control, field)) {
            const COLORREF color = FieldColor(control);
            SetBkColor(dc, color);
            // The stock DC brush takes its colour from the device context, so there is no brush to
            // create or delete.
            SetDCBrushColor(dc, color);
            return HBRUSH(GetStockObject(DC_BRUSH));
        }
    const HBRUSH brush = ParentBackgroundBrush(control, dc);
    SetBkMode(dc, TRANSPARENT);
    return brush;
}
