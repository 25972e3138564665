// A picture that is divided into equal frames, for example one for each state of a slider's thumb. They are
// arranged in a row or a column. All sizes are in pixels at 100% scaling. The picture is stored at twice its
// size, so that it stays sharp on high-resolution screens.
#pragma once

#include "common/drawing/images.h"
#include "framework/dc.h"

class SkinFrameStrip
{
public:
    // A frame size of 0 stands for the size of the whole picture.
    explicit SkinFrameStrip(int pictureId, int frameWidth = 0, int frameHeight = 0)
        : SkinFrameStrip(LoadImageFromResource(pictureId), frameWidth, frameHeight)
    {
    }
    SkinFrameStrip(ImagePtr picture, int frameWidth, int frameHeight);

    // Returns 0 if the picture is missing. Nothing is drawn then.
    int FrameCount() const { return frameCount; }
    CSize FrameSize() const { return frameSize; }
    CSize PictureSize() const { return pictureSize; }
    // Returns the place of the frame in the picture, or an empty rectangle if there is no such frame.
    CRect GetFrameRect(int index) const;
    bool DrawFrame(const CDC& dc, int index, const CRect& rect) const;

    // Only tests and unused code call these.

    bool CopyFrameFrom(const SkinFrameStrip& other, int index);
    void RefreshCopy() { copy.reset(); }
    // Draws the whole picture, including the frames that were copied from other strips.
    bool DrawImage(const CDC& dc, const CRect& rect) const;

private:
    ImagePtr CutFrame(int index) const;

    ImagePtr picture, copy;
    CSize pictureSize, frameSize;
    int frameCount = 0;
    bool vertical = false;
};
