// Shows the entries of a library with their titles and thumbnails, which are loaded when they become visible.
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
    // Moves the grid there and shows as many cells as fit.
    void Place(const CRect& rect);

    // An unknown key selects the first entry, which means "none" and is stored as an empty key.
    void SelectKey(std::string_view key) { Select(std::max(0, IndexOfKey(entries, key))); }
    CString SelectedKey() const { return selected > 0 ? entries[selected].key : CString(); }

    std::function<void()> onSelected; // called when the user selects an entry

private:
    void OnSelected() override;
    Gdiplus::Image* Thumbnail(int item);

    std::vector<LibraryEntry> entries;
    std::map<int, ImagePtr> thumbnails;
};
