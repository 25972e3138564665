#include "media/frameconversion.h"

#include "media/engine/codecs.h"

// For frames over memory that somebody else owns.
static AVBufferRef* Borrow(const BYTE* data, size_t size)
{
    return av_buffer_create(
        const_cast<BYTE*>(data), size, [](void*, uint8_t*) {}, nullptr, 0);
}

FrameScaler::Kind FrameScaler::KindOf(const AVFrame& frame)
{
    const AVColorSpace matrix =
        frame.colorspace == AVCOL_SPC_UNSPECIFIED ? UsualMatrix(frame.width, frame.height) : frame.colorspace;
    // Two names of one matrix.
    return {frame.width, frame.height, frame.format,
            matrix == AVCOL_SPC_BT470BG ? AVCOL_SPC_SMPTE170M : matrix,
            frame.color_range == AVCOL_RANGE_JPEG};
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
    set("sws_flags", SWS_BILINEAR);
    set("threads", 0); // as many as there are cores
    // In pictures of half the height the colour stands between two rows.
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

int FrameScaler::Scale(const AVFrame& source, AVFrame& target)
{
    const Kind wantedFrom = KindOf(source), wantedTo = KindOf(target);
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

// The pixels stand first, so that they go last.
class PooledBitmap : PixelOwner, public Gdiplus::Bitmap
{
public:
    PooledBitmap(int width, int height, int stride, BufferPtr buffer)
        : PixelOwner{std::move(buffer)}, Bitmap(width, height, stride, PixelFormat32bppARGB, pixels->data)
    {
    }
};

} // namespace

int BitmapConverter::FrameToGdiplusBitmap(const AVFrame& frame, ImagePtr& bitmap)
{
    if (frame.width <= 0 || frame.height <= 0 || !frame.data[0]) return -2;
    const int stride = FFALIGN(frame.width * 4, 32);
    const size_t size = size_t(stride) * frame.height + AV_INPUT_BUFFER_PADDING_SIZE;
    if (!pool || size != pooledSize) pool.reset(av_buffer_pool_init(size, nullptr));
    pooledSize = size;
    BufferPtr pixels(pool ? av_buffer_pool_get(pool.get()) : nullptr);
    if (!pixels) return -2;

    if (ScaleFrameToPixels(frame, scaler, pixels->data, stride) < 0) return -2;
    ImagePtr made(new PooledBitmap(frame.width, frame.height, stride, std::move(pixels)));
    if (made->GetLastStatus() != Gdiplus::Ok) return -2;
    bitmap = std::move(made);
    return 0;
}

int ScaleFrameToPixels(const AVFrame& frame, FrameScaler& scaler, BYTE* rows, int stride)
{
    FramePtr target = NewFrame();
    target->width = frame.width;
    target->height = frame.height;
    target->format = AV_PIX_FMT_BGRA;
    target->data[0] = rows;
    target->linesize[0] = stride;
    target->buf[0] = Borrow(rows, size_t(stride) * frame.height);
    return scaler.Scale(frame, *target);
}

int ScaleFrameToBuffer(const EncoderFrame& picture, FrameScaler& scaler, AVFrame& target)
{
    if (!picture.data) return -1;
    if (picture.width <= 0 || picture.height <= 0) return -2;
    FramePtr source = NewFrame();
    source->width = picture.width;
    source->height = picture.height;
    source->format = AV_PIX_FMT_BGR0;
    source->data[0] = const_cast<BYTE*>(picture.data);
    source->linesize[0] = picture.stride;
    source->buf[0] = Borrow(picture.data, size_t(std::abs(picture.stride)) * picture.height);
    return scaler.Scale(*source, target);
}
