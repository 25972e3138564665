// Reads the pictures of cursors and icons.
#pragma once

#include <optional>

#include "framework/geometry.h"
#include "framework/handles.h"

// Returns the hand cursor that marks links. It belongs to Windows, so don't destroy it.
inline HCURSOR LoadHandCursor()
{
    return LoadCursorW(nullptr, IDC_HAND);
}

// Holds the two bitmaps of a cursor. Where the mask is white the background stays; the colour is then added.
// A cursor without colour has a mask of double height, whose lower half inverts the background.
struct CursorImage
{
    CPoint hotSpot;
    CBitmap mask;
    CBitmap color;

    CSize Size() const;
};

// Returns nothing for a null handle, and for a cursor that its program doesn't let others read.
std::optional<CursorImage> ReadCursorImage(HICON icon);
