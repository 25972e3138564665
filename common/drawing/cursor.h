// The mouse cursor, and cursors and icons as pictures.
#pragma once

#include <optional>

#include "framework/geometry.h"
#include "framework/handles.h"

// The hand over what can be clicked. It belongs to Windows: nobody destroys it.
inline HCURSOR LoadHandCursor()
{
    return LoadCursorW(nullptr, IDC_HAND);
}

// The two bitmaps of a cursor: the mask keeps the ground where it is white, then the colour is laid over it.
// A cursor without colour has a mask of double height, whose lower half inverts the ground.
struct CursorImage
{
    CPoint hotSpot;
    CBitmap mask;
    CBitmap color;

    CSize Size() const;
};

// Nothing for a null handle and for a cursor that its program keeps to itself.
std::optional<CursorImage> ReadCursorImage(HICON icon);
// The corner is that of the picture: the pointer's position less the hot spot.
void DrawCursorImage(HDC dc, CPoint corner, const CursorImage& image);

// The icon on white, and its mask: white where it is transparent. Null where ReadCursorImage gives nothing.
CBitmap IconToBitmap(HICON icon);
CBitmap IconMaskToBitmap(HICON icon);
