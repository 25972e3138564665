#include "recorder/tools/flash/swfscenes.h"

#include <cmath>
#include <map>

#include "formats/swfmoviewriter.h"

namespace {

enum Tag
{
    End = 0,
    ShowFrame = 1,
    DefineShape = 2,
    PlaceObject = 4,
    RemoveObject = 5,
    SetBackgroundColor = 9,
    DefineBitsLossless = 20,
    DefineBitsJpeg2 = 21,
    DefineShape2 = 22,
    PlaceObject2 = 26,
    RemoveObject2 = 28,
    DefineShape3 = 32,
    DefineVideoStream = 60,
    VideoFrame = 61,
    PlaceObject3 = 70
};

constexpr int Twips = SwfMovieWriter::TwipsPerPixel;
constexpr int HeaderBytes = 8, LongTag = 63;
constexpr int64_t FieldBytes = 256; // everything we need is at the start of a tag
constexpr size_t MostFrames = 0xFFFF, MostLayers = 32;

struct Matrix
{
    double scaleX = 1, scaleY = 1;
    int x = 0, y = 0;
    bool isUpright = true;

    CRect ToPixels(const CRect& twips) const
    {
        const auto pixel = [](double value) { return int(std::clamp(std::round(value / Twips), -1e6, 1e6)); };
        return {pixel(twips.left * scaleX + x), pixel(twips.top * scaleY + y),
                pixel(twips.right * scaleX + x), pixel(twips.bottom * scaleY + y)};
    }
};

// After the end of the data, all fields are 0.
class Fields
{
public:
    explicit Fields(CString bytes) : bytes(std::move(bytes)) {}

    size_t Position() const { return (bit + 7) / 8; }
    int Byte()
    {
        bit = Position() * 8;
        return int(Bits(8));
    }
    int Word()
    {
        const int low = Byte();
        return low | Byte() << 8;
    }
    CRect Rect()
    {
        bit = Position() * 8;
        const int count = int(Bits(5));
        const int left = Signed(count), right = Signed(count), top = Signed(count), bottom = Signed(count);
        return {left, top, right, bottom};
    }
    Matrix Transform()
    {
        bit = Position() * 8;
        Matrix matrix;
        if (Bits(1)) {
            const auto [x, y] = Pair();
            matrix = {x / 65536.0, y / 65536.0, 0, 0, x > 0 && y > 0};
        }
        if (Bits(1) && Pair() != std::pair(0, 0)) matrix.isUpright = false;
        std::tie(matrix.x, matrix.y) = Pair();
        return matrix;
    }

private:
    int64_t Bits(int count)
    {
        int64_t value = 0;
        for (; count > 0; --count, ++bit)
            value = value * 2 + (bit / 8 < bytes.size() && bytes[bit / 8] >> (7 - bit % 8) & 1);
        return value;
    }
    int Signed(int count)
    {
        const int64_t value = Bits(count);
        return int(count > 0 && value >> (count - 1) ? value - (int64_t(1) << count) : value);
    }
    std::pair<int, int> Pair()
    {
        const int count = int(Bits(5)), first = Signed(count);
        return {first, Signed(count)};
    }

    CString bytes;
    size_t bit = 0;
};

// Processes the tags like a player, and stores what it would draw.
class Stage
{
public:
    void Take(int tag, Fields fields, int64_t position, int64_t count);

    SwfScenes scenes;

private:
    struct Shape
    {
        int content = 0; // the id of a picture or video
        CRect bounds;
    };
    struct Placed
    {
        int shape = -1;
        Matrix matrix;
    };

    void TakeShape(Fields& fields);
    void TakeVideo(Fields& fields);
    void TakePlacing(Fields& fields);
    void TakeFrame();

