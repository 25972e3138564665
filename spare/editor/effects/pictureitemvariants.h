// Other ways to draw a picture with the style of an item (see editor/effects/overlays/pictureitem.h).
#pragma once

#include "editor/effects/overlays/pictureitem.h"

// Tints the picture with the key colour of the style, which is more transparent at higher levels. Ignores the
// mask.
void DrawPictureItemTinted(PixelImage& target, const MovedOverlay& place, const PixelImage& picture,
                           const PictureStyle& style, float scale = 1);
// Applies the style to the picture itself. It gets alpha, and grows for its border, shadow and rotation.
void ApplyPictureStyle(PixelImage& picture, const PictureStyle& style);

// Shows the picture where the mask is light. The result is black where all channels of the mask are below the
// limits. Both must have the same size.
PixelImage ComposeMaskOverBlack(const PixelImage& picture, const PixelImage& mask, Pixel limits);

// Draws the frame into the rectangle, and the mask over its part of the frame. The frame shows through where
// the mask is white. Draws nothing without a mask.
void DrawMask(PixelImage& target, const PixelRect& rect, const PixelImage& frame,
              const MaskSelection& selection, const MaskLibrary& masks);
