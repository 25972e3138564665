// The mixers of the sound cards: their names, and the volume of the speakers. The results are 1, or 0 after a
// failure and without a mixer.
#pragma once

#include <windows.h>
#include <mmsystem.h>
#include <optional>

#include "framework/handles.h"
#include "framework/text.h"

// Finds the first volume control of a line. Returns 0 or the mixer's error code.
MMRESULT FindVolumeControl(HMIXER mixer, DWORD line, MIXERCONTROLW& control);
// Describes one value for all channels, to be read or set.
MIXERCONTROLDETAILS DetailsOf(const MIXERCONTROLW& control, DWORD& value);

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
    HMIXEROBJ Object() const { return HMIXEROBJ(HMIXER(mixer)); }

    Owner<HMIXER, mixerClose> mixer;
    std::optional<MIXERCONTROLW> volume;
};
