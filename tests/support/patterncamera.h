// While an object of these classes exists, all programs of this Wine profile find a DirectShow device, whose
// filter is in tests/patterncamera/. The webcam "Pattern camera" supports 640x480, 320x240 and 640x240. It
// shows test clip pictures whose number is the time of their capture.
#pragma once

#include "framework/handles.h"
#include "framework/text.h"

class PatternDevice
{
public:
    PatternDevice(const wchar_t* classText, const wchar_t* category, const wchar_t* name);
    ~PatternDevice();

private:
    std::wstring classKey, deviceKey;
};

class PatternCamera : public PatternDevice
{
public:
    static constexpr wchar_t ClassText[] = L"{6F1D7A52-3B0E-4C8B-9A41-5D2E8C7B1F03}",
                             Category[] = L"{860BB310-5D01-11D0-BD3B-00A0C911CE86}"; // all webcams
    // The names of events. If one exists, the filter simulates that fault.
    static constexpr wchar_t Busy[] = L"PatternCameraBusy", Unplugged[] = L"PatternCameraUnplugged",
                             Stuck[] = L"PatternCameraStuck",
                             // It is on, but sends no pictures yet.
        Slow[] = L"PatternCameraSlow",
                             // For each size, the first format can't be decoded.
        Unknown[] = L"PatternCameraUnknown",
                             // All pictures have this format instead of RGB32.
        Nv12[] = L"PatternCameraNv12", Mjpg[] = L"PatternCameraMjpg",
                             // The only sizes are 960x540 and 640x360, as NV12.
        Wide[] = L"PatternCameraWide";
    // This event exists while the camera is on.
    static constexpr wchar_t On[] = L"PatternCameraOn";
    // The number of a picture is SteadyMicroseconds divided by this time. After a million, it starts again
    // with 0.
    static constexpr int TickMs = 10, Numbers = 1'000'000;

    PatternCamera();

    // The fault stays until the next call. Null means none.
    void SetFault(const wchar_t* fault);
    // Returns whether a program uses the camera, so that its light is on.
    static bool IsOn();

private:
    CHandle event;
};

// A microphone that only DirectShow finds. All bytes of its samples are the same.
class PatternMicrophone : public PatternDevice
{
public:
    static constexpr wchar_t ClassText[] = L"{6F1D7A52-3B0E-4C8B-9A41-5D2E8C7B1F04}";
    static constexpr char Name[] = "Pattern microphone";
    static constexpr uint8_t Heard = 0x40;

    PatternMicrophone();
};

// Takes a recording of this camera and of a TestMicrophone that clicks. Returns by how many milliseconds each
// click is later than the picture of the same moment.
std::vector<double> SoundDelays(const CString& path);
