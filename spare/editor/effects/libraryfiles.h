// Loads custom masks, motions, caption styles and patterns from text files in any folder.
#pragma once

#include "editor/effects/frames/effectlibrary.h"
#include "editor/effects/overlays/captionstylelibrary.h"
#include "editor/effects/overlays/masklibrary.h"
#include "editor/effects/overlays/motionpresetlibrary.h"

// The pictures are in the folder of the file.
MaskLibrary LoadMaskFile(const CString& path);
// The thumbnails are in the subfolder "Motion".
MotionPresetLibrary LoadMotionFile(const CString& path);
CaptionStyleLibrary LoadCaptionStyleFile(const CString& path);
// Each line contains a title and the name of a picture in the folder.
std::vector<EffectPattern> LoadPatternList(const CString& path, const CString& folder);
