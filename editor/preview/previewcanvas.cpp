/*
 * Lets the user drag overlays on the paused picture and writes each drag into the project.
 * CollectOverlays copies the places out of the project and gives the base class pointers to the
 * copies. A drag then runs through OnCanvasLButtonDown, repeated calls of OnDrag and one
 * OnDragEnd. Until the end, the project holds only a preview built from the content saved in
 * `held`. FollowStage keeps the window, the picture's rectangle and the overlays in step with the
 * control bar.
 */
#include "editor/preview/previewcanvas.h"

#include "editor/preview/overlayplaces.h"
#include "editor/preview/resource.h"

PreviewCanvas::PreviewCanvas(TimelineProject& project, PlayerControlBar& bar,
                             std::function<ElementKind()> editedKind)
    : CanvasDialog(IDD_PREVIEW_CANVAS), project(project), bar(bar), editedKind(std::move(editedKind))
{
    rotationMode = true;
    OnMessage(WM_DESTROY, &PreviewCanvas::OnDestroy);
    OnMessage(UWM_PROJECT_CHANGED, &PreviewCanvas::OnProjectChanged);
    OnMessage(UWM_SELECTION_CHANGED, &PreviewCanvas::CollectOverlays);
}

PreviewCanvas::~PreviewCanvas()
{
    Destroy(); // while the members that handle its last messages exist
}

bool PreviewCanvas::OnInitDialog()
{
    CanvasDialog::OnInitDialog();
    project.RegisterView(*this);
    bar.onStageChange = [this] { FollowStage(); };
    // The callback reports only later changes, so the first layout is done here.
    FollowStage();
    return false;
}

void PreviewCanvas::OnDestroy()
{
    // The callback captures `this`, and the project refers to this view, so neither may outlive
    // the window.
    bar.onStageChange = nullptr;
    project.UnregisterView(*this);
}

void PreviewCanvas::SelectCallout(int callout)
{
    const Element element{ElementKind::Callout, callout};
    if (!project.Content().Has(element)) return;
    project.Select(element);
    project.GoToStartOf(element);
}

void PreviewCanvas::FollowStage()
{
    const bool playing = bar.IsPlaying();
    // A drag belongs to one frame and one picture rectangle. The old values must be compared here,
    // before they are overwritten below.
    if (playing || project.ShownFrameMs() != collectedMs || frameRect != bar.VideoRect()) CancelDrag();
    if (playing && GetFocus() == *this) SetFocus(bar);
    const CRect stage = bar.StageRect();
    frameRect = bar.VideoRect();
    SetWindowPos(*this, HWND_BOTTOM, 0, 0, stage.Width(), stage.Height(),
                 SWP_NOACTIVATE | (playing ? SWP_HIDEWINDOW : SWP_SHOWWINDOW));
    CollectOverlays();
    Redraw();
}

void PreviewCanvas::CollectOverlays()
{
    // The base class works through pointers into `overlays` during a drag. OnDragEnd collects them
    // again.
    if (IsDragging()) return;
    const ProjectContent& content = project.Content();
    collectedMs = project.ShownFrameMs();
    overlays.clear();
    for (const Element& element :
         MovableOverlaysAt(content, collectedMs, editedKind(), project.Selection())) {
        const FloatRect place = PlaceOfOverlay(content, collectedMs, element);
        const bool turns = element.kind == ElementKind::Callout;
        overlays.push_back({element,
                            {place.x, place.y, place.width, place.height},
                            turns ? std::max(0, content.callouts[element.index].style.rotation) : 0});
    }
    regions.clear();
    angles.clear();
    selIndex = -1;
    // A second loop, because push_back can move the elements of `overlays` and leave earlier
    // pointers dangling.
    for (Overlay& overlay : overlays) {
        if (overlay.element == project.Selection()) selIndex = int(regions.size());
        regions.push_back(&overlay.place);
        angles.push_back(&overlay.angle);
    }
    Invalidate();
}

// The dragged element may have been replaced.
void PreviewCanvas::OnProjectChanged()
{
    // `changing` is set while OnDrag previews its own movement, which must not cancel the drag.
    if (!changing) CancelDrag();
}

bool PreviewCanvas::PreTranslateMessage(MSG& message)
{
    CanvasDialog::PreTranslateMessage(message);
    // The arrow keys move the selected overlay or, if there is none, the play position.
    const WPARAM key = message.wParam;
    const bool isForOverlay = selIndex >= 0 && (key == VK_ESCAPE || (key >= VK_LEFT && key <= VK_DOWN));
    return !isForOverlay && bar.TakeKey(message);
}

void PreviewCanvas::OnCanvasLButtonDown(UINT keys, CPoint point)
{
    CanvasDialog::OnCanvasLButtonDown(keys, point);
    if (IsDragging())
        project.Select(overlays[selIndex].element);
    else
        SetFocus(bar); // Beside the overlays, the arrow keys must not move the selected one.
}

void PreviewCanvas::OnDrag(const Gdiplus::RectF& region)
{
    // Saved at the first movement, so a mere click leaves `held` empty and OnDragEnd changes
    // nothing.
    if (!held) held = {project.Content(), overlays[selIndex].element};
    held->place = {region.X, region.Y, region.Width, region.Height};
    changing = true;
    project.Preview([&](ProjectContent& content) {
        // Each movement starts from the saved content, so ten small steps give the same result as
        // one large step.
        content = held->before;
        PlaceOverlay(content, collectedMs, held->element, held->place);
    });
    changing = false;
}

Gdiplus::SizeF PreviewCanvas::SmallestStep() const
{
    const FloatPoint step = SmallestStepOf(project.Content(), collectedMs, overlays[selIndex].element);
    return {step.x, step.y};
}

void PreviewCanvas::OnDragEnd(bool finished)
{
    const std::optional<Held> ended = std::exchange(held, std::nullopt);
    if (ended && finished) {
        // Must be read before the change, because JoinTaps needs the step that preceded it.
        const uint64_t last = project.LastStep();
        project.Change([&](ProjectContent& content) {
            content = ended->before;
            PlaceOverlay(content, collectedMs, ended->element, ended->place);
        });
        if (WasTapped()) project.JoinTaps(last);
    } else if (ended) {
        project.Revert();
    }
    CollectOverlays();
}
