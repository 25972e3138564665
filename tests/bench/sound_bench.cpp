// Compares MP3 with FFmpeg's tool, which uses the same encoder and decoder, and measures playback on a busy
// computer.
#include <gtest/gtest.h>

#include <algorithm>
#include <atomic>
#include <bit>
#include <cmath>
#include <thread>

#include "audio/mp3/mp3reader.h"
#include "audio/mp3/mp3writer.h"
#include "audio/wav/wavreader.h"
#include "spare/audio/waveaudio.h"
#include "common/files/fileaccess.h"
#include "media/engine/libraries.h"
#include "tests/bench/timing.h"
#include "tests/support/folder.h"
#include "tests/support/loopdevice.h"
#include "tests/support/media.h"
#include "tests/support/testclip.h"

namespace {

// Wine ignores thread priorities, but deps/wine.sh gives a real-time priority to threads with this name.
void AskForPriority()
{
    const FARPROC describe = GetProcAddress(GetModuleHandleW(L"kernelbase.dll"), "SetThreadDescription");
    std::bit_cast<HRESULT (*)(HANDLE, PCWSTR)>(describe)(GetCurrentThread(), L"winepulse_guest");
}

// Wine calls back on the thread that distributes the buffers of all devices. It exists while a device is
// open.
void FavourWinesBufferThread(const PcmFormat& format)
{
    static std::atomic<bool> isNamed;
    const auto callback = +[](HWAVEOUT, UINT message, DWORD_PTR, DWORD_PTR, DWORD_PTR) {
        if (message != WOM_DONE) return;
        AskForPriority();
        isNamed = true;
    };
    const WAVEFORMATEX wave = WaveFormatOf(format);
    HWAVEOUT device = nullptr;
    ASSERT_EQ(0u, waveOutOpen(&device, WAVE_MAPPER, &wave, DWORD_PTR(callback), 0, CALLBACK_FUNCTION));
    char silence[400]{};
    WAVEHDR header{silence, sizeof silence};
    waveOutPrepareHeader(device, &header, sizeof header);
    waveOutWrite(device, &header, sizeof header);
    while (!isNamed) Sleep(5);
    waveOutUnprepareHeader(device, &header, sizeof header);
    waveOutClose(device);
}

} // namespace

TEST(SoundBench, EncodingMp3)
{
    const TestFolder folder;
    const CString wav = folder.path + "\\a.wav", mp3 = folder.path + "\\a.mp3";
    ASSERT_EQ(0, RunFFmpeg("-f lavfi -i anoisesrc=d=180:r=44100:c=pink:seed=1 -f lavfi -i sine=d=180 "
                           "-filter_complex amerge " +
                           wav));
    const auto encode = [&] {
        WavReader reader;
        Mp3Writer writer;
        writer.folder = MediaFolder();
        ASSERT_TRUE(reader.Open(wav) && writer.Open(mp3, 128, 44100));
        for (int64_t first = 0; first < reader.Layout().FrameCount(); first += 4096) {
            const std::vector<uint8_t> frames = reader.Read(first, 4096);
            writer.WritePcm(frames.data(), frames.size());
        }
        ASSERT_TRUE(writer.Close());
    };
    double ours = 1e9, tool = 1e9;
    for (int run = 0; run < 3; ++run) {
        tool = std::min(tool, SecondsOf([&] {
                            ASSERT_EQ(0, RunFFmpeg("-i " + wav + " -b:a 128k -reservoir 0 " + mp3));
                        }));
        ours = std::min(ours, SecondsOf(encode));
    }
    printf("Three minutes of MP3: %.2f s, FFmpeg's tool %.2f s, ratio %.2f\n", ours, tool, ours / tool);
    EXPECT_GE(1.1, ours / tool);
}

// Both read the file and decode it to 16-bit samples without writing them.
TEST(SoundBench, DecodingMp3)
{
    ASSERT_EQ(0, InitFFmpegLibraries(MediaFolder()));
    const TestFolder folder;
    const CString minute = folder.path + "\\minute.mp3", mp3 = folder.path + "\\a.mp3";
    ASSERT_EQ(0, RunFFmpeg("-f lavfi -i anoisesrc=d=60:r=44100:c=pink:seed=1 -f lavfi -i sine=d=60 "
                           "-filter_complex amerge -b:a 128k " +
                           minute));
    ASSERT_EQ(0, RunFFmpeg("-stream_loop 29 -i " + minute + " -c copy " + mp3));
    const auto decode = [&] {
        Mp3Reader reader;
        ASSERT_TRUE(reader.Open(LoadFileToBuffer(mp3)));
        size_t samples = 0;
        while (const size_t more = reader.Read().size()) samples += more;
        ASSERT_NEAR(1800, double(samples) / 2 / 44100, 2);
    };
    double ours = 1e9, tool = 1e9;
    for (int run = 0; run < 3; ++run) {
        tool = std::min(tool, SecondsOf([&] { ASSERT_EQ(0, RunFFmpeg("-i " + mp3 + " -f null -")); }));
        ours = std::min(ours, SecondsOf(decode));
    }
    printf("Half an hour of MP3: %.2f s, FFmpeg's tool %.2f s, ratio %.2f\n", ours, tool, ours / tool);
    EXPECT_GE(1.2, ours / tool);
}

