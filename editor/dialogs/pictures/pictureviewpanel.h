// Shows a frame of a project below a title, with a rectangle that the user can move and resize. The parent
// then gets UWM_CANVAS_RECT_CHANGED and calls TakeRect.
#pragma once

#include "editor/render/frames/stillframes.h"
#include "skin/windows/canvasdialog.h"

class PictureViewPanel : public CanvasDialog
{
public:
    explicit PictureViewPanel(const DrawingLibraries& libraries);

    // Makes the picture on a worker thread. The previous one remains visible until then if it shows the same
    // files.
    void ShowFrame(ProjectContent content, int64_t ms);
    SharedImage Frame() const { return frame; }
    // Without a title, the picture fills the panel.
    void SetTitle(const CString& newTitle);

    // Takes percent of the picture. An empty rectangle stands for all of it.
    void ShowRect(const FloatRect& rect);
    // Returns the user's rectangle after moving or cropping it into the picture.
    FloatRect TakeRect();

    bool keepShape = false;   // The rectangle keeps the shape of the picture.
    bool onPanel = false;     // uses the colour of the task pane
    bool isForEffect = false; // The owner stores the rectangle in whole percentages, as effects do.

private:
    void OnSize();
    void OnFrame(const StillRequest& request, SharedImage made);
    void CloseSources();
    void PaintPicture(const CDC& dc) override;
    Gdiplus::SizeF SmallestStep() const override
    {
        return isForEffect ? Gdiplus::SizeF(1, 1) : Gdiplus::SizeF();
    }

    CString title;
    FloatRect shown;
    Gdiplus::RectF region;
    StillRequest wanted;
    SharedImage frame;
    StillFrames stills;
};
