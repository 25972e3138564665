// Records from a sound device, either for a window or into a WAV file. Use it on one thread.
//
// A window gets MM_WIM_DATA with a WAVEHDR* in lParam about every 50 ms. It reads `dwBytesRecorded` bytes at
// `lpData` and returns the header with AddRecordBuffer. Sound is lost only if it is two seconds late. After
// CloseInput, the last MM_WIM_DATA messages with sound are still in the queue, followed by MM_WIM_CLOSE. Then
// call FreeRecordBuffers.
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

    // Returns the names in the order of the device numbers, truncated to 31 characters.
    static CStringArray ListInputDevices();
    // Returns the device whose name is the start of this one, or WAVE_MAPPER, Windows' default.
    static UINT FindInputDevice(const CString& name);
    // Returns whether the device exists. An empty name stands for Windows' default device.
    static bool HasInputDevice(const CString& name);
    UINT inputDevice = WAVE_MAPPER;

    // The window can be a message-only window.
    void PrepareRecorder(HWND window);
    // Opens and starts the device. Returns 1, or -1 if it fails; nothing stays open then.
    int StartRecording(int channels, int rate, int bits);
    // Returns 1, or 0 if the input is closed or the device was removed.
    int AddRecordBuffer(WAVEHDR* header);
    // Returns whether the device has refused a buffer, or filled none for three seconds. The first one may
    // take longer. Call it regularly, because a device that was removed may send no message.
    bool IsInputLost() const;

    void CloseInput();
    // Does nothing while the input is open.
    void FreeRecordBuffers();

    // Only tests and unused code call these.

    // Records into a new WAV file instead of sending the samples to a window.
    void PrepareRecorder(const CString& path);
    // Closes the input. Returns 1, or 0 if the device was lost or the file could not be written. What was
    // recorded before is kept.
    int StopRecording();

private:
    int OpenInput(const PcmFormat& format);
    bool QueueBuffers(const PcmFormat& format);
    bool HasFailed() const;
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
    // The latter is when IsInputLost was last called.
    mutable std::atomic<ULONGLONG> lastBufferTime = 0, lastLook = 0;

    // Used without a window.
    CHandle isFilled;
    WavWriter file;
    size_t nextBuffer = 0;
    CThread writer;
};
