// Records through Windows' wave functions, with the device names of DirectShow. It is used on computers where
// DirectShow lists a device but can't record from it.
#pragma once

#include <windows.h>
#include <mmsystem.h>

#include "framework/handles.h"
#include "media/engine/ffmpeg.h"

class SoundDevice
{
public:
    // Starts recording 16-bit samples. Ends the job if the device can't be opened.
    SoundDevice(const CString& name, int sampleRate, int channels, AVIOInterruptCB interrupt);
    SoundDevice(const SoundDevice&) = delete;
    ~SoundDevice();

    // Returns the number of the device with this name, or WAVE_MAPPER.
    static UINT Find(const CString& name);

    AVIOContext* Stream() const { return stream.get(); }

private:
    static int Read(void* device, uint8_t* buffer, int size);
    int WaitFor(const volatile WAVEHDR& header) const;
    static void FreeStream(AVIOContext* stream);

    struct Block
    {
        WAVEHDR header{};
        std::vector<char> samples; // 20 ms
    };

    const AVIOInterruptCB interrupt;
    CHandle isFilled;
    HWAVEIN device = nullptr;
    std::vector<Block> blocks = std::vector<Block>(50);
    size_t next = 0; // index of the block that is read next
    DWORD taken = 0; // bytes already taken from it
    std::unique_ptr<AVIOContext, ReleaseByValue<FreeStream>> stream;
};
