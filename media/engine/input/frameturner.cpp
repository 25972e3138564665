/*
 * Reads from a stream how its pictures must be turned, mirrored and stretched, and turns them with
 * a small filter graph. The display matrix gives the angle and the mirroring, from which
 * TurningFilters makes a list of filters. FrameTurner passes a frame through the graph for this
 * list and keeps the graph until the size or pixel format changes. Without filters, a frame is
 * returned as it is, without a copy.
 */
#include "media/engine/input/frameturner.h"

#include <cmath>

// Returns null if the film has none.
static const int32_t* MatrixOf(const AVStream& stream)
{
    size_t size = 0;
    const uint8_t* matrix = av_stream_get_side_data(&stream, AV_PKT_DATA_DISPLAYMATRIX, &size);
    // The matrix has nine numbers, so shorter data is ignored rather than read past its end.
    return matrix && size >= 9 * sizeof(int32_t) ? reinterpret_cast<const int32_t*>(matrix) : nullptr;
}

static double AngleOf(const AVStream& stream) // counterclockwise
{
    const int32_t* const matrix = MatrixOf(stream);
    return matrix ? av_display_rotation_get(matrix) : 0;
}

bool IsMirrored(const AVStream& stream)
{
    const int32_t* const matrix = MatrixOf(stream); // The angle doesn't tell.
    // A negative determinant means mirroring. The product is calculated as double because two
    // 32-bit numbers could overflow.
    return matrix && double(matrix[0]) * matrix[4] < double(matrix[1]) * matrix[3];
}

TurningFilterList TurningFilters(const AVStream& stream, bool mirrors)
{
    TurningFilterList filters;
    if (mirrors && IsMirrored(stream)) filters.emplace_back("vflip", ""); // before it is turned
    const double angle = AngleOf(stream);
    // Only quarter and half turns within one degree are made. A matrix that can't be inverted has
    // no angle (NaN), which fails all these comparisons.
    if (std::abs(angle - 90) < 1) filters.emplace_back("transpose", "cclock");
    if (std::abs(angle + 90) < 1) filters.emplace_back("transpose", "clock");
    if (std::abs(angle) > 179) filters.insert(filters.end(), {{"hflip", ""}, {"vflip", ""}});
    return filters;
}

bool LiesOnItsSide(const AVStream& stream)
{
    return std::abs(std::abs(AngleOf(stream)) - 90) < 1;
}

double PixelShape(const AVStream& stream)
{
    constexpr double mostStretched = 8; // higher values come from damaged files
    constexpr double leastDifference =
        0.01; // smaller differences come from rounding, and scaling would blur the text
    const AVRational container = stream.sample_aspect_ratio, codec = stream.codecpar->sample_aspect_ratio;
    const AVRational pixel = container.num > 0 ? container : codec;
    if (pixel.num <= 0 || pixel.den <= 0 || std::abs(av_q2d(pixel) - 1) < leastDifference) return 1;
    // When the picture is turned by a quarter, the sides of its pixels are swapped too, so 4:3
    // becomes 3:4.
    const double shape = LiesOnItsSide(stream) ? 1 / av_q2d(pixel) : av_q2d(pixel);
    return shape <= mostStretched && shape >= 1 / mostStretched ? shape : 1;
}

int WidthInSquarePixels(int width, double pixelShape)
{
    // 720 pixels with a shape of 16/15 become 768. Square pixels keep their width, even an odd
    // one.
    return pixelShape == 1 ? width : 2 * int(std::lround(width * pixelShape / 2));
}

// Builds the graph on first use or after a change of size or format. The filters aren't compared,
// so a turner must be given the same list until it is replaced.
int FrameTurner::Prepare(const TurningFilterList& filters, const AVFrame& frame)
{
    if (graph && width == frame.width && height == frame.height && format == frame.format) return 0;
    graph.reset(avfilter_graph_alloc());
    if (!graph) return AVERROR(ENOMEM);
    AVFilterContext* last = nullptr;
    const auto append = [&](const char* filter, const char* arguments) {
        AVFilterContext* next = nullptr;
        const int result = avfilter_graph_create_filter(&next, avfilter_get_by_name(filter), nullptr,
                                                        arguments, nullptr, graph.get());
        // Each new filter is linked to the one before it. The first has none, so it is only
        // created.
        AVFilterContext* before = std::exchange(last, next);
        return result < 0 || !before ? result : avfilter_link(before, 0, next, 0);
    };
    const CString input =
        Format("width=%d:height=%d:pix_fmt=%d:time_base=1/1000", frame.width, frame.height, frame.format);
    int result = append("buffer", input.c_str());
    source = last;
    for (const auto& [filter, arguments] : filters)
        if (result >= 0) result = append(filter, arguments);
    if (result >= 0) result = append("buffersink", "");
    sink = last;
    if (result >= 0) result = avfilter_graph_config(graph.get(), nullptr);
    if (result < 0) {
        graph.reset();
        return result;
    }
    width = frame.width;
    height = frame.height;
    format = frame.format;
    return 0;
}

int FrameTurner::Turn(const TurningFilterList& filters, AVFrame& frame, const AVFrame*& upright)
{
    upright = &frame;
    if (filters.empty()) return 0;
    int result = Prepare(filters, frame);
    if (!turned) turned = NewFrame();
    // Releases the previous result, which is why that is valid only until the next call.
    av_frame_unref(turned.get());
    // The flag leaves the caller's frame intact; otherwise the graph would take over its content.
    if (result >= 0) result = av_buffersrc_add_frame_flags(source, &frame, AV_BUFFERSRC_FLAG_KEEP_REF);
    if (result >= 0) result = av_buffersink_get_frame(sink, turned.get());
    upright = result < 0 ? nullptr : turned.get();
    return result;
}
