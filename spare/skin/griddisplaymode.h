// Grids whose cells arrange the picture and the caption in other ways, on a background of two colours:
// WithDisplayMode<PagedItemGrid>.
#pragma once

#include <optional>
#include <type_traits>
#include <utility>

#include "skin/lists/pageditemgrid2.h"
#include "skin/painting/smooth.h"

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
    // The colours in the upper left and the lower right corner. Between them, they are blended.
    std::optional<std::pair<COLORREF, COLORREF>> background;

private:
    void DrawBackground(const CDC& dc) const override
    {
        if (!background) return Grid::DrawBackground(dc);
        const Gdiplus::Rect client = GdiplusRect(this->ClientRect());
        const Gdiplus::LinearGradientBrush brush(Gdiplus::Point(0, 0),
                                                 Gdiplus::Point(client.Width, client.Height),
                                                 Opaque(background->first), Opaque(background->second));
        Gdiplus::Graphics(dc).FillRectangle(&brush, client);
    }
    void DrawContent(const CDC& dc, const CRect& cell, int item) override
    {
        DrawGridCell(dc, cell, this->pictureOf ? this->pictureOf(item) : nullptr,
                     this->captionOf ? this->captionOf(item) : CString(), displayMode,
                     std::is_same_v<Grid, PagedItemGrid2>);
    }
};
