// Keeps the last frames of a camera, or writes them as bitmaps. It receives them from the sample grabber of a
// graph, which must be destroyed first.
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
        double time = 0; // seconds
        std::vector<uint8_t> data;
    };
    static constexpr size_t RingCapacity = 100;
    // Sent to `listener` after each bitmap that was written to `bitmapPath`.
    static constexpr UINT FrameWritten = WM_USER + 109;

    // Describe the frames, whose rows start at the bottom.
    int width = 0, height = 0, bitsPerPixel = 0;
    bool keepsFrames = false;
    CString bitmapPath; // each frame replaces the previous one; empty: not written
    HWND listener = nullptr;
    CString numberedFolder; // for files of all samples: "0.bmp", "1.bmp" and so on; empty: not written

    // Returns the oldest frame first.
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

// Lists the cameras. Returns their number, or -1 if there are none or the combo box is missing.
int ListVideoDevices(HWND comboBox);
// Returns how Windows identifies the camera with this index, or an empty text if it doesn't exist. Two
// cameras can have the same name, but not the same path.
CString CameraPath(size_t index);
// Shows the settings of the camera in win.ini, section "vellin", key "VideoDevice2". Returns false if there
// is no such camera.
bool ShowRememberedCameraFormat(HWND owner);
