/*
 * Converts the style of an item to the fixed layout of projects and back. The mask's rectangle
 * travels in the second colour of the shadow, so ToStored and FromStored have to agree on the
 * order of its bytes.
 */
#include "editor/effects/overlays/picturestyle.h"

#include "editor/effects/overlays/storedname.h"

namespace {

// Stores the distances from the sides of the item, so that 0 means the whole item.
uint32_t PackedSides(const PixelRect& rect)
{
    const auto side = [](int percent) { return std::clamp(percent, 0, 100); };
    // Left 10, top 20, right 90 and bottom 70 become Argb(30, 10, 20, 10).
    return Argb(100 - side(rect.bottom), 100 - side(rect.right), side(rect.top), side(rect.left));
}

// Some files contain the rotation in degrees.
int QuarterTurns(int stored)
{
    // 270 gives 3, and -90 gives -1 + 4 = 3. Other values are turns already, or count as 0.
    if (stored % 90 == 0) return (stored / 90 % 4 + 4) % 4;
    return stored > 0 && stored < 4 ? stored : 0;
}

} // namespace

StoredPictureStyle ToStored(const PictureStyle& style)
{
    // Names every member, so that no new one is forgotten.
    const auto& [motionName, mask, keyColor, keyLevel, shadow, border, quarterTurns, flipHorizontal,
                 flipVertical] = style;
    StoredPictureStyle stored{.keyColor = keyColor,
                              .keyLevel = keyLevel,
                              .shadow = shadow,
                              .border = border,
                              .quarterTurns = quarterTurns,
                              .flipHorizontal = flipHorizontal,
                              .flipVertical = flipVertical};
    StoreName(stored.motionName, motionName);
    StoreName(stored.maskName, mask.name);
    // Has to follow the copy of the shadow above, which would overwrite it.
    stored.shadow.secondColor = PackedSides(mask.rect);
    return stored;
}

PictureStyle FromStored(const StoredPictureStyle& stored)
{
    const uint32_t sides = stored.shadow.secondColor;
    PictureStyle style{
        StoredName(stored.motionName),
        {StoredName(stored.maskName), {Blue(sides), Green(sides), 100 - Red(sides), 100 - Alpha(sides)}},
        stored.keyColor,
        stored.keyLevel,
        stored.shadow,
        stored.border,
        QuarterTurns(stored.quarterTurns),
        stored.flipHorizontal,
        stored.flipVertical};
    // Removes the packed sides, which would otherwise make equal styles compare as different.
    style.shadow.secondColor = 0;
    return style;
}
