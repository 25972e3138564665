#include "audio/voice/voicerecorder.h"

#include <shlobj.h>

#include "audio/capture/soundaligner.h"
#include "common/files/fileaccess.h"
#include "common/files/paths.h"
#include "common/system/awake.h"
#include "framework/app.h"
#include "framework/wide.h"
#include "framework/writefault.h"
#include "media/mediaencoder.h"

namespace {

// If the recorder didn't run for this long, the computer was asleep. On some laptops, the clock goes on then.
constexpr int64_t LongestStop = 10 * Second;

// Creates the file and its folder when the first samples arrive.
class VoiceFile
{
public:
    VoiceFile(const CString& path, const PcmFormat& format) : path(path)
    {
        encoder.width = encoder.height = 2;
        encoder.sampleRate = format.sampleRate;
        encoder.channels = format.channels;
        encoder.inPlace = true;
        // The editor recognises speech by the genre, even if the file is renamed.
        encoder.options = {"-vn", "-flush_packets", "1", "-metadata", "genre=Speech"};
        if (HasExtension(path, ".wav"))
            encoder.options.insert(
                encoder.options.end(),
                // The usual header can only describe 4 GB, which are 7 hours.
                {"-rf64", "auto", "-c:a", format.bitsPerSample == 8 ? "pcm_u8" : "pcm_s16le"});
    }

    bool Write(const Samples& samples)
    {
        if (!count && !Create()) return false;
        count += samples.size();
        return encoder.EncodeSound(samples) >= 0;
    }
    bool Close() { return !count || encoder.Finish(); }
    size_t SampleCount() const { return count; }

private:
    bool Create()
    {
        SHCreateDirectoryExW(nullptr, Wide(GetFolderOfPath(path)).c_str(), nullptr);
        return encoder.InitLibraries() && encoder.Start(path) >= 0;
    }

    const CString path;
    size_t count = 0;
    MediaEncoder encoder;
};

} // namespace

VoiceRecorder::~VoiceRecorder()
{
    Stop();
    if (isDiscarded) ForceDeleteFile(path);
}

void VoiceRecorder::Start(const CString& newPath, const MicrophoneSettings& microphone, int64_t lengthMs)
{
    Stop();
    path = newPath;
    paused = false;
    milliseconds = 0;
    fault = NoFault;
    muteWatch.Start(microphone.format.sampleRate, microphone.format.channels,
                    microphone.format.bitsPerSample);
    worker = CThread([=, this](std::stop_token stop) {
        const LongJob job(StayAwake::Pictures); // The user may read the text from the screen.
        const WriteFaultScope ownWriteFaults;
        const Fault found = Record(microphone, lengthMs, stop);
        writeFault = TakeWriteFault();
        fault = found;
    });
}

void VoiceRecorder::Discard()
{
    isDiscarded = true;
    RequestStop();
}

VoiceRecorder::Fault VoiceRecorder::Record(const MicrophoneSettings& microphone, int64_t lengthMs,
                                           std::stop_token stop)
{
    const std::unique_ptr<SoundSource> source = MakeMicrophone(microphone);
    if (!source->Open()) {
        source->Close();
        return DeviceUnusable;
    }

    const PcmFormat& format = microphone.format;
    const size_t wanted =
        lengthMs > 0 ? (lengthMs * format.sampleRate + 999) / 1000 * format.channels : SIZE_MAX;
    VoiceFile file(path, format);
    SoundAligner aligner(format.sampleRate, format.channels);
    // The time since the last pause. A film that the user dubs runs by the same clock, but a device's clock
    // differs from it.
    std::vector<SessionClock::Run> runs;
    bool isWritten = true, wasPaused = false;
    const auto microseconds = [&](size_t samples) {
        const int64_t perSecond = format.sampleRate * format.channels;
        return (int64_t(samples) * Second + perSecond - 1) / perSecond;
    };
    const auto take = [&](const Samples& samples) {
        if (samples.empty() || !isWritten) return;
        const bool isPaused = paused;
        const int64_t arrival = source->Time();
        muteWatch.Hear(samples, !isPaused);
        // The first samples after a pause were recorded before it ended, so skip them.
        if (std::exchange(wasPaused, isPaused) || isPaused)
            runs.clear();
        else if (runs.empty())
            runs = {{arrival - microseconds(samples.size()), SessionClock::NoEnd,
                     microseconds(file.SampleCount())}};
        Samples placed = aligner.Add(samples, arrival, runs);
        placed.resize(std::min(placed.size(), wanted - file.SampleCount()));
        isWritten = placed.empty() || file.Write(placed);
        milliseconds = file.SampleCount() / format.channels * 1000 / format.sampleRate;
    };
    int64_t lastRead = source->Time();
    while (!stop.stop_requested() && isWritten && file.SampleCount() < wanted && !source->IsLost()) {
        const Samples samples = source->Read();
        const int64_t now = source->Time();
        if (now - std::exchange(lastRead, now) > LongestStop) runs.clear();
        take(samples);
    }
    const bool isLost = source->IsLost();
    take(source->Close());
    return !file.Close() || !isWritten ? NotWritten : isLost ? DeviceLost : NoFault;
}

void TellVoiceFault(const VoiceRecorder& recorder)
{
    constexpr const char* Texts[]{
        nullptr, "The audio input device could not be opened. Another program may be using it.",
        "The selected input device was removed!", "Failed to write file."};
    const VoiceRecorder::Fault fault = recorder.GetFault();
    const CString cause =
        fault == VoiceRecorder::NotWritten ? "\n" + recorder.Path() + recorder.WriteFault() : "";
    if (Texts[fault])
        AfxMessageBox(Texts[fault] + cause, MB_ICONWARNING);
    else if (const CString note = recorder.MuteNote(); !note.empty())
        AfxMessageBox(note, MB_ICONWARNING);
}
