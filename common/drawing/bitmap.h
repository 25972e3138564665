// Drawing, cutting and comparing of bitmaps with plain GDI. A missing bitmap is drawn as nothing, and an
// empty rectangle gives no bitmap.
#pragma once

#include "framework/geometry.h"
#include "framework/handles.h"

CSize BitmapSize(HBITMAP bitmap);

// The first draws the bitmap's upper left part at its own size, the second the whole bitmap in the
// rectangle's size. A width or height of 0 is the bitmap's own one; a right or bottom edge below 0 makes both
// its own. Returns the rectangle completed that way.
CRect DrawBitmapAt(HBITMAP bitmap, HDC dc, const RECT& rect);
CRect DrawBitmapStretched(HBITMAP bitmap, HDC dc, const RECT& rect);

// What the device context shows there: as a bitmap of its own kind or as a DIB section of 24 bits.
CBitmap CopyDCRectToBitmap(HDC dc, const RECT& rect, bool dibSection = false);
// Begins inside the bitmap; what the rectangle holds beyond it is black.
CBitmap CropBitmap(HBITMAP bitmap, const RECT& rect);

// Whether the sizes or any colour differ. True also for a bitmap that is selected into a device context and
// cannot be read.
bool BitmapsDiffer(HBITMAP first, HBITMAP second);

// The clipboard takes the bitmap over. False when another program holds the clipboard.
bool CopyBitmapToClipboard(CBitmap bitmap);
