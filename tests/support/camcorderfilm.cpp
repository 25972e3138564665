/*
 * Makes an interlaced film with FFmpeg, then counts comb edges and thin lines in a picture from
 * the brightness of its pixels.
 */
#include "tests/support/camcorderfilm.h"

#include "tests/support/media.h"

static int BrightnessAt(Gdiplus::Bitmap& picture, int x, int y)
{
    Gdiplus::Color color;
    picture.GetPixel(x, y, &color);
    return color.GetG();
}

bool WriteCamcorderFilm(const CString& path, const CString& options, bool lowerRowsFirst)
{
    // Each picture of the film joins two successive ones of 50 a second, so the box moves 400 / 50
    // = 8 pixels between its rows.
    return RunFFmpeg(Format("-f lavfi -i color=s=720x576:r=50:d=1 "
                            "-f lavfi -i color=c=0x909090:s=200x200:r=50:d=1 -filter_complex "
                            "\"[0]drawgrid=w=720:h=24:t=1:c=white[a];[a][1]overlay=x=t*400:y=180,"
                            "tinterlace=interleave_%s,fieldorder=%s,format=yuv420p\" -flags +ildct+ilme ",
                            lowerRowsFirst ? "bottom" : "top", lowerRowsFirst ? "bff" : "tff") +
                     options + " \"" + path + "\"") == 0;
}

int CombsIn(Gdiplus::Bitmap& picture)
{
    int combs = 0;
    for (int x = 0; x < 720; ++x)
        for (int y = 200; y < 360; ++y) {
            const auto differs = [&, own = BrightnessAt(picture, x, y)](int row, int least) {
                return std::abs(own - BrightnessAt(picture, x, row)) >= least;
            };
            // Rows two apart show the same moment and must match. This leaves out the white lines,
            // which differ from those rows, too.
            combs += differs(y - 1, 60) && differs(y + 1, 60) && !differs(y - 2, 20) && !differs(y + 2, 20);
        }
    return combs;
}

int ThinLinesIn(Gdiplus::Bitmap& picture)
{
    int lines = 0;
    // The box ends before x = 600, so column 700 shows the lines alone.
    for (int y = 0; y < 576; ++y) lines += BrightnessAt(picture, 700, y) > 180;
    return lines;
}
