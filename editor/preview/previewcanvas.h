// Lies over the player bar's stage while the film does not run, and lets the user select, move and size the
// overlays in the picture. Its handles are on the project's selection, and each drag is a step for Undo.
#pragma once

#include "editor/preview/playercontrolbar.h"
#include "skin/windows/canvasdialog.h"

class PreviewCanvas : public CanvasDialog
{
public:
    // The function says which kind the user is working on: clips, captions, callouts or effect entries.
    PreviewCanvas(TimelineProject& project, PlayerControlBar& bar, std::function<ElementKind()> editedKind);
    ~PreviewCanvas() override;

private:
    // The canvas's own copy: the project's records may move at any time.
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

    TimelineProject& project;
    PlayerControlBar& bar;
    const std::function<ElementKind()> editedKind;
    std::vector<Overlay> overlays;
    int64_t collectedMs = 0;
    std::optional<Held> held; // once the drag has moved it
    bool changing = false;    // the project's notices are of this canvas's own change
};
