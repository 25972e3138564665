#pragma once

#include "framework/wnd.h"

// Moves a dialog to the left edge of its owner, above the task pane, so that the preview stays visible. It is
// used if the preview shows the settings.
inline void PlaceBesidePreview(CWnd& dialog)
{
    const HWND top = GetAncestor(dialog, GA_ROOTOWNER);
    CRect owner;
    if (top == dialog || !GetWindowRect(top, &owner)) return;
    const CSize size = dialog.WindowRect().Size();
    const int above = std::clamp(owner.Height() - int(size.cy), 0, dialog.Scale(52));
    dialog.Move(CRect(owner.TopLeft() + CPoint(dialog.Scale(12), above), size));
}
