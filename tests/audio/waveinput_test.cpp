#include "common/files/fileaccess.h"
#include "framework/wnd.h"
#include "tests/audio/sounds.h"
#include "tests/support/media.h"
#include "tests/support/witness.h"

namespace {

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

    bool PumpUntil(const std::function<bool()>& condition)
    {
        return Eventually([&] {
            for (MSG message; PeekMessageW(&message, *this, 0, 0, PM_REMOVE);) DispatchMessageW(&message);
            return condition();
        });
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

using Recording = SoundTest;

} // namespace

TEST_F(Recording, HasThePlayedClicksAtTheirDistances)
{
    const std::pair<PcmFormat, PcmFormat> cases[] = {{{2, 16, 44100}, {2, 16, 44100}},
                                                     {{1, 8, 22050}, {1, 16, 48000}}};
    for (const auto& [played, recorded] : cases) {
        WaveAudio audio;
        audio.openDevice = OpenLoop;
        audio.inputDevice = LoopInput();
        audio.PrepareRecorder(Path("a.wav"));
        const ULONGLONG begun = GetTickCount64();
        ASSERT_EQ(1, audio.StartRecording(recorded.channels, recorded.sampleRate, recorded.bitsPerSample));
        ASSERT_EQ(1, audio.OpenOutput(played));
        audio.QueueBlock(ClickingTone(played, 3200));
        ASSERT_TRUE(Eventually([&] { return audio.IsFinished(); }));
        const int64_t enough =
            GetFileSizeByName(Path("a.wav")) + recorded.sampleRate * int64_t(recorded.FrameBytes()) / 2;
        ASSERT_TRUE(Eventually([&] { return GetFileSizeByName(Path("a.wav")) > enough; }));
        ASSERT_EQ(1, audio.StopRecording());
        EXPECT_LT(ProbeNumber(Path("a.wav"), "a", "stream=duration") * 1000,
                  double(GetTickCount64() - begun));

        EXPECT_EQ(recorded.channels, ProbeNumber(Path("a.wav"), "a", "stream=channels"));
        const std::vector<double> clicks = WitnessClicks(Path("a.wav"));
        ASSERT_EQ(3u, clicks.size());
        EXPECT_NEAR(1000, clicks[1] - clicks[0], 5);
        EXPECT_NEAR(2000, clicks[2] - clicks[0], 5);
    }
}

TEST_F(Recording, ForAWindowEndsWithTheLastBuffersAndBeginsAgain)
{
    Listener listener;
    EXPECT_EQ(1, listener.input.StopRecording());
    for (int round = 0; round < 2; ++round) {
        listener.bytes = 0;
        listener.isClosed = false;
        ASSERT_EQ(1, listener.input.StartRecording(1, 8000, 16));
        ASSERT_TRUE(listener.PumpUntil([&] { return listener.bytes > 2000; }));
        ASSERT_TRUE(Eventually([&] {
            MSG message;
            return PeekMessageW(&message, listener, MM_WIM_DATA, MM_WIM_DATA, PM_NOREMOVE);
        }));
        const size_t before = listener.bytes;
        EXPECT_EQ(1, listener.input.StopRecording());
        ASSERT_TRUE(listener.PumpUntil([&] { return listener.isClosed; }));
        EXPECT_GT(listener.bytes, before);
    }
}

TEST_F(Recording, ReportsADeviceThatIsMissingOrFallsSilent)
{
    Listener listener;
    listener.input.inputDevice = 77;
    EXPECT_EQ(-1, listener.input.StartRecording(2, 44100, 16));
    listener.input.inputDevice = WaveInput::FindInputDevice("Unplugged microphone");
    ASSERT_EQ(1, listener.input.StartRecording(2, 44100, 16));
    ASSERT_TRUE(listener.PumpUntil([&] { return listener.bytes > 0; }));
    EXPECT_FALSE(listener.input.IsInputLost());
    waveInStop(listener.device);
    EXPECT_TRUE(listener.PumpUntil([&] { return listener.input.IsInputLost(); }));
    EXPECT_EQ(0, listener.input.StopRecording());
    EXPECT_TRUE(listener.PumpUntil([&] { return listener.isClosed; }));

    listener.input.PrepareRecorder(Path("no folder\\a.wav"));
    EXPECT_EQ(-1, listener.input.StartRecording(2, 44100, 16));
}
