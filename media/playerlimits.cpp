#include "media/playerlimits.h"

bool IsTooLargeForManyPlayers(CSize picture, const CString& encoder)
{
    // The highest level of MPEG-2 ends there, and set-top boxes show nothing larger.
    const bool isMpeg = encoder == "mpeg1video" || encoder == "mpeg2video";
    const CSize largest = isMpeg ? CSize(1920, 1152) : CSize(4096, 4096);
    constexpr int mostPixels = 4096 * 2304; // H.264 films with more have level 6, which few players know
    return picture.cx > largest.cx || picture.cy > largest.cy || picture.cx * picture.cy > mostPixels;
}

bool IsTooFastForManyPlayers(CSize picture, double frameRate)
{
    constexpr double highest = 4096.0 * 2160 * 60;
    return picture.cx * frameRate * picture.cy > highest;
}