    COLORREF background = SwfScene().background;
    std::map<int, SwfLayer> contents;
    std::map<int, Shape> shapes;
    std::map<int, Placed> depths;
    int video = -1;
};

void Stage::Take(int tag, Fields fields, int64_t position, int64_t count)
{
    switch (tag) {
    case ShowFrame:
        return TakeFrame();
    case SetBackgroundColor: {
        const int red = fields.Byte(), green = fields.Byte();
        background = RGB(red, green, fields.Byte());
        return;
    }
    case DefineBitsJpeg2:
    case DefineBitsLossless:
        contents[fields.Word()] = {tag == DefineBitsJpeg2 ? SwfLayer::Jpeg : SwfLayer::Lossless, position + 2,
                                   count - 2};
        return;
    case DefineShape:
    case DefineShape2:
    case DefineShape3:
        return TakeShape(fields);
    case DefineVideoStream:
        return TakeVideo(fields);
    case VideoFrame:
        if (fields.Word() == video) contents[video].videoFrame = fields.Word();
        return;
    case PlaceObject: {
        const int shape = fields.Word(), depth = fields.Word();
        depths[depth] = {shape, fields.Transform()};
        return;
    }
    case PlaceObject2:
        return TakePlacing(fields);
    case PlaceObject3:
        scenes.needsPlayer = true;
        return;
    case RemoveObject:
        fields.Word();
        [[fallthrough]];
    case RemoveObject2:
        depths.erase(fields.Word());
    }
}

// Only accepts shapes that consist of a single picture without lines.
void Stage::TakeShape(Fields& fields)
{
    constexpr int bitmapFills = 0x40, noPicture = 0xFFFF;
    const int id = fields.Word();
    Shape shape{noPicture, fields.Rect()};
    for (int fills = fields.Byte(); fills > 0; --fills) {
        if ((fields.Byte() & ~3) != bitmapFills || shape.content != noPicture) return;
        shape.content = fields.Word();
        if (!fields.Transform().isUpright) return;
    }
    if (fields.Byte() == 0) shapes[id] = shape;
}

// Only uses the first video.
void Stage::TakeVideo(Fields& fields)
{
    const int id = fields.Word();
    if (video >= 0 && id != video) return;
    video = id;
    fields.Word();
    const int width = fields.Word(), height = fields.Word();
    contents[id] = {SwfLayer::Video};
    shapes[id] = {id, {0, 0, width * Twips, height * Twips}};
}

void Stage::TakePlacing(Fields& fields)
{
    constexpr int hasShape = 2, hasMatrix = 4, changesColors = 8, isMask = 64;
    const int flags = fields.Byte();
    Placed& placed = depths[fields.Word()];
    if (flags & hasShape) placed.shape = fields.Word();
    if (flags & hasMatrix) placed.matrix = fields.Transform();
    if (flags & (changesColors | isMask)) scenes.needsPlayer = true;
}

void Stage::TakeFrame()
{
    SwfScene& scene = scenes.frames.emplace_back(background);
    for (const auto& [depth, placed] : depths) {
        const auto shape = shapes.find(placed.shape);
        const auto content = shape == shapes.end() ? contents.end() : contents.find(shape->second.content);
        if (content == contents.end() || !placed.matrix.isUpright || depths.size() > MostLayers) {
            scenes.needsPlayer = true;
            return;
        }
        scene.layers.emplace_back(content->second).place = placed.matrix.ToPixels(shape->second.bounds);
    }
}

} // namespace

SwfScenes ReadSwfScenes(const ByteSource& movie)
{
    const auto fieldsAt = [&](int64_t position, int64_t count) {
        return Fields(ByteReader(movie, position).Bytes(std::min(count, FieldBytes)));
    };
    Fields header = fieldsAt(HeaderBytes, movie.Size() - HeaderBytes);
    header.Rect();
    header.Word(); // the frame rate
    header.Word(); // the frame count, which some programs only estimate

    Stage stage;
    int64_t position = HeaderBytes + int64_t(header.Position());
    while (!stage.scenes.needsPlayer && stage.scenes.frames.size() < MostFrames) {
        ByteReader reader(movie, position);
        const int code = reader.Get<uint16_t>();
        const bool isLong = (code & LongTag) == LongTag;
        const int64_t count = isLong ? reader.Get<uint32_t>() : code & LongTag;
        position += isLong ? 6 : 2;
        if (code >> 6 == End || reader.Failed() || !movie.Holds(position, count)) break;
        stage.Take(code >> 6, fieldsAt(position, count), position, count);
        position += count;
    }
    // If a movie shows nothing, its frames are drawn by a script.
    const auto isEmpty = [](const SwfScene& scene) { return scene.layers.empty(); };
    if (!stage.scenes.frames.empty() && std::ranges::all_of(stage.scenes.frames, isEmpty))
        stage.scenes.needsPlayer = true;
    return std::move(stage.scenes);
}
