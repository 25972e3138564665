// Calculates the places of the main window's parts. The splitters are the gaps between them.
#pragma once

#include "framework/geometry.h"

struct PaneLayout
{
    PaneLayout(const CRect& client, int bandHeight, int splitter)
    {
        const int bandBottom = client.top + bandHeight, middle = client.Center().x;
        const int timelineTop = client.bottom - (client.bottom - bandBottom) / 3;
        band = CRect(client.left, client.top, client.right, bandBottom);
        taskPane = CRect(client.left, bandBottom, middle, timelineTop - splitter);
        playerBar = CRect(middle + splitter, bandBottom, client.right, timelineTop - splitter);
        timeline = CRect(client.left, timelineTop, client.right, client.bottom);
    }

    CRect band, taskPane, playerBar, timeline;
};
