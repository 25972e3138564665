#pragma once

#include "framework/wnd.h"

// Moves a dialog away from the preview, which shows its settings immediately: over the task pane or, if that
// is too narrow, over the timeline.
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
