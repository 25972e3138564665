/*
 * Converts pictures between YUV and 32-bit pixels, and from one size to another.
 * FrameScaler::Scale first tries the direct conversions, which need equal sizes and a few common
 * formats. Otherwise it uses a libswscale context that is kept as long as the kinds of source and
 * target stay the same, and it leads frames without screen colours through 10-bit YUV and BGRA.
 * The functions after it mostly wrap a caller's memory or a pooled buffer in a frame and pass that
 * on, so they differ chiefly in who owns the pixels. ConvertChangedRows renews just a part of a
 * picture and copies the rest from the former one.
 */
#include "media/frameconversion.h"

#include "common/system/parallel.h"
#include "media/engine/codecs.h"
#include "media/engine/input/frameturner.h"
#include "media/hdrconversion.h"
#include "media/yuvconversion.h"

// Wraps memory that belongs to somebody else, so that a frame can use it.
static AVBufferRef* Borrow(const BYTE* data, size_t size)
{
    // The callback frees nothing, so the owner must keep the memory until the last reference to
    // the buffer is gone.
    return av_buffer_create(
        const_cast<BYTE*>(data), size, [](void*, uint8_t*) {}, nullptr, 0);
}

static bool IsFullRange(const AVFrame& frame)
{
    // The YUVJ formats imply the full range, even if the frame's own range field is not set.
    const bool isJpeg = frame.format == AV_PIX_FMT_YUVJ420P || frame.format == AV_PIX_FMT_YUVJ422P ||
                        frame.format == AV_PIX_FMT_YUVJ444P;
    return isJpeg || frame.color_range == AVCOL_RANGE_JPEG;
}

static AVColorSpace MatrixOf(const AVFrame& frame)
{
    return frame.colorspace == AVCOL_SPC_UNSPECIFIED ? UsualMatrix(frame.width, frame.height)
                                                     : frame.colorspace;
}

// Returns how much red and blue affect the brightness.
static std::pair<double, double> SharesOf(const AVFrame& frame)
{
    const int* const coefficients = sws_getCoefficients(MatrixOf(frame)); // how much they affect the pixels
    // Undoes the library's scaling: it stores 2 * (1 - share) * 255 / 224 in 16.16 fixed point.
    // For BT.601, red's 104597 is about 1.596, times 224 / 255 is 1.402, and half of that taken
    // from 1 leaves 0.299.
    const auto shareOf = [](int coefficient) { return 1 - coefficient / 65536.0 * 224 / 255 / 2; };
    return {shareOf(coefficients[0]), shareOf(coefficients[1])};
}

static HdrFormat HdrFormatOf(const AVFrame& frame)
{
    const auto [red, blue] = SharesOf(frame);
    return {.light = frame.color_trc == AVCOL_TRC_ARIB_STD_B67 ? FilmLight::Hlg
                     : frame.color_trc == AVCOL_TRC_SMPTE2084  ? FilmLight::Pq
                                                               : FilmLight::Standard,
            .wideColors = frame.color_primaries == AVCOL_PRI_BT2020,
            .fullRange = IsFullRange(frame),
            .redShare = red,
            .blueShare = blue};
}

// Returns whether the frame contains red, green and blue, and thus needs no colour matrix.
static bool HasPixels(const AVFrame& frame)
{
    const AVPixFmtDescriptor* kind = av_pix_fmt_desc_get(AVPixelFormat(frame.format));
    // An unknown format has no descriptor and counts as pixels too.
    return !kind || kind->flags & AV_PIX_FMT_FLAG_RGB;
}

static bool HasScreenColors(const AVFrame& frame)
{
    // Pixels count as screen colours whatever their colour tags say. ScaleHdr relies on this to
    // end its recursion.
    return HasPixels(frame) || HasScreenColors(frame.color_trc, frame.color_primaries);
}

