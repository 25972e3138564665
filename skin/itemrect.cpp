/*
 * Converts a control's screen rectangle to its dialog's client coordinates.
 */
#include "skin/itemrect.h"

CRect ItemRect(const CWnd& dialog, int id)
{
    CRect rect;
    GetWindowRect(dialog.Item(id), &rect);
    MapWindowPoints(nullptr, dialog, reinterpret_cast<POINT*>(&rect), 2);
    return rect;
}
