// Further functions that compare, save and draw bitmaps, icons and pictures of the screen.
#pragma once

#include "common/drawing/bmpfile.h"
#include "common/drawing/cursor.h"

// Returns whether the sizes or any colours differ. It also returns true if a bitmap can't be read because it
// is selected into a device context.
bool BitmapsDiffer(HBITMAP first, HBITMAP second);
// Returns the part of the bitmap inside the rectangle. Whatever lies outside the bitmap is black.
CBitmap CropBitmap(HBITMAP bitmap, const RECT& rect);
// With toClipboard, returns the part of the bitmap that lies in the rectangle, and also copies it to the
// clipboard. Otherwise captures the rectangle from the screen.
CBitmap GrabRectBitmap(HBITMAP bitmap, const RECT& rect, bool toClipboard);

// The corner is the top left corner of the picture: the pointer's position minus the hot spot.
void DrawCursorImage(HDC dc, CPoint corner, const CursorImage& image);
// Return the icon on white, and its mask, which is white where it is transparent. Both may return null.
CBitmap IconToBitmap(HICON icon);
CBitmap IconMaskToBitmap(HICON icon);

// Returns how many bytes the bitmap's rows take at the depth of DisplayDibDepth.
size_t GetDibImageSize(HBITMAP bitmap);
// Returns the bytes of a whole .bmp file. The icon is drawn on white.
CString IconToBmpBytes(HICON icon);
[[nodiscard]] bool SaveBitmapToBmpFile(HBITMAP bitmap, std::string_view path,
                                       int bitsPerPixel = DisplayDibDepth());
// Both append to what the file already holds. A record is a .bmp file that follows its length of 32 bits; the
// length includes itself.
[[nodiscard]] bool AppendBitmapAsBmp(HBITMAP bitmap, std::string_view path);
[[nodiscard]] bool AppendBitmapRecord(std::string_view path, HBITMAP bitmap);
// Writes the upper left part of the screen as a .bmp file. Returns false if the file was not written.
bool CaptureScreenToBmpFile(int width, int height, std::string_view path);
