#include "spare/editor/effects/windowtransition.h"

#include "common/text/numbers.h"
#include "editor/effects/pixels/bitmaps.h"
#include "editor/effects/pixels/picturefiles.h"

bool WindowTransition::LoadPictureFile(const CString& path)
{
    picture = LoadPicture(path);
    return picture != nullptr;
}

bool WindowTransition::LoadPictureResource(int id)
{
    const ImagePtr bitmap = LoadImageFromResource(id, L"IMAGE");
    picture = bitmap ? std::make_shared<const PixelImage>(FromBitmap(*bitmap)) : nullptr;
    return picture != nullptr;
}

bool WindowTransition::Start(HWND window, MediaRecord settings, int inset)
{
    RECT client{};
    GetClientRect(window, &client);
    place = PixelRect::Of(client).Shrunk(inset);
    this->window = window;
    effect.reset();
    if (!picture || place.IsEmpty()) return false;

    canvas.emplace(place.Width(), place.Height());
    const HDC dc = GetDC(window);
    BitBlt(canvas->Dc(), 0, 0, place.Width(), place.Height(), dc, place.left, place.top, SRCCOPY);
    ReleaseDC(window, dc);
    PixelImage& image = canvas->Image();
    if (!image.IsValid()) return false;
    effect.emplace();
    effect->SetTarget(image, picture, image.Bounds());
    if (settings.code == AnyCode) settings.code = RandomInRange(1, transitionCount - 1);
    effect->SetEffect(settings);
    return true;
}

bool WindowTransition::StepWindow()
{
    if (!effect || !effect->Step()) return false;
    const HDC dc = GetDC(window);
    ShowImage(dc, place.left, place.top, canvas->Image());
    ReleaseDC(window, dc);
    return true;
}
