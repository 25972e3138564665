/*
 * Opens a Flash movie without a player by turning it into a list of scenes, one for each frame. A
 * scene holds layers, which say where the data of a picture is in the movie or which video frame
 * to show. LoadMovie must succeed first, because the drawing relies on its header, its byte source
 * and, for video, the opened film. Draw and JpegOf then read the pictures they need when they are
 * called.
 */
#include "recorder/tools/flash/flashmoviehost.h"

#include <zlib.h>

#include "common/drawing/imagefiles.h"
#include "formats/swf.h"
#include "framework/file.h"
#include "framework/memoryshare.h"
#include "recfile/overlays/dibcanvas.h"
#include "recfile/recordingfile.h"
#include "skin/painting/smooth.h"

namespace {

constexpr char NotLoaded[] = "Can't load movie";
constexpr char NeedsPlayer[] =
    "This movie needs a Flash player. Only movies that are made of pictures or video can be opened.";
// The first 8 bytes of a compressed movie aren't packed.
constexpr size_t UnpackedHeaderBytes = 8, MostUnpackedBytes = 1 << 30;
constexpr int LongestSide = 16384;

// Returns fewer bytes if there are no more.
CString Unpack(std::string_view packed, size_t count)
{
    // The highest compression ratio that is possible. A file may claim any size.
    constexpr size_t bestRatio = 1032;
    // The smallest limit decides. If 1000 packed bytes claim to contain a gigabyte, only 1032000
    // bytes are reserved.
    CString bytes(std::min({count, packed.size() * bestRatio, MostUnpackedBytes}), '\0');
    // Goes in as the room in the buffer and comes back as the number of bytes that were written.
    uLongf size = uLongf(bytes.size());
    uncompress(reinterpret_cast<Bytef*>(bytes.data()), &size, reinterpret_cast<const Bytef*>(packed.data()),
               uLong(packed.size()));
    bytes.resize(size);
    return bytes;
}

CString UnpackMovie(std::string_view file, size_t length)
{
    if (file.size() < UnpackedHeaderBytes) return {};
    // The length is only an upper limit here, since Unpack cuts the result to what there is.
    return CString(file.substr(0, UnpackedHeaderBytes)) + Unpack(file.substr(UnpackedHeaderBytes), length);
}

// Old programs write an empty picture before the real one.
CString WithoutEmptyJpeg(CString bytes)
{
    // Either pair consists of an end marker and a start marker, 4 bytes together. Lossless data
    // passes unchanged, because its valid formats begin with a byte from 3 to 5.
    if (bytes.starts_with("\xFF\xD9\xFF\xD8") || bytes.starts_with("\xFF\xD8\xFF\xD9")) bytes.erase(0, 4);
    return bytes;
}

// A pixel is an index into the preceding palette, 15 bits, or an unused byte followed by red, green and blue.
ImagePtr LoadLossless(std::string_view bytes)
{
    constexpr int indexed = 3, highColor = 4, trueColor = 5;
    const MemorySource source(bytes);
    ByteReader reader(source);
    // The declarations are evaluated from left to right, which is the order of the fields in the
    // data.
    const int format = reader.Get<uint8_t>(), width = reader.Get<uint16_t>(), height = reader.Get<uint16_t>();
    // The file stores the number of colours less one, so that a byte can express 256.
    const size_t colors = format == indexed ? reader.Get<uint8_t>() + 1 : 0;
    if (reader.Failed() || format < indexed || format > trueColor) return nullptr;
    // Formats 3, 4 and 5 have 1, 2 and 4 bytes per pixel. Rows are padded to a multiple of 4: five
    // pixels of 2 bytes take 12 bytes instead of 10.
    const size_t pixelBytes = 1 << (format - indexed), rowBytes = (width * pixelBytes + 3) / 4 * 4;
    const size_t count = 3 * colors + rowBytes * height;
    // The packed data follows the format, the width and the height, which take 5 bytes, and the
    // number of colours if there is a palette.
    const CString data = Unpack(bytes.substr(colors ? 6 : 5), count);
    // The exact size is required because the loops below read all rows without further tests.
    if (data.size() != count) return nullptr;

    const auto* const first = reinterpret_cast<const uint8_t*>(data.data());
    const auto colorOf = [&](const uint8_t* pixel) -> uint32_t {
        // The high byte comes first. The shifts put the five bits of each colour at the top of its
        // byte, so 0x7C00 becomes 0xF80000. The value -1 stands for the other formats.
        if (const int bits = format == highColor ? pixel[0] << 8 | pixel[1] : -1; bits >= 0)
            return (bits & 0x7C00) << 9 | (bits & 0x3E0) << 6 | (bits & 0x1F) << 3;
        // The remainder keeps a wrong index inside the palette: with 10 colours, index 12 reads
        // colour 2.
        const uint8_t* const red = colors ? first + 3 * (*pixel % colors) : pixel + 1;
        return red[0] << 16 | red[1] << 8 | red[2];
    };
    // The pixels begin after the palette, and all become opaque.
    return MakeImage({width, height}, [&](uint8_t* rows, int stride) {
        for (size_t y = 0; y < size_t(height); ++y)
            for (int x = 0; x < width; ++x)
                reinterpret_cast<uint32_t*>(rows + y * stride)[x] =
                    0xFF000000 | colorOf(first + 3 * colors + y * rowBytes + x * pixelBytes);
    });
}

bool HasVideo(const SwfScene& scene)
{
    return std::ranges::count(scene.layers, SwfLayer::Video, &SwfLayer::kind) > 0;
}

} // namespace

