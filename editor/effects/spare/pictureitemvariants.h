// Other ways to show a picture with the style of an item (editor/effects/overlays/pictureitem.h).
#pragma once

#include "editor/effects/overlays/pictureitem.h"

// The colour of the style's key tints the picture, more and more transparent as its level rises, and no mask
// cuts it.
void DrawPictureItemTinted(PixelImage& target, const MovedOverlay& place, const PixelImage& picture,
                           const PictureStyle& style, float scale = 1);
// The same in the picture itself, which gets alpha, grows by its border and shadow, and turns with them.
void ApplyPictureStyle(PixelImage& picture, const PictureStyle& style);

// The picture where the mask is light, and black where all channels of the mask lie below the limits. As
// large as both of them.
PixelImage ComposeMaskOverBlack(const PixelImage& picture, const PixelImage& mask, Pixel limits);

// Draws the frame into the rectangle and the mask over it, in its part of the frame. What is pure white in
// the mask lets the frame show. Nothing is drawn without a mask.
void DrawMask(PixelImage& target, const PixelRect& rect, const PixelImage& frame,
              const MaskSelection& selection, const MaskLibrary& masks);
