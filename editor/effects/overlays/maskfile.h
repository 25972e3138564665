// Loads masks.
#pragma once

#include "editor/effects/overlays/masklibrary.h"
#include "editor/effects/pixels/picturefiles.h"

// The folder must end with a backslash. The key is the name of the mask's files.
inline Mask LoadMask(const CString& folder, const CString& key, const CString& title)
{
    const CString stem = folder + key;
    return {{title, key, stem + "Thumb.dat"}, LoadPicture(stem + ".dat")};
}
