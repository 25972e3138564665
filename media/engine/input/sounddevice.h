// A recording device read through Windows' wave functions, under the name that DirectShow gives it. For
// machines on which DirectShow lists a device and cannot record from it.
#pragma once

#include <windows.h>
#include <mmsystem.h>

#include "framework/handles.h"
#include "media/engine/ffmpeg.h"

class SoundDevice
{
public:
    // Records 16-bit samples from now on. Ends the job when the device cannot be opened.
    SoundDevice(const CString& name, int sampleRate, int channels, AVIOInterruptCB interrupt);
    SoundDevice(const SoundDevice&) = delete;
    ~SoundDevice();

    // The number of the device of this name, else WAVE_MAPPER.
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
    size_t next = 0; // block to be read
    DWORD taken = 0; // bytes of it
    std::unique_ptr<AVIOContext, ReleaseByValue<FreeStream>> stream;
};