namespace {

constexpr int Seconds = 60, SilentSeconds = 2; // `SilentSeconds`: until Wine's threads have their priority
constexpr PcmFormat Played{2, 16, 44100};

std::vector<int16_t> SecondOfSound(int number)
{
    std::vector<int16_t> second = TestClipSound(Played.sampleRate, Played.channels, 1000);
    if (number < SilentSeconds) std::ranges::fill(second, 0);
    return second;
}

// Returns by how many milliseconds the worst click is played too early or too late, relative to the first
// one.
template<class Play>
double WorstClick(const char* player, const Play& play)
{
    const TestFolder folder;
    const CString recorded = folder.path + "\\a.wav";
    WaveAudio recorder;
    recorder.inputDevice = LoopInput();
    recorder.PrepareRecorder(recorded);
    EXPECT_EQ(1, recorder.StartRecording(Played.channels, Played.sampleRate, Played.bitsPerSample));
    FavourWinesBufferThread(Played);
    const double took = SecondsOf(play);
    Sleep(1000); // stopping may be slower than starting
    EXPECT_EQ(1, recorder.StopRecording());

    const std::vector<double> clicks = ClickTimes(recorded);
    EXPECT_EQ(size_t{Seconds}, clicks.size());
    double worst = 0;
    for (size_t i = 0; i < clicks.size(); ++i)
        worst = std::max(worst, std::abs(clicks[i] - clicks[0] - 1000.0 * double(i)));
    printf("%s: %d s played in %.3f s; the worst click is %.1f ms off\n", player, SilentSeconds + Seconds,
           took, worst);
    return worst;
}

// Plays the whole sound in one buffer, so that no code of ours runs during playback.
void PlayBare()
{
    std::vector<int16_t> sound;
    for (int second = 0; second < SilentSeconds + Seconds; ++second)
        std::ranges::copy(SecondOfSound(second), std::back_inserter(sound));
    const std::unique_ptr<OutputDevice> device = OpenLoop(Played);
    ASSERT_TRUE(device);
    const auto bytes = reinterpret_cast<const uint8_t*>(sound.data());
    ASSERT_TRUE(device->Write({bytes, bytes + sound.size() * 2}));
    Sleep(1000 * (SilentSeconds + Seconds));
    while (device->PlayedFrames().value_or(INT64_MAX) < int64_t(sound.size()) / Played.channels) Sleep(5);
}

} // namespace

// On a busy computer, Wine itself may interrupt the sound. So this also measures a minimal player.
TEST(SoundBench, PlayingUnderLoad)
{
    std::vector<CThread> load(std::thread::hardware_concurrency());
    for (CThread& thread : load)
        thread = CThread([](std::stop_token stop) {
            while (!stop.stop_requested()) {
            }
        });
    const double bare = WorstClick("A bare player", PlayBare);
    double leastAhead = 1000;
    const double ours = WorstClick("Ours", [&] {
        WaveAudio audio;
        audio.openDevice = OpenLoop;
        audio.refillCallback = [&, given = 0](AudioBlock& block) mutable {
            if (GetThreadPriority(GetCurrentThread()) >= THREAD_PRIORITY_HIGHEST) AskForPriority();
            if (given) leastAhead = std::min(leastAhead, 1000 * given - audio.PlayedMilliseconds());
            const std::vector<int16_t> second = SecondOfSound(given);
            block.SetInterleaved(second.data(), second.size() * 2);
            return given++ < SilentSeconds + Seconds ? 1 : -1;
        };
        audio.OpenOutput(Played);
        audio.StartStream();
        Sleep(1000 * Seconds); // doesn't ask for the position, because Wine would lock the sound for it
        while (!audio.IsFinished()) Sleep(5);
    });
    printf("The device always had at least %.0f ms to play\n", leastAhead);
    EXPECT_LT(0, leastAhead);
    EXPECT_LE(ours, bare + 5);
}
