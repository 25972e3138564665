#include "editor/dialogs/pictures/pictureviewpanel.h"

#include <cmath>

#include "common/drawing/fitting.h"
#include "editor/dialogs/pictures/resource.h"
#include "editor/effects/pixels/bitmaps.h"
#include "editor/effects/pixels/scaling.h"
#include "skin/skinhost.h"

namespace {

constexpr int TitleHeight = 24, HandleRoom = 6;
constexpr UINT_PTR IdleTimer = 1;
constexpr UINT IdleMs = 3000;
constexpr float SmallestSide = 2, Unmoved = 0.05f; // percent

// One dimension of the rectangle, in percent.
struct Stretch
{
    bool IsAsLongAs(const Stretch& other) const { return std::abs(length - other.length) < Unmoved; }

    // Limits the sides to the picture. If the rectangle was only moved, it keeps its size.
    Stretch Inside(const Stretch& before) const
    {
        const float kept =
            IsAsLongAs(before) ? length : std::min(start + length, 100.f) - std::max(start, 0.f);
        return Stretch{start, std::clamp(kept, SmallestSide, 100.f)}.PushedIn();
    }
    // Sets the length by moving the dragged end, or both ends if neither was dragged.
    Stretch WithLength(float wanted, const Stretch& before) const
    {
        const float part = IsAsLongAs(before) ? 0.5f : std::abs(start - before.start) < Unmoved ? 0 : 1;
        return Stretch{start + (length - wanted) * part, wanted}.PushedIn();
    }
    Stretch PushedIn() const { return {std::clamp(start, 0.f, 100 - length), length}; }

    float start, length;
};

CStringArray FilesShownAt(const ProjectContent& content, int64_t ms)
{
    CStringArray files;
    for (const Track& track : content.sequence.tracks)
        if (const TimelineItem* clip = track.trackType == TrackType::Video ? track.FindItemAt(ms) : nullptr)
            files.push_back(clip->sourcePath);
    return files;
}

} // namespace

PictureViewPanel::PictureViewPanel(const DrawingLibraries& libraries)
    : CanvasDialog(IDD_PICTURE_VIEW),
      stills(libraries, [this, post = Poster()](StillRequest request, SharedImage made, auto) {
          post([=, this] { OnFrame(request, made); });
      })
{
    OnMessage(WM_SIZE, &PictureViewPanel::OnSize);
    OnMessage(WM_TIMER, &PictureViewPanel::CloseSources);
}

void PictureViewPanel::ShowFrame(ProjectContent content, int64_t ms)
{
    if (wanted.content && *wanted.content == content && wanted.ms == ms) return;
    // Over another clip's picture, the user would put the rectangle in a wrong place.
    if (wanted.content && FilesShownAt(*wanted.content, wanted.ms) != FilesShownAt(content, ms))
        frame = nullptr;
    wanted = {std::make_shared<const ProjectContent>(std::move(content)), ms};
    OnSize();
}

void PictureViewPanel::SetTitle(const CString& newTitle)
{
    const bool movesPicture = title.empty() != newTitle.empty();
    title = newTitle;
    movesPicture ? OnSize() : Redraw();
}

void PictureViewPanel::OnSize()
{
    if (!wanted.content) return Redraw();
    CRect room = ClientRect();
    if (!title.empty()) {
        room = room.Shrunk(Scale(HandleRoom));
        room.top += Scale(TitleHeight);
    }
    const CRect fitted = FitInto(FrameSizeOf(wanted.content->sequence), room);
    frameRect = fitted.Moved(0, room.top - fitted.top);
    Redraw();
    if (frameRect.IsEmpty()) return;
    wanted.size = frameRect.Size();
    KillTimer(*this, IdleTimer);
    stills.Request(wanted);
}

void PictureViewPanel::OnFrame(const StillRequest& request, SharedImage made)
{
    if (FilesShownAt(*request.content, request.ms) != FilesShownAt(*wanted.content, wanted.ms)) return;
    frame = std::move(made);
    Redraw();
    if (request == wanted) SetTimer(*this, IdleTimer, IdleMs, nullptr);
}

// The page exists as long as the editor and should not keep files and decoders open.
void PictureViewPanel::CloseSources()
{
    KillTimer(*this, IdleTimer);
    stills.CloseSources();
}

void PictureViewPanel::ShowRect(const FloatRect& rect)
{
    shown = rect.IsEmpty() ? FloatRect{0, 0, 100, 100} : rect;
    region = {shown.x, shown.y, shown.width, shown.height};
    regions = {&region};
    Invalidate();
}

FloatRect PictureViewPanel::TakeRect()
{
    const Stretch oldX{shown.x, shown.width}, oldY{shown.y, shown.height};
    Stretch x = Stretch{region.X, region.Width}.Inside(oldX),
            y = Stretch{region.Y, region.Height}.Inside(oldY);
    if (keepShape && !(x.IsAsLongAs(oldX) && y.IsAsLongAs(oldY))) {
        const bool widthLeads = std::abs(x.length - oldX.length) >= std::abs(y.length - oldY.length);
        const float side = widthLeads ? x.length : y.length;
        x = x.WithLength(side, oldX);
        y = y.WithLength(side, oldY);
    }
    ShowRect({x.start, y.start, x.length, y.length});
    return shown;
}

void PictureViewPanel::PaintPicture(const CDC& dc)
{
    const SkinLook& look = SkinHost::Get().Look();
    const CRect client = ClientRect();
    dc.FillSolidRect(client, onPanel ? look.panelColor : look.dialogColor);
    SetBkMode(dc, TRANSPARENT);
    SetTextColor(dc, look.staticTextColor);
    // Over a narrow picture, the title may start further left.
    const int titleLeft = std::clamp<int>(client.right - dc.TextSize(title).cx, 0, frameRect.left);
    dc.DrawText(title, CRect(titleLeft, 0, client.right, Scale(TitleHeight)),
                DT_VCENTER | DT_SINGLELINE | DT_END_ELLIPSIS | DT_NOPREFIX);
    if (frameRect.IsEmpty()) return;
    dc.FillSolidRect(frameRect, RGB(0, 0, 0));
    if (frame)
        ShowImage(dc, frameRect.left, frameRect.top, Scaled(*frame, frameRect.Width(), frameRect.Height()));
}
