// The data files that the drawing code uses. Load them once; after that, any thread can read them. If a file
// is missing, its list is empty and effects that need it aren't drawn.
#pragma once

#include "editor/effects/frames/effectlibrary.h"
#include "editor/effects/overlays/captionstylelibrary.h"
#include "editor/effects/overlays/masklibrary.h"
#include "editor/effects/overlays/motionpresetlibrary.h"

struct CalloutShape : LibraryEntry
{
    CString path; // for DrawShapePath
};
// The keys of callouts that consist only of a text or only of a picture.
constexpr std::string_view textCalloutKey = "8E9DD123_5DE4_4116_B854_BF0950FD0026";
constexpr std::string_view pictureCalloutKey = "8E9DD123_5DE4_4116_B854_BF0950FD0028";

struct DrawingLibraries
{
    // Needs GDI+ and takes a moment, because it reads the patterns and masks, but no thumbnails.
    void Load(const CString& programFolder);

    EffectLibrary effects;
    MaskLibrary masks;
    MotionPresetLibrary motions, captionMotions;
    CaptionStyleLibrary captionStyles;
    std::vector<CalloutShape> calloutShapes;
    std::vector<LibraryEntry> transitions; // The code of a transition is its index plus 1.
};
