/*
 * The film's filter and NumberedPicture draw the same blocks of 30 or 220, and NumberIn samples
 * the centre of each block against 128, so small coding losses don't change the number.
 */
#include "tests/media/numberedpictures.h"

const CString numberedFilm = "-f lavfi -i \"color=c=gray:s=160x32:r=30,geq=lum='if(lt(Y,16),"
                             "if(mod(floor(N/pow(2,floor(X/16))),2),220,30),128)':cb=128:cr=128\" ";

std::vector<BYTE> NumberedPicture(int number)
{
    std::vector<BYTE> rows;
    for (int y = 0; y < 32; ++y)
        for (int x = 0; x < 160; ++x)
            rows.insert(rows.end(), 4, y >= 16 ? 128 : number >> (x / 16) & 1 ? 220 : 30);
    return rows;
}

int NumberIn(Gdiplus::Bitmap* bitmap)
{
    if (!bitmap) return -1;
    const auto green = [&](int x, int y) {
        Gdiplus::Color color;
        bitmap->GetPixel(x, y, &color);
        return color.GetG();
    };
    if (bitmap->GetWidth() != 160 || bitmap->GetHeight() != 32) return -2;
    int number = 0;
    for (int bit = 0; bit < 10; ++bit) number |= (green(bit * 16 + 8, 7) > 128) << bit;
    const int below = green(40, 25);
    // In an upside down picture this point shows block 2 of the upper half, which is about 30 or
    // 220 and so outside the range.
    return below > 60 && below < 190 ? number : -3;
}
