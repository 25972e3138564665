// Loads the masks that the lists of masks name.
#pragma once

#include "editor/effects/overlays/masklibrary.h"
#include "editor/effects/pixels/picturefiles.h"

// The folder ends with its slash. The key is the name of the mask's files there.
inline Mask LoadMask(const CString& folder, const CString& key, const CString& title)
{
    const CString stem = folder + key;
    return {{title, key, stem + "Thumb.dat"}, LoadPicture(stem + ".dat")};
}
