#include "audio/mixercontrol.h"

#include <algorithm>

#include "framework/wide.h"

CStringArray MixerControl::ListDevices()
{
    CStringArray names;
    MIXERCAPSW description{};
    for (UINT device = 0; device < mixerGetNumDevs(); ++device) {
        if (mixerGetDevCapsW(device, &description, sizeof description) != MMSYSERR_NOERROR) break;
        names.push_back(Narrow(description.szPname));
    }
    return names;
}

int MixerControl::Open(int device)
{
    Close();
    HMIXER handle = nullptr;
    if (UINT(device) >= mixerGetNumDevs() || mixerOpen(&handle, UINT(device), 0, 0, 0) != MMSYSERR_NOERROR)
        return 0;
    mixer.Reset(handle);
    return 1;
}

void MixerControl::Close()
{
    volume.reset();
    mixer.Reset();
}

int MixerControl::FindSpeakerVolume()
{
    MIXERLINEW line{.cbStruct = sizeof line, .dwComponentType = MIXERLINE_COMPONENTTYPE_DST_SPEAKERS};
    if (!mixer || mixerGetLineInfoW(Object(), &line, MIXER_OBJECTF_HMIXER | MIXER_GETLINEINFOF_COMPONENTTYPE))
        return 0;
    MIXERCONTROLW control{sizeof control};
    MIXERLINECONTROLSW controls{sizeof controls, line.dwLineID, {MIXERCONTROL_CONTROLTYPE_VOLUME}, 1,
                                sizeof control,  &control};
    if (mixerGetLineControlsW(Object(), &controls, MIXER_OBJECTF_HMIXER | MIXER_GETLINECONTROLSF_ONEBYTYPE))
        return 0;
    volume = control;
    return 1;
}

// One value for all channels.
MIXERCONTROLDETAILS MixerControl::Details(MIXERCONTROLDETAILS_UNSIGNED& value) const
{
    return {sizeof(MIXERCONTROLDETAILS), volume->dwControlID, 1, {}, sizeof value, &value};
}

int MixerControl::GetVolume(DWORD& value) const
{
    if (!volume) return 0;
    MIXERCONTROLDETAILS_UNSIGNED level{};
    MIXERCONTROLDETAILS details = Details(level);
    if (mixerGetControlDetailsW(Object(), &details, MIXER_OBJECTF_HMIXER) != MMSYSERR_NOERROR) return 0;
    value = level.dwValue;
    return 1;
}

int MixerControl::SetVolume(DWORD value)
{
    if (!volume) return 0;
    MIXERCONTROLDETAILS_UNSIGNED level{value};
    MIXERCONTROLDETAILS details = Details(level);
    return mixerSetControlDetails(Object(), &details, MIXER_OBJECTF_HMIXER) == MMSYSERR_NOERROR;
}

int MixerControl::VolumePercent() const
{
    DWORD value = 0;
    if (!GetVolume(value) || volume->Bounds.dwMaximum <= volume->Bounds.dwMinimum) return -1;
    const double minimum = volume->Bounds.dwMinimum, maximum = volume->Bounds.dwMaximum;
    return int(std::clamp((value - minimum) / (maximum - minimum), 0.0, 1.0) * 100 + 0.5);
}

int MixerControl::SetVolumePercent(int percent)
{
    if (!volume) return 0;
    const int64_t minimum = volume->Bounds.dwMinimum, maximum = volume->Bounds.dwMaximum;
    return SetVolume(DWORD(minimum + std::clamp(percent, 0, 100) * (maximum - minimum) / 100));
}
