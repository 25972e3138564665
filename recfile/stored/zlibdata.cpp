/*
 * Computes Adler-32 checksums sixteen bytes at a time and unpacks zlib data with them. The
 * unpacking checks the two header bytes itself and gives zlib the raw deflate stream, so that zlib
 * calculates no checksum of its own. Each round of output goes through the checksum function
 * before the next round overwrites the target. The result is compared with the four bytes that
 * follow the stream.
 */
#include "recfile/stored/zlibdata.h"

#include <emmintrin.h>
#include <zlib.h>

#include <algorithm>

static uint32_t SumOfLanes(__m128i lanes)
{
    lanes = _mm_add_epi32(lanes, _mm_shuffle_epi32(lanes, _MM_SHUFFLE(1, 0, 3, 2)));
    lanes = _mm_add_epi32(lanes, _mm_shuffle_epi32(lanes, _MM_SHUFFLE(2, 3, 0, 1)));
    return uint32_t(_mm_cvtsi128_si32(lanes));
}

// The lower 16 bits hold the sum of the bytes plus one, the upper 16 bits the sum of all
// intermediate sums. A call can therefore continue where another one ended.
uint32_t Adler32(std::span<const uint8_t> data, uint32_t before)
{
    constexpr uint32_t modulus = 65521;
    constexpr size_t most = 5552; // bytes that can be added before the second sum overflows
    const __m128i zero = _mm_setzero_si128();
    // The intrinsic takes the highest lane first, so the first byte of a block gets weight 16 and
    // the last byte gets 1.
    const __m128i firstWeights = _mm_set_epi16(9, 10, 11, 12, 13, 14, 15, 16),
                  lastWeights = _mm_set_epi16(1, 2, 3, 4, 5, 6, 7, 8);
    uint32_t sum = before & 0xFFFF, sumOfSums = before >> 16;
    while (!data.empty()) {
        const size_t count = std::min(data.size(), most), inBlocks = count / 16 * 16;
        // Each byte counts once in the sum of sums for itself and for every byte after it.
        __m128i bytes = zero, bytesBefore = zero, weighted = zero;
        for (size_t at = 0; at < inBlocks; at += 16) {
            const __m128i block = _mm_loadu_si128(reinterpret_cast<const __m128i*>(&data[at]));
            // This must come before the block's own bytes are added: it gathers, for each block,
            // the bytes of the earlier blocks, which count 16 times more.
            bytesBefore = _mm_add_epi32(bytesBefore, bytes);
            bytes = _mm_add_epi32(bytes, _mm_sad_epu8(block, zero));
            weighted = _mm_add_epi32(weighted, _mm_madd_epi16(_mm_unpacklo_epi8(block, zero), firstWeights));
            weighted = _mm_add_epi32(weighted, _mm_madd_epi16(_mm_unpackhi_epi8(block, zero), lastWeights));
        }
        sumOfSums += sum * uint32_t(inBlocks) + 16 * SumOfLanes(bytesBefore) + SumOfLanes(weighted);
        sum += SumOfLanes(bytes);
        for (const uint8_t byte : data.subspan(inBlocks, count - inBlocks)) sumOfSums += sum += byte;
        sum %= modulus;
        sumOfSums %= modulus;
        data = data.subspan(count);
    }
    return sumOfSums << 16 | sum;
}

UnpackResult UnpackZlib(std::span<const uint8_t> packed, std::span<uint8_t> target, size_t most, size_t& size)
{
    constexpr size_t headBytes = 2, checksumBytes = 4;
    constexpr int method = 0x0F, dictionary = 0x20;
    // Both header bytes, read as one big-endian number, must be divisible by 31: 0x789C is 30876,
    // or 996 * 31.
    if (packed.size() < headBytes + checksumBytes || (packed[0] & method) != Z_DEFLATED ||
        (packed[1] & dictionary) || (packed[0] << 8 | packed[1]) % 31)
        return UnpackResult::Damaged;

    z_stream stream{};
    stream.next_in = const_cast<Bytef*>(&packed[headBytes]);
    stream.avail_in = uInt(packed.size() - headBytes);
    // Negative window bits select raw deflate data without header and checksum.
    if (inflateInit2(&stream, -MAX_WBITS) != Z_OK) return UnpackResult::Damaged;
    int result = Z_OK;
    uint32_t checksum = 1;
    size = 0;
    do {
        const size_t room = std::min(target.size(), most - size);
        stream.next_out = target.data();
        stream.avail_out = uInt(room);
        result = inflate(&stream, Z_FINISH);
        const size_t count = room - stream.avail_out;
        checksum = Adler32(target.first(count), checksum);
        size += count;
    } while (result == Z_BUF_ERROR && stream.avail_out == 0 && size < most);
    inflateEnd(&stream);

    // The input includes the checksum, so four bytes must be left behind the deflate stream.
    if (stream.avail_in < checksumBytes) return UnpackResult::Damaged;
    if (result == Z_BUF_ERROR && stream.avail_out == 0) return UnpackResult::TooLong;
    if (result != Z_STREAM_END) return UnpackResult::Damaged;
    const Bytef* const stored = stream.next_in;
    const uint32_t expected =
        uint32_t(stored[0]) << 24 | stored[1] << 16 | stored[2] << 8 | uint32_t(stored[3]);
    return checksum == expected ? UnpackResult::Done : UnpackResult::Damaged;
}
