// A picture cut into equal frames that lie side by side or one below the other, such as the states of a
// slider's thumb. All sizes are pixels of an unscaled screen; the picture is stored at twice its size, so
// that it stays sharp on fine screens.
#pragma once

#include "common/drawing/images.h"
#include "framework/dc.h"

class SkinFrameStrip
{
public:
    // A frame's size of 0 is that of the whole picture.
    explicit SkinFrameStrip(int pictureId, int frameWidth = 0, int frameHeight = 0)
        : SkinFrameStrip(LoadImageFromResource(pictureId), frameWidth, frameHeight)
    {
    }
    SkinFrameStrip(ImagePtr picture, int frameWidth, int frameHeight);

    // 0 for a picture that is missing; nothing is drawn then.
    int FrameCount() const { return frameCount; }
    CSize FrameSize() const { return frameSize; }
    CSize PictureSize() const { return pictureSize; }
    // The frame's place in the picture, empty when there is no such frame.
    CRect GetFrameRect(int index) const;
    bool DrawFrame(const CDC& dc, int index, const CRect& rect) const;

    // The whole picture, with the frames that other strips have laid over it.
    bool DrawImage(const CDC& dc, const CRect& rect) const;
    bool CopyFrameFrom(const SkinFrameStrip& other, int index);
    void RefreshCopy() { copy.reset(); }

private:
    ImagePtr CutFrame(int index) const;

    ImagePtr picture, copy;
    CSize pictureSize, frameSize;
    int frameCount = 0;
    bool vertical = false;
};