// The result is the key that decides whether a context can be used again, so it must hold
// everything that Prepare depends on.
FrameScaler::Kind FrameScaler::KindOf(const AVFrame& frame)
{
    const AVColorSpace matrix = HasPixels(frame) ? AVCOL_SPC_RGB : MatrixOf(frame);
    // Treats the two names of one colour matrix as equal.
    return {frame.width,        frame.height,
            frame.format,       matrix == AVCOL_SPC_BT470BG ? AVCOL_SPC_SMPTE170M : matrix,
            IsFullRange(frame), HasScreenColors(frame)};
}

int FrameScaler::Prepare(const Kind& source, const Kind& target)
{
    // Cleared first and set again only on success. After a failure, the next Convert thus finds no
    // match and prepares anew, instead of using a half-made context.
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
    // Positions count in 256ths of a row, so 128 is halfway between two rows. They must be set
    // before the context is initialised, as the filters are built there.
    if (isHalved(source.format)) set("src_v_chr_pos", 128);
    if (isHalved(target.format)) set("dst_v_chr_pos", 128);
    const int result = sws_init_context(context.get(), nullptr, nullptr);
    if (result < 0) return result;
    // The library also converts pixels to YUV and back when it scales them, so it needs the same matrix
    // twice.
    const AVColorSpace first = source.matrix == AVCOL_SPC_RGB ? target.matrix : source.matrix,
                       second = target.matrix == AVCOL_SPC_RGB ? source.matrix : target.matrix;
    // The last three values are neutral: no change of brightness, and a factor of 1 for contrast
    // and saturation.
    sws_setColorspaceDetails(context.get(), sws_getCoefficients(first), source.fullRange,
                             sws_getCoefficients(second), target.fullRange, 0, 1 << 16, 1 << 16);
    from = source;
    to = target;
    return 0;
}

// Narrower than HasPixels: just the two layouts that the direct conversions read or write.
static bool IsPixels(const AVFrame& frame)
{
    return frame.format == AV_PIX_FMT_BGRA || frame.format == AV_PIX_FMT_BGR0;
}

// Must be even, because two rows of a 4:2:0 picture share one row of colour.
constexpr int rowsOfBand = 32;

// Returns the conversion for films of this format. Making its table takes longer than converting a picture,
// so the last ones are kept.
static std::shared_ptr<const HdrConversion> ConversionOf(const HdrFormat& format)
{
    // Held while a conversion is made as well, so that two threads asking for the same format
    // don't both build the table.
    static std::mutex lock;
    static std::deque<std::pair<HdrFormat, std::shared_ptr<const HdrConversion>>> made;
    const std::lock_guard held(lock);
    const auto known = std::ranges::find(made, format, &decltype(made)::value_type::first);
    if (known != made.end()) return known->second;
    // The one made first goes, even if it was used last. A caller that still works with it keeps
    // it alive through its own pointer.
    if (made.size() == 4) made.pop_front();
    return made.emplace_back(format, std::make_shared<HdrConversion>(format)).second;
}

// Gives the pictures of HDR films the colours of a screen, if they have their usual format.
static bool ConvertHdrDirectly(const AVFrame& source, const AVFrame& target)
{
    // This path can't scale. When it returns false, the target is untouched and the caller can try
    // another way.
    if (source.format != AV_PIX_FMT_YUV420P10 || !IsPixels(target) || source.width != target.width ||
        source.height != target.height)
        return false;
    const DeepYuvPicture planes{source.data[0],     source.data[1],     source.data[2],
                                source.linesize[0], source.linesize[1], source.linesize[2]};
    const std::shared_ptr<const HdrConversion> conversion = ConversionOf(HdrFormatOf(source));
    // The fourth argument is half the number of full bands: 1080 rows make 33 bands and give 16,
    // while fewer than 64 rows give 0.
    SplitRows(0, source.height, rowsOfBand, source.height / rowsOfBand / 2, [&](int top, int bottom) {
        conversion->ToPixels(planes, target.data[0], target.linesize[0], source.width, top, bottom);
    });
    return true;
}

