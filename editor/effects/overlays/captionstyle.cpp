#include "editor/effects/overlays/captionstyle.h"

#include "editor/effects/overlays/storedname.h"

namespace {

template<class From, class To>
void CopyNumbers(const From& from, To& to)
{
    to.displayRect = from.displayRect;
    to.outlineWidth = from.outlineWidth;
    to.outlineColor = from.outlineColor;
    to.textColor = from.textColor;
    to.transparency = from.transparency;
    to.backColor = from.backColor;
    to.backImageRect = from.backImageRect;
    to.canvasValue = from.canvasValue;
    to.align = from.align;
}

} // namespace

StoredCaptionStyle ToStored(const CaptionStyle& style)
{
    StoredCaptionStyle stored{.font = ToStored(style.font)};
    CopyNumbers(style, stored);
    StoreName(stored.motionName, style.motionName);
    StoreName(stored.styleName, style.styleName);
    return stored;
}

CaptionStyle FromStored(const StoredCaptionStyle& stored)
{
    CaptionStyle style{.font = FromStored(stored.font),
                       .motionName = StoredName(stored.motionName),
                       .styleName = StoredName(stored.styleName)};
    CopyNumbers(stored, style);
    return style;
}
