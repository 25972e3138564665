/*
 * Lays a skinned scroll bar over the native one of a field. Follow looks up where the native bar
 * is; if that has changed, it cuts the rectangle out of the field's window region and moves the
 * skinned bar there.
 */
#include "skin/controls/fieldbar.h"

FieldBar::FieldBar(CWnd& field) : field(field)
{
    bar.target = &field;
    bar.corner = false;
    bar.Create(GetParent(field));
    bar.ChangeStyle(0, WS_GROUP); // keeps the arrow keys from selecting the bar
    bar.Show(false);
    Follow();
}

CRect FieldBar::FindPlace() const
{
    SCROLLBARINFO info{};
    info.cbSize = sizeof info;
    // The field's own style bit counts here, so a hidden parent doesn't make the place empty.
    const bool isShown = GetWindowLongPtrW(field, GWL_STYLE) & WS_VISIBLE;
    if (!isShown || !GetScrollBarInfo(field, OBJID_VSCROLL, &info)) return {};
    if (info.rgstate[0] & (STATE_SYSTEM_INVISIBLE | STATE_SYSTEM_OFFSCREEN)) return {};
    MapWindowPoints(nullptr, GetParent(field), reinterpret_cast<POINT*>(&info.rcScrollBar), 2);
    return info.rcScrollBar;
}

void FieldBar::CutOut(CRect part) const
{
    CRect whole;
    GetWindowRect(field, &whole);
    MapWindowPoints(nullptr, GetParent(field), reinterpret_cast<POINT*>(&whole), 2);
    // A window region is relative to the top left corner of the window, including its border.
    part = part.Moved(-whole.left, -whole.top);
    CRgn rest(CreateRectRgn(0, 0, whole.Width(), whole.Height()));
    CombineRgn(rest, rest, CRgn(CreateRectRgnIndirect(&part)), RGN_DIFF);
    SetWindowRgn(field, part.IsEmpty() ? nullptr : rest.Detach(), TRUE); // now Windows owns the region
}

void FieldBar::Follow()
{
    // The calls below cause this function to be called again.
    const CRect now = FindPlace(), before = std::exchange(place, now);
    // The new place is already stored, so a nested call finds no difference and the recursion
    // ends.
    if (!(now == before)) {
        CutOut(now);
        bar.Move(now);
        bar.Show(!now.IsEmpty());
    }
    if (IsWindowEnabled(bar) != IsWindowEnabled(field)) bar.Enable(IsWindowEnabled(field));
    bar.SyncWithTarget();
}
