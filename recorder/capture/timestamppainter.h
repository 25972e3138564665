// Draws the date and the time on the frames.
#pragma once

#include "framework/font.h"
#include "recfile/overlays/dibcanvas.h"
#include "recorder/settings/recordersettings.h"

class TimeStampPainter
{
public:
    explicit TimeStampPainter(const TimeStampStyle& style)
        : style(style), font(CreateFontIndirectW(&style.font))
    {
    }

    void Draw(const DibCanvas& picture) const;

private:
    const TimeStampStyle style;
    const CFont font;
};
