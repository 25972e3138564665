/*
 * Draws a picture beside the caption of a column, moves both while the column is pressed, and
 * scales the columns to the width of the parent. A mouse press stores the column and the loss of
 * the capture clears it; both repaint, as do changes of the pictures.
 */
#include "spare/skin/treelistheader.h"

TreeListHeader::TreeListHeader()
{
    OnMessage(WM_LBUTTONDOWN, &TreeListHeader::OnLButtonDown);
    OnMessage(WM_CAPTURECHANGED, &TreeListHeader::OnCaptureChanged);
}

void TreeListHeader::OnLButtonDown(UINT, CPoint point)
{
    HDHITTESTINFO hit{point};
    Send(HDM_HITTEST, 0, LPARAM(&hit));
    // The exact comparison leaves out the dividers, where a press resizes a column.
    if (Style() & HDS_BUTTONS && hit.flags == HHT_ONHEADER) pressed = hit.iItem;
    Invalidate();
    Default();
}

LRESULT TreeListHeader::OnCaptureChanged(WPARAM, LPARAM)
{
    pressed = -1;
    Invalidate();
    return Default();
}

HIMAGELIST TreeListHeader::SetImageList(HIMAGELIST images)
{
    Invalidate();
    return std::exchange(imageList, images);
}

void TreeListHeader::SetColumnImage(int column, int image)
{
    columnImages[column] = image;
    Invalidate();
}

int TreeListHeader::GetColumnImage(int column) const
{
    const auto found = columnImages.find(column);
    return found == columnImages.end() ? -1 : found->second;
}

void TreeListHeader::FitColumns(int leftOut, int reserved)
{
    if (!fitToParent) return;
    CRect parent;
    GetClientRect(GetParent(*this), &parent);
    const int room = parent.Width() - (leftOut == -1 ? 0 : reserved);
    int whole = 0;
    for (int i = 0; i < Count(); ++i)
        if (i != leftOut) whole += ColumnWidth(i);
    // A sum of 0 gives no proportions to scale.
    if (whole == 0 || whole == room) return;
    // Keeps the proportions: with 300 pixels of room, widths of 100 and 50 become 200 and 100.
    // Rounding can leave the sum slightly off.
    for (int i = 0; i < Count(); ++i)
        if (i != leftOut) SetColumnWidth(i, MulDiv(ColumnWidth(i), room, whole));
}

// Draws on the same side as the caption.
CRect TreeListHeader::DrawBesideCaption(const CDC& dc, int column, const CRect& place) const
{
    const CRect room = column == pressed ? place.Moved(Scale(1), Scale(2)) : place;
    const int image = GetColumnImage(column);
    int width = 0, height = 0;
    if (image == -1 || !imageList || !ImageList_GetIconSize(imageList, &width, &height)) return room;
    if (room.Width() < width) return {};
    const bool right = Alignment(column) == DT_RIGHT;
    ImageList_Draw(imageList, image, dc, right ? room.right - width : room.left, room.Center().y - height / 2,
                   ILD_TRANSPARENT);
    const int gap = width + Scale(4);
    // The picture and a gap are cut off on the side where the picture is, and the rest is for the
    // caption.
    return CRect(room.left + (right ? 0 : gap), room.top, room.right - (right ? gap : 0), room.bottom);
}
