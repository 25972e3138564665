#include <windows.h>

#include <optional>

#include "spare/audio/mp3engine/output/outputmodule.h"
#include "audio/waveoutput.h"

namespace {

// While an object of this class exists, this thread comes before those of other programs, so that the sound
// has no gaps.
class PlayingPriority
{
public:
    PlayingPriority()
    {
        SetPriorityClass(GetCurrentProcess(), HIGH_PRIORITY_CLASS);
        SetThreadPriority(GetCurrentThread(), THREAD_PRIORITY_HIGHEST);
    }
    PlayingPriority(const PlayingPriority&) = delete;
    ~PlayingPriority()
    {
        SetThreadPriority(GetCurrentThread(), threadBefore);
        SetPriorityClass(GetCurrentProcess(), processBefore);
    }

private:
    const DWORD processBefore = GetPriorityClass(GetCurrentProcess());
    const int threadBefore = GetThreadPriority(GetCurrentThread());
};

// Play waits while the device still has enough samples.
class WaveOutModule : public OutputModule
{
public:
    bool Init(const CString&) override
    {
        priority.emplace();
        return true;
    }

    bool Config(PcmFormat& format) override
    {
        format.bitsPerSample = WholeBytesOf(format.bitsPerSample);
        if (!Drain()) return false;
        piece = {format};
        if (!output.OpenOutput(format) || output.IsSilent()) return Fail();
        return true;
    }

    bool Play(const FixedSound& sound, AudioStatistics& statistics) override
    {
        output.Resume();
        const std::vector<uint8_t> bytes =
            converter.Convert(EncodingOf(piece.SampleBytes()), sound, statistics);
        samples.insert(samples.end(), bytes.begin(), bytes.end());
        return samples.size() < piece.FrameBytes() * size_t(piece.sampleRate) / 4 || Send();
    }

    bool Stop(bool flush) override
    {
        if (!flush) {
            output.Pause();
            return true;
        }
        samples.clear();
        return !output.IsOpen() || output.OpenOutput(piece) != 0;
    }

    bool Finish() override
    {
        const bool isHeard = Drain();
        output.Stop();
        priority.reset();
        return isHeard;
    }

private:
    bool Fail()
    {
        error = "The sound card could not be used.";
        return false;
    }

    bool Send()
    {
        piece.SetInterleaved(samples.data(), samples.size());
        samples.clear();
        while (!output.IsQueueDrained()) Sleep(waitPeriod);
        output.QueueBlock(piece);
        return !output.IsOutputLost() || Fail();
    }

    bool Drain()
    {
        if (!output.IsOpen()) return true;
        output.Resume();
        const bool isSent = samples.empty() || Send();
        while (!output.IsFinished()) Sleep(waitPeriod);
        return isSent;
    }

    static constexpr DWORD waitPeriod = 5;

    WaveOutput output;
    AudioBlock piece;             // has the device's format
    std::vector<uint8_t> samples; // collected for the next piece
    PcmConverter converter;
    std::optional<PlayingPriority> priority;
};

} // namespace

std::unique_ptr<OutputModule> MakeWaveOutModule()
{
    return std::make_unique<WaveOutModule>();
}
