// Draws the date and the time on the frames.
#pragma once

#include "framework/font.h"
#include "recfile/overlays/dibcanvas.h"
#include "recorder/settings/recordersettings.h"

class TimeStampPainter
{
public:
    TimeStampPainter(const TimeStampStyle& style, CSize frame);

    void Draw(const DibCanvas& picture) const;

private:
    const TimeStampStyle style;
    const CFont font;
    const CRect box;
};
