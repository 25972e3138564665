#include "formats/swfexporter.h"

#include "framework/writefault.h"

namespace {

enum Tag
{
    DefineShape = 2,
    SetBackgroundColor = 9,
    DefineBitsJpeg2 = 21,
    PlaceObject2 = 26,
    RemoveObject2 = 28
};

constexpr int Depth = 1;
constexpr int MaxPictures = 0x7FFF; // each uses two 16-bit ids
constexpr int MaxSide = 16384;

void AddStraightEdge(SwfBits& shape, int twips, bool isVertical)
{
    constexpr int longest = 0xFFFF;
    while (twips != 0) {
        const int step = std::clamp(twips, -longest, longest), count = std::max(2, SwfBits::SignedBits(step));
        shape.Bits(0b11, 2).Bits(count - 2, 4).Bits(0, 1).Bits(isVertical, 1).Bits(step, count);
        twips -= step;
    }
}

CString RectangleOfPicture(int shapeId, int pictureId, int width, int height)
{
    constexpr int clippedBitmap = 0x41, scale = SwfMovieWriter::TwipsPerPixel << 16;
    const int right = width * SwfMovieWriter::TwipsPerPixel, bottom = height * SwfMovieWriter::TwipsPerPixel;
    const int scaleBits = SwfBits::SignedBits(scale);
    SwfBits shape;
    shape.Word(shapeId).Rect(right, bottom);
    shape.Byte(1).Byte(clippedBitmap).Word(pictureId); // one fill style
    shape.Bits(1, 1).Bits(scaleBits, 5).Bits(scale, scaleBits).Bits(scale, scaleBits).Bits(0, 1).Bits(0, 5);
    shape.Byte(0).Byte(1 << 4);                               // no lines; a fill's index has one bit
    shape.Bits(0b000101, 6).Bits(1, 5).Bits(0, 2).Bits(1, 1); // move to 0, 0 and fill the right side
    AddStraightEdge(shape, right, false);
    AddStraightEdge(shape, bottom, true);
    AddStraightEdge(shape, -right, false);
    AddStraightEdge(shape, -bottom, true);
    return shape.Bits(0, 6).bytes;
}

bool IsSize(int width, int height)
{
    return width > 0 && height > 0 && width <= MaxSide && height <= MaxSide;
}

} // namespace

bool SwfExporter::Open(const CString& path, int width, int height, uint32_t background, int frameRate)
{
    picture.clear();
    pictureCount = 0;
    if (!IsSize(width, height) || frameRate < 1 || frameRate > 255 ||
        !movie.Open(path, width, height, frameRate))
        return false;
    movie.AddTag(SetBackgroundColor,
                 SwfBits().Byte(background >> 16).Byte(background >> 8).Byte(background).bytes);
    return true;
}

bool SwfExporter::AddJpegFrame(const CString& jpeg, int width, int height)
{
    if (!jpeg.starts_with("\xFF\xD8") || !IsSize(width, height)) return false;
    if (!movie.HasRoomFor(jpeg.size() + 200) || (jpeg != picture && pictureCount == MaxPictures)) {
        NoteWriteError(FlashMovieIsFull);
        return false;
    }
    if (jpeg != picture) {
        picture = jpeg;
        PlacePicture(width, height);
    }
    return movie.ShowFrame();
}

void SwfExporter::PlacePicture(int width, int height)
{
    constexpr int hasCharacter = 2;
    if (pictureCount++ > 0) movie.AddTag(RemoveObject2, SwfBits().Word(Depth).bytes);
    const int shapeId = 2 * pictureCount, pictureId = shapeId - 1;
    movie.AddTag(DefineBitsJpeg2, SwfBits().Word(pictureId).bytes + picture);
    movie.AddTag(DefineShape, RectangleOfPicture(shapeId, pictureId, width, height));
    movie.AddTag(PlaceObject2, SwfBits().Byte(hasCharacter).Word(Depth).Word(shapeId).bytes);
}

bool SwfExporter::Close()
{
    return movie.Close();
}
