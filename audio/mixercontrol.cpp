/*
 * Reads and sets the speaker volume through the Windows mixer functions. Open selects a device,
 * FindSpeakerVolume stores a description of its volume control, and the other methods use the ID
 * and the bounds in it. Open and Close discard that description, so the search must be repeated
 * after each Open.
 */
#include "audio/mixercontrol.h"

#include <mmddk.h>

#include <algorithm>

#include "framework/wide.h"

MMRESULT FindVolumeControl(HMIXER mixer, DWORD line, MIXERCONTROLW& control)
{
    control.cbStruct = sizeof control;
    MIXERLINECONTROLSW controls{sizeof controls, line,    {MIXERCONTROL_CONTROLTYPE_VOLUME}, 1,
                                sizeof control,  &control};
    return mixerGetLineControlsW(HMIXEROBJ(mixer), &controls,
                                 MIXER_OBJECTF_HMIXER | MIXER_GETLINECONTROLSF_ONEBYTYPE);
}

// The result points to `value`, which must therefore live until the mixer call is done.
MIXERCONTROLDETAILS DetailsOf(const MIXERCONTROLW& control, DWORD& value)
{
    return {sizeof(MIXERCONTROLDETAILS), control.dwControlID, 1, {}, sizeof value, &value};
}

int MixerOfUsualOutput()
{
    DWORD output = 0, flags = 0;
    UINT mixer = 0;
    // The mapper's number takes the place of a handle, because no output is open here.
    waveOutMessage(HWAVEOUT(UINT_PTR(WAVE_MAPPER)), DRVM_MAPPER_PREFERRED_GET, DWORD_PTR(&output),
                   DWORD_PTR(&flags));
    return mixerGetID(HMIXEROBJ(UINT_PTR(output)), &mixer, MIXER_OBJECTF_WAVEOUT) == MMSYSERR_NOERROR
               ? int(mixer)
               : -1;
}

int MixerControl::Open(int device)
{
    Close();
    HMIXER handle = nullptr;
    // As an unsigned number, -1 from MixerOfUsualOutput becomes the largest one, so this
    // comparison rejects it too.
    if (UINT(device) >= mixerGetNumDevs() || mixerOpen(&handle, UINT(device), 0, 0, 0) != MMSYSERR_NOERROR)
        return 0;
    mixer.Reset(handle);
    return 1;
}

void MixerControl::Close()
{
    // The stored control ID means something only for the mixer that is being closed.
    volume.reset();
    mixer.Reset();
}

int MixerControl::FindSpeakerVolume()
{
    for (const DWORD type : {MIXERLINE_COMPONENTTYPE_DST_SPEAKERS, MIXERLINE_COMPONENTTYPE_DST_HEADPHONES}) {
        MIXERLINEW line{.cbStruct = sizeof line, .dwComponentType = type};
        MIXERCONTROLW control{};
        constexpr DWORD ByType = MIXER_OBJECTF_HMIXER | MIXER_GETLINEINFOF_COMPONENTTYPE;
        // A missing line and a line without a volume control are treated alike: the headphones are
        // tried after the speakers.
        if (!mixer || mixerGetLineInfoW(Object(), &line, ByType) != MMSYSERR_NOERROR ||
            FindVolumeControl(mixer, line.dwLineID, control) != MMSYSERR_NOERROR)
            continue;
        volume = control;
        return 1;
    }
    return 0;
}

int MixerControl::GetVolume(DWORD& value) const
{
    if (!volume) return 0;
    DWORD level = 0;
    MIXERCONTROLDETAILS details = DetailsOf(*volume, level);
    // Reads into a local variable, so that the caller's value stays unchanged on failure.
    if (mixerGetControlDetailsW(Object(), &details, MIXER_OBJECTF_HMIXER) != MMSYSERR_NOERROR) return 0;
    value = level;
    return 1;
}

int MixerControl::SetVolume(DWORD value)
{
    if (!volume) return 0;
    MIXERCONTROLDETAILS details = DetailsOf(*volume, value);
    return mixerSetControlDetails(Object(), &details, MIXER_OBJECTF_HMIXER) == MMSYSERR_NOERROR;
}

int MixerControl::VolumePercent() const
{
    DWORD value = 0;
    // Equal bounds would cause a division by zero below.
    if (!GetVolume(value) || volume->Bounds.dwMaximum <= volume->Bounds.dwMinimum) return -1;
    const double minimum = volume->Bounds.dwMinimum, maximum = volume->Bounds.dwMaximum;
    // Rounds to the nearest percent: with bounds 0 and 65535, 32767 gives 49.999 and thus 50.
    return int(std::clamp((value - minimum) / (maximum - minimum), 0.0, 1.0) * 100 + 0.5);
}

int MixerControl::SetVolumePercent(int percent)
{
    if (!volume) return 0;
    const int64_t minimum = volume->Bounds.dwMinimum, maximum = volume->Bounds.dwMaximum;
    // Needs 64 bits, because 100 times a range of 32 bits overflows. With bounds 0 and 65535, 50
    // percent becomes 32767, which VolumePercent reads back as 50.
    return SetVolume(DWORD(minimum + std::clamp(percent, 0, 100) * (maximum - minimum) / 100));
}
