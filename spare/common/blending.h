// Draws bitmaps dimmed, faded or without one of their colours.
#pragma once

#include <windows.h>

// Draws the bitmap in the top left corner. Level 0 is black, and 255 shows the picture itself.
void DrawBitmapDimmed(HDC dc, HBITMAP bitmap, int level);

// Both change the level from 0 to 255 or back and pause after each step. They block the thread for that long,
// so don't call them on a thread with windows.
void FadeBitmap(HDC dc, HBITMAP bitmap, bool fadeIn, int pauseMilliseconds, float step);
// Fades between the picture and what lies below it, instead of darkening the picture.
void FadeBitmapAlpha(HDC dc, HBITMAP bitmap, bool fadeIn, int pauseMilliseconds, float step);

// Leaves out the pixels of the key colour.
bool BlitWithColorKey(HDC target, const RECT& targetRect, HDC source, const RECT& sourceRect, COLORREF key);
