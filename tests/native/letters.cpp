// Stands in for what the editor's drawing takes from Windows: every text is one block, and no file is a
// picture.
#include "editor/effects/overlays/textoutline.h"
#include "editor/effects/pixels/picturefiles.h"

Figures TextOutline(const TextLayout& layout)
{
    return {RectangleFigure({0, 0, layout.emSize * layout.text.size(), layout.emSize})};
}

SharedImage CachedPicture(const CString&)
{
    return nullptr;
}
