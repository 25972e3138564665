// Shows the shapes of callouts. A click or Enter selects one and closes the dialog.
#pragma once

#include "editor/effects/libraries.h"
#include "skin/lists/pageditemgrid.h"
#include "skin/skindialog.h"

class PathPreviewDialog : public SkinDialog
{
public:
    PathPreviewDialog(HWND parent, const std::vector<CalloutShape>& shapes, int current);

    int Chosen() const { return grid.Selected(); }

private:
    bool OnInitDialog() override;
    void OnOK() override;

    const std::vector<CalloutShape>& shapes;
    std::vector<ImagePtr> pictures;
    PagedItemGrid grid;
};
