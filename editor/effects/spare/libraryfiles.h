// Masks and motions from lists of the user's own, which are plain text and may lie anywhere.
#pragma once

#include "editor/effects/overlays/masklibrary.h"
#include "editor/effects/overlays/motionpresetlibrary.h"

// The pictures lie beside the list.
MaskLibrary LoadMaskFile(const CString& path);
// The thumbnails lie in the folder "Motion" beside it.
MotionPresetLibrary LoadMotionFile(const CString& path);
