/*
 * Computes each result pixel as a weighted sum of source pixels, with SSE2 and integer weights.
 * Taps prepares the weights of one axis. For each row of the result, Convolve lets SumDown combine
 * the source rows into one row and SumAcross combine the pixels of that row, then passes it on.
 * Pictures with alpha are multiplied by it before and divided by it afterwards. Both sums work on
 * pairs of weights and write four pixels at a time, so counts must be even and buffers need spare
 * space at the end.
 */
#include "editor/effects/pixels/convolution.h"

#include <cmath>
#include <cstring>
#include <numeric>

#include "editor/effects/pixels/parallel.h"
#include "editor/effects/pixels/sampling.h"

namespace {

// A weight of 1 is stored as 16384, which fits into 16 signed bits. A full channel gives 255 *
// 16384, far below the limit of 32 bits.
constexpr int fractionBits = 14;

// The processor multiplies pairs of neighbours with pairs of weights and adds the products in one step.
__m128i PairOfWeights(const int16_t* weights)
{
    int32_t pair;
    // Copying the bytes avoids reading two int16_t through a pointer to another type.
    std::memcpy(&pair, weights, sizeof pair);
    return _mm_set1_epi32(pair);
}

// Takes the channel sums of four pixels, one pixel per parameter. The packing saturates, so sums
// below 0 or above 255, which negative weights can cause, become 0 or 255 instead of wrapping
// around.
__m128i Packed(__m128i a, __m128i b, __m128i c, __m128i d)
{
    const auto whole = [](__m128i sum) { return _mm_srai_epi32(sum, fractionBits); };
    return _mm_packus_epi16(_mm_packs_epi32(whole(a), whole(b)), _mm_packs_epi32(whole(c), whole(d)));
}

__m128i* Vectors(void* memory)
{
    return static_cast<__m128i*>(memory);
}
const __m128i* Vectors(const void* memory)
{
    return static_cast<const __m128i*>(memory);
}

// Reads no further than the row's end and fills up with zeros. At least one pixel must be
// available.
__m128i FourPixels(const Pixel* pixels, int available)
{
    if (available >= 4) return _mm_loadu_si128(Vectors(pixels));
    return _mm_set_epi32(0, available > 2 ? pixels[2] : 0, available > 1 ? pixels[1] : 0, pixels[0]);
}

// Calls the function for each pair of weights. The usual two pairs are written out, which halves the time.
template<class Work>
void ForEachPair(int count, const Work& work)
{
    // The first pair is processed without a test, so `count` must be at least 2.
    work(0);
    if (count > 2) work(2);
    for (int i = 4; i < count; i += 2) work(i);
}

// Writes groups of four pixels.
void SumDown(const std::vector<const Pixel*>& rows, const int16_t* weights, int width, Pixel* result)
{
    // Half a unit is added before the shift in Packed, which rounds to the nearest value instead
    // of down.
    const __m128i zero = _mm_setzero_si128(), half = _mm_set1_epi32(1 << (fractionBits - 1));
    const Pixel* const* const firsts = rows.data();
    const int count = int(rows.size());
    for (int x = 0; x < width; x += 4) {
        __m128i a = half, b = half, c = half, d = half;
        ForEachPair(count, [&](int i) {
            const __m128i upper = FourPixels(firsts[i] + x, width - x),
                          lower = FourPixels(firsts[i + 1] + x, width - x);
            // Puts each byte of the upper row beside the same channel of the lower row. Widened to
            // 16 bits, they form the pairs that _mm_madd_epi16 multiplies by two weights and adds.
            const __m128i left = _mm_unpacklo_epi8(upper, lower), right = _mm_unpackhi_epi8(upper, lower);
            const __m128i pair = PairOfWeights(weights + i);
            a = _mm_add_epi32(a, _mm_madd_epi16(_mm_unpacklo_epi8(left, zero), pair));
            b = _mm_add_epi32(b, _mm_madd_epi16(_mm_unpackhi_epi8(left, zero), pair));
            c = _mm_add_epi32(c, _mm_madd_epi16(_mm_unpacklo_epi8(right, zero), pair));
            d = _mm_add_epi32(d, _mm_madd_epi16(_mm_unpackhi_epi8(right, zero), pair));
        });
        _mm_storeu_si128(Vectors(result + x), Packed(a, b, c, d));
    }
}

// `row` starts with the first pixel that is needed. `pairs` has space for eight values per pixel. Writes
// groups of four pixels.
void SumAcross(const std::vector<Pixel>& row, const Taps& taps, std::vector<int16_t>& pairs, Pixel* result)
{
    const __m128i zero = _mm_setzero_si128(), half = _mm_set1_epi32(1 << (fractionBits - 1));
    __m128i* const paired = Vectors(pairs.data());
    for (size_t x = 0; x + 1 < row.size(); ++x) {
        // Entry x holds the channels of pixels x and x + 1 side by side. All results share these
        // entries, so each pixel is unpacked only once for them.
        const __m128i bytes = _mm_unpacklo_epi8(_mm_cvtsi32_si128(row[x]), _mm_cvtsi32_si128(row[x + 1]));
        _mm_storeu_si128(paired + x, _mm_unpacklo_epi8(bytes, zero));
    }
    const int *const first = taps.first.data(), size = int(taps.first.size()), count = taps.count;
    const int16_t* const allWeights = taps.weights.data();
    const auto sumOf = [=](int x) {
        // The last group of four may go beyond the results. It repeats the last one there, because
        // there are no weights for more.
        x = std::min(x, size - 1);
        const __m128i* const source = paired + (first[x] - first[0]);
        const int16_t* const weights = allWeights + size_t(x) * count;
        __m128i sum = half;
        ForEachPair(count, [&](int i) {
            sum = _mm_add_epi32(sum, _mm_madd_epi16(_mm_loadu_si128(source + i), PairOfWeights(weights + i)));
        });
        return sum;
    };
    for (int x = 0; x < size; x += 4)
        _mm_storeu_si128(Vectors(result + x), Packed(sumOf(x), sumOf(x + 1), sumOf(x + 2), sumOf(x + 3)));
}

// Without this, the colours of transparent pixels would bleed into their visible neighbours.
PixelImage WeightedByAlpha(const PixelImage& source)
{
    PixelImage weighted(source.Width(), source.Height(), true);
    ForEachRow(weighted.Bounds(), [&](int y) {
        std::transform(source.Row(y), source.Row(y) + source.Width(), weighted.Row(y),
                       [](Pixel pixel) { return Mix(0, pixel | opaqueBlack, Alpha(pixel)); });
    });
    return weighted;
}

} // namespace

