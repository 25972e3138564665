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
    // Names every member, so that no new one is forgotten.
    const auto& [text, font, displayRect, outlineWidth, outlineColor, textColor, transparency, backColor,
                 canvasValue, align, motionName, styleName, fillTexture, backImage, backImageRect] = style;
    StoredCaptionStyle stored{.font = ToStored(font)};
    CopyNumbers(style, stored);
    StoreName(stored.motionName, motionName);
    StoreName(stored.styleName, styleName);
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
