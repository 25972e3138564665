#include "editor/dialogs/pictures/librarygrid.h"

#include "recfile/data/datafiles.h"

constexpr int CellWidth = 132, CellHeight = 92, PagerRoom = 30;

LibraryGrid::LibraryGrid()
{
    gap = 6;
    pictureOf = [this](int item) { return Thumbnail(item); };
    captionOf = [this](int item) { return entries[item].title; };
}

void LibraryGrid::Place(const CRect& rect)
{
    const int firstShown = page * columns * rows;
    columns = std::max(1, (rect.Width() - Scale(PagerRoom)) / Scale(CellWidth));
    rows = std::max(1, rect.Height() / Scale(CellHeight));
    page = (selected >= 0 ? selected : firstShown) / (columns * rows);
    Move(rect);
}

void LibraryGrid::OnSelected()
{
    if (selected >= 0 && onSelected) onSelected();
}

Gdiplus::Image* LibraryGrid::Thumbnail(int item)
{
    const auto [found, isNew] = thumbnails.try_emplace(item);
    if (isNew) found->second = LoadDataFileImage(entries[item].thumbnail);
    return found->second.get();
}
