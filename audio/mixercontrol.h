// The mixers of the sound cards: their names, and the volume of the speakers. The results are 1, or 0 after a
// failure and without a mixer.
#pragma once

#include <windows.h>
#include <mmsystem.h>
#include <optional>

#include "framework/handles.h"
#include "framework/text.h"

class MixerControl
{
public:
    static CStringArray ListDevices();

    int Open(int device);
    void Close();
    // Before the volume is read or set.
    int FindSpeakerVolume();

    int GetVolume(DWORD& value) const;
    int SetVolume(DWORD value);
    int VolumePercent() const; // -1 after a failure
    int SetVolumePercent(int percent);

private:
    MIXERCONTROLDETAILS Details(MIXERCONTROLDETAILS_UNSIGNED& value) const;
    HMIXEROBJ Object() const { return HMIXEROBJ(HMIXER(mixer)); }

    Owner<HMIXER, mixerClose> mixer;
    std::optional<MIXERCONTROLW> volume;
};
