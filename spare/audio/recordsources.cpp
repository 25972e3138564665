#include "spare/audio/recordsources.h"

#include <algorithm>
#include <vector>

#include "audio/mixercontrol.h"
#include "framework/wide.h"

namespace {

using Mixer = Owner<HMIXER, mixerClose>;

MMRESULT OpenMixer(UINT id, Mixer& mixer)
{
    HMIXER handle = nullptr;
    const MMRESULT result = mixerOpen(&handle, id, 0, 0, MIXER_OBJECTF_MIXER);
    mixer.Reset(handle);
    return result;
}

HMIXEROBJ ObjectOf(HMIXER mixer)
{
    return HMIXEROBJ(mixer);
}

void WriteSources(HMIXER mixer, DWORD destination, FILE* output)
{
    constexpr DWORD mostSources = 2;
    for (DWORD source = 0; source < mostSources; ++source) {
        MIXERLINEW line{.cbStruct = sizeof line, .dwDestination = destination, .dwSource = source};
        if (mixerGetLineInfoW(ObjectOf(mixer), &line, MIXER_OBJECTF_HMIXER | MIXER_GETLINEINFOF_SOURCE))
            return;
        std::fprintf(output, "\r\n%s [%s]: %x\r\n", Narrow(line.szName).c_str(),
                     Narrow(line.szShortName).c_str(), unsigned(line.dwComponentType));
    }
}

} // namespace

DWORD GetLineVolume(HMIXER mixer, DWORD line)
{
    MIXERCONTROLW control{};
    DWORD value = 0;
    if (FindVolumeControl(mixer, line, control)) return 0;
    MIXERCONTROLDETAILS details = DetailsOf(control, value);
    return mixerGetControlDetailsW(ObjectOf(mixer), &details, MIXER_OBJECTF_HMIXER) ? 0 : value;
}

MMRESULT SetLineVolume(HMIXER mixer, DWORD line, WORD value)
{
    MIXERCONTROLW control{};
    if (const MMRESULT result = FindVolumeControl(mixer, line, control)) return result;
    DWORD volume = value;
    MIXERCONTROLDETAILS details = DetailsOf(control, volume);
    return mixerSetControlDetails(ObjectOf(mixer), &details, MIXER_OBJECTF_HMIXER);
}

MMRESULT SetMixerLineVolume(UINT mixerId, DWORD line, WORD value)
{
    Mixer mixer;
    const MMRESULT result = OpenMixer(mixerId, mixer);
    return result ? result : SetLineVolume(mixer, line, value);
}

MMRESULT DumpRecordSources(UINT mixerId, FILE* output)
{
    constexpr DWORD volumeStep = 4096, mostVolume = 0xffff;
    Mixer mixer;
    if (const MMRESULT result = OpenMixer(mixerId, mixer)) return result;
    MIXERLINEW line{.cbStruct = sizeof line, .dwComponentType = MIXERLINE_COMPONENTTYPE_DST_WAVEIN};
    MMRESULT result =
        mixerGetLineInfoW(ObjectOf(mixer), &line, MIXER_OBJECTF_HMIXER | MIXER_GETLINEINFOF_COMPONENTTYPE);
    if (result) return result;
    std::vector<MIXERCONTROLW> all(line.cControls);
    MIXERLINECONTROLSW controls{sizeof controls, line.dwLineID,         {},
                                line.cControls,  sizeof(MIXERCONTROLW), all.data()};
    if (!all.empty())
        result = mixerGetLineControlsW(ObjectOf(mixer), &controls,
                                       MIXER_OBJECTF_HMIXER | MIXER_GETLINECONTROLSF_ALL);
    for (const MIXERCONTROLW& control : all) {
        if (control.dwControlType == MIXERCONTROL_CONTROLTYPE_MUX)
            WriteSources(mixer, line.dwDestination, output);
        if (control.dwControlType == MIXERCONTROL_CONTROLTYPE_VOLUME)
            result =
                SetLineVolume(mixer, line.dwLineID,
                              WORD(std::min(GetLineVolume(mixer, line.dwLineID) + volumeStep, mostVolume)));
    }
    return result;
}
