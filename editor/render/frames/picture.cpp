#include "editor/render/frames/picture.h"

#include "media/engine/input/frameturner.h"
#include "media/frameconversion.h"

struct PictureConverter
{
    std::mutex lock;
    FrameScaler scaler;
};

Picture::Picture(SharedImage pixels) : pixels(std::move(pixels)) {}

Picture::Picture(const AVFrame& frame, std::shared_ptr<PictureConverter>& shared, double pixelShape)
    : decoded(FramePtr(av_frame_clone(&frame))), pixelShape(pixelShape)
{
    if (!shared) shared = std::make_shared<PictureConverter>();
    converter = shared;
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
    if (!decoded) return pixels;
    const std::lock_guard held(converter->lock);
    if (pixels) return pixels;
    struct Padded
    {
        PixelImage whole, shown;
    };
    const auto padded = std::make_shared<Padded>(PixelImage(FFALIGN(Width(), 16), Height() + 1, HasAlpha()));
    PixelImage& whole = padded->whole;
    if (whole.IsValid() &&
        ScaleFrameToPixels(*decoded, converter->scaler, reinterpret_cast<BYTE*>(whole.Row(0)),
                           int(whole.Stride())) >= 0)
        padded->shown = whole.Part({0, 0, Width(), Height()});
    return pixels = SharedImage(padded, &padded->shown);
}

SharedPicture PictureOf(PixelImage image)
{
    return std::make_shared<const Picture>(std::make_shared<const PixelImage>(std::move(image)));
}
