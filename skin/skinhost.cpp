#include "skin/skinhost.h"

#include <cassert>

#include "skin/gradient.h"

namespace {
SkinHost* host = nullptr;
}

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
    if (title.empty()) return;
    SetBkMode(dc, TRANSPARENT);
    SetTextColor(dc, look.titleColor);
    const CRect place(band.left + window.Scale(30), band.top, band.right - window.Scale(100), band.bottom);
    dc.DrawText(title, place, DT_SINGLELINE | DT_VCENTER | DT_END_ELLIPSIS | DT_NOPREFIX);
}

HBRUSH SkinHost::CtlColorTransparent(HBRUSH standard, HDC dc, UINT controlMessage) const
{
    if (controlMessage != WM_CTLCOLORSTATIC) return standard;
    SetBkMode(dc, TRANSPARENT);
    SetTextColor(dc, look.staticTextColor);
    return HBRUSH(GetStockObject(NULL_BRUSH));
}
