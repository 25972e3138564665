// Covers the picture while the project is not playing, and lets the user select, move and resize items in it.
// The handles are on the project's selection, and each drag is one undo step.
#pragma once

#include "editor/preview/playercontrolbar.h"
#include "skin/windows/canvasdialog.h"

class PreviewCanvas : public CanvasDialog
{
public:
    // The function returns the kind of items that can be edited: clips, captions, callouts or effects.
    PreviewCanvas(TimelineProject& project, PlayerControlBar& bar, std::function<ElementKind()> editedKind);
    ~PreviewCanvas() override;

    // Only tests and unused code call this.

    // Selects the callout and goes to its start. Does nothing if it doesn't exist.
    void SelectCallout(int callout);

private:
    // A copy for the canvas, because the records of the project can move in memory.
    struct Overlay
    {
        Element element;
        Gdiplus::RectF place;
        int angle = 0;
    };
    struct Held
    {
        ProjectContent before;
        Element element;
        FloatRect place;
    };

    bool OnInitDialog() override;
    void OnDestroy();
    void FollowStage();
    void CollectOverlays();
    void OnProjectChanged();
    void PaintPicture(const CDC& dc) override { bar.PaintStage(dc); }

    bool PreTranslateMessage(MSG& message) override;
    void OnCanvasLButtonDown(UINT keys, CPoint point) override;
    void OnDrag(const Gdiplus::RectF& region) override;
    void OnDragEnd(bool finished) override;
    Gdiplus::SizeF SmallestStep() const override;

    TimelineProject& project;
    PlayerControlBar& bar;
    const std::function<ElementKind()> editedKind;
    std::vector<Overlay> overlays;
    int64_t collectedMs = 0;
    std::optional<Held> held; // set after the first movement of a drag
    bool changing = false;    // while this canvas changes the project, to ignore its notifications
};
