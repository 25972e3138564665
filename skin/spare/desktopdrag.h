// A picture that follows the mouse over the whole screen, one at a time. Points are those of the screen.
#pragma once

#include "framework/controls.h"

using CImageList = Owner<HIMAGELIST, ImageList_Destroy>;

// Drags the first of the images; the source's parent gets the mouse. Returns the window that had it.
HWND BeginDesktopDrag(HWND source, CImageList images, CPoint point);
void MoveDesktopDrag(CPoint point);
// Whether it ended over a list.
bool EndDesktopDrag(CPoint point);
void CancelDesktopDrag();
bool IsDesktopDragging();
