/*
 * Records sound from a Windows wave device and offers it to FFmpeg as a readable stream. The
 * constructor queues all blocks in their order in the list and starts recording; Windows fills
 * them in that order and signals the event. When FFmpeg needs data, Read waits for the block at
 * `next`, copies from it and queues it again once it is used up. The destructor takes the blocks
 * back from Windows before it closes the device.
 */
#include "media/engine/input/sounddevice.h"

#include <initguid.h> // defines the property keys

#include <functiondiscoverykeys_devpkey.h>
#include <mmddk.h>
#include <mmdeviceapi.h>
#include <wrl/client.h>
#include <algorithm>

#include "framework/wide.h"
#include "media/engine/log.h"

using Microsoft::WRL::ComPtr;

namespace {

// Returns the name that DirectShow and the settings of Windows show, or nothing if it isn't known.
CString WholeNameOf(UINT device)
{
    // These questions accept a device number in place of a handle, so the device need not be open.
    const auto ask = [device](UINT question, void* answer, size_t size) {
        return waveInMessage(reinterpret_cast<HWAVEIN>(UINT_PTR(device)), question,
                             reinterpret_cast<DWORD_PTR>(answer), size) == MMSYSERR_NOERROR;
    };
    size_t bytes = 0;
    if (!ask(DRV_QUERYFUNCTIONINSTANCEIDSIZE, &bytes, 0)) return {};
    // The size is in bytes: 110 bytes give 55 characters, and one more keeps the text terminated.
    std::wstring id(bytes / sizeof(wchar_t) + 1, L'\0');
    ComPtr<IMMDeviceEnumerator> devices;
    ComPtr<IMMDevice> found;
    ComPtr<IPropertyStore> properties;
    PROPVARIANT name{};
    // Without COM on this thread the creation fails, and the empty result makes Find settle for
    // the truncated name.
    if (!ask(DRV_QUERYFUNCTIONINSTANCEID, id.data(), bytes) ||
        FAILED(CoCreateInstance(__uuidof(MMDeviceEnumerator), nullptr, CLSCTX_ALL, IID_PPV_ARGS(&devices))) ||
        FAILED(devices->GetDevice(id.c_str(), &found)) ||
        FAILED(found->OpenPropertyStore(STGM_READ, &properties)) ||
        FAILED(properties->GetValue(PKEY_Device_FriendlyName, &name)))
        return {};
    const CString text = name.vt == VT_LPWSTR ? Narrow(name.pwszVal) : "";
    PropVariantClear(&name);
    return text;
}

} // namespace

// The waveIn functions truncate names to 31 characters, and two devices can begin alike. So this compares the
// whole names.
UINT SoundDevice::Find(const CString& name)
{
    for (UINT i = 0; i < waveInGetNumDevs(); ++i) {
        WAVEINCAPSW description{};
        if (waveInGetDevCapsW(i, &description, sizeof description) != MMSYSERR_NOERROR) continue;
        const CString known = Narrow(description.szPname);
        // An empty name would pass as the beginning of any other.
        if (known.empty() || !name.starts_with(known)) continue;
        const CString whole = known == name ? name : WholeNameOf(i);
        // If the whole name can't be found out, the matching beginning decides, and the first such
        // device wins.
        if (whole.empty() || whole == name) return i;
    }
    return WAVE_MAPPER;
}

void SoundDevice::FreeStream(AVIOContext* stream)
{
    // FFmpeg may have replaced the buffer, and avio_context_free doesn't free it, so the current
    // one is taken from the stream.
    av_freep(&stream->buffer);
    avio_context_free(&stream);
}

SoundDevice::SoundDevice(const CString& name, int sampleRate, int channels, AVIOInterruptCB interrupt)
    : interrupt(interrupt), isFilled(CreateEventW(nullptr, FALSE, FALSE, nullptr))
{
    constexpr int size = 4096;
    auto buffer = static_cast<uint8_t*>(av_malloc(size));
    if (buffer) stream.reset(avio_alloc_context(buffer, size, 0, this, Read, nullptr, nullptr));
    if (!stream) {
        av_free(buffer);
        throw std::bad_alloc();
    }
    WAVEFORMATEX format{WAVE_FORMAT_PCM};
    format.nChannels = static_cast<WORD>(channels);
    format.nSamplesPerSec = static_cast<DWORD>(sampleRate);
    format.wBitsPerSample = 16;
    format.nBlockAlign = static_cast<WORD>(channels * 2);
    format.nAvgBytesPerSec = format.nSamplesPerSec * format.nBlockAlign;
    // Windows also signals the event when the device opens, so a signal alone doesn't prove that a
    // block is full. WaitFor checks the flag for this reason.
    const MMRESULT result =
        waveInOpen(&device, Find(name), &format, reinterpret_cast<DWORD_PTR>(static_cast<HANDLE>(isFilled)),
                   0, CALLBACK_EVENT);
    if (result != MMSYSERR_NOERROR) Fail(AVERROR(EIO), "%s: no recording device can be opened", name.c_str());
    for (Block& block : blocks) {
        // At 44100 Hz in stereo, 882 sample frames of 4 bytes make 3528 bytes. Dividing first
        // keeps the sample frames whole.
        block.samples.resize(size_t{format.nSamplesPerSec} / 50 * format.nBlockAlign);
        block.header.lpData = block.samples.data();
        block.header.dwBufferLength = static_cast<DWORD>(block.samples.size());
        waveInPrepareHeader(device, &block.header, sizeof block.header);
        waveInAddBuffer(device, &block.header, sizeof block.header);
    }
    waveInStart(device);
}

SoundDevice::~SoundDevice()
{
    if (!device) return;
    // Windows still owns the queued blocks. Until this returns them, they can't be unprepared, nor
    // can the device be closed.
    waveInReset(device);
    for (Block& block : blocks) waveInUnprepareHeader(device, &block.header, sizeof block.header);
    waveInClose(device);
}

int SoundDevice::Read(void* object, uint8_t* buffer, int size)
{
    SoundDevice& self = *static_cast<SoundDevice*>(object);
    for (;;) {
        Block& block = self.blocks[self.next];
        if (const int result = self.WaitFor(block.header); result < 0) return result;
        const DWORD count = std::min(static_cast<DWORD>(size), block.header.dwBytesRecorded - self.taken);
        std::copy_n(block.samples.data() + self.taken, count, buffer);
        self.taken += count;
        // A block goes back only when it is used up, since Windows overwrites it. With a size of
        // 2048, a block of 3528 bytes is read as 2048 and 1480.
        if (self.taken == block.header.dwBytesRecorded) {
            self.taken = 0;
            self.next = (self.next + 1) % self.blocks.size();
            waveInAddBuffer(self.device, &block.header, sizeof block.header);
        }
        if (count) return static_cast<int>(count);
    }
}

// If a device delivers nothing for five seconds, it is treated as broken.
int SoundDevice::WaitFor(const volatile WAVEHDR& header) const
{
    for (int waits = 0; !(header.dwFlags & WHDR_DONE); ++waits) {
        if (interrupt.callback && interrupt.callback(interrupt.opaque)) return AVERROR_EXIT;
        // 50 waits of up to 100 ms make the five seconds. The callback is asked before each of
        // them, so a stop takes effect quickly.
        if (waits == 50) return AVERROR(EIO);
        WaitForSingleObject(isFilled, 100);
    }
    return 0;
}
