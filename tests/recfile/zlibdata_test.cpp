/*
 * Compares the checksum and the unpacking of zlibdata.h with zlib itself. Data is packed by zlib,
 * then unpacked whole, cut off, damaged and with too low a limit.
 */
#include "recfile/stored/zlibdata.h"

#include <gtest/gtest.h>
#include <zlib.h>

#include <vector>

namespace {

std::vector<uint8_t> Packed(std::span<const uint8_t> data)
{
    // compress() takes the room in size and puts the real length there, to which the buffer is
    // then shortened.
    uLongf size = compressBound(uLong(data.size()));
    std::vector<uint8_t> packed(size);
    EXPECT_EQ(Z_OK, compress(packed.data(), &size, data.data(), uLong(data.size())));
    packed.resize(size);
    return packed;
}

} // namespace

TEST(ZlibData, HasTheChecksumOfZlib)
{
    std::vector<uint8_t> bytes(20'000, 255); // the highest sums
    for (const bool mixed : {false, true}) {
        for (size_t i = 0; mixed && i < bytes.size(); ++i) bytes[i] = uint8_t(i * i / 7);
        // The counts lie around 16 and around 5552, the most bytes that zlib adds up before its
        // 32-bit sums need a reduction. With bytes of 255, a later reduction would overflow.
        for (const size_t count : {0, 1, 15, 16, 17, 5551, 5552, 5553, 5568, 20'000})
            EXPECT_EQ(adler32(1, bytes.data(), uInt(count)), Adler32(std::span(bytes).first(count))) << count;
    }
}

TEST(ZlibData, IsUnpackedOnlyIfItIsWholeAndFits)
{
    std::vector<uint8_t> bytes(50'000);
    for (size_t i = 0; i < bytes.size(); ++i) bytes[i] = uint8_t(i * i / 7);
    const std::vector<uint8_t> packed = Packed(bytes);
    // The target may be smaller than the data. The size is still that of the whole data, but the
    // content is compared only if all of it has room.
    for (const size_t room : {50'000, 1000, 1}) { // the last ones only check the data
        std::vector<uint8_t> target(room);
        const auto unpack = [&](std::span<const uint8_t> from, size_t most) {
            size_t size = 0;
            const UnpackResult result = UnpackZlib(from, target, most, size);
            EXPECT_TRUE(result != UnpackResult::Done || size == bytes.size()) << size;
            return result;
        };
        EXPECT_EQ(UnpackResult::Done, unpack(packed, 50'000));
        EXPECT_TRUE(room < bytes.size() || target == bytes);
        // One byte less than the data needs is already too little.
        EXPECT_EQ(UnpackResult::TooLong, unpack(packed, 49'999));

        // Goes in steps of 97 bytes and then byte by byte once fewer than ten are left, where the
        // checksum is cut.
        for (size_t cut = 0; cut < packed.size(); cut += packed.size() - cut < 10 ? 1 : 97)
            EXPECT_EQ(UnpackResult::Damaged, unpack(std::span(packed).first(cut), 50'000)) << cut;
        // These are the two bytes of the header, one amid the packed data and the last of the
        // checksum.
        for (const size_t place : {size_t(0), size_t(1), packed.size() / 2, packed.size() - 1}) {
            std::vector<uint8_t> damaged = packed;
            damaged[place] ^= 1;
            EXPECT_EQ(UnpackResult::Damaged, unpack(damaged, 50'000)) << place;
        }
    }
}
