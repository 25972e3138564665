/*
 * Creates a tooltip and registers the slider and its first child window as two tools, both of
 * which ask the slider's parent for their text.
 */
#include "spare/skin/slidertip.h"

namespace {
constexpr int DelayMs = 100;
}

SliderTip::SliderTip(const SkinSlider& slider)
{
    CreateFor(slider);
    for (const HWND part : {HWND(slider), GetWindow(slider, GW_CHILD)}) {
        TOOLINFOW tool{};
        tool.cbSize = sizeof tool;
        tool.uFlags = TTF_IDISHWND | TTF_SUBCLASS;
        tool.hwnd = GetParent(slider);
        tool.uId = UINT_PTR(part);
        tool.lpszText = LPSTR_TEXTCALLBACKW;
        Send(TTM_ADDTOOLW, 0, LPARAM(&tool));
    }
    Send(TTM_SETDELAYTIME, TTDT_AUTOMATIC, DelayMs);
}
