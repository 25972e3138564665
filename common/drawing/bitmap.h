// Draws, cuts and compares bitmaps with plain GDI. Drawing a null bitmap does nothing, and an empty rectangle
// results in a null bitmap.
#pragma once

#include "framework/geometry.h"
#include "framework/handles.h"

CSize BitmapSize(HBITMAP bitmap);

// DrawBitmapAt draws the upper left part of the bitmap without scaling; the other function scales the whole
// bitmap to the rectangle. A width or height of 0 stands for that of the bitmap, and a negative right or
// bottom edge for both. Both functions return the rectangle that was covered.
CRect DrawBitmapAt(HBITMAP bitmap, HDC dc, const RECT& rect);
CRect DrawBitmapStretched(HBITMAP bitmap, HDC dc, const RECT& rect);

// Copies what the device context shows, as a compatible bitmap or as a DIB section of 24 bits.
CBitmap CopyDCRectToBitmap(HDC dc, const RECT& rect, bool dibSection = false);
// Returns the part of the bitmap inside the rectangle. Whatever lies outside the bitmap is black.
CBitmap CropBitmap(HBITMAP bitmap, const RECT& rect);

// Returns whether the sizes or any colours differ. It also returns true if a bitmap can't be read because it
// is selected into a device context.
bool BitmapsDiffer(HBITMAP first, HBITMAP second);

// Gives the bitmap to the clipboard. Returns false if another program holds the clipboard.
bool CopyBitmapToClipboard(CBitmap bitmap);
