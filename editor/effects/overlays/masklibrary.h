// The masks. A clip is visible where its mask is light, and transparent where the mask is dark.
#pragma once

#include "editor/effects/libraryentry.h"
#include "editor/effects/pixels/pixelimage.h"

struct Mask : LibraryEntry
{
    SharedImage picture;
};

struct MaskLibrary
{
    // Returns null for the first mask, which means "none", and for an unknown one or one without a picture.
    SharedImage Picture(std::string_view key) const
    {
        const Mask* mask = ChosenEntry(entries, key);
        return mask ? mask->picture : nullptr;
    }

    std::vector<Mask> entries;
};
