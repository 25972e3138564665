#include "recorder/capture/picturesource.h"

PictureSource::Result ScreenSource::Grab(const DibCanvas& picture)
{
    CRect seen = VirtualScreenRect();
    if (window) {
        if (!window->Exists()) return Gone;
        if (!window->IsOnScreen()) return Unavailable;
        seen = seen.Common(window->Area());
        if (!seen.IsEmpty()) area = {seen.TopLeft(), area.Size()};
    }
    seen = seen.Common(area);
    if (seen.IsEmpty()) return Unavailable;
    if (!(seen == area)) CDC(picture).FillSolidRect(CRect({}, area.Size()), RGB(0, 0, 0));
    // Creates a device context for each picture, because an older one doesn't include new monitors. The copy
    // contains transparent windows. With CAPTUREBLT, the mouse pointer would flicker.
    const bool copied = BitBlt(picture, seen.left - area.left, seen.top - area.top, seen.Width(),
                               seen.Height(), CClientDC(nullptr), seen.left, seen.top, SRCCOPY);
    return copied ? Grabbed : Unavailable;
}
