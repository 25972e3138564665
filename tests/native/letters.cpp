// Replaces the drawing functions that need Windows: every text is a rectangle, and pictures can't be loaded.
#include "editor/effects/overlays/textoutline.h"
#include "editor/effects/pixels/picturefiles.h"

Figures TextOutline(const TextLayout& layout)
{
    return {RectangleFigure({0, 0, layout.emSize * layout.text.size(), layout.emSize})};
}

SharedImage CachedPictureForFrame(const CString&)
{
    return nullptr;
}