// Returns a message for the user, or an empty text after success.
CString FlashMovieHost::LoadMovie(const CString& path)
{
    header = ReadSwfHeader(path);
    const auto [shorter, longer] = std::minmax(header.width, header.height);
    // Later code divides by the frame rate and creates pictures of this size, so both are checked
    // first.
    if (shorter <= 0 || longer > LongestSide || header.frameRate <= 0) return NotLoaded;
    if (header.signature == "CWS") {
        // This signature marks a movie that is compressed with zlib. The unpacked bytes stay in a
        // member, because pictures are read from them long after this method.
        unpacked = UnpackMovie(ReadWholeFile(path, MemoryShare::ForFiles).value_or(""), header.length);
        movie = std::make_unique<MemorySource>(unpacked);
    } else {
        movie = std::make_unique<FileSource>(path);
    }
    SwfScenes scenes = ReadSwfScenes(*movie);
    if (scenes.needsPlayer) return NeedsPlayer;
    frames = std::move(scenes.frames);
    // The video libraries are only started if a frame contains video, so a movie of pictures opens
    // without them.
    const bool lacksVideo =
        std::ranges::any_of(frames, HasVideo) && !(video.InitLibraries() && video.Open(path));
    return frames.empty() || lacksVideo ? NotLoaded : "";
}

CString FlashMovieHost::BytesOfPicture(const SwfLayer& layer) const
{
    return WithoutEmptyJpeg(ByteReader(*movie, layer.position).Bytes(layer.count));
}

ImagePtr FlashMovieHost::PictureOf(const SwfLayer& layer)
{
    if (layer.kind == SwfLayer::Video)
        return video.GetFrameAtTime(-1, int64_t((layer.videoFrame + 0.5) * 1000 / header.frameRate));
    const CString bytes = BytesOfPicture(layer);
    return layer.kind == SwfLayer::Jpeg ? LoadImageFromBytes(std::as_bytes(std::span(bytes)))
                                        : LoadLossless(bytes);
}

// Returns the only picture of the scene if it fills it without changes.
ImagePtr FlashMovieHost::WholePicture(const SwfScene& scene)
{
    const CRect all(0, 0, header.width, header.height);
    // A picture that is moved, scaled or combined with others must be drawn instead.
    if (scene.layers.size() != 1 || !(scene.layers[0].place == RECT(all))) return nullptr;
    ImagePtr picture = PictureOf(scene.layers[0]);
    const bool fits = picture && CSize(picture->GetWidth(), picture->GetHeight()) == all.Size();
    return fits ? std::move(picture) : nullptr;
}

ImagePtr FlashMovieHost::Draw(const SwfScene& scene)
{
    // This spares a frame that is a single picture the drawing and scaling.
    if (ImagePtr picture = WholePicture(scene)) return picture;
    auto frame = std::make_unique<Gdiplus::Bitmap>(header.width, header.height, PixelFormat32bppRGB);
    Gdiplus::Graphics graphics(frame.get());
    if (graphics.Clear(Opaque(scene.background)) != Gdiplus::Ok) return nullptr;
    // Later layers cover earlier ones. If one can't be read, there is no frame at all instead of
    // an incomplete one.
    for (const SwfLayer& layer : scene.layers) {
        const ImagePtr picture = PictureOf(layer);
        if (!picture) return nullptr;
        DrawImageOnGraphics(graphics, picture.get(), layer.place.left, layer.place.top, layer.place.Width(),
                            layer.place.Height());
    }
    return frame;
}

// Returns the original bytes of a JPEG that fills the frame unchanged, so that it doesn't lose
// quality by being encoded again. Other scenes are drawn and encoded, and the result is empty if
// that fails.
CString FlashMovieHost::JpegOf(const SwfScene& scene)
{
    // The tag for JPEG can also contain a PNG or GIF picture.
    if (scene.layers.size() == 1 && scene.layers[0].kind == SwfLayer::Jpeg)
        if (CString bytes = BytesOfPicture(scene.layers[0]);
            bytes.starts_with("\xFF\xD8") && WholePicture(scene))
            return bytes;
    const ImagePtr picture = Draw(scene);
    return picture ? EncodeImageAs(*picture, "image/jpeg") : "";
}
