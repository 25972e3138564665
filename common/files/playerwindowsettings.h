// How the player of a recording shows its window, as the settings dialogs store it.
#pragma once

#include <windows.h>
#include <array>

#include "framework/text.h"

struct PlayerWindowSettings
{
    enum Mode
    {
        Maximized,
        Normal,
        FullScreen
    };

    CString title;
    int mode = Maximized;
    bool noBorder = false;
    COLORREF backgroundColor = 0;
    CString imageFile;                     // empty for none
    std::array<uint8_t, 9> playControls{}; // not 0 for each one that is shown
};

PlayerWindowSettings ReadPlayerWindowSettings(std::string_view path);
