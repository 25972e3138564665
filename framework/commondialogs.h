// Windows' dialogs for colours and fonts.
#pragma once

#include <windows.h>
#include <optional>

// Nothing when the user cancels. The sixteen colours that the user mixed stay until the program's end.
std::optional<COLORREF> ChooseColorFrom(HWND owner, COLORREF start);

struct ChosenFont
{
    LOGFONTW font{};
    COLORREF color = 0;
    int tenthPoints = 0;
};
// Only fonts with outlines are offered: GDI+ draws no others.
std::optional<ChosenFont> ChooseFontFrom(HWND owner, const ChosenFont& start);
