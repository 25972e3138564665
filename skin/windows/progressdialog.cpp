/*
 * Draws the progress of a job that other code advances through the shared JobProgress. A timer
 * repaints the window with the current percentage and closes it once the job is finished or
 * cancelled. The controls of the template serve as a ruler: Arrange sizes the window from them,
 * and FindPlaces gives the painting code its rectangles. A negative percentage means that the
 * progress is unknown, which changes the timer's speed and how the bar is drawn.
 */
#include "skin/windows/progressdialog.h"

#include "framework/font.h"
#include "skin/painting/picture.h"
#include "skin/painting/smooth.h"
#include "skin/skinhost.h"
#include "skin/windows/skinmessagebox.h"

namespace {

constexpr UINT_PTR Timer = 1;
// In milliseconds. The short period is for the moving piece, which would jump if it were drawn
// once a second.
constexpr UINT Period = 1000, MovingPeriod = 40;
constexpr int GrowX = 80, GrowY = 100; // added on each side by the large layout
constexpr int LineHeight = 22;

const auto& Look()
{
    return SkinHost::Get().Look().progressWindow;
}

} // namespace

ProgressDialog::ProgressDialog(HWND parent) : SkinDialog(Look().templateId, parent)
{
    noCaption = true;
    Control(Look().cancel, cancelButton);
    OnCommand(Look().cancel, &ProgressDialog::AskToCancel);
    OnMessage(WM_SHOWWINDOW, &ProgressDialog::OnShowWindow);
    OnMessage(WM_TIMER, &ProgressDialog::OnTimer);
}

bool ProgressDialog::OnInitDialog()
{
    SkinDialog::OnInitDialog();
    SetText(title);
    // Must be taken before Arrange changes the window. Arrange starts from this size each time, so
    // calling it again doesn't enlarge the window further.
    templateSize = ClientRect().Size();
    Arrange();
    return true;
}

void ProgressDialog::ShowProgress(bool reset, bool capture)
{
    // Comes before Show, because OnShowWindow chooses the timer's period by the percentage.
    if (reset) job->percent = 0;
    Arrange();
    Show();
    if (capture && !showCancel) SetCapture(*this); // not with Cancel, which needs the mouse
}

void ProgressDialog::Arrange()
{
    const CRect old = WindowRect();
    CSize size = templateSize;
    // Removes the space of the hidden button.
    if (!showCancel) size.cy = ControlRect(Look().bar).bottom + ControlRect(Look().message).top;
    if (bigLayout) size = {int(size.cx) + 2 * Scale(GrowX), int(size.cy) + 2 * Scale(GrowY)};
    // The centre of the window stays where it was, whatever the new size is.
    Move(CRect({old.Center().x - int(size.cx) / 2, old.Center().y - int(size.cy) / 2}, size));
    if (bigLayout) {
        // FindPlaces uses the client area, so this has to follow Move. The button ends at the
        // right end of the bar, one line below it.
        const CRect bar = FindPlaces().bar;
        const CSize button = cancelButton.WindowRect().Size();
        cancelButton.Move(CRect({int(bar.right - button.cx), int(bar.bottom) + Scale(LineHeight)}, button));
    }
    cancelButton.Show(showCancel);
    cancelButton.Enable(showCancel);
    Invalidate();
}

// The controls of the template are hidden. They only define where things are drawn.
CRect ProgressDialog::ControlRect(int id) const
{
    CRect rect;
    GetWindowRect(Item(id), &rect);
    // Converts both corners of the rectangle from screen to client coordinates.
    MapWindowPoints(nullptr, *this, reinterpret_cast<POINT*>(&rect), 2);
    return rect;
}

ProgressDialog::Places ProgressDialog::FindPlaces() const
{
    Places places{ControlRect(Look().bar), ControlRect(Look().percent), ControlRect(Look().message)};
    places.percent.right = places.bar.right;
    if (!bigLayout) return places;
    const CRect client = ClientRect();
    // The large layout stacks message, percentage and bar around the centre. At 100% scaling and a
    // height of 300, the bar starts at 180, the percentage at 158 and the message at 136.
    const int top = client.Center().y + Scale(30), line = Scale(LineHeight);
    // The right margin becomes as wide as the left one.
    places.bar = {int(places.bar.left), top, int(client.right - places.bar.left), top + places.bar.Height()};
    places.percent = {int(places.bar.left), top - line, int(places.bar.right), top};
    places.message = places.percent.Moved(0, -line);
    return places;
}

