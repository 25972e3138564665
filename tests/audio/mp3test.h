// The base of the tests that compare the MP3 engine with FFmpeg's tool.
#pragma once

#include <algorithm>
#include <span>

#include "common/files/fileaccess.h"
#include "framework/file.h"
#include "media/engine/libraries.h"
#include "tests/audio/sounds.h"
#include "tests/support/media.h"

constexpr int dither = 4; // the largest difference between the samples of the two decoders

struct Mp3Test : SoundTest
{
    void SetUp() override { ASSERT_EQ(0, InitFFmpegLibraries(MediaFolder())); }

    CString Save(const CString& name, const std::vector<uint8_t>& bytes) const
    {
        EXPECT_TRUE(ReplaceWholeFile(Path(name), CString(bytes.begin(), bytes.end())));
        return Path(name);
    }

    std::vector<int16_t> SavedSamples(const CString& name) const
    {
        std::vector<int16_t> samples(size_t(GetFileSizeByName(Path(name)) / 2));
        ReadFileAt(Path(name), samples.data(), 2 * samples.size());
        return samples;
    }

    // Returns the samples that FFmpeg's tool decodes. It must not report an error.
    std::vector<int16_t> ToolSamples(const CString& path, const CString& options = {}) const
    {
        EXPECT_EQ(0, RunFFmpeg("-xerror " + options + " -i " + path + " -f s16le " + Path("tool")));
        return SavedSamples("tool");
    }
};

inline int LargestDifference(std::span<const int16_t> one, std::span<const int16_t> other, double factor = 1)
{
    EXPECT_EQ(one.size(), other.size());
    int largest = 0;
    for (size_t i = 0; i < std::min(one.size(), other.size()); ++i)
        largest = std::max(largest, std::abs(one[i] - int(factor * other[i])));
    return largest;
}
