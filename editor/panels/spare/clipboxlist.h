// The clip box as a list of names and types in the place of its grid. The page's commands act on the selected
// row.
#pragma once

#include "editor/project/timelineproject.h"
#include "skin/lists/pageditemgrid.h"
#include "skin/lists/skinlistctrl.h"
#include "skin/skindialog.h"

class ClipboxList : public SkinDialog
{
public:
    ClipboxList(const TimelineProject& project, PagedItemGrid& grid);

    void Refill(); // the clips are others

private:
    bool OnInitDialog() override;
    void OnPaint(const CDC& dc) override;
    void SelectClip() { grid.Select(list.Selected()); }
    void OpenClip();
    void ShowClipMenu();

    const TimelineProject& project;
    PagedItemGrid& grid;
    SkinGridList list;
};
