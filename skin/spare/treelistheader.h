// A column header with pictures beside its captions, which can share out its parent's width.
#pragma once

#include <map>

#include "skin/lists/skinheaderctrl.h"

class TreeListHeader : public SkinHeaderCtrl
{
public:
    // The pictures belong to the owner. Returns the list that was there before.
    HIMAGELIST SetImageList(HIMAGELIST images);
    void SetColumnImage(int column, int image);
    int GetColumnImage(int column) const; // -1 without one

    bool fitToParent = false;
    // Widens or narrows the columns, all alike, until they fill the parent. One of them can be left out, with
    // the room that is kept for it.
    void FitColumns(int leftOut = -1, int reserved = 0);

private:
    CRect DrawBesideCaption(const CDC& dc, int column, const CRect& room) const override;

    HIMAGELIST imageList = nullptr;
    std::map<int, int> columnImages;
};
