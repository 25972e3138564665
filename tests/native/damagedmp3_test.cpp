// Damaged MP3 files are decoded, cut and joined where the sanitizers see it.
#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <random>

#include "audio/mp3/mp3engineplayer.h"
#include "audio/spare/mp3splicing.h"
#include "media/engine/conversionengine.h"

namespace {

using Bytes = std::vector<uint8_t>;

Bytes Make(const char* rate, const char* channels, const char* option, const char* value)
{
    const CString path =
        std::filesystem::temp_directory_path() / ("tone" + std::to_string(getpid()) + ".mp3");
    ConversionEngine engine;
    EXPECT_EQ(0, engine.Main({"-y", "-f", "lavfi", "-i", "sine", "-t", "0.5", "-ar", rate, "-ac", channels,
                              option, value, path}))
        << engine.Message();
    std::ifstream file(path, std::ios::binary);
    Bytes bytes(std::istreambuf_iterator<char>(file), {});
    std::filesystem::remove(path);
    constexpr char volumeTag[] = "ID3\4\0\0\0\0\0\x16RVA2\0\0\0\x0c\0\0n\0\2\x0c\0\x10\1\1\1\xf4\0\0";
    bytes.insert(bytes.begin(), volumeTag, volumeTag + sizeof volumeTag - 1);
    return bytes;
}

size_t DecodedSamples(const Bytes& file, double start = 0)
{
    Mp3EnginePlayer engine;
    size_t count = 0;
    if (engine.Open(file, start))
        while (const size_t more = engine.Read().size()) count += more / size_t(engine.Format().channels);
    return count;
}

// Most of all where the bytes say something about the others.
Bytes Damaged(const Bytes& whole, std::mt19937& random)
{
    const Mp3Layout layout(whole);
    Bytes bytes = whole;
    for (unsigned count = random() % 8; count--;) {
        const size_t frame = size_t(layout.frames[random() % layout.frames.size()].data() - whole.data());
        const size_t places[] = {random() % 32, layout.head.size() + random() % 200, frame + random() % 8,
                                 random() % bytes.size()};
        bytes[places[random() % 4]] ^= uint8_t(random() % 2 ? random() : 1 << random() % 8);
    }
    const auto first = bytes.begin() + ptrdiff_t(random() % 2 ? random() % bytes.size() : 0);
    if (random() % 2) bytes.erase(first, random() % 2 ? bytes.end() : first + (bytes.end() - first) / 3);
    return Bytes(bytes.begin(), bytes.end()); // with no spare room behind it
}

} // namespace

TEST(DamagedMp3, IsDecodedCutAndJoined)
{
    std::mt19937 random(1);
    for (const Bytes& whole : {Make("44100", "2", "-b:a", "128k"), Make("48000", "1", "-q:a", "5"),
                               Make("24000", "2", "-b:a", "8k"), Make("8000", "1", "-q:a", "9")}) {
        ASSERT_EQ(size_t(Mp3Layout(whole).First().SampleRate() / 2), DecodedSamples(whole));
        for (int round = 0; round < 250; ++round) {
            const Bytes file = Damaged(whole, random);
            const double time = double(random() % 800) / 1000 - 0.1;
            DecodedSamples(file, time);
            const Bytes cut = CutMp3(file, time, time + 0.2);
            for (const Bytes& joined :
                 {SpliceMp3(file, whole, time), SpliceMp3(whole, file, time), SpliceMp3(file, cut, -1)})
                if (!joined.empty()) {
                    EXPECT_FALSE(Mp3Layout(joined).frames.empty());
                }
        }
    }
}

TEST(DamagedMp3, KeepsItsTimeOverBrokenFramesAndRubbish)
{
    Bytes file = Make("44100", "2", "-b:a", "128k");
    const Mp3Layout layout(file);
    const auto frame = [&](size_t index) {
        return file.begin() + (layout.frames[index].data() - file.data());
    };
    std::fill(frame(5) + 4, frame(6), 0xff);
    file.insert(frame(10), 3000, 0xff);
    EXPECT_EQ(22050u, DecodedSamples(file));
}
