// The text and the picture over a recording, as settings dialogs store them. The unit of positions and sizes
// is a pixel in the editor, and a tenth of a percent in the recorder.
#pragma once

#include <windows.h>

#include "framework/text.h"

struct CaptionOverlaySettings
{
    bool showText = false;
    int textX = 0, textY = 0, textWidth = 0, textHeight = 0;
    LOGFONTW font{};
    COLORREF fontColor = 0, backgroundColor = 0;
    bool fillBackground = false; // not set by the reader
    CString text;

    bool showImage = false;
    int imageX = 0, imageY = 0;
    int imageWidth = 0, imageHeight = 0; // 0: follows from the other one; both 0: the picture's own size
    int changeInterval = 0;              // seconds
    int transparency = 0;                // percent: 100 is invisible
    COLORREF transparentColor = 0;
    CString imageFile;
};

// Values that the file lacks become 0 or empty. The font and the picture's path stay unchanged instead.
void ReadCaptionOverlaySettings(std::string_view path, CaptionOverlaySettings& settings);
