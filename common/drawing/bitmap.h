// Draws and copies bitmaps with plain GDI. Drawing a null bitmap does nothing, and an empty rectangle results
// in a null bitmap.
#pragma once

#include "framework/geometry.h"
#include "framework/handles.h"

CSize BitmapSize(HBITMAP bitmap);

// Draws the upper left part of the bitmap without scaling. A width or height of 0 stands for that of the
// bitmap, and a negative right or bottom edge for both. Returns the rectangle that was covered.
CRect DrawBitmapAt(HBITMAP bitmap, HDC dc, const RECT& rect);

// Copies what the device context shows, as a compatible bitmap or as a DIB section of 24 bits.
CBitmap CopyDCRectToBitmap(HDC dc, const RECT& rect, bool dibSection = false);

// Gives the bitmap to the clipboard. Returns false if another program holds the clipboard.
bool CopyBitmapToClipboard(CBitmap bitmap);

// Only tests and unused code call this.

// Does the same as DrawBitmapAt, but scales the whole bitmap to the rectangle.
CRect DrawBitmapStretched(HBITMAP bitmap, HDC dc, const RECT& rect);
