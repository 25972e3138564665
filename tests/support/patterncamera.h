// While one lives, every program of this Wine profile finds a device: the DirectShow filter of
// tests/patterncamera/. The webcam, "Pattern camera", offers 640x480, 320x240 and 640x240, and shows test
// clip pictures whose number is the time at which they were taken.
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
    static constexpr wchar_t ClassText[] = L"{6F1D7A52-3B0E-4C8B-9A41-5D2E8C7B1F03}";
    // Named events, which the filter looks for.
    static constexpr wchar_t Busy[] = L"PatternCameraBusy", Unplugged[] = L"PatternCameraUnplugged",
                             Stuck[] = L"PatternCameraStuck",
                             // The first form in which it offers each size is one that nobody can decode.
        Unknown[] = L"PatternCameraUnknown";
    // A picture's number counts these of SteadyMicroseconds, and begins again after a million.
    static constexpr int TickMs = 10, Numbers = 1'000'000;

    PatternCamera();

    // It holds until the next one; null for none.
    void SetFault(const wchar_t* fault);

private:
    CHandle event;
};

// Only DirectShow knows this microphone. It hears samples whose bytes are all the same.
class PatternMicrophone : public PatternDevice
{
public:
    static constexpr wchar_t ClassText[] = L"{6F1D7A52-3B0E-4C8B-9A41-5D2E8C7B1F04}";
    static constexpr char Name[] = "Pattern microphone";
    static constexpr uint8_t Heard = 0x40;

    PatternMicrophone();
};

// For a film of this camera and a clicking TestMicrophone: by how many milliseconds each click follows the
// pictures of its moment.
std::vector<double> SoundDelays(const CString& path);
