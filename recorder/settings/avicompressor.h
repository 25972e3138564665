// The compressor for AVI files that the user chooses in Windows' own dialog. The choice is only kept: those
// that Windows still has are no match for the encoder that makes our films.
#pragma once

#include <windows.h>

struct AviCompressorChoice
{
    DWORD handler = 0; // the four letters of its name; 0 before a choice
    int quality = 0;   // up to 10000
    int keyFrameEvery = 0;
    int kilobytesPerSecond = 0;
};

// False after Cancel, which changes nothing.
bool ChooseAviCompressor(HWND owner, AviCompressorChoice& choice);
