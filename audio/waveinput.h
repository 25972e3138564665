// Records from a sound device, for a window or into a WAV file. One thread calls it.
//
// A window gets MM_WIM_DATA with a WAVEHDR* in lParam for about every 50 ms of sound. It takes the
// `dwBytesRecorded` bytes at `lpData` and gives the header back with AddRecordBuffer; it may be two seconds
// late before sound is lost. After CloseInput the last MM_WIM_DATA still wait in its queue, with sound in
// them, and behind them MM_WIM_CLOSE: the time for FreeRecordBuffers.
#pragma once

#include <windows.h>
#include <mmsystem.h>
#include <atomic>

#include "audio/wav/wavwriter.h"
#include "framework/thread.h"

class WaveInput
{
public:
    WaveInput() = default;
    WaveInput(const WaveInput&) = delete;
    ~WaveInput() { CloseInput(); }

    // The names in the order of the devices' numbers, cut off after 31 characters.
    static CStringArray ListInputDevices();
    // The device whose name begins this one, else WAVE_MAPPER: the one that Windows prefers.
    static UINT FindInputDevice(const CString& name);
    // Whether there is such a device. No name stands for the one that Windows prefers.
    static bool HasInputDevice(const CString& name);
    UINT inputDevice = WAVE_MAPPER;

    // A message-only window will do.
    void PrepareRecorder(HWND window);
    // The sound goes into a new WAV file instead.
    void PrepareRecorder(const CString& path);
    // Opens the device and starts it. 1, or -1 with nothing left open.
    int StartRecording(int channels, int rate, int bits);
    // 1; 0 when the input is closed or its device is gone.
    int AddRecordBuffer(WAVEHDR* header);
    // The device has refused a buffer, or filled none for three seconds. Ask now and then: a device that is
    // gone may send no message at all.
    bool IsInputLost() const;

    // Closes the input. 1; 0 when the device was lost or the file could not be written: what came before is
    // kept.
    int StopRecording();
    void CloseInput();
    // Does nothing while the input is open.
    void FreeRecordBuffers();

private:
    int OpenInput(const PcmFormat& format);
    bool QueueBuffers(const PcmFormat& format);
    void WriteFilledBuffers();

    struct Buffer
    {
        WAVEHDR header;
        char bytes[16384];
    };

    HWND callbackWindow = nullptr;
    CString outputPath;
    HWAVEIN hWaveIn = nullptr;
    std::vector<Buffer> buffers;
    std::atomic<bool> recording = false, refused = false;
    std::atomic<ULONGLONG> lastBufferTime = 0;

    // Without a window.
    CHandle isFilled;
    WavWriter file;
    size_t nextBuffer = 0;
    CThread writer;
};
