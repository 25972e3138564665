/*
 * Decodes a picture through the Windows Imaging Component and shrinks it while it is read, so that
 * the pixels in full size never have to be in memory together. LoadSmaller opens the source,
 * copies it part by part into one buffer and lets AverageRows turn each group of rows into one row
 * of a locked GDI+ bitmap. The source reads from the caller's bytes during this loop, so these
 * must stay unchanged until LoadSmaller returns.
 */
#include "common/drawing/hugepictures.h"

#include <algorithm>

#include "common/drawing/imagingfactory.h"
#include "common/drawing/pictureheader.h"

using Microsoft::WRL::ComPtr;

namespace {

// GDI+ would keep a second copy of all pixels.
ComPtr<IWICBitmapSource> OpenPixels(std::string_view file)
{
    const ComPtr<IWICImagingFactory> factory = NewImagingFactory();
    ComPtr<IWICStream> stream;
    ComPtr<IWICBitmapDecoder> decoder;
    ComPtr<IWICBitmapFrameDecode> frame;
    ComPtr<IWICBitmapSource> pixels;
    // The stream uses these bytes in place and only reads them, which is why the const can be cast
    // away.
    auto* const bytes = reinterpret_cast<BYTE*>(const_cast<char*>(file.data()));
    if (factory && SUCCEEDED(factory->CreateStream(&stream)) &&
        SUCCEEDED(stream->InitializeFromMemory(bytes, DWORD(file.size()))) &&
        SUCCEEDED(factory->CreateDecoderFromStream(stream.Get(), nullptr, WICDecodeMetadataCacheOnDemand,
                                                   &decoder)) &&
        SUCCEEDED(decoder->GetFrame(0, &frame)))
        WICConvertBitmapSource(GUID_WICPixelFormat32bppPBGRA, frame.Get(), &pixels);
    return pixels;
}

// Averages `down` rows in `across` columns for each pixel of the target.
void AverageRows(const uint8_t* source, int across, int down, std::span<uint8_t> target)
{
    // The sums have the layout of the target row, four channels for each pixel. `source` runs on
    // without a jump between rows, so the rows must follow each other without padding.
    std::vector<int> sums(target.size());
    for (int row = 0; row < down; ++row)
        for (size_t sum = 0; sum < sums.size(); sum += 4)
            for (int i = 0; i < across; ++i, source += 4)
                for (int channel = 0; channel < 4; ++channel) sums[sum + channel] += source[channel];
    std::ranges::transform(sums, target.begin(), [=](int sum) { return uint8_t(sum / (across * down)); });
}

} // namespace

ImagePtr LoadSmaller(std::string_view file)
{
    // Declared before the source, so that the source is released before COM is closed.
    const ComSession session;
    const auto source = OpenPixels(file);
    UINT fullWidth = 0, fullHeight = 0;
    if (!source || FAILED(source->GetSize(&fullWidth, &fullHeight)) || !fullWidth || !fullHeight)
        return nullptr;
    const int factor = ShrinkingFactor(fullWidth, fullHeight);
    // A side shorter than the factor is averaged as a whole and becomes 1 instead of 0. With 20000
    // x 10000 pixels the factor is 3 and the result 6666 x 3333; the 2 columns and 1 row left over
    // are dropped.
    const int across = std::min<int>(fullWidth, factor), down = std::min<int>(fullHeight, factor);
    const int width = fullWidth / across, height = fullHeight / down;
    auto smaller = std::make_unique<Gdiplus::Bitmap>(width, height, PixelFormat32bppPARGB);
    const Gdiplus::Rect all(0, 0, width, height);
    Gdiplus::BitmapData target{};
    if (smaller->LockBits(&all, Gdiplus::ImageLockModeWrite, PixelFormat32bppPARGB, &target) != Gdiplus::Ok)
        return nullptr;

    // Some decoders start again for each part of the picture, so the parts are large.
    constexpr int partBytes = 1 << 26;
    // In that example a source row has 79992 bytes, and a part holds 279 target rows, which are
    // 837 source rows. The lower limit of 1 keeps a very wide row from giving an empty part.
    const int stride = width * across * 4, rowsOfPart = std::clamp(partBytes / stride / down, 1, height);
    std::vector<uint8_t> part(size_t(stride) * down * rowsOfPart);
    bool isRead = true;
    for (int y = 0; y < height && isRead; ++y) {
        if (y % rowsOfPart == 0) {
            const int rows = std::min(rowsOfPart, height - y) * down;
            const WICRect place{0, y * down, width * across, rows};
            isRead = SUCCEEDED(source->CopyPixels(&place, stride, stride * rows, part.data()));
        }
        AverageRows(&part[size_t(y % rowsOfPart) * down * stride], across, down,
                    {static_cast<uint8_t*>(target.Scan0) + ptrdiff_t(y) * target.Stride, size_t(width) * 4});
    }
    // Unlocks after a failed read too, before the bitmap is destroyed.
    smaller->UnlockBits(&target);
    return isRead ? std::move(smaller) : nullptr;
}
