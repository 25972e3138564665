#include "common/drawing/pictureheader.h"

#include <gtest/gtest.h>

#include <random>
#include <string>

using namespace std::string_literals;

namespace {

const std::string png = "\x89PNG\r\n\x1a\n\0\0\0\rIHDR\0\0\1\x2C\0\0\0\xC8\x08\6\0\0\0"s,
                  dib = "\x28\0\0\0\x2C\1\0\0\x38\xFF\xFF\xFF\1\0\x18\0"s, // the top row comes first
    bmp = "BM"s + std::string(12, '\0') + dib,
                  jpeg = "\xFF\xD8\xFF\xFF\xE1\0\x22"
                         "Exif\0\0MM\0*\0\0\0\x08\0\1\1\x12\0\3\0\0\0\1\0\6\0\0\0\0\0\0"
                         "\xFF\xDB\0\4\xFF\xC0\xFF\xC2\0\x11\x08\0\xC8\1\x2C\3"s,
                  tiff = "II*\0\x08\0\0\0\4\0"
                         "\0\1\3\0\1\0\0\0\x2C\1\0\0\1\1\4\0\1\0\0\0\xC8\0\0\0"
                         "\2\1\3\0\1\0\0\0\x08\0\0\0\x15\1\3\0\1\0\0\0\3\0\0\0"s,
                  gif = "GIF89a\x2C\1\x10\0\x80\0\0"
                        "123456!\xF9\1a\0,\0\0\0\0\x10\0\xC8\0\0\2\1x\0"s,
                  icon = "\0\0\1\0\2\0"s + std::string(12, '\0') + "\x26\0\0\0"s + std::string(12, '\0') +
                         "\x36\0\0\0"s + dib + png;

} // namespace

TEST(PictureHeader, TellsTheSizeOfEveryFormat)
{
    const struct
    {
        std::string file;
        int bits;
    } cases[]{{png, 32}, {bmp, 24}, {jpeg, 24}, {tiff, 24}, {gif, 8}, {icon, 24}};
    for (const auto& [file, bits] : cases) {
        const auto header = ReadPictureHeader(file);
        ASSERT_TRUE(header) << file;
        EXPECT_EQ(header->width, 300) << file;
        EXPECT_EQ(header->height, 200) << file;
        EXPECT_EQ(header->bits, bits) << file;
        EXPECT_EQ(header->orientation, file == jpeg ? 6 : 1) << file;
    }
    const std::string cursor = "RIFF\0\0\0\0ACONLIST\0\0\0\0framicon"s + char(icon.size()) + "\0\0\0"s + icon;
    EXPECT_EQ(ReadPictureHeader(cursor)->width, 300);
    for (const std::string& other : {""s, "BM"s, "text"s, png.substr(0, 20)})
        EXPECT_FALSE(ReadPictureHeader(other));
}

TEST(PictureHeader, EndsAnAnimationAfterItsFirstPicture)
{
    EXPECT_EQ(ReadPictureHeader(gif + ",more pictures;")->firstBytes, gif.size());
    EXPECT_EQ(ReadPictureHeader(gif + ";")->firstBytes, 0u);
}

TEST(PictureHeader, SurvivesDamagedFiles)
{
    std::mt19937 random(1);
    for (const std::string& file : {png, bmp, jpeg, tiff, gif, icon})
        for (int round = 0; round < 20000; ++round) {
            std::string damaged = file.substr(0, random() % (file.size() + 1));
            for (int i = 0; i < 3 && !damaged.empty(); ++i)
                damaged[random() % damaged.size()] = char(random());
            ReadPictureHeader(damaged);
        }
}

TEST(PictureHeader, LimitsWhatAPictureNeeds)
{
    EXPECT_EQ(ShrinkingFactor(7680, 4320), 1);
    EXPECT_EQ(ShrinkingFactor(11648, 8736), 2);
    EXPECT_EQ(ShrinkingFactor(1, 1 << 30), 48);
}
