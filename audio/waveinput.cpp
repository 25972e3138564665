#include "audio/waveinput.h"

#include <algorithm>
#include <mutex>

#include "audio/outputdevice.h"
#include "common/system/awake.h"
#include "framework/wide.h"
#include "media/engine/input/sounddevice.h"

namespace {

constexpr size_t buffersPerSecond = 20, bufferCount = 2 * buffersPerSecond;
constexpr ULONGLONG longestSilence = 3000, longestStop = 1000;
constexpr ULONGLONG timeToConnect = 5000; // of a Bluetooth headset

bool HasFlag(const volatile WAVEHDR& header, DWORD flag)
{
    return header.dwFlags & flag;
}

} // namespace

CStringArray WaveInput::ListInputDevices()
{
    // Wine creates its list at the first call, and other threads would see it incomplete.
    static std::mutex asking;
    const std::lock_guard guard(asking);
    CStringArray names(waveInGetNumDevs());
    for (UINT device = 0; device < names.size(); ++device) {
        WAVEINCAPSW description{};
        waveInGetDevCapsW(device, &description, sizeof description);
        names[device] = Narrow(description.szPname);
    }
    return names;
}

UINT WaveInput::FindInputDevice(const CString& name)
{
    return SoundDevice::Find(name);
}

bool WaveInput::HasInputDevice(const CString& name)
{
    return !ListInputDevices().empty() && (name.empty() || FindInputDevice(name) != WAVE_MAPPER);
}

void WaveInput::PrepareRecorder(HWND window)
{
    CloseInput();
    callbackWindow = window;
    outputPath.clear();
}

void WaveInput::PrepareRecorder(const CString& path)
{
    CloseInput();
    callbackWindow = nullptr;
    outputPath = path;
}

int WaveInput::StartRecording(int channels, int rate, int bits)
{
    CloseInput();
    const PcmFormat format{channels, bits, rate};
    if (OpenInput(format) < 0) return -1;
    refused = false;
    nextBuffer = 0;
    if (!QueueBuffers(format) || (!callbackWindow && !file.Create(outputPath, format)) ||
        waveInStart(hWaveIn) != MMSYSERR_NOERROR) {
        CloseInput();
        return -1;
    }
    lastLook = AwakeMilliseconds();
    lastBufferTime = lastLook + timeToConnect;
    recording = true;
    if (!callbackWindow)
        writer = CThread([this](std::stop_token stop) {
            while (WaitForSingleObject(isFilled, INFINITE) == WAIT_OBJECT_0 && !stop.stop_requested())
                WriteFilledBuffers();
        });
    return 1;
}

int WaveInput::OpenInput(const PcmFormat& format)
{
    if (!format.IsValid()) return -1;
    if (!callbackWindow) isFilled.Reset(CreateEventW(nullptr, FALSE, FALSE, nullptr));
    const WAVEFORMATEX wave = WaveFormatOf(format);
    const DWORD_PTR receiver = callbackWindow ? DWORD_PTR(callbackWindow) : DWORD_PTR(HANDLE(isFilled));
    const DWORD kind = callbackWindow ? CALLBACK_WINDOW : CALLBACK_EVENT;
    if (waveInOpen(&hWaveIn, inputDevice, &wave, receiver, 0, kind) == MMSYSERR_NOERROR) return 1;
    hWaveIn = nullptr;
    return -1;
}

bool WaveInput::QueueBuffers(const PcmFormat& format)
{
    const size_t frames = std::clamp<size_t>(format.sampleRate / buffersPerSecond, 1,
                                             sizeof Buffer::bytes / format.FrameBytes());
    buffers.resize(bufferCount);
    return std::ranges::all_of(buffers, [&](Buffer& buffer) {
        buffer.header = {buffer.bytes, DWORD(frames * format.FrameBytes())};
        return waveInPrepareHeader(hWaveIn, &buffer.header, sizeof(WAVEHDR)) == MMSYSERR_NOERROR &&
               waveInAddBuffer(hWaveIn, &buffer.header, sizeof(WAVEHDR)) == MMSYSERR_NOERROR;
    });
}

int WaveInput::AddRecordBuffer(WAVEHDR* header)
{
    if (!recording) return 0;
    if (HasFlag(*header, WHDR_INQUEUE)) return 1; // a late message from the previous recording
    if (header->dwBytesRecorded) lastBufferTime = AwakeMilliseconds();
    if (waveInAddBuffer(hWaveIn, header, sizeof *header) != MMSYSERR_NOERROR) refused = true;
    return !refused;
}

bool WaveInput::IsInputLost() const
{
    // On some laptops, the clock goes on while the computer is asleep. Nobody calls this then.
    const ULONGLONG now = AwakeMilliseconds();
    if (now - lastLook.exchange(now) > longestStop) lastBufferTime = now;
    return HasFailed();
}

bool WaveInput::HasFailed() const
{
    if (!recording) return false;
    // Filled buffers mean that our program is late, not the device.
    const auto isWaiting = [](const Buffer& buffer) {
        return HasFlag(buffer.header, WHDR_DONE) && buffer.header.dwBytesRecorded;
    };
    return refused || (std::ranges::none_of(buffers, isWaiting) &&
                       lastBufferTime + longestSilence < AwakeMilliseconds());
}

// Makes only one round, because buffers that the device rejects remain marked as filled.
void WaveInput::WriteFilledBuffers()
{
    for (size_t count = 0; count < buffers.size() && HasFlag(buffers[nextBuffer].header, WHDR_DONE);
         ++count) {
        WAVEHDR& header = buffers[nextBuffer].header;
        nextBuffer = (nextBuffer + 1) % buffers.size();
        file.Write(header.lpData, header.dwBytesRecorded);
        if (!AddRecordBuffer(&header)) header.dwBytesRecorded = 0;
    }
}

int WaveInput::StopRecording()
{
    if (!hWaveIn) return 1;
    const bool lost = HasFailed();
    CloseInput();
    return !lost && (callbackWindow || file.Close());
}

void WaveInput::CloseInput()
{
    if (!hWaveIn) return;
    writer.RequestStop();
    if (isFilled) SetEvent(isFilled);
    writer.Join();
    const bool wroteFile = recording.exchange(false) && !callbackWindow;
    waveInReset(hWaveIn);
    if (wroteFile) WriteFilledBuffers();
    std::ignore = file.Close(); // StopRecording asks for the result again
    for (Buffer& buffer : buffers) waveInUnprepareHeader(hWaveIn, &buffer.header, sizeof(WAVEHDR));
    waveInClose(std::exchange(hWaveIn, nullptr));
}

void WaveInput::FreeRecordBuffers()
{
    if (!hWaveIn) buffers = std::vector<Buffer>();
}
