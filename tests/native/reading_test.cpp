// Reads intact and damaged films with sanitizers.
#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <sstream>

#include "media/engine/conversionengine.h"
#include "media/engine/input/frameaccess.h"
#include "media/engine/input/soundaccess.h"

namespace {

class NativeReading : public testing::Test
{
protected:
    void SetUp() override
    {
        std::filesystem::remove_all(folder);
        std::filesystem::create_directory(folder);
    }
    void TearDown() override { std::filesystem::remove_all(folder); }

    CString Make(const char* name) const
    {
        const CString film = folder / name;
        ConversionEngine engine;
        EXPECT_EQ(0, engine.Main({"-f", "lavfi", "-i", "testsrc2=s=64x48:r=25", "-f", "lavfi", "-i", "sine",
                                  "-t", "1", "-g", "5", film}))
            << engine.Message();
        return film;
    }

    const std::filesystem::path folder =
        std::filesystem::temp_directory_path() / ("reading" + std::to_string(getpid()));
};

// Returns the number of pictures and of samples.
std::pair<int, int64_t> ReadAll(const CString& film)
{
    int pictures = 0;
    int64_t sound = 0;
    FrameAccess frames;
    const AVFrame* frame = nullptr;
    if (frames.OpenInput(film) >= 0) {
        const int stream = frames.Input().BestStream(AVMEDIA_TYPE_VIDEO);
        while (pictures < 500 && frames.ReadDecodedFrame(stream, frame) >= 0) ++pictures;
        for (const int64_t time : {500000, 0, 900000, 460000}) {
            frames.SeekDecode(time);
            frames.ReadDecodedFrame(stream, frame);
            frames.Rest();
            frames.ReadDecodedFrame(stream, frame);
        }
    }
    SoundAccess access;
    std::vector<int16_t> samples;
    if (access.OpenInput(film, 22050, 2) >= 0) {
        while (sound < 500000 && access.DecodeAudioRange(-1, 100000, samples) >= 0)
            sound += int64_t(samples.size()) / 2;
        access.SeekDecode(700000);
        access.DecodeAudioRange(-1, 100000, samples);
    }
    return {pictures, sound};
}

TEST_F(NativeReading, HasNoMemoryErrors)
{
    for (const char* name : {"a.mp4", "a.avi", "a.mkv", "a.flv", "a.mpg", "a.wmv"}) {
        SCOPED_TRACE(name);
        const CString film = Make(name);
        const auto [pictures, sound] = ReadAll(film);
        EXPECT_EQ(25, pictures);
        EXPECT_NEAR(22050, double(sound), 2500);

        std::ostringstream content;
        content << std::ifstream(film, std::ios::binary).rdbuf();
        unsigned state = 7;
        for (int round = 0; round < 12; ++round) {
            std::string damaged = content.str();
            for (int i = 0; i < 10; ++i) {
                state = state * 1103515245 + 12345;
                damaged[(state >> 8) % (round % 2 ? damaged.size() : 900)] = char(state >> 24);
            }
            if (round % 5 == 0) damaged.resize((state >> 8) % damaged.size());
            std::ofstream(folder / "damaged", std::ios::binary) << damaged;
            ReadAll(folder / "damaged");
        }
    }
}

} // namespace
