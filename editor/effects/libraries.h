// All that the drawing takes from the product's data files. It is loaded once and then only read, by any
// thread. Unloaded, or where a file is missing, a list is empty and what would need it is not drawn.
#pragma once

#include "editor/effects/frames/effectlibrary.h"
#include "editor/effects/overlays/captionstylelibrary.h"
#include "editor/effects/overlays/masklibrary.h"
#include "editor/effects/overlays/motionpresetlibrary.h"

struct CalloutShape : LibraryEntry
{
    CString path; // for DrawShapePath
};
// The shapes of a callout that is only a text, and only a picture.
constexpr std::string_view textCalloutKey = "8E9DD123_5DE4_4116_B854_BF0950FD0026";
constexpr std::string_view pictureCalloutKey = "8E9DD123_5DE4_4116_B854_BF0950FD0028";

struct DrawingLibraries
{
    // Needs GDI+ and takes a moment: it reads the patterns and masks, but no thumbnail.
    void Load(const CString& programFolder);

    EffectLibrary effects;
    MaskLibrary masks;
    MotionPresetLibrary motions, captionMotions;
    CaptionStyleLibrary captionStyles;
    std::vector<CalloutShape> calloutShapes;
    std::vector<LibraryEntry> transitions; // the code of entry n is n + 1
};
