// Pictures of the primary screen.
#pragma once

#include "framework/geometry.h"
#include "framework/handles.h"
#include "framework/text.h"

// The part of the rectangle that lies on the screen; null when there is none.
CBitmap CaptureScreenRect(const RECT& rect, bool drawCursor = false);

// The upper left part of the screen as a .bmp file. False when the file was not written.
bool CaptureScreenToBmpFile(int width, int height, std::string_view path);
