// The cursors that appear in a recording. They are identified by their pictures, because programs create the
// same cursor repeatedly.
#pragma once

#include <deque>

#include "framework/geometry.h"
#include "framework/handles.h"
#include "framework/text.h"

// It never changes or moves while the list exists, so other threads can read it.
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

    // Takes the size of CopyCursorInSize. Returns the arrow for a cursor that can't be read, and if there are
    // too many.
    const CursorShape& ShapeOf(HCURSOR cursor, int size);

private:
    const CursorShape& Learn(HCURSOR cursor, int size);

    std::deque<CursorShape> shapes; // starts with the arrow
    std::pair<HCURSOR, int> lastCursor{};
    const CursorShape* lastShape;
};
