#include "spare/skin/desktopdrag.h"

namespace {
CImageList dragged;
}

HWND BeginDesktopDrag(HWND source, CImageList images, CPoint point)
{
    CancelDesktopDrag();
    if (!images) return GetCapture();
    dragged = std::move(images);
    ImageList_BeginDrag(dragged, 0, -10, -14);
    ImageList_DragEnter(GetDesktopWindow(), point.x, point.y);
    return SetCapture(GetParent(source));
}

void MoveDesktopDrag(CPoint point)
{
    if (!dragged) return;
    ImageList_DragMove(point.x, point.y);
    SetCursor(LoadCursorW(nullptr, IDC_ARROW));
}

bool EndDesktopDrag(CPoint point)
{
    if (!dragged) return false;
    CancelDesktopDrag();
    return IsClass(WindowFromPoint(point), WC_LISTVIEWW);
}

void CancelDesktopDrag()
{
    const CImageList ended = std::move(dragged); // first, since losing the capture also cancels
    if (!ended) return;
    ReleaseCapture();
    ImageList_DragLeave(GetDesktopWindow());
    ImageList_EndDrag();
}

bool IsDesktopDragging()
{
    return bool(dragged);
}
