// Shows Windows' dialogs for colours and fonts.
#pragma once

#include <windows.h>
#include <optional>

// Returns nothing if the user cancels. The sixteen custom colours are kept until the program ends.
std::optional<COLORREF> ChooseColorFrom(HWND owner, COLORREF start);

struct ChosenFont
{
    LOGFONTW font{};
    COLORREF color = 0;
    int tenthPoints = 0;
};
// Offers only fonts with outlines, because GDI+ can't draw others.
std::optional<ChosenFont> ChooseFontFrom(HWND owner, const ChosenFont& start, bool offersColor = true);
