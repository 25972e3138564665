// Bitmaps laid over a surface: dimmed, faded or without one of their colours.
#pragma once

#include <windows.h>

// From black at level 0 to the picture itself at 255, in the top left corner.
void DrawBitmapDimmed(HDC dc, HBITMAP bitmap, int level);

// Both take as many pauses as there are steps of the level, which runs from 0 to 255 or back. The thread
// waits for that long: call them from one that has no window.
void FadeBitmap(HDC dc, HBITMAP bitmap, bool fadeIn, int pauseMilliseconds, float step);
// Lets what lay there shine through instead of darkening the picture.
void FadeBitmapAlpha(HDC dc, HBITMAP bitmap, bool fadeIn, int pauseMilliseconds, float step);

// Leaves out the pixels of the key colour.
bool BlitWithColorKey(HDC target, const RECT& targetRect, HDC source, const RECT& sourceRect, COLORREF key);
