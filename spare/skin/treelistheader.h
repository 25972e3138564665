// A column header with pictures beside its captions. It can fit its columns to the width of the parent.
#pragma once

#include <map>

#include "skin/lists/skinheaderctrl.h"

class TreeListHeader : public SkinHeaderCtrl
{
public:
    TreeListHeader();

    // The pictures belong to the owner. Returns the previous list.
    HIMAGELIST SetImageList(HIMAGELIST images);
    void SetColumnImage(int column, int image);
    int GetColumnImage(int column) const; // -1 if it has none

    bool fitToParent = false;
    // Resizes all columns by the same amount until they fill the parent. One column can be left out, and some
    // space can be reserved for it.
    void FitColumns(int leftOut = -1, int reserved = 0);

private:
    void OnLButtonDown(UINT, CPoint point);
    LRESULT OnCaptureChanged(WPARAM, LPARAM);
    CRect DrawBesideCaption(const CDC& dc, int column, const CRect& place) const override;

    HIMAGELIST imageList = nullptr;
    std::map<int, int> columnImages;
    int pressed = -1; // Its caption is moved like that of a button.
};
