/*
 * Holds either finished pixels or a reference to a decoder's frame, and turns such a frame into
 * pixels when they are first needed. Pixels makes and keeps the result under the lock, so threads
 * that share the picture convert it once. CopyTo writes into the caller's image and keeps nothing
 * if the direct conversion works.
 */
#include "editor/render/frames/picture.h"

#include "editor/effects/pixels/scaling.h"
#include "media/engine/input/frameturner.h"
#include "media/frameconversion.h"

Picture::Picture(SharedImage pixels, std::vector<PictureOverlay> overlays)
    : overlays(std::move(overlays)), pixels(std::move(pixels))
{
}

Picture::Picture(const AVFrame& frame, std::shared_ptr<FrameScaler> scaler, double pixelShape)
    : decoded(FramePtr(av_frame_clone(&frame))), scaler(std::move(scaler)), pixelShape(pixelShape)
{
    // If the clone fails, an empty image takes its place, so the other methods find either a frame
    // or pixels.
    if (!decoded) pixels = std::make_shared<const PixelImage>();
}

int Picture::Width() const
{
    return decoded ? decoded->width : pixels->Width();
}

int Picture::Height() const
{
    return decoded ? decoded->height : pixels->Height();
}

int Picture::WidthInSquarePixels() const
{
    return ::WidthInSquarePixels(Width(), pixelShape);
}

bool Picture::HasAlpha() const
{
    return decoded ? av_pix_fmt_desc_get(AVPixelFormat(decoded->format))->flags & AV_PIX_FMT_FLAG_ALPHA
                   : pixels->HasAlpha();
}

SharedImage Picture::Pixels() const
{
    // Pixels given to the constructor never change, so this needs no lock.
    if (!decoded) return pixels;
    const std::lock_guard held(lock);
    if (pixels) return pixels;
    PixelImage image(Width(), Height(), HasAlpha());
    if (image.IsValid() && Convert(image))
        return pixels = std::make_shared<const PixelImage>(std::move(image));
    struct Padded
    {
        PixelImage whole, shown;
    };
    // The width is rounded up to a multiple of 16, so 1918 becomes 1920.
    const auto padded = std::make_shared<Padded>(PixelImage(FFALIGN(Width(), 16), Height() + 1, HasAlpha()));
    PixelImage& whole = padded->whole;
    if (whole.IsValid() && ScaleFrameToPixels(*decoded, *scaler, reinterpret_cast<BYTE*>(whole.Row(0)),
                                              int(whole.Stride())) >= 0)
        padded->shown = whole.Part({0, 0, Width(), Height()});
    // The pointer leads to `shown` but owns the whole struct, so both images live equally long.
    // After a failure, the empty image is kept, and later calls don't try again.
    return pixels = SharedImage(padded, &padded->shown);
}

// Returns false for unusual formats, which need a scaler and more memory.
bool Picture::Convert(PixelImage& target) const
{
    return ConvertYuvPicture(*decoded, reinterpret_cast<BYTE*>(target.Row(0)), int(target.Stride()));
}

void Picture::CopyTo(PixelImage& target) const
{
    bool isKept = !decoded;
    if (decoded) {
        // Released before Pixels is called below, because Pixels takes the same lock.
        const std::lock_guard held(lock);
        isKept = pixels != nullptr;
    }
    if (!isKept && ConvertYuvPicture(*decoded, reinterpret_cast<BYTE*>(target.Row(0)), int(target.Stride())))
        return;
    DrawScaled(target, target.Bounds(), *Pixels());
}

SharedPicture PictureOf(PixelImage image)
{
    return std::make_shared<const Picture>(std::make_shared<const PixelImage>(std::move(image)));
}
