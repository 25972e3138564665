/*
 * Plays sound through the Windows wave output. Converted samples are collected until they last a
 * quarter of a second and are then queued as one piece, once the queue has room. Changing the
 * format and finishing both play the collected rest first. The output must have been configured
 * successfully before it can play, and the raised priority lasts from initialization until the
 * end.
 */
#include "spare/audio/mp3engine/output/waveoutmodule.h"

#include <windows.h>

#include "framework/wide.h"

static constexpr DWORD waitPeriod = 5;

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
    // Initialized before the constructor's body runs, so both members hold the priorities from
    // before the change.
    const DWORD processBefore = GetPriorityClass(GetCurrentProcess());
    const int threadBefore = GetThreadPriority(GetCurrentThread());
};

bool WaveOutModule::Init(const CString&)
{
    // A second object would save the raised priorities, and the destructor of the first one would
    // then lower them while sound is playing.
    if (!priority) priority = std::make_shared<PlayingPriority>();
    return true;
}

bool WaveOutModule::Config(PcmFormat& format)
{
    format.bitsPerSample = WholeBytesOf(format.bitsPerSample);
    return Open(format);
}

bool WaveOutModule::Open(const PcmFormat& format)
{
    // The collected samples have the old format, so they must be played before `piece` changes.
    if (!Drain()) return false;
    piece = {format};
    if (!output.OpenOutput(format) || output.IsSilent()) {
        output.Stop();
        return Fail();
    }
    return true;
}

bool WaveOutModule::Play(const FixedSound& sound, AudioStatistics& statistics)
{
    if (!output.IsOpen()) return Fail();
    output.Resume();
    const std::vector<uint8_t> bytes = converter.Convert(EncodingOf(piece.SampleBytes()), sound, statistics);
    samples.insert(samples.end(), bytes.begin(), bytes.end());
    // For 16-bit stereo at 44100 Hz, this sends after 44100 bytes. Less than that waits for the
    // next call or for Drain.
    return samples.size() < piece.FrameBytes() * size_t(piece.sampleRate) / 4 || Send();
}

bool WaveOutModule::Stop(bool flush)
{
    if (!flush) {
        output.Pause();
        return true;
    }
    samples.clear();
    // Opens the output again in the same format, so that Play can go on without another Config.
    return !output.IsOpen() || output.OpenOutput(piece) != 0;
}

bool WaveOutModule::Finish()
{
    const bool isHeard = Drain();
    output.Stop();
    priority.reset();
    return isHeard;
}

bool WaveOutModule::Fail()
{
    // The stream doesn't keep the cause of its failure, so this asks the sound card again.
    const WAVEFORMATEX wave = WaveFormatOf(piece);
    HWAVEOUT device = nullptr;
    const MMRESULT cause = waveOutOpen(&device, WAVE_MAPPER, &wave, 0, 0, CALLBACK_NULL);
    if (device) waveOutClose(device);
    wchar_t text[MAXERRORLENGTH] = L"The sound card could not be used.";
    // If the device can be opened this time, the general text remains.
    if (cause != MMSYSERR_NOERROR) waveOutGetErrorTextW(cause, text, MAXERRORLENGTH);
    error = Narrow(text);
    return false;
}

bool WaveOutModule::Send()
{
    piece.SetInterleaved(samples.data(), samples.size());
    samples.clear();
    while (!output.IsQueueDrained()) Sleep(waitPeriod);
    output.QueueBlock(piece);
    return !output.IsOutputLost() || Fail();
}

bool WaveOutModule::Drain()
{
    if (!output.IsOpen()) return true;
    output.Resume();
    // Even if sending fails, the wait below comes before the result is returned.
    const bool isSent = samples.empty() || Send();
    while (!output.IsFinished()) Sleep(waitPeriod);
    return isSent;
}

PcmWaveOutput::~PcmWaveOutput()
{
    PcmWaveOutput* self = this;
    // Clears `current` only if it still points to this object, so a newer one stays registered.
    current.compare_exchange_strong(self, nullptr);
}

std::unique_ptr<OutputModule> MakeWaveOutModule()
{
    return std::make_unique<WaveOutModule>();
}
