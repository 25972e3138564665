// One frame of a film under a title, and on it a rectangle that the user moves and sizes. The parent hears of
// that by UWM_CANVAS_RECT_CHANGED and then asks TakeRect.
#pragma once

#include "editor/render/frames/stillframes.h"
#include "skin/windows/canvasdialog.h"

class PictureViewPanel : public CanvasDialog
{
public:
    explicit PictureViewPanel(const DrawingLibraries& libraries);

    // A worker makes the picture; the former one stays until then.
    void ShowFrame(ProjectContent film, int64_t ms);
    SharedImage Frame() const { return frame; }
    void SetTitle(const CString& newTitle);

    // In percent of the picture; an empty one is all of it.
    void ShowRect(const FloatRect& rect);
    // What the user has made of it, moved or cut to lie inside the picture.
    FloatRect TakeRect();

    bool keepShape = false; // the rectangle gets the shape of the picture
    bool onPanel = false;   // with the colour of the task pane

private:
    void OnSize();
    void OnFrame(const StillRequest& request, SharedImage made);
    void CloseSources();
    void PaintPicture(const CDC& dc) override;

    CString title;
    FloatRect shown;
    Gdiplus::RectF region;
    StillRequest wanted;
    SharedImage frame;
    StillFrames stills;
};
