#include "spare/editor/panels/clipboxlist.h"

#include "common/files/paths.h"
#include "editor/panels/mediafiles.h"
#include "spare/editor/panels/resource.h"
#include "editor/resource.h"
#include "framework/resources.h"
#include "skin/skinhost.h"

ClipboxList::ClipboxList(const TimelineProject& project, PagedItemGrid& grid)
    : SkinDialog(IDD_CLIP_LIST), project(project), grid(grid)
{
    noCaption = true;
    Control(IDC_CLIP_LIST, list);
    OnNotify(IDC_CLIP_LIST, NM_CLICK, &ClipboxList::SelectClip);
    OnNotify(IDC_CLIP_LIST, NM_DBLCLK, &ClipboxList::OpenClip);
    OnNotify(IDC_CLIP_LIST, NM_RCLICK, &ClipboxList::ShowClipMenu);
    OnMessage(UWM_LIST_KEY_SELECT, &ClipboxList::SelectClip);
}

bool ClipboxList::OnInitDialog()
{
    SkinDialog::OnInitDialog();
    grid.Show(false);
    Move(grid.RectInParent());
    CRect rect = ClientRect();
    rect.right -= Scale(SkinScrollBar::BarSize);
    list.Move(rect);
    list.Send(LVM_SETEXTENDEDLISTVIEWSTYLE, 0, LVS_EX_GRIDLINES | LVS_EX_FULLROWSELECT);
    list.AddColumn(LoadText(IDS_COLUMN_NAME), Scale(350));
    list.AddColumn(LoadText(IDS_COLUMN_TYPE), Scale(200));
    list.CreateScrollBars();
    list.ShowWithVerticalBar();
    Refill();
    return true;
}

void ClipboxList::OnPaint(const CDC& dc)
{
    SkinHost::Get().FillSkinBackground(*this, dc);
    list.PaintHeaderStrip(dc);
}

void ClipboxList::Refill()
{
    list.Send(LVM_DELETEALLITEMS);
    for (const ClipboxRecord& clip : project.ClipBox())
        list.AddRow({GetFileNameOfPath(clip.path), MediaTypeName(clip.path)});
    SelectClip();
}

void ClipboxList::OpenClip()
{
    SelectClip();
    if (list.Selected() >= 0) grid.onDoubleClick();
}

void ClipboxList::ShowClipMenu()
{
    SelectClip();
    if (list.Selected() < 0) return;
    GetCursorPos(&grid.clickPoint);
    ScreenToClient(grid, &grid.clickPoint);
    grid.onRightClick();
}
