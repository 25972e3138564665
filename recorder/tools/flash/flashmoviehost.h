// Draws the frames of Flash movies that consist of pictures or video.
#pragma once

#include "formats/swfheader.h"
#include "media/mediareader.h"
#include "recorder/tools/flash/swfscenes.h"

class FlashMovieHost
{
public:
    // Returns a message for the user if the movie can't be shown, and otherwise an empty text. Call it once.
    CString LoadMovie(const CString& path);

    const SwfHeader& Header() const { return header; }
    const std::vector<SwfScene>& Frames() const { return frames; }

    // Returns null if one of the pictures is damaged.
    ImagePtr Draw(const SwfScene& scene);
    // Returns the stored JPEG picture if the scene consists only of it. Copying it loses no quality.
    CString JpegOf(const SwfScene& scene);

    // Only tests and unused code call this.

    void SetBackground(COLORREF color)
    {
        for (SwfScene& scene : frames) scene.background = color;
    }

private:
    CString BytesOfPicture(const SwfLayer& layer) const;
    ImagePtr PictureOf(const SwfLayer& layer);
    ImagePtr WholePicture(const SwfScene& scene);

    SwfHeader header;
    CString unpacked;
    std::unique_ptr<ByteSource> movie;
    std::vector<SwfScene> frames;
    MediaReader video;
};
