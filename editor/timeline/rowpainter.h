// Paints the tracks: their heads, their clips and the blocks of captions, callouts and the others.
#pragma once

#include "editor/project/itempictures.h"
#include "editor/timeline/timelinescene.h"

class RowPainter
{
public:
    // A worker calls the function when a clip's picture has come.
    explicit RowPainter(std::function<void()> pictureReady) : thumbnails(std::move(pictureReady)) {}

    void DrawRows(const CDC& dc, const TimelineScene& scene);
    // The same paths may name other files by now.
    void ForgetPictures() { thumbnails.Clear(); }

private:
    void DrawHeader(const CDC& dc, const TimelineScene& scene, int track);
    void DrawHeaderIcon(const CDC& dc, int picture, const CRect& rect, COLORREF ground);
    void DrawRow(const CDC& dc, const TimelineScene& scene, int track);
    void DrawElement(const CDC& dc, const TimelineScene& scene, const Element& element, int track);
    // Returns the room that is left for the name.
    CRect DrawThumbnail(const CDC& dc, const TimelineItem& item, CRect inside);

    ItemThumbnails thumbnails;
    // Scaling is slow, so each is kept as it looks on its ground: by picture, size and colour.
    std::map<std::tuple<int, int, COLORREF>, CBitmap> icons;
};
