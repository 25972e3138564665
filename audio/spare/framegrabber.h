// Keeps the last frames of a camera, or writes them as bitmaps: for the Sample Grabber of any graph. The
// graph ends first.
#pragma once

#include <mutex>
#include <span>

#include "audio/directshow/samplereceiver.h"
#include "framework/text.h"

class FrameGrabberCallback : public SampleReceiver
{
public:
    struct KeptFrame
    {
        double time = 0; // in seconds
        std::vector<uint8_t> data;
    };
    static constexpr size_t RingCapacity = 100;
    // To `listener`, after each bitmap at `bitmapPath`.
    static constexpr UINT FrameWritten = WM_USER + 109;

    // Of the frames, whose rows begin at the bottom.
    int width = 0, height = 0, bitsPerPixel = 0;
    bool keepsFrames = false;
    CString bitmapPath; // where each frame takes the place of the one before; empty: nowhere
    HWND listener = nullptr;
    CString numberedFolder; // for a file of every sample: "0.bmp", "1.bmp" and so on; empty: none

    // The oldest one first.
    std::vector<KeptFrame> Frames() const;
    void StoreFrameInRing(double time, std::span<const uint8_t> data);

    STDMETHODIMP SampleCB(double time, IMediaSample* sample) override;
    STDMETHODIMP BufferCB(double time, BYTE* buffer, LONG length) override;

private:
    bool Write(const CString& path, std::span<const uint8_t> data) const;

    mutable std::mutex lock;
    std::vector<KeptFrame> ring;
    size_t next = 0;
    int writtenFiles = 0;
};

// The machine's cameras. Their number, or -1 without any and without the combo box.
int ListVideoDevices(HWND comboBox);
// The settings of the camera that win.ini names under "vellin", "VideoDevice2". False when it names none that
// is there.
bool ShowRememberedCameraFormat(HWND owner);
