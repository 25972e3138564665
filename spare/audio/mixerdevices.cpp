/*
 * Asks Windows for each mixer by index and stops at the first failure, so that a name's position
 * stays its mixer's index.
 */
#include "spare/audio/mixerdevices.h"

#include <windows.h>
#include <mmsystem.h>

#include "framework/wide.h"

CStringArray ListMixerDevices()
{
    CStringArray names;
    MIXERCAPSW description{};
    for (UINT device = 0; device < mixerGetNumDevs(); ++device) {
        if (mixerGetDevCapsW(device, &description, sizeof description) != MMSYSERR_NOERROR) break;
        names.push_back(Narrow(description.szPname));
    }
    return names;
}
