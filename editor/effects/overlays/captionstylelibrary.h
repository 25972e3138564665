// The predefined styles of captions, and the function that draws a caption.
#pragma once

#include "editor/effects/overlays/captionstyle.h"
#include "editor/effects/overlays/motionpresetlibrary.h"

struct CaptionStyleEntry : LibraryEntry
{
    // Returns whether the caption's own outline would only be visible as a fringe.
    bool HidesOutlineOf(const CaptionStyle& style) const;

    Pixel fillTop = 0, fillBottom = 0;
    int shadowOffset = 0;
    Pixel shadowColor = 0;
    int outlineWidth = 0;
    Pixel outlineTop = 0, outlineBottom = 0;
};

struct CaptionStyleLibrary
{
    // Each line contains a title, a key and numbers. The thumbnails are in the folder.
    void Load(const CStringArray& lines, const CString& folder);

    // Draws the caption on the whole frame. `motion` is {captionMotions.Find(style.motionName), elapsed part
    // of the caption's duration}. `scale` is the size of the frame divided by that of the sequence's frame.
    void DrawStyledText(PixelImage& frame, const CaptionStyle& style, const MotionState& motion = {},
                        float scale = 1) const;

    std::vector<CaptionStyleEntry> entries; // the first entry means "none"
};
