// Loads custom masks and motions from text files in any folder.
#pragma once

#include "editor/effects/overlays/masklibrary.h"
#include "editor/effects/overlays/motionpresetlibrary.h"

// The pictures are in the folder of the file.
MaskLibrary LoadMaskFile(const CString& path);
// The thumbnails are in the subfolder "Motion".
MotionPresetLibrary LoadMotionFile(const CString& path);
