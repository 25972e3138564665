// How a recording's player shows its window, as the settings dialogs store it.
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
    CString imageFile;                                                    // empty if there is no image
    static constexpr char StoredImage[] = "(as stored in the recording)"; // instead of a path
    std::array<uint8_t, 9> playControls{};                                // nonzero for each visible control
};

PlayerWindowSettings ReadPlayerWindowSettings(std::string_view path);