Taps::Taps(int sourceSize, int resultSize, double start, double step, double reach,
           const std::function<double(double)>& kernel)
{
    const int span = int(std::ceil(2 * reach)), taken = std::min(span, sourceSize);
    // An odd number gets one more weight, which stays 0.
    count = taken + taken % 2;
    std::vector<double> exact(count);
    for (int i = 0; i < resultSize; ++i) {
        const double center = start + i * step;
        // This is the first position closer than `reach`. For centre 3.5 and reach 2 it is 2, and
        // the four pixels 2 to 5 are used.
        const int from = int(std::floor(center - reach)) + 1;
        first.push_back(std::clamp(from, 0, sourceSize - taken));
        std::ranges::fill(exact, 0);
        // Positions outside add their weight to the edge pixel. With `from` at -1 and a span of 4,
        // the positions -1 and 0 both count for pixel 0.
        for (int j = from; j < from + span; ++j)
            exact[std::clamp(j, 0, sourceSize - 1) - first.back()] += kernel(j - center);

        // Rounds the running sum, so that an area of a single colour doesn't change.
        const double unit = (1 << fractionBits) / std::accumulate(exact.begin(), exact.end(), 0.0);
        // Three equal weights are 5461.33 each. The running sums round to 5461, 10923 and 16384,
        // which gives 5461, 5462 and 5461. Rounded separately, they would lack one unit.
        double sum = 0;
        int given = 0;
        for (const double weight : exact) {
            sum += weight * unit;
            weights.push_back(int16_t(int(sum + (sum < 0 ? -0.5 : 0.5)) - given));
            given += weights.back();
        }
    }
}

void Convolve(const PixelImage& source, const Taps& across, const Taps& down,
              const std::function<void(int y, const Pixel* row)>& take)
{
    const PixelImage weighted = source.HasAlpha() ? WeightedByAlpha(source) : PixelImage();
    const PixelImage& pixels = source.HasAlpha() ? weighted : source;
    if (!pixels.IsValid() || across.first.empty()) return;
    // Only the columns that the results use are summed. This relies on `first` being in ascending
    // order.
    const int left = across.first.front();
    const int width = std::min(across.first.back() + across.count, pixels.Width()) - left;
    // Estimates the work for a row and is no pixel width: 800 columns with 16 weights give 1600.
    // The function below uses only the rows of the rectangle.
    const int effort = std::max(int(across.first.size()), width * std::min(down.count, 64) / 8);

    ForEachBand({0, 0, effort, int(down.first.size())}, [&](int top, int bottom) {
        std::vector<const Pixel*> rows(down.count);
        // Each band has its own buffers, as bands may run on different threads. The extra pixels
        // take the rest of the last group of four and the neighbour that an odd number of weights
        // was padded with.
        std::vector<Pixel> summed(width + 4), result(across.first.size() + 3);
        std::vector<int16_t> pairs(summed.size() * 8);
        for (int y = top; y < bottom; ++y) {
            for (int i = 0; i < down.count; ++i)
                rows[i] = pixels.Row(std::min(down.first[y] + i, pixels.Height() - 1)) + left;
            SumDown(rows, &down.weights[size_t(y) * down.count], width, summed.data());
            SumAcross(summed, across, pairs, result.data());
            if (source.HasAlpha()) {
                for (Pixel& pixel : result)
                    if (Alpha(pixel) < 255) pixel = Unweighted(ChannelsOf(pixel));
            } else {
                // The fourth byte of a source without alpha has no meaning, so it is set to
                // opaque.
                for (Pixel& pixel : result) pixel |= opaqueBlack;
            }
            // The buffer is overwritten by the next row, so the receiver must use or copy the
            // pixels before it returns.
            take(y, result.data());
        }
    });
}