static bool IsYuv(const AVFrame& frame)
{
    return frame.format == AV_PIX_FMT_YUV420P || frame.format == AV_PIX_FMT_YUVJ420P;
}

// Converts these rows of the most common formats without scaling, faster and more exactly than the library.
// The first one must be even.
static bool ConvertDirectly(const AVFrame& source, const AVFrame& target, int first = 0, int end = INT_MAX)
{
    // The range of rows is not used on this path, which converts the whole picture. A caller that
    // passes a range must therefore have a source with screen colours.
    if (!HasScreenColors(source)) return ConvertHdrDirectly(source, target);
    const bool toPixels = IsYuv(source) && IsPixels(target);
    if ((!toPixels && !(IsPixels(source) && IsYuv(target))) || source.width != target.width ||
        source.height != target.height)
        return false;

    // Works in both directions. The matrix and the range come from the YUV side in either case, as
    // the pixels have none.
    const AVFrame &yuv = toPixels ? source : target, &image = toPixels ? target : source;
    const YuvPicture planes{yuv.data[0],     yuv.data[1],     yuv.data[2],
                            yuv.linesize[0], yuv.linesize[1], yuv.linesize[2]};
    const PixelRows rows{image.data[0], image.linesize[0]};
    const auto [redShare, blueShare] = SharesOf(yuv);
    const YuvConversion conversion(redShare, blueShare, IsFullRange(yuv));
    // Has to come before the bands are counted, since the default end is INT_MAX.
    end = std::min(end, yuv.height);
    SplitRows(first, end, rowsOfBand, (end - first) / rowsOfBand / 2, [&](int top, int bottom) {
        if (toPixels)
            conversion.ToPixels(planes, rows, yuv.width, top, bottom);
        else
            conversion.FromPixels(rows, planes, yuv.width, top, bottom);
    });
    return true;
}

static FramePtr NewPicture(int width, int height, AVPixelFormat format)
{
    FramePtr frame = NewFrame();
    frame->width = width;
    frame->height = height;
    frame->format = format;
    return av_frame_get_buffer(frame.get(), 0) < 0 ? nullptr : std::move(frame);
}

int FrameScaler::Scale(const AVFrame& source, AVFrame& target)
{
    // The direct attempt comes first and also covers HDR sources that need no scaling. Negative
    // results are errors.
    if (ConvertDirectly(source, target)) return 0;
    return HasScreenColors(source) ? Convert(source, target) : ScaleHdr(source, target);
}

// Converts the frame to the usual format of HDR films, then to pixels, and then to the size and the format of
// the target.
int FrameScaler::ScaleHdr(const AVFrame& source, AVFrame& target)
{
    // A clone shares the picture's data, so a source that already has the right format is not
    // copied.
    FramePtr yuv(av_frame_clone(&source));
    if (source.format != AV_PIX_FMT_YUV420P10) {
        yuv = NewPicture(source.width, source.height, AV_PIX_FMT_YUV420P10);
        if (!yuv || av_frame_copy_props(yuv.get(), &source) < 0) return AVERROR(ENOMEM);
        // The new format has no YUVJ variant that implies the range, so the range must be written
        // down. The copied properties may leave it unspecified.
        yuv->color_range = IsFullRange(source) ? AVCOL_RANGE_JPEG : AVCOL_RANGE_MPEG;
        if (const int result = Convert(source, *yuv); result < 0) return result;
    }
    if (!yuv) return AVERROR(ENOMEM);
    if (ConvertHdrDirectly(*yuv, target)) return 0;
    // With the size of the source and this format, the direct conversion below meets all its
    // conditions. Only the final Scale changes the size, and it sees ordinary pixels.
    const FramePtr pixels = NewPicture(source.width, source.height, AV_PIX_FMT_BGRA);
    if (!pixels) return AVERROR(ENOMEM);
    ConvertHdrDirectly(*yuv, *pixels);
    return Scale(*pixels, target);
}

