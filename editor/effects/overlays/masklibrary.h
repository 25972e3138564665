// The masks: a picture shows where its mask is light, and what lies beneath it where the mask is dark.
#pragma once

#include "editor/effects/libraryentry.h"
#include "editor/effects/pixels/pixelimage.h"

struct Mask : LibraryEntry
{
    SharedImage picture;
};

struct MaskLibrary
{
    // Null for the first mask, which stands for none, and for one that is unknown or has no picture.
    SharedImage Picture(std::string_view key) const
    {
        const Mask* mask = ChosenEntry(entries, key);
        return mask ? mask->picture : nullptr;
    }

    std::vector<Mask> entries;
};
