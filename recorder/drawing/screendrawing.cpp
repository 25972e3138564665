/*
 * Opens and closes the overlay and its toolbox together, and lets the toolbox appear only while
 * there is an overlay.
 */
#include "recorder/drawing/screendrawing.h"

#include "recorder/settings/screenarea.h"

void ScreenDrawing::Open(const CRect& area)
{
    // This replaces an overlay that is still open. A toolbox window from an earlier drawing is
    // used again.
    if (!overlay.emplace(area, style).Open() || !(toolbox.Exists() || toolbox.Create())) return Close();
    toolbox.PlaceAt(area);
    if (ExcludeFromCapture(toolbox) || toolbox.WindowRect().Common(area).IsEmpty()) ShowAboveDrawing(toolbox);
}

void ScreenDrawing::Close()
{
    toolbox.Show(false);
    overlay.reset();
}

void ScreenDrawing::ShowOrHideToolbox()
{
    if (overlay) IsWindowVisible(toolbox) ? toolbox.Show(false) : ShowAboveDrawing(toolbox);
}

void ScreenDrawing::Clear()
{
    if (overlay) overlay->Clear();
}

void ShowAboveDrawing(HWND window)
{
    SetWindowPos(window, HWND_TOPMOST, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE | SWP_NOACTIVATE | SWP_SHOWWINDOW);
}
