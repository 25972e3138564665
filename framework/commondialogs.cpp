#include "framework/commondialogs.h"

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

std::optional<ChosenFont> ChooseFontFrom(HWND owner, const ChosenFont& start)
{
    ChosenFont chosen = start;
    CHOOSEFONTW choice{sizeof choice};
    choice.hwndOwner = owner;
    choice.lpLogFont = &chosen.font;
    choice.rgbColors = start.color;
    choice.Flags = CF_SCREENFONTS | CF_EFFECTS | CF_NOVERTFONTS | CF_TTONLY |
                   (start.font.lfFaceName[0] ? CF_INITTOLOGFONTSTRUCT : 0);
    if (!ChooseFontW(&choice)) return {};
    chosen.color = choice.rgbColors;
    chosen.tenthPoints = choice.iPointSize;
    return chosen;
}
