/*
 * Gives microphones a sound of known pitch, and measures how long that pitch is heard in a file.
 * MicrophoneTone has the sound server play it, while TestMicrophone replaces the function that
 * makes microphones, so that new ones are Source objects. These read the public settings of their
 * TestMicrophone while they run. Say sets a number of blocks and waits until the calls of
 * Source::Read have used them up.
 */
#include "tests/support/speech.h"

#include <gtest/gtest.h>
#include <complex>
#include <numbers>

#include "audio/capture/guardedsource.h"
#include "audio/voice/resource.h"
#include "common/files/fileaccess.h"
#include "tests/support/folder.h"
#include "tests/support/media.h"
#include "tests/support/outside.h"
#include "tests/support/testclip.h"
#include "tests/support/waiting.h"

namespace {

// ToneMilliseconds derives its threshold from the same loudness that Tone uses.
constexpr int BlockMs = 50, Loudness = 6000;

double Angle(int hertz, int64_t frame, int rate)
{
    return 2 * std::numbers::pi * hertz * double(frame) / rate;
}

// Returns the next block of a tone and advances the frame number.
Samples Tone(int hertz, const PcmFormat& format, int64_t& frame)
{
    Samples samples;
    // At 48000 Hz, a block has 2400 frames. The frame number continues in the next block, so the
    // wave doesn't jump between them.
    for (int count = 0; count < format.sampleRate * BlockMs / 1000; ++count)
        samples.insert(samples.end(), format.channels,
                       int16_t(Loudness * std::sin(Angle(hertz, frame++, format.sampleRate))));
    return samples;
}

} // namespace

MicrophoneTone::MicrophoneTone(int hertz)
    : module(OutputOfOutside(
          {"pactl", "load-module", "module-sine", "sink=loop", Format("frequency=%d", hertz)}))
{
    EXPECT_NE("", module);
}

MicrophoneTone::~MicrophoneTone()
{
    // The output of pactl, which is the number of the module, is cut at its line break.
    EXPECT_EQ(0, RunOutside({"pactl", "unload-module", module.substr(0, module.find('\n'))}));
}

void ChooseLoopInput(HWND dialog)
{
    const HWND list = GetDlgItem(dialog, IDC_INPUT_DEVICES);
    // LB_SELECTSTRING doesn't notify the dialog, so the message after it does what a click by the
    // user would cause.
    ASSERT_NE(LB_ERR, SendMessageW(list, LB_SELECTSTRING, WPARAM(-1), LPARAM(L"Monitor of Loop")));
    SendMessageW(dialog, WM_COMMAND, MAKEWPARAM(IDC_INPUT_DEVICES, LBN_SELCHANGE), LPARAM(list));
}

int ToneMilliseconds(const CString& path, int hertz)
{
    constexpr int Rate = 8000, StepMs = 10, Step = Rate * StepMs / 1000;
    const TestFolder folder;
    const CString raw = folder.path + "\\tone.raw";
    if (RunFFmpeg("-i \"" + path + "\" -vn -ac 1 -ar 8000 -f s16le \"" + raw + "\"")) return -1;
    const std::vector<uint8_t> bytes = LoadFileToBuffer(raw);
    const std::span samples(reinterpret_cast<const int16_t*>(bytes.data()), bytes.size() / 2);
    int milliseconds = 0;
    for (size_t start = 0; start + Step <= samples.size(); start += Step) {
        // Correlates 80 samples with the pitch. The absolute value doesn't depend on the phase,
        // and times 2 / 80 it is the amplitude: about 6000 for the tone of Tone, where more than
        // 2400 counts. Tones of 400 and 600 Hz don't disturb each other, as both have whole
        // periods in 10 ms.
        std::complex<double> sum;
        for (int i = 0; i < Step; ++i)
            sum += double(samples[start + i]) * std::polar(1.0, Angle(hertz, i, Rate));
        if (std::abs(sum) * 2 / Step > Loudness * 0.4) milliseconds += StepMs;
    }
    return milliseconds;
}

// Keeps a reference to its TestMicrophone, which must therefore outlive it.
class TestMicrophone::Source : public SoundSource
{
public:
    Source(TestMicrophone& owner, const MicrophoneSettings& settings)
        : owner(owner), format(settings.format), volume(settings.volume)
    {
    }

    bool Open() override
    {
        Sleep(owner.opensFor);
        frame = FrameOfNow();
        return !owner.isBusy;
    }
    Samples Read() override
    {
        Sleep(2);
        if (IsLost()) return {};
        if (owner.clicks) return ClicksUntilNow();
        // A block is counted only when the next one is requested, so Say doesn't return before the
        // recorder has taken the last block. With two blocks, the third call brings the count to 0
        // and returns nothing.
        if (std::exchange(gaveBlock, false)) --owner.blocksToSay;
        gaveBlock = owner.blocksToSay > 0;
        said += gaveBlock;
        return gaveBlock ? Tone(owner.hertz, format, frame) : Samples();
    }
    bool IsLost() const override { return owner.isBusy || owner.isLost; }
    // Says a tone faster than it is heard.
    int64_t Time() const override
    {
        // Without clicks, the time advances only with the blocks said: 4 blocks at speed 2 are
        // 100000 microseconds.
        return owner.clicks ? SteadyMicroseconds()
                            : owner.asleep + int64_t(double(said * BlockMs * 1000) / owner.speed);
    }
    Samples Close() override
    {
        // Ends a call of Say that is still waiting.
        owner.blocksToSay = 0;
        while (owner.isHeld) Sleep(1);
        return {};
    }

private:
    int64_t FrameOfNow() const { return SteadyMicroseconds() * format.sampleRate / Second; }
    Samples ClicksUntilNow()
    {
        Samples samples;
        // Returns all frames since the last call, so a late call gets a longer block and no click
        // is lost.
        for (const int64_t now = FrameOfNow(); frame < now; ++frame)
            samples.insert(samples.end(), format.channels,
                           int16_t(second[frame % format.sampleRate] * volume / 100));
        return samples;
    }

    TestMicrophone& owner;
    const PcmFormat format;
    const int volume;
    const Samples second = TestClipSound(format.sampleRate, 1, 1000);
    int64_t frame = 0, said = 0;
    bool gaveBlock = false;
};

TestMicrophone::TestMicrophone()
{
    MakeMicrophone = [this](const MicrophoneSettings& settings) -> std::unique_ptr<SoundSource> {
        auto source = std::make_unique<Source>(*this, settings);
        // This is read when a microphone is made, so a test must set `clicks` before that.
        if (!clicks) return source;
        return std::make_unique<GuardedSource>(std::move(source));
    };
}

void TestMicrophone::Say(int newHertz, int milliseconds)
{
    // The pitch is set before the count, so a block of the new speech can't have the old pitch.
    // The count is rounded down: 120 ms are 2 blocks.
    hertz = newHertz;
    blocksToSay = milliseconds / BlockMs;
    WaitUntil("the end of the speech", [this] { return blocksToSay <= 0; });
}
