#include "spare/skin/tippedslider.h"

namespace {
constexpr int DelayMs = 100;
}

bool TippedSlider::CreateTip()
{
    if (!tip.CreateFor(*this)) return false;
    for (const HWND part : {HWND(*this), GetWindow(*this, GW_CHILD)}) {
        TOOLINFOW tool{};
        tool.cbSize = sizeof tool;
        tool.uFlags = TTF_IDISHWND;
        tool.hwnd = GetParent(*this);
        tool.uId = UINT_PTR(part);
        tool.lpszText = LPSTR_TEXTCALLBACKW;
        tip.Send(TTM_ADDTOOLW, 0, LPARAM(&tool));
    }
    tip.Send(TTM_SETDELAYTIME, TTDT_AUTOMATIC, DelayMs);
    return true;
}

// The thumb passes its mouse messages on to the slider. With TTF_SUBCLASS, the tooltip would see both, take
// the mouse for being on two controls in turn, and never appear.
bool TippedSlider::PreTranslateMessage(MSG& message)
{
    if (tip.Exists()) tip.Send(TTM_RELAYEVENT, 0, LPARAM(&message));
    return SkinSlider::PreTranslateMessage(message);
}
