// Reads Windows' privacy settings, which can keep desktop programs from using microphones and cameras.
#pragma once

#include "framework/text.h"

enum class PrivateDevice
{
    Microphone,
    Camera
};

// Returns a text that tells the user which setting to turn on, or an empty text if the devices may be used.
CString PrivacyObstacle(PrivateDevice device);
