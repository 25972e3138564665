#include "tests/audio/sounds.h"

#include <cmath>
#include <numbers>

#include "common/files/fileaccess.h"
#include "tests/support/media.h"
#include "tests/support/testclip.h"

AudioBlock ClickingTone(const PcmFormat& format, int milliseconds)
{
    const std::vector<int16_t> clicks = TestClipSound(format.sampleRate, format.channels, milliseconds);
    std::vector<uint8_t> bytes;
    for (size_t i = 0; i < clicks.size(); ++i) {
        const double turns = 440.0 * double(i / format.channels) / format.sampleRate;
        const int sample = clicks[i] + int(1500 * std::sin(2 * std::numbers::pi * turns));
        if (format.bitsPerSample > 16) bytes.resize(bytes.size() + format.SampleBytes() - 2);
        if (format.bitsPerSample > 8) bytes.push_back(uint8_t(sample));
        bytes.push_back(uint8_t((sample >> 8) + (format.bitsPerSample == 8 ? 128 : 0)));
    }
    AudioBlock block{format};
    block.SetInterleaved(bytes.data(), bytes.size());
    return block;
}

void ExpectClicks(const CString& path, const std::vector<double>& times)
{
    const std::vector<double> found = ClickTimes(path);
    ASSERT_EQ(times.size(), found.size()) << path;
    for (size_t i = 0; i < times.size(); ++i) EXPECT_NEAR(times[i], found[i], 2) << path;
}

double DecodedLength(const CString& path)
{
    EXPECT_EQ(0, RunFFmpeg("-i \"" + path + "\" -ac 1 -ar 16000 -f u8 \"" + path + ".raw\""));
    return double(GetFileSizeByName(path + ".raw")) / 16;
}
