// Paints the tracks: their headers, their clips, and the blocks of captions, callouts and other records.
#pragma once

#include "editor/project/itempictures.h"
#include "editor/timeline/timelinescene.h"

class RowPainter
{
public:
    // The function is called on a worker thread when a thumbnail is ready, even if this object no longer
    // exists.
    explicit RowPainter(std::function<void()> pictureReady) : pictureReady(std::move(pictureReady))
    {
        ForgetPictures();
    }

    void DrawRows(const CDC& dc, const TimelineScene& scene);
    // Call it for another project, because the same paths may refer to other files.
    void ForgetPictures() { thumbnails = MakeBackground<ItemThumbnails>(pictureReady); }
    // Call it before all rows are painted again.
    void ForgetRequests() { thumbnails->ForgetRequests(); }

private:
    void DrawHeader(const CDC& dc, const TimelineScene& scene, int track);
    void DrawHeaderIcon(const CDC& dc, int picture, const CRect& rect, COLORREF ground);
    void DrawRow(const CDC& dc, const TimelineScene& scene, int track);
    void DrawElement(const CDC& dc, const TimelineScene& scene, const Element& element, int track);
    // Returns the remaining space for the name.
    CRect DrawThumbnail(const CDC& dc, const TimelineItem& item, CRect inside);

    const std::function<void()> pictureReady;
    BackgroundPtr<ItemThumbnails> thumbnails;
    // A cache, because scaling is slow. The keys are picture, size and background colour.
    std::map<std::tuple<int, int, COLORREF>, CBitmap> icons;
};
