#include "spare/editor/effects/picturesequence.h"

#include "editor/effects/pixels/scaling.h"

void PictureSequence::DrawNext(PixelImage& frame)
{
    if (next >= pictures.size() || int(next) >= settings.count) return;
    const SharedImage& picture = pictures[next++];
    if (picture) DrawScaled(frame, {settings.left, settings.top, settings.right, settings.bottom}, *picture);
}
