#pragma once

#include "framework/wnd.h"

// For a dialog whose settings show at once in the preview: it goes to the left edge of the window that it
// belongs to, over the task pane.
inline void PlaceBesidePreview(CWnd& dialog)
{
    const HWND top = GetAncestor(dialog, GA_ROOTOWNER);
    CRect owner;
    if (top == dialog || !GetWindowRect(top, &owner)) return;
    const CSize size = dialog.WindowRect().Size();
    const int above = std::clamp(owner.Height() - int(size.cy), 0, dialog.Scale(52));
    dialog.Move(CRect(owner.TopLeft() + CPoint(dialog.Scale(12), above), size));
}