int FrameScaler::Convert(const AVFrame& source, AVFrame& target)
{
    const Kind wantedFrom = KindOf(source), wantedTo = KindOf(target);
    // Guards the context and both kinds. It stays locked while scaling, because another thread
    // could otherwise replace the context in use.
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
    // GDI+ does not copy these pixels, so they must live as long as the bitmap. The buffer has
    // already been moved from when the bitmap is built, hence the access through the member.
    PooledBitmap(int width, int height, int stride, BufferPtr buffer)
        : PixelOwner{std::move(buffer)}, Bitmap(width, height, stride, PixelFormat32bppARGB, pixels->data)
    {
    }
};

} // namespace

FramePtr FramePool::Take(int width, int height, AVPixelFormat format)
{
    constexpr int alignment = 64;
    // The extra 64 bytes leave room to move the first pixel to an aligned address. A 1920 x 1080
    // picture in BGR0 takes 8,294,400 + 64 bytes. An error code is negative and stays below the
    // alignment, so the next line catches it.
    const int size = av_image_get_buffer_size(format, width, height, alignment) + alignment;
    if (size <= alignment) return nullptr;
    FramePtr frame = NewFrame();
    {
        const std::lock_guard held(lock);
        // A pool hands out buffers of one size, so another size needs a new pool.
        if (!pool || size != pooledSize) pool.reset(av_buffer_pool_init(size, nullptr));
        pooledSize = size;
        frame->buf[0] = pool ? av_buffer_pool_get(pool.get()) : nullptr;
    }
    if (!frame->buf[0]) return nullptr;
    // Rounds up by at most 63 bytes, which the extra room covers.
    uint8_t* const first = reinterpret_cast<uint8_t*>(
        FFALIGN(reinterpret_cast<uintptr_t>(frame->buf[0]->data), uintptr_t(alignment)));
    frame->width = width;
    frame->height = height;
    frame->format = format;
    const int result =
        av_image_fill_arrays(frame->data, frame->linesize, first, format, width, height, alignment);
    return result < 0 ? nullptr : std::move(frame);
}

// Sets only the first plane, so the format must keep its whole pixels in one. The rows are
// borrowed and must outlive the frame.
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

// Returns 0 or -2, and replaces the bitmap only on success. Only the width follows the pixel
// shape. The pool has no lock here, so calls on one converter must not overlap.
int BitmapConverter::FrameToGdiplusBitmap(const AVFrame& frame, ImagePtr& bitmap, double pixelShape)
{
    if (frame.width <= 0 || frame.height <= 0 || !frame.data[0]) return -2;
    const int width = WidthInSquarePixels(frame.width, pixelShape);
    // Rows are padded to 32 bytes: 1001 pixels take 4004 bytes and get 4032.
    const int stride = FFALIGN(width * 4, 32);
    const size_t size = size_t(stride) * frame.height + AV_INPUT_BUFFER_PADDING_SIZE;
    if (!pool || size != pooledSize) pool.reset(av_buffer_pool_init(size, nullptr));
    pooledSize = size;
    BufferPtr pixels(pool ? av_buffer_pool_get(pool.get()) : nullptr);
    if (!pixels) return -2;

    // The frame only borrows the pixels, so they can move into the bitmap once the scaling is
    // done.
    const FramePtr target = FrameOverPixels(width, frame.height, pixels->data, stride, AV_PIX_FMT_BGRA);
    if (scaler.Scale(frame, *target) < 0) return -2;
    ImagePtr made(new PooledBitmap(width, frame.height, stride, std::move(pixels)));
    // A GDI+ constructor reports its failure only through this status.
    if (made->GetLastStatus() != Gdiplus::Ok) return -2;
    bitmap = std::move(made);
    return 0;
}

