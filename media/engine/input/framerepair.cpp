/*
 * Three independent repairs of decoded pictures: combs of interlaced video are smoothed, a
 * meaningless alpha byte is ignored, and pictures of another shape get black bars. Combs are
 * measured for 16 bytes at once, by comparing a row with the two rows above and the two below it.
 * Where pixels change, the result is built in a second frame and moved into the caller's frame at
 * the end, so an error leaves the picture as it was.
 */
#include "media/engine/input/framerepair.h"

#include <emmintrin.h>

#include <algorithm>
#include <bit>
#include <cmath>

namespace {

using SixteenBytes = __m128i;

// A saturated difference is 0 where it would be negative, so one of the two is 0 and the other is
// the absolute difference.
SixteenBytes Distance(SixteenBytes one, SixteenBytes other)
{
    return _mm_or_si128(_mm_subs_epu8(one, other), _mm_subs_epu8(other, one));
}

struct Comb
{
    SixteenBytes values, average; // of a row, and of the rows above and below it
    // How far five rows are alternately light and dark. It is 0 for textures, where the rows of the same
    // moment also differ.
    SixteenBytes height;
};

// Reads one plane of a frame, which must outlive it. The width counts bytes and must be at least
// 16, because ForEach always takes 16 at once. RemoveCombs therefore refuses sides below 64: a
// colour plane with a quarter of the width still has 16.
class Plane
{
public:
    Plane(const AVFrame& frame, int index, int rowsOfColor)
        : first(frame.data[index]), stride(frame.linesize[index]),
          width(av_image_get_linesize(AVPixelFormat(frame.format), frame.width, index)),
          height(index == 1 || index == 2 ? rowsOfColor : frame.height)
    {
    }

    // Calls the function for all bytes of a row. The last ones may overlap.
    void ForEach(int y, const auto& take) const
    {
        for (int x = 0; x < width; x += 16) {
            // The last block is moved back to end with the row. A width of 40 gives blocks at 0,
            // 16 and 24.
            const int at = std::min(x, width - 16);
            take(at, CombAt(at, y));
        }
    }

    const uint8_t* const first;
    const ptrdiff_t stride;
    const int width, height;

private:
    SixteenBytes Load(int x, int y) const // mirrored at the edges
    {
        y = std::abs(y);
        // With 100 rows, row 100 becomes 98 and row 101 becomes 97. This keeps a row's parity, so
        // it stays in the same moment.
        const uint8_t* const row = first + std::min(y, 2 * (height - 1) - y) * stride;
        return _mm_loadu_si128(reinterpret_cast<const SixteenBytes*>(row + x));
    }

    Comb CombAt(int x, int y) const
    {
        const SixteenBytes own = Load(x, y), above = Load(x, y - 1), below = Load(x, y + 1),
                           farAbove = Load(x, y - 2), farBelow = Load(x, y + 2);
        // The differences can't be negative.
        const SixteenBytes light = _mm_min_epu8(
                               _mm_subs_epu8(own, _mm_max_epu8(above, below)),
                               _mm_min_epu8(_mm_subs_epu8(farAbove, above), _mm_subs_epu8(farBelow, below))),
                           dark = _mm_min_epu8(
                               _mm_subs_epu8(_mm_min_epu8(above, below), own),
                               _mm_min_epu8(_mm_subs_epu8(above, farAbove), _mm_subs_epu8(below, farBelow)));
        // A row of 100 between rows of 60, with 100 beyond them, has texture 0 and height 40. If
        // the row below is 70 instead, the comb is 30 but the texture 10 is subtracted twice,
        // which leaves 10.
        const SixteenBytes texture = _mm_max_epu8(
            Distance(above, below), _mm_max_epu8(Distance(own, farAbove), Distance(own, farBelow)));
        return {own, _mm_avg_epu8(above, below),
                _mm_subs_epu8(_mm_max_epu8(light, dark), _mm_adds_epu8(texture, texture))};
    }
};

// Looks at some of the rows. Pictures of a single moment have fewer combs.
bool HasCombs(const Plane& brightness, int firstRow)
{
    // The step must be even, so that all examined rows belong to the second moment.
    constexpr int step = 6, leastShare = 5000;
    const SixteenBytes least = _mm_set1_epi8(24);
    int found = 0;
    for (int y = firstRow; y < brightness.height; y += step)
        brightness.ForEach(y, [&](int, const Comb& comb) {
            // The rest is 0 for heights up to 24, so only greater ones are counted.
            const SixteenBytes isLow = _mm_cmpeq_epi8(_mm_subs_epu8(comb.height, least), _mm_setzero_si128());
            found += 16 - std::popcount(unsigned(_mm_movemask_epi8(isLow)));
        });
    // For 720 x 576 bytes this is 720 * 96 / 5000 = 13, so 14 high bytes are enough.
    return found > brightness.width * (brightness.height / step) / leastShare;
}

} // namespace

