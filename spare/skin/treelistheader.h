// A column header with pictures beside its captions. It can fit its columns to the width of the parent.
#pragma once

#include <map>

#include "skin/lists/skinheaderctrl.h"

class TreeListHeader : public SkinHeaderCtrl
{
public:
    // The pictures belong to the owner. Returns the previous list.
    HIMAGELIST SetImageList(HIMAGELIST images);
    void SetColumnImage(int column, int image);
    int GetColumnImage(int column) const; // -1 if it has none

    bool fitToParent = false;
    // Resizes all columns by the same amount until they fill the parent. One column can be left out, and some
    // space can be reserved for it.
    void FitColumns(int leftOut = -1, int reserved = 0);

private:
    CRect DrawBesideCaption(const CDC& dc, int column, const CRect& room) const override;

    HIMAGELIST imageList = nullptr;
    std::map<int, int> columnImages;
};
