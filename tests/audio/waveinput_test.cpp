#include <cmath>
#include <set>

#include "audio/capture/microphone.h"
#include "audio/capture/sessionclock.h"
#include "audio/wav/wavreader.h"
#include "common/files/fileaccess.h"
#include "framework/wnd.h"
#include "tests/audio/sounds.h"
#include "tests/support/libraryimports.h"
#include "tests/support/media.h"
#include "tests/support/testclip.h"
#include "tests/support/waiting.h"

namespace {

ULONGLONG WINAPI AnHourLater()
{
    return timeGetTime() + 3'600'000ull;
}

decltype(&QueryUnbiasedInterruptTime) systemAwakeTime;

BOOL WINAPI AwakeForAnHourMore(ULONGLONG* time)
{
    const BOOL isCounted = systemAwakeTime(time);
    *time += 36'000'000'000;
    return isCounted;
}

decltype(&QueryPerformanceCounter) systemCounter;

BOOL WINAPI CountAnHourMore(LARGE_INTEGER* count)
{
    LARGE_INTEGER perSecond;
    QueryPerformanceFrequency(&perSecond);
    const BOOL isCounted = systemCounter(count);
    count->QuadPart += 3600 * perSecond.QuadPart;
    return isCounted;
}

class Listener : public CWnd
{
public:
    Listener()
    {
        OnMessage(MM_WIM_OPEN, &Listener::OnOpen);
        OnMessage(MM_WIM_DATA, &Listener::OnData);
        OnMessage(MM_WIM_CLOSE, &Listener::OnClose);
        Create({.style = 0, .parent = HWND_MESSAGE});
        input.PrepareRecorder(*this);
    }

    WaveInput input;
    HWAVEIN device = nullptr;
    size_t bytes = 0;
    bool isClosed = false;

private:
    LRESULT OnOpen(WPARAM handle, LPARAM)
    {
        device = HWAVEIN(handle);
        return 0;
    }
    LRESULT OnData(WPARAM, LPARAM header)
    {
        bytes += reinterpret_cast<WAVEHDR*>(header)->dwBytesRecorded;
        return input.AddRecordBuffer(reinterpret_cast<WAVEHDR*>(header));
    }
    void OnClose()
    {
        input.FreeRecordBuffers();
        isClosed = true;
    }
};

// Returns the samples that have been written so far. The recording may continue.
std::vector<uint8_t> SamplesSoFar(const CString& path)
{
    WavReader reader;
    return reader.Open(path) ? reader.Read(0, reader.Layout().FrameCount()) : std::vector<uint8_t>();
}

// Returns whether four consecutive clicks have the right distances. Ignores the time before each of the
// recording's buffers has been used once.
bool HasEvenClicks(const CString& path, const PcmFormat& format)
{
    const std::vector<uint8_t> bytes = SamplesSoFar(path);
    const auto samples = reinterpret_cast<const int16_t*>(bytes.data());
    const std::vector<double> clicks =
        ClickTimes({samples, samples + bytes.size() / 2}, format.sampleRate, format.channels);
    for (size_t last = 3; last < clicks.size(); ++last) {
        const auto isInPlace = [&](size_t back) {
            return std::abs(clicks[last] - clicks[last - back] - 300.0 * double(back)) < 3;
        };
        if (clicks[last] > 2300 && isInPlace(1) && isInPlace(2) && isInPlace(3)) return true;
    }
    return false;
}

struct Recording : SoundTest
{
    void PlayAndRecord(const PcmFormat& played, const PcmFormat& recorded) const
    {
        WaveAudio audio;
        audio.openDevice = OpenLoop;
        audio.inputDevice = LoopInput();
        audio.PrepareRecorder(Path("a.wav"));
        const ULONGLONG begun = GetTickCount64();
        ASSERT_EQ(1, audio.StartRecording(recorded.channels, recorded.sampleRate, recorded.bitsPerSample));
        ASSERT_EQ(1, audio.OpenOutput(played));
        audio.refillCallback = [](AudioBlock& block) { // returns 300 ms with one click
            const uint32_t tenth = uint32_t(block.sampleRate / 10);
            block.channelData = {ClickingTone(block, 700).Interleaved(4 * tenth, 3 * tenth)};
            return int(block.frameCount = 3 * tenth);
        };
        audio.StartStream();
        // Wine's sound threads have no priority, so a busy computer sometimes interrupts the sound. An error
        // in our code would interrupt all of it.
        WaitUntil("four clicks in a row", [&] {
            Sleep(100);
            return HasEvenClicks(Path("a.wav"), recorded);
        });
        ASSERT_EQ(1, audio.StopRecording());
        EXPECT_LT(ProbeNumber(Path("a.wav"), "a", "stream=duration") * 1000,
                  double(GetTickCount64() - begun));
        EXPECT_EQ(recorded.channels, ProbeNumber(Path("a.wav"), "a", "stream=channels"));
        EXPECT_TRUE(HasEvenClicks(Path("a.wav"), recorded));
        EXPECT_EQ(0, RunFFmpeg("-i \"" + Path("a.wav") + "\" -f s16le \"" + Path("a.raw") + "\""));
        EXPECT_TRUE(LoadFileToBuffer(Path("a.raw")) == SamplesSoFar(Path("a.wav")));
    }
};

} // namespace

