// Pictures of the screen.
#pragma once

#include "framework/geometry.h"
#include "framework/handles.h"
#include "framework/text.h"

// Around all monitors.
CRect VirtualScreenRect();

// The part of the rectangle that lies on the screen; null when there is none.
CBitmap CaptureScreenRect(const RECT& rect, bool drawCursor = false);
// The part of a bitmap that lies under the rectangle on the screen; the clipboard gets it too. Without
// toClipboard the screen itself.
CBitmap GrabRectBitmap(HBITMAP bitmap, const RECT& rect, bool toClipboard);

// The upper left part of the screen as a .bmp file. False when the file was not written.
bool CaptureScreenToBmpFile(int width, int height, std::string_view path);
