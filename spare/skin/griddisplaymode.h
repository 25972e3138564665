// Grids whose cells arrange the picture and the caption in other ways: WithDisplayMode<PagedItemGrid>.
#pragma once

#include <type_traits>

#include "skin/lists/pageditemgrid2.h"

// Pictures have the shape 4:3, except in a filled cell. A PagedItemGrid writes captions only below the
// pictures. In a PagedItemGrid2, they cover the whole cell.
enum class DisplayMode
{
    Picture = -1,
    PictureOrCaption = 0, // the caption of an item without a picture
    PictureAboveCaption = 1,
    FilledCell = 2 // a PagedItemGrid2 writes the caption at its left edge
};

void DrawGridCell(const CDC& dc, const CRect& cell, Gdiplus::Image* picture, const CString& caption,
                  DisplayMode mode, bool dropsDown);

template<class Grid>
class WithDisplayMode : public Grid
{
public:
    DisplayMode displayMode = DisplayMode::Picture;

private:
    void DrawContent(const CDC& dc, const CRect& cell, int item) override
    {
        DrawGridCell(dc, cell, this->pictureOf ? this->pictureOf(item) : nullptr,
                     this->captionOf ? this->captionOf(item) : CString(), displayMode,
                     std::is_same_v<Grid, PagedItemGrid2>);
    }
};
