/*
 * Turns a camera buffer into tightly packed rows of 32-bit pixels. Open must succeed first: it
 * stores the frame size and decides the path. RGB32 is copied directly, while NV12 and MJPG go
 * through a Converter, which yields an FFmpeg frame that is scaled into the picture and then
 * stripped of its row padding.
 */
#include "audio/camera/cameradecoder.h"

#include <amvideo.h>
#include <uuids.h>
#include <cstdlib>
#include <cstring>

#include "media/frameconversion.h"

// Pictures that the FFmpeg libraries convert.
class CameraDecoder::Converter
{
public:
    // Leaves the decoder null for NV12, and Read takes that as the sign to wrap the bytes instead
    // of decompressing them.
    bool Open(const GUID& subtype)
    {
        if (InitFFmpegLibraries() != 0) return false;
        if (subtype != MEDIASUBTYPE_MJPG) return true;
        const AVCodec* const codec = avcodec_find_decoder(AV_CODEC_ID_MJPEG);
        decoder.reset(codec ? avcodec_alloc_context3(codec) : nullptr);
        return decoder && avcodec_open2(decoder.get(), codec, nullptr) == 0;
    }

    // Returns null if the bytes aren't a complete picture.
    const AVFrame* Read(std::span<const BYTE> bytes, int width, int height)
    {
        return decoder ? Decompress(bytes) : Wrap(bytes, width, height);
    }

    FrameScaler scaler;

private:
    const AVFrame* Decompress(std::span<const BYTE> bytes)
    {
        const PacketPtr packet = NewPacket();
        // The packet gets its own copy, since FFmpeg decoders may read a little past the data and
        // need the padding that this call adds.
        if (av_new_packet(packet.get(), int(bytes.size())) < 0) return nullptr;
        std::memcpy(packet->data, bytes.data(), bytes.size());
        if (avcodec_send_packet(decoder.get(), packet.get()) < 0) return nullptr;
        return avcodec_receive_frame(decoder.get(), frame.get()) == 0 ? frame.get() : nullptr;
    }

    // Copies nothing: the frame's planes point into the given bytes, so it must be used before
    // that buffer goes away.
    const AVFrame* Wrap(std::span<const BYTE> bytes, int width, int height)
    {
        const int size = av_image_get_buffer_size(AV_PIX_FMT_NV12, width, height, 1);
        if (size <= 0 || bytes.size() < size_t(size)) return nullptr;
        frame->width = width;
        frame->height = height;
        frame->format = AV_PIX_FMT_NV12;
        av_image_fill_arrays(frame->data, frame->linesize, bytes.data(), AV_PIX_FMT_NV12, width, height, 1);
        return frame.get();
    }

    CodecContextPtr decoder;
    const FramePtr frame = NewFrame();
};

CameraDecoder::CameraDecoder() = default;
CameraDecoder::~CameraDecoder() = default;

bool CameraDecoder::Supports(const GUID& subtype)
{
    return subtype == MEDIASUBTYPE_RGB32 || subtype == MEDIASUBTYPE_NV12 || subtype == MEDIASUBTYPE_MJPG;
}

bool CameraDecoder::Open(const AM_MEDIA_TYPE& type)
{
    if (!Supports(type.subtype) || type.formattype != FORMAT_VideoInfo ||
        type.cbFormat < sizeof(VIDEOINFOHEADER))
        return false;
    const BITMAPINFOHEADER& info = reinterpret_cast<const VIDEOINFOHEADER*>(type.pbFormat)->bmiHeader;
    width = info.biWidth;
    height = std::abs(info.biHeight);
    // A positive height in a bitmap header means that the bottom row comes first.
    isBottomUp = info.biHeight > 0;
    converter = type.subtype == MEDIASUBTYPE_RGB32 ? nullptr : std::make_unique<Converter>();
    return width > 0 && height > 0 && (!converter || converter->Open(type.subtype));
}

bool CameraDecoder::Decode(std::span<const BYTE> bytes, PixelPicture& picture)
{
    if (!converter) return CopyPixels(bytes, picture);
    const AVFrame* const frame = converter->Read(bytes, width, height);
    if (!frame) return false;
    // The conversion may write up to 7 more pixels to a row, and 64 bytes after the last one.
    constexpr int atOnce = 8, behind = 16;
    // Rounds up to a multiple of 8: a width of 1283 gives a stride of 1288.
    const size_t stride = size_t(frame->width + atOnce - 1) / atOnce * atOnce;
    picture.width = frame->width;
    picture.height = frame->height;
    picture.pixels.resize(stride * frame->height + behind);
    if (ScaleFrameToPixels(*frame, converter->scaler, reinterpret_cast<BYTE*>(picture.pixels.data()),
                           int(stride * 4)) < 0)
        return false;
    // Closes the gaps from the top down, so that no row is overwritten before it has moved. A row
    // may overlap its new place, hence memmove. Row 0 is already in place.
    for (size_t y = 1; stride != size_t(frame->width) && y < size_t(frame->height); ++y)
        std::memmove(&picture.pixels[y * frame->width], &picture.pixels[y * stride], frame->width * 4);
    picture.pixels.resize(size_t(frame->width) * frame->height);
    return true;
}

bool CameraDecoder::CopyPixels(std::span<const BYTE> bytes, PixelPicture& picture) const
{
    const size_t rowPixels = width, rows = height;
    // Dividing instead of multiplying can't overflow, and Open has ruled out a width of 0.
    if (bytes.size() / 4 / rowPixels < rows) return false;
    picture.width = width;
    picture.height = height;
    picture.pixels.resize(rowPixels * rows);
    for (size_t y = 0; y < rows; ++y) {
        // With 480 rows stored bottom-up, the first output row comes from row 479.
        const size_t row = isBottomUp ? rows - 1 - y : y;
        std::memcpy(&picture.pixels[y * rowPixels], &bytes[row * rowPixels * 4], rowPixels * 4);
    }
    return true;
}