// Starts the timer when the window is first shown. It also runs while the program is minimised.
LRESULT ProgressDialog::OnShowWindow(WPARAM wParam, LPARAM)
{
    // The period is chosen only here. A job whose percentage becomes known later keeps the fast
    // timer until the window is shown again.
    if (wParam) SetTimer(*this, Timer, job->percent < 0 ? MovingPeriod : Period, nullptr);
    return Default();
}

void ProgressDialog::OnTimer()
{
    Invalidate();
    // Hiding this window would also hide a message box that belongs to it.
    const bool hasMessage = !IsWindowEnabled(*this);
    // While a message box is open, a finished job has to wait: a tick after the box has closed
    // ends the dialog.
    if (!hasMessage && (job->percent > 99 || job->isCancelled)) CloseProgress();
}

// The question runs its own message loop, so the timer goes on and the job may even finish
// meanwhile. Yes only sets a flag, and the next tick closes the window. "No" is preselected.
void ProgressDialog::AskToCancel()
{
    job->isAsking = true;
    if (ShowSkinMessage(Look().cancelQuestion, MB_YESNO | MB_DEFBUTTON2) == IDYES) job->isCancelled = true;
    job->isAsking = false;
}

void ProgressDialog::OnPaint(const CDC& dc)
{
    const SkinLook& look = SkinHost::Get().Look();
    PaintFrame(dc);
    const CRect client = ClientRect();
    if (backgroundImage) DrawPicture(dc, *backgroundImage, client);
    dc.FrameRect(client, look.borderColor);

    const Places places = FindPlaces();
    DrawBar(dc, places.bar);
    SetBkMode(dc, TRANSPARENT);
    SetTextColor(dc, look.staticTextColor);
    constexpr UINT format = DT_CENTER | DT_VCENTER | DT_SINGLELINE | DT_END_ELLIPSIS | DT_NOPREFIX;
    dc.DrawText(message, places.message, format);
    if (job->percent >= 0) dc.DrawText(Format("%d%%", int(job->percent)), places.percent, format);
    if (!bigTitle.empty()) DrawTitle(dc);
}

void ProgressDialog::DrawBar(const CDC& dc, const CRect& bar) const
{
    const SkinLook& look = SkinHost::Get().Look();
    SmoothGraphics graphics(dc, bar);
    graphics.FillRoundRect(bar, bar.Height() / 2, {look.bottomBandColor, look.bottomBandColor});
    const CRect inside = bar.Shrunk(Scale(2));
    CPoint start = inside.TopLeft();
    // With 200 pixels inside and 37 percent, the width is 74. Values above 100 fill the bar, and
    // negative ones give 0 until the branch below replaces it.
    int width = inside.Width() * std::clamp(int(job->percent), 0, 100) / 100;
    if (job->percent < 0) { // A piece moves to and fro.
        constexpr int period = 2000;
        const int time = int(GetTickCount64() % (2 * period));
        width = inside.Width() / 4;
        // The time runs from 0 to 4000 ms and is mirrored at 2000. With 200 pixels inside, the
        // piece is 50 wide and has 150 to travel: at 1000 and at 3000 ms it is 75 from the left.
        start.x += MulDiv(inside.Width() - width, std::min(time, 2 * period - time), period);
    }
    // The radius is limited by the width as well, so a short piece stays within its own rectangle.
    if (width > 0)
        graphics.FillRoundRect(CRect(start, {width, inside.Height()}), std::min(width, inside.Height()) / 2,
                               look.progress);
}

void ProgressDialog::DrawTitle(const CDC& dc) const
{
    // Converts pixels at 96 DPI to points, so 60 pixels are 45 points. The DPI of the window then
    // does the scaling, so the height must not go through Scale too.
    const CFont font =
        MakeFont({.points = titleFontHeight * 72 / 96, .weight = FW_BOLD}, int(GetDpiForWindow(*this)));
    const SelectGuard select(dc, font);
    const CRect rect(Scale(titleRect.left), Scale(titleRect.top), Scale(titleRect.right),
                     Scale(titleRect.bottom));
    dc.DrawText(bigTitle, rect, DT_CENTER | DT_VCENTER | DT_SINGLELINE | DT_END_ELLIPSIS | DT_NOPREFIX);
}
