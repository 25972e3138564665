#pragma once

#include "framework/text.h"

// Returns the names of all mixers. MixerControl opens them by their index.
CStringArray ListMixerDevices();
