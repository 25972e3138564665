/*
 * Draws a transition into the image that OnPaint copies to the window. At rest, this is the
 * midpoint of the transition. Play starts a timer whose steps let the effect change the image, and
 * after the last step and a hold the view rests again. A change of size or type ends playing,
 * while new pictures start it afresh.
 */
#include "editor/dialogs/transitions/transitionview.h"

#include "common/drawing/fitting.h"
#include "editor/effects/pixels/bitmaps.h"
#include "editor/effects/pixels/scaling.h"
#include "skin/skinhost.h"

namespace {

constexpr UINT_PTR StepTimer = 111;
constexpr UINT StepPeriod = 20;
constexpr int Duration = 10; // in hundredths

// Replaces a missing or invalid picture, so that from and to are never null.
SharedImage OrBlack(SharedImage picture)
{
    if (picture && picture->IsValid()) return picture;
    return std::make_shared<const PixelImage>(PixelImage::Filled(16, 9, opaqueBlack));
}

} // namespace

TransitionView::TransitionView() : from(OrBlack(nullptr)), to(from)
{
    OnMessage(WM_SIZE, &TransitionView::Rest);
    OnMessage(WM_TIMER, &TransitionView::Step);
    OnMessage(WM_PAINT, &TransitionView::OnPaint);
    OnMessage(WM_ERASEBKGND, &TransitionView::OnErase);
}

void TransitionView::SetPictures(SharedImage first, SharedImage second)
{
    from = OrBlack(std::move(first));
    to = OrBlack(std::move(second));
    playing ? Play() : Rest();
}

void TransitionView::SetType(int index)
{
    typeIndex = index >= 0 && index < transitionCount ? index : -1;
    Rest();
}

CRect TransitionView::PictureRect() const
{
    return FitInto({from->Width(), from->Height()}, ClientRect());
}

void TransitionView::ShowFirst()
{
    shown = PixelImage::Filled(PictureRect().Width(), PictureRect().Height(), opaqueBlack);
    DrawScaled(shown, shown.Bounds(), *from);
    Invalidate();
}

void TransitionView::Rest()
{
    KillTimer(*this, StepTimer);
    playing = false;
    ShowFirst();
    // Library indices start at 0 and the renderer's types at 1, so -1, no type, is passed as 0. 50
    // of 100 is the midpoint.
    RenderTransition(shown, shown.Bounds(), *to, typeIndex + 1, 50, 100);
}

void TransitionView::Play()
{
    if (typeIndex < 0) return;
    // ShowFirst replaces the image, so it has to come before the effect gets its target.
    ShowFirst();
    effect.SetTarget(shown, to, shown.Bounds());
    effect.SetEffect({TransitionPictureMode::Stretch, typeIndex + 1, Duration});
    playing = true;
    SetTimer(*this, StepTimer, StepPeriod, nullptr);
}

void TransitionView::Step()
{
    // Once Step returns false, the last picture stays while HoldTick returns true.
    if (playing && effect.Step())
        Invalidate();
    else if (!effect.HoldTick())
        Rest();
}

void TransitionView::OnPaint()
{
    const CPaintDC dc(*this);
    const SkinLook& look = SkinHost::Get().Look();
    // OnErase paints nothing, so the space around the picture must be filled here.
    dc.FillSolidRect(ClientRect(), onPanel ? look.panelColor : look.dialogColor);
    ShowImage(dc, PictureRect().left, PictureRect().top, shown);
}
