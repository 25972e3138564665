// The ready-made looks of captions, and the drawing of a caption.
#pragma once

#include "editor/effects/overlays/captionstyle.h"
#include "editor/effects/overlays/motionpresetlibrary.h"

struct CaptionStyleEntry : LibraryEntry
{
    Pixel fillTop = 0, fillBottom = 0;
    int shadowOffset = 0;
    Pixel shadowColor = 0;
    int outlineWidth = 0;
    Pixel outlineTop = 0, outlineBottom = 0;
};

struct CaptionStyleLibrary
{
    // Lines of title, key and numbers. The thumbnails lie in the folder.
    void Load(const CStringArray& lines, const CString& folder);

    // Draws the caption on the whole frame. The motion is {captionMotions.Find(style.motionName), elapsed
    // part of the caption's time}; the scale is the frame's size over that of the sequence's frame.
    void DrawStyledText(PixelImage& frame, const CaptionStyle& style, const MotionState& motion = {},
                        float scale = 1) const;

    std::vector<CaptionStyleEntry> entries; // the first stands for none
};
