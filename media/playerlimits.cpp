#include "media/playerlimits.h"

bool IsTooLargeForManyPlayers(CSize picture, const CString& encoder)
{
    // The highest level of MPEG-2 ends there, and set-top boxes show nothing larger.
    const bool isMpeg = encoder == "mpeg1video" || encoder == "mpeg2video";
    const CSize largest = isMpeg ? CSize(1920, 1152) : CSize(4096, 4096);
    return picture.cx > largest.cx || picture.cy > largest.cy;
}

bool IsTooFastForManyPlayers(CSize picture, double frameRate)
{
    constexpr double highest = 4096.0 * 2160 * 60;
    return picture.cx * frameRate * picture.cy > highest;
}
