// The cursors that a recording has met. Programs make the same one again and again, so they are told apart by
// their pictures.
#pragma once

#include <deque>

#include "framework/geometry.h"
#include "framework/handles.h"
#include "framework/text.h"

// Never changed, and at the same place as long as the list lives: other threads may read it.
struct CursorShape
{
    CIcon icon; // our own copy
    CPoint hotSpot;
    CString pixels;
};

class CursorShapes
{
public:
    CursorShapes();

    // The arrow stands in for one that cannot be read, and when a recording has no room for more.
    const CursorShape& ShapeOf(HCURSOR cursor);

private:
    const CursorShape& Learn(HCURSOR cursor);

    std::deque<CursorShape> shapes; // the arrow first
    HCURSOR lastCursor = nullptr;
    const CursorShape* lastShape;
};
