// Stands in for a Flash player: it draws the frames of movies that are made of pictures or video.
#pragma once

#include "formats/swfheader.h"
#include "media/mediareader.h"
#include "recorder/tools/flash/swfscenes.h"

class FlashMovieHost
{
public:
    // Why the movie cannot be shown, for the user; empty when it can. A host loads one movie.
    CString LoadMovie(const CString& path);

    const SwfHeader& Header() const { return header; }
    const std::vector<SwfScene>& Frames() const { return frames; }

    // Null when one of its pictures is damaged.
    ImagePtr Draw(const SwfScene& scene);
    // The stored picture where that is the whole scene, which loses nothing.
    CString JpegOf(const SwfScene& scene);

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