TEST_F(Recording, KeepsTheTimesOfClicksInStereo)
{
    PlayAndRecord({2, 16, 44100}, {2, 16, 44100});
}

TEST_F(Recording, KeepsTheTimesOfClicksInMono)
{
    PlayAndRecord({1, 8, 22050}, {1, 16, 48000});
}

TEST_F(Recording, ForAWindowReturnsTheLastBuffersAndCanRestart)
{
    Listener listener;
    EXPECT_EQ(1, listener.input.StopRecording());
    for (int round = 0; round < 2; ++round) {
        listener.bytes = 0;
        listener.isClosed = false;
        ASSERT_EQ(1, listener.input.StartRecording(1, 8000, 16));
        ASSERT_TRUE(WaitUntil([&] { return listener.bytes > 2000; }));
        for (MSG left; !PeekMessageW(&left, listener, MM_WIM_DATA, MM_WIM_DATA, PM_NOREMOVE);) Sleep(5);
        const size_t before = listener.bytes;
        EXPECT_EQ(1, listener.input.StopRecording());
        ASSERT_TRUE(WaitUntil([&] { return listener.isClosed; }));
        EXPECT_GT(listener.bytes, before);
    }
}

TEST(SteadyMicroseconds, LeaveOutTheTimeAsleep)
{
    const int64_t before = SteadyMicroseconds();
    systemCounter = &QueryPerformanceCounter;
    ASSERT_TRUE(ReplaceImports(nullptr, systemCounter, &CountAnHourMore));
    const int64_t after = SteadyMicroseconds();
    ReplaceImports(nullptr, &CountAnHourMore, systemCounter);
    EXPECT_GE(after, before);
    EXPECT_LT(after, before + 60 * Second);
    EXPECT_GE(SteadyMicroseconds(), after);
}

TEST_F(Recording, ADeviceIsNotLostBecauseTheComputerHasSlept)
{
    Listener listener;
    ASSERT_EQ(1, listener.input.StartRecording(2, 44100, 16));
    ASSERT_TRUE(WaitUntil([&] { return listener.bytes > 0; }));
    const auto system = &GetTickCount64;
    ASSERT_TRUE(ReplaceImports(nullptr, system, &AnHourLater));
    const bool isLost = listener.input.IsInputLost();
    ReplaceImports(nullptr, &AnHourLater, system);
    EXPECT_FALSE(isLost);

    systemAwakeTime = &QueryUnbiasedInterruptTime;
    ASSERT_TRUE(ReplaceImports(nullptr, systemAwakeTime, &AwakeForAnHourMore));
    const bool isLostWithThatClock = listener.input.IsInputLost();
    ReplaceImports(nullptr, &AwakeForAnHourMore, systemAwakeTime);
    EXPECT_FALSE(isLostWithThatClock) << "On some laptops, it goes on.";
}

static decltype(&waveInGetDevCapsW) systemNames;

static MMRESULT WINAPI TruncateNames(UINT_PTR device, WAVEINCAPSW* description, UINT size)
{
    const MMRESULT result = systemNames(device, description, size);
    description->szPname[3] = 0;
    return result;
}

TEST(WaveInputDevices, AreToldApartIfTheirTruncatedNamesAreEqual)
{
    const CStringArray names = WaveInput::ListInputDevices();
    systemNames = &waveInGetDevCapsW;
    ASSERT_TRUE(ReplaceImports(nullptr, systemNames, &TruncateNames));
    const CStringArray truncated = WaveInput::ListInputDevices();
    for (const CString& name : names)
        EXPECT_EQ(names.at(WaveInput::FindInputDevice(name)), name) << testing::PrintToString(names);
    for (const CString& name : names) // Another one that begins alike would record.
        EXPECT_FALSE(WaveInput::HasInputDevice(name + " (unplugged)"));
    for (const CString& name : truncated) // An earlier version has stored it.
        EXPECT_EQ(truncated.at(WaveInput::FindInputDevice(name)), name);
    EXPECT_LT(std::set(truncated.begin(), truncated.end()).size(),
              std::set(names.begin(), names.end()).size());
    ReplaceImports(nullptr, &TruncateNames, systemNames);
}

TEST_F(Recording, ReportsAMissingOrSilentDevice)
{
    Listener listener;
    listener.input.inputDevice = 77;
    EXPECT_EQ(-1, listener.input.StartRecording(2, 44100, 16));
    EXPECT_FALSE(WaveInput::HasInputDevice("Unplugged microphone"));
    EXPECT_TRUE(WaveInput::HasInputDevice(""));
    EXPECT_FALSE(Microphone({{2, 16, 44100}, "Unplugged microphone"}).Open()) << "another one would record";
    listener.input.inputDevice = WaveInput::FindInputDevice("Unplugged microphone");
    ASSERT_EQ(1, listener.input.StartRecording(2, 44100, 16));
    ASSERT_TRUE(WaitUntil([&] { return listener.bytes > 0; }));
    EXPECT_FALSE(listener.input.IsInputLost());
    waveInStop(listener.device);
    WaitUntil([&] { return listener.input.IsInputLost(); });
    EXPECT_EQ(0, listener.input.StopRecording());
    WaitUntil([&] { return listener.isClosed; });

    listener.input.PrepareRecorder(Path("no folder\\a.wav"));
    EXPECT_EQ(-1, listener.input.StartRecording(2, 44100, 16));
}
