// Windows' privacy settings, which can keep desktop programs from microphones and cameras.
#pragma once

#include "framework/text.h"

enum class PrivateDevice
{
    Microphone,
    Camera
};

// Which switch the user has to turn on; no text while the devices may be used.
CString PrivacyObstacle(PrivateDevice device);
