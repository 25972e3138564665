// The text and the picture that lie over a recording, as the settings dialogs store them. Places and sizes
// have the unit of the program that wrote them: pixels of the editor, tenths of a percent of the recorder.
#pragma once

#include <windows.h>

#include "framework/text.h"

struct CaptionOverlaySettings
{
    bool showText = false;
    int textX = 0, textY = 0, textWidth = 0, textHeight = 0;
    LOGFONTW font{};
    COLORREF fontColor = 0, backgroundColor = 0;
    bool fillBackground = false; // the reader leaves it as it is
    CString text;

    bool showImage = false;
    int imageX = 0, imageY = 0;
    int changeInterval = 0; // seconds
    int transparency = 0;   // from 0 to 100, which is not seen at all
    COLORREF transparentColor = 0;
    CString imageFile;
};

// What the file does not name is 0 or empty afterwards; the font and the picture's file stay as they were.
void ReadCaptionOverlaySettings(std::string_view path, CaptionOverlaySettings& settings);
