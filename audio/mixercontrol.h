// Accesses the mixers of the sound cards: their names and the volume of the speakers. The functions return 1,
// or 0 if they fail or there is no mixer.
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

// Returns the device for MixerControl::Open that belongs to the output on which Windows plays, or -1. The
// first device may be that of another output or of a microphone.
int MixerOfUsualOutput();

class MixerControl
{
public:
    int Open(int device);
    void Close();
    // Finds the volume of the speakers or headphones. Call it before you read or set it.
    int FindSpeakerVolume();

    int GetVolume(DWORD& value) const;
    int SetVolume(DWORD value);
    int VolumePercent() const; // -1 if it fails
    int SetVolumePercent(int percent);

private:
    HMIXEROBJ Object() const { return HMIXEROBJ(HMIXER(mixer)); }

    Owner<HMIXER, mixerClose> mixer;
    std::optional<MIXERCONTROLW> volume;
};
