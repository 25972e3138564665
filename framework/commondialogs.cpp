#include "framework/commondialogs.h"

#include <dlgs.h>

// Windows only offers the colour together with underlined letters, so it is hidden.
static UINT_PTR CALLBACK HideColor(HWND dialog, UINT message, WPARAM, LPARAM)
{
    constexpr int label = stc4, colors = cmb4;
    if (message == WM_INITDIALOG)
        for (const int id : {label, colors}) ShowWindow(GetDlgItem(dialog, id), SW_HIDE);
    return 0;
}

std::optional<COLORREF> ChooseColorFrom(HWND owner, COLORREF start)
{
    static COLORREF mixed[16] = {};
    CHOOSECOLORW choice{sizeof choice};
    choice.hwndOwner = owner;
    choice.rgbResult = start;
    choice.lpCustColors = mixed;
    choice.Flags = CC_RGBINIT | CC_FULLOPEN | CC_ANYCOLOR;
    if (!ChooseColorW(&choice)) return {};
    return choice.rgbResult;
}

std::optional<ChosenFont> ChooseFontFrom(HWND owner, const ChosenFont& start, bool offersColor)
{
    ChosenFont chosen = start;
    CHOOSEFONTW choice{sizeof choice};
    choice.hwndOwner = owner;
    choice.lpLogFont = &chosen.font;
    choice.rgbColors = start.color;
    choice.Flags = CF_SCREENFONTS | CF_EFFECTS | CF_NOVERTFONTS | CF_TTONLY |
                   (start.font.lfFaceName[0] ? CF_INITTOLOGFONTSTRUCT : 0) |
                   (offersColor ? 0 : CF_ENABLEHOOK);
    choice.lpfnHook = HideColor;
    if (!ChooseFontW(&choice)) return {};
    chosen.color = choice.rgbColors;
    chosen.tenthPoints = choice.iPointSize;
    return chosen;
}