int RemoveCombs(AVFrame& frame)
{
    const AVPixFmtDescriptor* const kind = av_pix_fmt_desc_get(AVPixelFormat(frame.format));
    const int second = frame.top_field_first ? 1 : 0; // the first row of the second moment
    // HasCombs looks only at plane 0, which doesn't use the number of colour rows. It comes last
    // because it is the only check that reads pixels.
    if (!frame.interlaced_frame || !kind || kind->comp[0].depth != 8 ||
        kind->flags & (AV_PIX_FMT_FLAG_PAL | AV_PIX_FMT_FLAG_HWACCEL) ||
        std::min(frame.width, frame.height) < 64 || !HasCombs({frame, 0, 0}, second))
        return 0;
    // The clone shares its pixels until it is made writable. The copy is necessary because the
    // rows two above and below are also rewritten, and the comparison needs their old values.
    const FramePtr clean(av_frame_clone(&frame));
    if (!clean || av_frame_make_writable(clean.get()) < 0) return AVERROR(ENOMEM);
    for (int i = 0; i < av_pix_fmt_count_planes(AVPixelFormat(frame.format)); ++i) {
        const Plane plane(frame, i, AV_CEIL_RSHIFT(frame.height, kind->log2_chroma_h));
        for (int y = second; y < plane.height; y += 2) {
            uint8_t* const row = clean->data[i] + ptrdiff_t(y) * clean->linesize[i];
            plane.ForEach(y, [row](int x, const Comb& comb) {
                // The byte moves towards the average of its neighbours, but at most by the height
                // of the comb. With value 100 and average 65, a height of 10 gives 90, and a
                // height of 0 changes nothing.
                const SixteenBytes most = _mm_adds_epu8(comb.values, comb.height),
                                   least = _mm_subs_epu8(comb.values, comb.height);
                _mm_storeu_si128(reinterpret_cast<SixteenBytes*>(row + x),
                                 _mm_min_epu8(_mm_max_epu8(comb.average, least), most));
            });
        }
    }
    av_frame_unref(&frame);
    av_frame_move_ref(&frame, clean.get());
    return 0;
}

void IgnoreUnusedAlpha(AVFrame& frame)
{
    // Each of these has the same order of bytes without alpha.
    static constexpr struct
    {
        AVPixelFormat format, opaque;
        int alpha; // the place of the byte
    } kinds[] = {{AV_PIX_FMT_BGRA, AV_PIX_FMT_BGR0, 3},
                 {AV_PIX_FMT_RGBA, AV_PIX_FMT_RGB0, 3},
                 {AV_PIX_FMT_ARGB, AV_PIX_FMT_0RGB, 0},
                 {AV_PIX_FMT_ABGR, AV_PIX_FMT_0BGR, 0}};
    const auto kind =
        std::ranges::find(kinds, frame.format, [](const auto& each) { return int(each.format); });
    if (kind == std::end(kinds)) return;
    // A picture that really is transparent is usually black as well.
    bool hasColor = false;
    for (int y = 0; y < frame.height; ++y) {
        const uint8_t* const row = frame.data[0] + ptrdiff_t(y) * frame.linesize[0];
        for (int x = 0; x < frame.width; ++x) {
            const uint8_t* const pixel = row + ptrdiff_t(x) * 4;
            // A single alpha that isn't 0 proves that the byte is used, so normal pictures are
            // left after a few pixels.
            if (pixel[kind->alpha]) return;
            // The last index is the remaining colour: 0 if alpha is byte 3, and 3 if alpha is byte
            // 0.
            hasColor = hasColor || pixel[1] || pixel[2] || pixel[3 - kind->alpha];
        }
    }
    // Only the name of the format changes; the pixels stay in place. A wholly black picture keeps
    // its alpha.
    if (hasColor) frame.format = kind->opaque;
}

int KeepShapeOfFilm(const AVStream& stream, AVFrame& frame)
{
    const int width = stream.codecpar->width, height = stream.codecpar->height;
    if (width <= 0 || height <= 0 || frame.width <= 0 || frame.height <= 0) return 0;
    const double wanted = double(width) / height, present = double(frame.width) / frame.height;
    // 1088 rows instead of 1080 differ by a factor of 1.007 and get no bars.
    constexpr double leastDifference = 1.02; // some decoders add a few rows
    if (std::max(wanted / present, present / wanted) < leastDifference) return 0;
    const auto even = [](double side) { return int(std::lround(side / 2)) * 2; };
    const FramePtr whole = NewFrame();
    // Only one side grows noticeably. In a film of 1920 x 1080, a picture of 1080 x 1080 gets the
    // width 1920, while the calculated height 608 is less than its own and is ignored.
    whole->width = std::max(even(frame.height * wanted), frame.width);
    whole->height = std::max(even(frame.width / wanted), frame.height);
    whole->format = frame.format;
    int result = av_frame_get_buffer(whole.get(), 0);
    if (result >= 0) result = av_frame_copy_props(whole.get(), &frame);
    // Half of the room, rounded down to an even number as AddBars needs it: 842 gives 420, not
    // 421.
    const auto middle = [](int room) { return room / 4 * 2; };
    if (result >= 0)
        result =
            AddBars(frame, middle(whole->width - frame.width), middle(whole->height - frame.height), *whole);
    if (result < 0) return result;
    av_frame_unref(&frame);
    av_frame_move_ref(&frame, whole.get());
    return 0;
}

int AddBars(const AVFrame& picture, int left, int top, AVFrame& target)
{
    const auto format = AVPixelFormat(target.format);
    const ptrdiff_t strides[4] = {target.linesize[0], target.linesize[1], target.linesize[2],
                                  target.linesize[3]};
    const int result =
        av_image_fill_black(target.data, strides, format, target.color_range, target.width, target.height);
    if (result < 0) return result;
    // This is a second reference to the target's pixels. Cropping it to the picture's place makes
    // the copy below write into the middle of the target.
    const FramePtr part = NewFrame();
    if (av_frame_ref(part.get(), &target) < 0) return AVERROR(ENOMEM);
    part->crop_left = left;
    part->crop_top = top;
    part->crop_right = target.width - left - picture.width;
    part->crop_bottom = target.height - top - picture.height;
    // Without the flag, the library may move the left edge to an aligned address, and the sizes
    // would no longer match.
    const int cropped = av_frame_apply_cropping(part.get(), AV_FRAME_CROP_UNALIGNED);
    return cropped < 0 ? cropped : av_frame_copy(part.get(), &picture);
}
