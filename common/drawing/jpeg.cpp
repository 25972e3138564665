/*
 * Converts between raw 24-bit rows and JPEG files in memory with GDI+. Both directions work
 * directly on the caller's rows and keep no state between calls.
 */
#include "common/drawing/jpeg.h"

#include <windows.h>
#include <shlwapi.h>
#include <wrl/client.h>

#include "common/drawing/imagefiles.h"

CString PackJpeg(const uint8_t* rows, int width, int height, ptrdiff_t stride)
{
    constexpr int Quality = 90;
    // The bitmap uses the rows without copying them, so GDI+ needs a stride that is a multiple of
    // 4. Encoding only reads them.
    Gdiplus::Bitmap picture(width, height, INT(stride), PixelFormat24bppRGB, const_cast<BYTE*>(rows));
    return EncodeImageAs(picture, "image/jpeg", Quality);
}

bool UnpackJpeg(std::string_view jpeg, uint8_t* rows, int width, int height, ptrdiff_t stride)
{
    Microsoft::WRL::ComPtr<IStream> stream;
    // Attach takes over the reference that the new stream already has.
    stream.Attach(SHCreateMemStream(reinterpret_cast<const BYTE*>(jpeg.data()), UINT(jpeg.size())));
    if (!stream) return false;
    Gdiplus::Bitmap picture(stream.Get());
    // Checked before anything is written, as `rows` only has room for the expected size.
    if (picture.GetLastStatus() != Gdiplus::Ok || int(picture.GetWidth()) != width ||
        int(picture.GetHeight()) != height)
        return false;
    const Gdiplus::Rect all(0, 0, width, height);
    Gdiplus::BitmapData data{UINT(width), UINT(height), INT(stride), PixelFormat24bppRGB, rows, 0};
    constexpr UINT IntoBuffer = Gdiplus::ImageLockModeRead | Gdiplus::ImageLockModeUserInputBuf;
    return picture.LockBits(&all, IntoBuffer, PixelFormat24bppRGB, &data) == Gdiplus::Ok &&
           picture.UnlockBits(&data) == Gdiplus::Ok;
}
