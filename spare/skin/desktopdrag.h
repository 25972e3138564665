// Shows a picture that follows the mouse across the whole screen. Only one can be dragged at a time. Points
// are in screen coordinates.
#pragma once

#include "framework/controls.h"

using CImageList = Owner<HIMAGELIST, ImageList_Destroy>;

// Drags the first image and captures the mouse for the parent of `source`. Returns the previous capture
// window.
HWND BeginDesktopDrag(HWND source, CImageList images, CPoint point);
void MoveDesktopDrag(CPoint point);
// Returns whether the drag ended over a list.
bool EndDesktopDrag(CPoint point);
void CancelDesktopDrag();
bool IsDesktopDragging();
