#include "media/frameconversion.h"

#include "common/system/parallel.h"
#include "media/engine/codecs.h"
#include "media/engine/input/frameturner.h"
#include "media/yuvconversion.h"

// Wraps memory that belongs to somebody else, so that a frame can use it.
static AVBufferRef* Borrow(const BYTE* data, size_t size)
{
    return av_buffer_create(
        const_cast<BYTE*>(data), size, [](void*, uint8_t*) {}, nullptr, 0);
}

static bool IsFullRange(const AVFrame& frame)
{
    const bool isJpeg = frame.format == AV_PIX_FMT_YUVJ420P || frame.format == AV_PIX_FMT_YUVJ422P ||
                        frame.format == AV_PIX_FMT_YUVJ444P;
    return isJpeg || frame.color_range == AVCOL_RANGE_JPEG;
}

static AVColorSpace MatrixOf(const AVFrame& frame)
{
    return frame.colorspace == AVCOL_SPC_UNSPECIFIED ? UsualMatrix(frame.width, frame.height)
                                                     : frame.colorspace;
}

FrameScaler::Kind FrameScaler::KindOf(const AVFrame& frame)
{
    const AVColorSpace matrix = MatrixOf(frame);
    // Treats the two names of one colour matrix as equal.
    return {frame.width, frame.height, frame.format,
            matrix == AVCOL_SPC_BT470BG ? AVCOL_SPC_SMPTE170M : matrix, IsFullRange(frame)};
}

int FrameScaler::Prepare(const Kind& source, const Kind& target)
{
    from = to = {};
    context.reset(sws_alloc_context());
    if (!context) return AVERROR(ENOMEM);
    const auto set = [this](const char* name, int64_t value) {
        av_opt_set_int(context.get(), name, value, 0);
    };
    set("srcw", source.width);
    set("srch", source.height);
    set("src_format", source.format);
    set("dstw", target.width);
    set("dsth", target.height);
    set("dst_format", target.format);
    set("sws_flags", SWS_BILINEAR | SWS_ACCURATE_RND | SWS_FULL_CHR_H_INT | SWS_FULL_CHR_H_INP);
    set("threads", 0); // one thread per core
    // If the colour has half the height, each of its rows lies between two rows of the picture.
    const auto isHalved = [](int format) {
        const AVPixFmtDescriptor* kind = av_pix_fmt_desc_get(AVPixelFormat(format));
        return kind && kind->log2_chroma_h == 1;
    };
    if (isHalved(source.format)) set("src_v_chr_pos", 128);
    if (isHalved(target.format)) set("dst_v_chr_pos", 128);
    const int result = sws_init_context(context.get(), nullptr, nullptr);
    if (result < 0) return result;
    const auto matrix = [](const Kind& kind) { return sws_getCoefficients(kind.matrix); };
    sws_setColorspaceDetails(context.get(), matrix(source), source.fullRange, matrix(target),
                             target.fullRange, 0, 1 << 16, 1 << 16);
    from = source;
    to = target;
    return 0;
}

// Converts the most common format without scaling, faster and more exactly than the library.
static bool ConvertDirectly(const AVFrame& source, const AVFrame& target)
{
    const auto isFilm = [](const AVFrame& frame) {
        return frame.format == AV_PIX_FMT_YUV420P || frame.format == AV_PIX_FMT_YUVJ420P;
    };
    const auto isPixels = [](const AVFrame& frame) {
        return frame.format == AV_PIX_FMT_BGRA || frame.format == AV_PIX_FMT_BGR0;
    };
    const bool toPixels = isFilm(source) && isPixels(target);
    if ((!toPixels && !(isPixels(source) && isFilm(target))) || source.width != target.width ||
        source.height != target.height)
        return false;

    const AVFrame &film = toPixels ? source : target, &image = toPixels ? target : source;
    const YuvPicture planes{film.data[0],     film.data[1],     film.data[2],
                            film.linesize[0], film.linesize[1], film.linesize[2]};
    const PixelRows rows{image.data[0], image.linesize[0]};
    const int* const shares = sws_getCoefficients(MatrixOf(film)); // how much red and blue affect the pixels
    const auto shareOf = [](int coefficient) { return 1 - coefficient / 65536.0 * 224 / 255 / 2; };
    const YuvConversion conversion(shareOf(shares[0]), shareOf(shares[1]), IsFullRange(film));
    constexpr int rowsOfBand = 32;
    SplitRows(0, film.height, rowsOfBand, film.height / rowsOfBand / 2, [&](int top, int bottom) {
        if (toPixels)
            conversion.ToPixels(planes, rows, film.width, top, bottom);
        else
            conversion.FromPixels(rows, planes, film.width, top, bottom);
    });
    return true;
}

int FrameScaler::Scale(const AVFrame& source, AVFrame& target)
{
    if (ConvertDirectly(source, target)) return 0;
    const Kind wantedFrom = KindOf(source), wantedTo = KindOf(target);
    const std::lock_guard held(*lock);
    if (!context || wantedFrom != from || wantedTo != to) {
        if (const int result = Prepare(wantedFrom, wantedTo); result < 0) return result;
    }
    return sws_scale_frame(context.get(), &target, &source);
}

