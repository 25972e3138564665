/*
 * Paints the current picture, fitted into a margin, over the skin's field color.
 */
#include "recorder/app/list/backgroundpaneldialog.h"

#include "recorder/app/resource.h"
#include "recorder/tools/stillpicture.h"
#include "skin/skinhost.h"

BackgroundPanelDialog::BackgroundPanelDialog() : SkinDialog(IDD_BACKGROUND_PANEL)
{
    noCaption = true;
}

void BackgroundPanelDialog::SetPicture(std::shared_ptr<Gdiplus::Bitmap> newPicture)
{
    picture = std::move(newPicture);
    Invalidate();
}

void BackgroundPanelDialog::OnPaint(const CDC& dc)
{
    // The picture needn't cover the whole panel, so the background is painted first.
    dc.FillSolidRect(ClientRect(), SkinHost::Get().Look().fieldColor);
    DrawFitted(dc, picture.get(), PictureRect());
}
