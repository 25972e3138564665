// The entries of a library with their titles and thumbnails, which are read when they are first seen.
#pragma once

#include "editor/effects/libraryentry.h"
#include "skin/lists/pageditemgrid.h"

class LibraryGrid : public PagedItemGrid
{
public:
    LibraryGrid();

    template<class Entry>
    void Fill(const std::vector<Entry>& library)
    {
        entries.assign(library.begin(), library.end());
        thumbnails.clear();
        SetItemCount(int(entries.size()));
    }
    // Moves there, with as many cells as have room.
    void Place(const CRect& rect);

    // An unknown key is that of the first entry, which stands for none; its own key is kept as an empty one.
    void SelectKey(std::string_view key) { Select(std::max(0, IndexOfKey(entries, key))); }
    CString SelectedKey() const { return selected > 0 ? entries[selected].key : CString(); }

    std::function<void()> onSelected; // by the user, and not an empty cell

private:
    void OnSelected() override;
    Gdiplus::Image* Thumbnail(int item);

    std::vector<LibraryEntry> entries;
    std::map<int, ImagePtr> thumbnails;
};
