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

    // Returns the arrow for a cursor that can't be read, and if the recording has no room for more.
    const CursorShape& ShapeOf(HCURSOR cursor);

private:
    const CursorShape& Learn(HCURSOR cursor);

    std::deque<CursorShape> shapes; // starts with the arrow
    HCURSOR lastCursor = nullptr;
    const CursorShape* lastShape;
};
