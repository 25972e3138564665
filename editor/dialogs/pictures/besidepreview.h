#pragma once

#include "framework/wnd.h"

// For a dialog whose settings show at once in the preview, which is the upper right part of the window: it
// goes over the task pane, or where that is too narrow, down over the timeline.
inline void PlaceBesidePreview(CWnd& dialog)
{
    const HWND top = GetAncestor(dialog, GA_ROOTOWNER);
    CRect owner;
    if (top == dialog || !GetWindowRect(top, &owner)) return;
    const CSize size = dialog.WindowRect().Size();
    const int margin = dialog.Scale(12), room = std::max(0, owner.Height() - int(size.cy));
    const bool fits = size.cx + margin <= owner.Width() / 2;
    const int above = fits ? std::min(room, dialog.Scale(52)) : std::max(0, room - margin);
    dialog.Move(CRect(owner.TopLeft() + CPoint(margin, above), size));
}
