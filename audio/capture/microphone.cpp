#include "audio/capture/microphone.h"

#include "audio/capture/guardedsource.h"

decltype(MakeMicrophone) MakeMicrophone = [](const MicrophoneSettings& settings) {
    return std::make_unique<GuardedSource>(std::make_unique<Microphone>(settings));
};

Microphone::Microphone(const MicrophoneSettings& settings)
    : format(settings.format), device(settings.device), volume(settings.volume), playsBack(settings.playsBack)
{
}

bool Microphone::Open()
{
    // WaveInput would use another device, which the user doesn't expect.
    if (!WaveInput::HasInputDevice(device)) return false;
    receiver.Create({.style = 0, .parent = HWND_MESSAGE});
    input.inputDevice = WaveInput::FindInputDevice(device);
    input.PrepareRecorder(HWND(receiver));
    framesPlayedBack = 0;
    if (input.StartRecording(format.channels, format.sampleRate, format.bitsPerSample) <= 0) return false;
    if (playsBack) speakers.OpenOutput({format.channels, 16, format.sampleRate});
    return true;
}

Samples Microphone::Read()
{
    MsgWaitForMultipleObjects(0, nullptr, FALSE, 50, QS_ALLINPUT);
    Samples samples = TakeBuffers();
    if (playsBack) PlayBack(samples);
    return samples;
}

Samples Microphone::Close()
{
    speakers.Stop();
    input.CloseInput();
    Samples rest = TakeBuffers();
    input.FreeRecordBuffers();
    receiver.Destroy();
    return rest;
}

Samples Microphone::TakeBuffers()
{
    Samples samples;
    for (MSG message; PeekMessageW(&message, nullptr, 0, 0, PM_REMOVE);) {
        if (message.message != MM_WIM_DATA) continue;
        WAVEHDR* const buffer = reinterpret_cast<WAVEHDR*>(message.lParam);
        for (size_t i = 0; i < buffer->dwBytesRecorded / format.SampleBytes(); ++i) {
            const int sample = format.bitsPerSample == 8
                                   ? (uint8_t(buffer->lpData[i]) - 128) * 256
                                   : reinterpret_cast<const int16_t*>(buffer->lpData)[i];
            samples.push_back(int16_t(sample * volume / 100));
        }
        input.AddRecordBuffer(buffer);
    }
    return samples;
}

// Skips samples that would only increase the delay.
void Microphone::PlayBack(const Samples& samples)
{
    constexpr double longestDelayMs = 200;
    const double delay =
        1000.0 * double(framesPlayedBack) / format.sampleRate - speakers.PlayedMilliseconds();
    if (samples.empty() || delay > longestDelayMs) return;
    AudioBlock block{{format.channels, 16, format.sampleRate}};
    block.SetInterleaved(samples.data(), samples.size() * sizeof(int16_t));
    framesPlayedBack += block.frameCount;
    speakers.QueueBlock(std::move(block));
}