int ScaleFrameToPixels(const AVFrame& frame, FrameScaler& scaler, BYTE* rows, int stride)
{
    return scaler.Scale(frame, *FrameOverPixels(frame.width, frame.height, rows, stride, AV_PIX_FMT_BGRA));
}

std::function<bool(const AVFrame& picture, AVFrame& pixels)> HdrConverter()
{
    struct Tools
    {
        FrameScaler scaler;
        FramePool pool;
    };
    // A std::function must be copyable, so the tools are shared. All copies use the same scaler
    // and pool.
    return [tools = std::make_shared<Tools>()](const AVFrame& picture, AVFrame& pixels) {
        const FramePtr made = tools->pool.Take(picture.width, picture.height, AV_PIX_FMT_BGR0);
        if (!made || tools->scaler.Scale(picture, *made) < 0 || av_frame_copy_props(made.get(), &picture) < 0)
            return false;
        // Must follow the copying of the properties, which brings the film's own colour tags
        // along. Those no longer fit the converted pixels.
        made->colorspace = AVCOL_SPC_UNSPECIFIED;
        made->color_range = AVCOL_RANGE_UNSPECIFIED;
        made->color_primaries = AVCOL_PRI_BT709;
        made->color_trc = AVCOL_TRC_BT709;
        // Overwrites the target without releasing what it held, so the caller must pass an empty
        // frame.
        av_frame_move_ref(&pixels, made.get());
        return true;
    };
}

bool ConvertYuvPicture(const AVFrame& frame, BYTE* rows, int stride)
{
    // Never falls back on the library: false means that the format has no direct conversion, and
    // the rows are unchanged.
    return ConvertDirectly(frame, *FrameOverPixels(frame.width, frame.height, rows, stride, AV_PIX_FMT_BGRA));
}

int ScaleFrameToBuffer(const EncoderFrame& picture, FrameScaler& scaler, AVFrame& target)
{
    // Returns -1 without pixels and -2 for an empty size; otherwise the result is that of Scale.
    if (!picture.data) return -1;
    if (picture.width <= 0 || picture.height <= 0) return -2;
    return scaler.Scale(
        *FrameOverPixels(picture.width, picture.height, picture.data, picture.stride, AV_PIX_FMT_BGR0),
        target);
}

static void CopyRows(const AVFrame& source, AVFrame& target, int top, int bottom)
{
    for (int plane = 0; plane < 3; ++plane) {
        // The colour planes have half the size, rounded up. With 35 rows and a band from 32 to 64,
        // brightness copies 3 rows, and colour copies (35 + 1) / 2 - 16 = 2. The top must be even.
        const int part = plane ? 2 : 1, first = top / part, stride = target.linesize[plane];
        av_image_copy_plane(target.data[plane] + ptrdiff_t(first) * stride, stride,
                            source.data[plane] + ptrdiff_t(first) * source.linesize[plane],
                            source.linesize[plane], (target.width + part - 1) / part,
                            (std::min(bottom, target.height) + part - 1) / part - first);
    }
}

bool ConvertChangedRows(const EncoderFrame& picture, const RowBands& changed, const AVFrame& former,
                        AVFrame& target)
{
    const CSize size(target.width, target.height);
    // The former picture must match the target, as its rows are copied without any conversion.
    // Nothing has been written yet when this returns false.
    if (!IsYuv(target) || CSize(picture.width, picture.height) != size ||
        !FrameScaler::AreAlike(former, target))
        return false;
    const FramePtr pixels =
        FrameOverPixels(picture.width, picture.height, picture.data, picture.stride, AV_PIX_FMT_BGR0);
    bool isConverted = true;
    changed.ForEach(true, [&](int top, int bottom) {
        isConverted = isConverted && ConvertDirectly(*pixels, target, top, bottom);
    });
    // Fills every band that was not converted, so the target may hold anything beforehand.
    changed.ForEach(false, [&](int top, int bottom) { CopyRows(former, target, top, bottom); });
    return isConverted;
}