namespace {

using BufferPtr = std::unique_ptr<AVBufferRef, ReleaseByAddress<av_buffer_unref>>;

struct PixelOwner
{
    BufferPtr pixels;
};

// The pixels are the first base class, so that they are destroyed last.
class PooledBitmap : PixelOwner, public Gdiplus::Bitmap
{
public:
    PooledBitmap(int width, int height, int stride, BufferPtr buffer)
        : PixelOwner{std::move(buffer)}, Bitmap(width, height, stride, PixelFormat32bppARGB, pixels->data)
    {
    }
};

} // namespace

FramePtr FramePool::Take(int width, int height, AVPixelFormat format)
{
    constexpr int alignment = 64;
    const int size = av_image_get_buffer_size(format, width, height, alignment) + alignment;
    if (size <= alignment) return nullptr;
    FramePtr frame = NewFrame();
    {
        const std::lock_guard held(lock);
        if (!pool || size != pooledSize) pool.reset(av_buffer_pool_init(size, nullptr));
        pooledSize = size;
        frame->buf[0] = pool ? av_buffer_pool_get(pool.get()) : nullptr;
    }
    if (!frame->buf[0]) return nullptr;
    uint8_t* const first = reinterpret_cast<uint8_t*>(
        FFALIGN(reinterpret_cast<uintptr_t>(frame->buf[0]->data), uintptr_t(alignment)));
    frame->width = width;
    frame->height = height;
    frame->format = format;
    const int result =
        av_image_fill_arrays(frame->data, frame->linesize, first, format, width, height, alignment);
    return result < 0 ? nullptr : std::move(frame);
}

static FramePtr FrameOverPixels(int width, int height, const BYTE* rows, int stride, AVPixelFormat format)
{
    FramePtr frame = NewFrame();
    frame->width = width;
    frame->height = height;
    frame->format = format;
    frame->data[0] = const_cast<BYTE*>(rows);
    frame->linesize[0] = stride;
    frame->buf[0] = Borrow(rows, size_t(std::abs(stride)) * height);
    return frame;
}

int BitmapConverter::FrameToGdiplusBitmap(const AVFrame& frame, ImagePtr& bitmap, double pixelShape)
{
    if (frame.width <= 0 || frame.height <= 0 || !frame.data[0]) return -2;
    const int width = WidthInSquarePixels(frame.width, pixelShape);
    const int stride = FFALIGN(width * 4, 32);
    const size_t size = size_t(stride) * frame.height + AV_INPUT_BUFFER_PADDING_SIZE;
    if (!pool || size != pooledSize) pool.reset(av_buffer_pool_init(size, nullptr));
    pooledSize = size;
    BufferPtr pixels(pool ? av_buffer_pool_get(pool.get()) : nullptr);
    if (!pixels) return -2;

    const FramePtr target = FrameOverPixels(width, frame.height, pixels->data, stride, AV_PIX_FMT_BGRA);
    if (scaler.Scale(frame, *target) < 0) return -2;
    ImagePtr made(new PooledBitmap(width, frame.height, stride, std::move(pixels)));
    if (made->GetLastStatus() != Gdiplus::Ok) return -2;
    bitmap = std::move(made);
    return 0;
}

int ScaleFrameToPixels(const AVFrame& frame, FrameScaler& scaler, BYTE* rows, int stride)
{
    return scaler.Scale(frame, *FrameOverPixels(frame.width, frame.height, rows, stride, AV_PIX_FMT_BGRA));
}

bool ConvertFilmPicture(const AVFrame& frame, BYTE* rows, int stride)
{
    return ConvertDirectly(frame, *FrameOverPixels(frame.width, frame.height, rows, stride, AV_PIX_FMT_BGRA));
}

int ScaleFrameToBuffer(const EncoderFrame& picture, FrameScaler& scaler, AVFrame& target)
{
    if (!picture.data) return -1;
    if (picture.width <= 0 || picture.height <= 0) return -2;
    return scaler.Scale(
        *FrameOverPixels(picture.width, picture.height, picture.data, picture.stride, AV_PIX_FMT_BGR0),
        target);
}

int AddBars(const AVFrame& picture, CPoint place, AVFrame& target)
{
    const auto format = AVPixelFormat(target.format);
    const ptrdiff_t strides[4] = {target.linesize[0], target.linesize[1], target.linesize[2],
                                  target.linesize[3]};
    const int result =
        av_image_fill_black(target.data, strides, format, target.color_range, target.width, target.height);
    if (result < 0) return result;
    const FramePtr part = NewFrame();
    if (av_frame_ref(part.get(), &target) < 0) return AVERROR(ENOMEM);
    part->crop_left = place.x;
    part->crop_top = place.y;
    part->crop_right = target.width - place.x - picture.width;
    part->crop_bottom = target.height - place.y - picture.height;
    const int cropped = av_frame_apply_cropping(part.get(), AV_FRAME_CROP_UNALIGNED);
    return cropped < 0 ? cropped : av_frame_copy(part.get(), &picture);
}
