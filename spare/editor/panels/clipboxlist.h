// Shows the clip box as a list of names and types instead of the grid. The commands of the page apply to the
// selected row.
#pragma once

#include "editor/project/timelineproject.h"
#include "skin/lists/pageditemgrid.h"
#include "skin/lists/skinlistctrl.h"
#include "skin/skindialog.h"

class ClipboxList : public SkinDialog
{
public:
    ClipboxList(const TimelineProject& project, PagedItemGrid& grid);

    void Refill(); // call it when the clips have changed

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
