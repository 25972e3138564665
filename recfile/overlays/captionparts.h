// Prepares the text and the picture over a recording, and decides where they are at each time.
#pragma once

#include "recfile/overlays/recordingoverlays.h"

// Enlarges the rectangle until the text fits, and moves it into the picture.
CRect BoxForText(const CRect& place, CSize text, const CRect& picture);
// Returns the part of the frame on which the recorder draws the time, or an empty rectangle for an empty
// stamp.
CRect PlaceOfTime(const TimeStampSettings& stamp, CSize frame);

// `picture` is the decoded picture of the caption, which may be empty. No part covers the time.
std::vector<CaptionPart> MakeCaptionParts(const CaptionOverlayBlock& caption, PixelPicture picture,
                                          const CRect& time, CSize frame);
// Makes a colour transparent, and the rest translucent. The automatic colour stands for none.
void MakeTranslucent(PixelPicture& picture, COLORREF left, int percent);
