// Shows the thumbnails of the effects that can be added.
#pragma once

#include "editor/dialogs/pictures/librarygrid.h"
#include "editor/effects/frames/effectlibrary.h"

class ThumbnailChooser : public LibraryGrid
{
public:
    void Offer(const EffectLibrary& library)
    {
        std::vector<LibraryEntry> offered;
        ids.clear();
        for (int id = 0; id < int(library.entries.size()); ++id) {
            if (!EffectLibrary::IsOffered(id)) continue;
            offered.push_back(library.entries[id]);
            ids.push_back(id);
        }
        Fill(offered);
    }
    int SelectedEffect() const { return selected < 0 ? -1 : ids[selected]; }

private:
    std::vector<int> ids; // in the order of the cells
};
