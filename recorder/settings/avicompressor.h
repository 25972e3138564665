// Lets the user choose a compressor for AVI files in the dialog of Windows. The choice has no effect on
// films, because our own encoder is better than the compressors that Windows still has.
#pragma once

#include <windows.h>

struct AviCompressorChoice
{
    DWORD handler = 0; // the FOURCC code; 0 if none was chosen
    int quality = 0;   // 0 to 10000
    int keyFrameEvery = 0;
    int kilobytesPerSecond = 0;
};

// Returns false if the user cancels. Then `choice` doesn't change.
bool ChooseAviCompressor(HWND owner, AviCompressorChoice& choice);
