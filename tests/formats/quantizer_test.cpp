/*
 * Feeds small sets of colours to the quantizer, directly or as a bitmap, and compares the table
 * that comes back. The first argument limits the size of the table, the second the bits per
 * channel that keep colours apart. The tests also rely on a fixed order of the table.
 */
#include <gtest/gtest.h>

#include <cstring>

#include "spare/formats/rgbaoctreequantizer.h"

namespace {

using Color = RgbaOctreeQuantizer::Color;
using Colors = std::vector<Color>;

Colors TableOf(const Colors& colors, unsigned requested, unsigned bits)
{
    RgbaOctreeQuantizer quantizer(requested, bits);
    for (const Color color : colors) quantizer.AddColor(color);
    return quantizer.ColorTable();
}

TEST(OctreeQuantizer, KeepsFewColoursAndAveragesTheRest)
{
    const Colors alike{{10, 20, 30}, {11, 20, 30}, {11, 20, 30}};
    EXPECT_EQ((Colors{alike[0], alike[1]}), TableOf(alike, 16, 8));
    // 10 and 11 differ only in the lowest bit, which 7 bits ignore; (10 + 11 + 11) / 3 rounds to
    // 11.
    EXPECT_EQ((Colors{{11, 20, 30}}), TableOf(alike, 16, 7));
    Colors reds(3, Color());
    for (int red = 16; red < 256; red += 16) reds.push_back({0, 0, uint8_t(red)});
    // Grouped by the top two bits: three zeros, 16, 32 and 48 average 96 / 6 = 16.
    EXPECT_EQ((Colors{{0, 0, 16}, {0, 0, 88}, {0, 0, 152}, {0, 0, 216}}), TableOf(reds, 4, 8));
    reds.push_back({0, 0, 242});
    EXPECT_EQ((Color{0, 0, 241}), TableOf(reds, 16, 8).at(15));
}

TEST(OctreeQuantizer, ReadsBitmapsWithAndWithoutATable)
{
    const auto tableOf = [](uint16_t bits, std::vector<uint8_t> rest) {
        const int32_t header[10] = {40, 2, 1, 1 | bits << 16, 0, 0, 0, 0, bits <= 8 ? 2 : 0};
        rest.insert(rest.begin(), sizeof header, 0);
        std::memcpy(rest.data(), header, sizeof header);
        RgbaOctreeQuantizer quantizer(16, 8);
        const bool isRead = quantizer.ProcessImage(rest);
        EXPECT_NE(isRead, quantizer.ColorTable().empty());
        return quantizer.ColorTable();
    };
    const Colors both{{1, 2, 3}, {4, 5, 6}};
    EXPECT_EQ(both, tableOf(1, {1, 2, 3, 0, 4, 5, 6, 0, 0x40, 0, 0, 0}));
    EXPECT_EQ(both, tableOf(4, {1, 2, 3, 0, 4, 5, 6, 0, 0x10, 0, 0, 0}));
    // Both pixels use entry 1, so entry 0 doesn't appear.
    EXPECT_EQ(Colors{both[1]}, tableOf(8, {1, 2, 3, 0, 4, 5, 6, 0, 1, 1, 0, 0}));
    // The two 9s only fill the row to 8 bytes.
    EXPECT_EQ(both, tableOf(24, {1, 2, 3, 4, 5, 6, 9, 9}));
    EXPECT_EQ(Colors(), tableOf(24, {1, 2, 3}));
    EXPECT_EQ(Colors(), tableOf(32, {1, 2, 3, 0, 4, 5, 6, 0}));
}

} // namespace
