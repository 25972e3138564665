/*
 * Shows a film frame by frame and writes the range between two marks to a new file. Truncate loads
 * the source and runs the dialog. Each change of position goes through ShowFrame, which updates
 * the bar and has the picture read in the background. GoTo also moves the player, while Follow
 * calls ShowFrame alone, because there the player leads. The marks can be set in either order,
 * since they are sorted where a range is needed.
 */
#include "recorder/tools/cutting/frameeditordialog.h"

#include "common/drawing/imagefiles.h"
#include "common/files/explorer.h"
#include "common/files/paths.h"
#include "framework/app.h"
#include "framework/resources.h"
#include "recorder/resource.h"
#include "recorder/settings/outputformat.h"
#include "recorder/tools/files/relatedfiles.h"
#include "recorder/tools/longwork.h"
#include "recorder/tools/losses.h"
#include "recorder/tools/resource.h"
#include "recorder/tools/stillpicture.h"
#include "skin/itemrect.h"
#include "skin/painting/smooth.h"
#include "skin/skinhost.h"
#include "skin/windows/askwithcancel.h"

namespace {

constexpr COLORREF FirstColor = RGB(70, 200, 80), LastColor = RGB(235, 80, 70),
                   CurrentColor = RGB(110, 170, 255);
constexpr int MarkerSize = 7;
constexpr UINT FollowTimer = 1, FollowPeriod = 30;

// The marker points down at `tip`, or up if the height is negative.
void DrawMarker(const CDC& dc, CPoint tip, int height, COLORREF color)
{
    // A height of 8 gives 6 pixels to each side of the tip. The sign of the height only decides on
    // which side of the tip the base lies.
    const int half = std::abs(height) * 3 / 4;
    const Gdiplus::Point corners[] = {
        {tip.x, tip.y}, {tip.x - half, tip.y - height}, {tip.x + half, tip.y - height}};
    const Gdiplus::SolidBrush brush(Opaque(color));
    // The empty rectangle at the tip grows by the height and one pixel in all directions, so it
    // covers the triangle whether it points up or down.
    SmoothGraphics(dc, CRect(tip, CSize()).Shrunk(-std::abs(height) - 1))->FillPolygon(&brush, corners, 3);
}

CString TimeText(int64_t milliseconds)
{
    // The integer division drops the last digit before the output, so nothing is rounded up to a
    // full minute: 59,999 ms gives 0:59.99, and 83,456 ms gives 1:23.45.
    return Format("%d:%05.2f", int(milliseconds / 60000), int(milliseconds % 60000 / 10) / 100.0);
}

CString ChooseSource(HWND owner)
{
    return ChooseOpenFile(
        owner, FiltersFor({".wqz", ".avi", ".wmv", ".mp4", ".flv", ".3gp", ".swf", ".mov", ".mpg", ".*"}));
}

// Returns null if the user cancels, or if the file can't be read, after a message.
std::shared_ptr<CutSource> LoadSource(const CString& path)
{
    const std::optional<std::shared_ptr<CutSource>> opened = AskWithCancel(
        LoadText(IDS_PREPARING), [path] { return std::shared_ptr<CutSource>(CutSource::Open(path)); });
    if (!opened) return nullptr;
    const std::shared_ptr<CutSource>& source = *opened;
    if (source->frameCount > 0) return source;
    AfxMessageBox(source->fault.empty() ? LoadText(IDS_FILE_UNREADABLE) : source->fault);
    return nullptr;
}

// Returns the last file that was written, or an empty text. An empty path means that the user
// chose no file, and ends without a message.
CString Truncate(HWND owner, const CString& path)
{
    std::shared_ptr<CutSource> source = path.empty() ? nullptr : LoadSource(path);
    if (!source) return {};
    FrameEditorDialog dialog(owner, path, std::move(source));
    dialog.DoModal();
    return dialog.outputPath;
}

CString TruncateFilm(const ToolCall& call, OutputFormat format)
{
    if (HasFormat(call.file, format)) return TruncateSelected(call);
    return Truncate(call.owner, ChooseOpenFile(call.owner, FiltersFor({InfoOf(format).extension})));
}

} // namespace

FrameEditorDialog::FrameEditorDialog(HWND parent, const CString& sourcePath,
                                     std::shared_ptr<CutSource> source)
    : SkinDialog(IDD_FRAME_EDITOR, parent), sourcePath(sourcePath), source(std::move(source))
{
    title = LoadText(IDS_TITLE_TRUNCATE);
    showBottomBand = false;
    OnMessage(WM_LBUTTONDOWN, &FrameEditorDialog::OnLButtonDown);
    OnMessage(WM_MOUSEMOVE, &FrameEditorDialog::OnMouseMove);
    OnMessage(WM_LBUTTONUP, &FrameEditorDialog::OnLButtonUp);
    OnCommand(IDC_MARK_FIRST, &FrameEditorDialog::MarkFirst);
    OnCommand(IDC_MARK_LAST, &FrameEditorDialog::MarkLast);
    OnCommand(IDC_TRUNCATE, &FrameEditorDialog::OnTruncate);

    Control(IDC_FRAME_SLIDER, slider);
    OnMessage(UWM_SLIDER_POSITION, &FrameEditorDialog::TakeSliderPosition);
    OnCommand(IDC_PREVIOUS_FRAME, &FrameEditorDialog::GoToPrevious);
    OnCommand(IDC_NEXT_FRAME, &FrameEditorDialog::GoToNext);
    OnCommand(IDC_LOCATE, &FrameEditorDialog::Locate);
    OnCommand(IDC_PLAY_FRAMES, &FrameEditorDialog::Play);
    OnCommand(IDC_PAUSE_FRAMES, &FrameEditorDialog::PauseOrContinue);
    OnCommand(IDC_STOP_FRAMES, &FrameEditorDialog::Stop);
    OnCommand(IDC_OPEN_SOURCE, &FrameEditorDialog::OpenSource);
    OnCommand(IDC_SAVE_FRAME, &FrameEditorDialog::SaveFrame);
    OnMessage(WM_TIMER, &FrameEditorDialog::Follow);
}

bool FrameEditorDialog::OnInitDialog()
{
    SkinDialog::OnInitDialog();
    slider.CreateThumb(IDB_SLIDER_THUMB, 6, 12);
    // The range includes frameCount, because positions lie between frames: 100 frames have the
    // positions 0 to 100.
    slider.SetRange(0, source->frameCount);
    GoTo(0);
    return true;
}

void FrameEditorDialog::OnPaint(const CDC& dc)
{
    PaintFrame(dc);
    PaintBar(dc);
    const CRect place = ItemRect(*this, IDC_FRAME_PREVIEW);
    dc.FillSolidRect(place, SkinHost::Get().Look().fieldColor);
    DrawFitted(dc, preview.get(), place);
}

void FrameEditorDialog::PaintBar(const CDC& dc) const
{
    const SkinLook& look = SkinHost::Get().Look();
    const CRect bar = ItemRect(*this, IDC_POSITION_BAR);
    // While no last mark is set, its marker waits at the right end of the bar, and no range is
    // painted.
    const int first = XOf(firstMark), last = lastMark ? XOf(lastMark) : bar.right, size = Scale(MarkerSize);
    dc.FillSolidRect(bar, look.list.thumbColor);
    // The last mark may lie left of the first one, so the rectangle is put in order before it is
    // filled.
    if (lastMark)
        dc.FillSolidRect(CRect(first, bar.top, last, bar.bottom).Normalized(), look.checkedButton.top);
    // The negative height makes both marks point up at the lower edge, while the marker of the
    // current position points down.
    DrawMarker(dc, CPoint(first, bar.bottom), -size, FirstColor);
    DrawMarker(dc, CPoint(last, bar.bottom), -size, LastColor);
    DrawMarker(dc, CPoint(XOf(current), bar.top + size / 2), size * 3 / 2, CurrentColor);
}

// MulDiv multiplies in 64 bits and rounds, so a large frame number can't overflow. Frame 1000 of
// 4000 on a bar of 600 pixels lies 150 pixels from its left end.
int FrameEditorDialog::XOf(int frame) const
{
    const CRect bar = ItemRect(*this, IDC_POSITION_BAR);
    return bar.left + (frame ? MulDiv(frame, bar.Width(), source->frameCount) : 0);
}

void FrameEditorDialog::OnLButtonDown(UINT keys, CPoint point)
{
    // The area that reacts is larger than the bar by the size of a marker, so that the markers can
    // be grabbed where they stick out.
    if (!ItemRect(*this, IDC_POSITION_BAR).Shrunk(-Scale(MarkerSize)).Contains(point)) return;
    // The capture also marks the drag: OnMouseMove does nothing without it, and OnLButtonUp ends
    // it. It must be set before the call below.
    SetCapture(*this);
    OnMouseMove(keys, point);
}

void FrameEditorDialog::OnMouseMove(UINT, CPoint point)
{
    const CRect bar = ItemRect(*this, IDC_POSITION_BAR);
    // One pixel can stand for several frames. With 6000 frames on 600 pixels, a click right on the
    // marker would otherwise replace frame 1003, chosen with the keys, by 1000. Points outside the
    // bar are limited in ShowFrame.
    if (GetCapture() == *this && point.x != XOf(current))
        GoTo(MulDiv(point.x - bar.left, source->frameCount, bar.Width()));
}

// Handles the arrow keys, because the bar has fewer pixels than a film has frames.
bool FrameEditorDialog::PreTranslateMessage(MSG& message)
{
    const bool isStep =
        message.message == WM_KEYDOWN && (message.wParam == VK_LEFT || message.wParam == VK_RIGHT);
    // The key may be meant for a control of this dialog, which has a window of its own. Comparing
    // the root window includes these controls, and leaves the keys of other top-level windows
    // alone.
    if (!isStep || GetAncestor(message.hwnd, GA_ROOT) != *this)
        return SkinDialog::PreTranslateMessage(message);
    GoTo(current + (message.wParam == VK_LEFT ? -1 : 1));
    return true;
}

// ShowFrame limits the position first, so the player must get `current` and not `frame`, which can
// be -1 or beyond the end.
void FrameEditorDialog::GoTo(int frame)
{
    ShowFrame(frame);
    player.SeekTo(source->Milliseconds(current));
}

void FrameEditorDialog::ShowFrame(int frame)
{
    current = std::clamp(frame, 0, source->frameCount);
    ShowPosition();
    // The job gets its own copies of the frame and the place, taken on this thread, and a share in
    // the source, which keeps it alive if another film is opened meanwhile. No picture belongs to
    // the last position, so 100 of 100 shows frame 99.
    previewReader->Run([this, source = source, post = Poster(),
                        shown = std::min(current, source->frameCount - 1),
                        place = ItemRect(*this, IDC_FRAME_PREVIEW)] {
        post([this, source, picture = ScaleToFit(source->Picture(shown), place)] {
            // A picture of the former film can arrive after OpenSource has changed the source. It
            // must not replace the new preview.
            if (source != this->source) return;
            // If a frame can't be read, the former picture stays.
            if (picture) preview = picture;
            Invalidate();
        });
    });
}

void FrameEditorDialog::MarkFirst()
{
    firstMark = current;
    ShowPosition();
}

void FrameEditorDialog::MarkLast()
{
    lastMark = current;
    ShowPosition();
}

void FrameEditorDialog::ShowPosition()
{
    const auto timeOf = [&](int frame) { return TimeText(source->Milliseconds(frame)); };
    const auto [first, last] = std::minmax(firstMark, lastMark);
    const CString range = lastMark ? timeOf(first) + " – " + timeOf(last) + "    ·    " : "";
    SetItemText(IDC_CURRENT_FRAME, Format("%d", current));
    slider.SetPosition(current);
    SetItemText(IDC_POSITION_TEXT, range + timeOf(current) + " / " + timeOf(source->frameCount));
    Invalidate();
}

void FrameEditorDialog::OnTruncate()
{
    if (lastMark == 0) {
        AfxMessageBox(IDS_SET_END_POSITION);
        return;
    }
    // The end of a range is excluded, so equal marks contain no frame.
    if (lastMark == firstMark) {
        AfxMessageBox(IDS_POSITIONS_EQUAL);
        return;
    }
    const CString suggestion = NameForCut(sourcePath, source->extensions.front());
    const CString target = ChooseTarget(*this, FiltersFor(source->extensions), suggestion, {sourcePath});
    if (target.empty()) return;
    // WriteRange needs the smaller position first. Marks at 30 and 10 write the frames 10 to 29.
    const auto write = [&](const CString& file, const ProgressCallback& onProgress) {
        return source->WriteRange(std::min(firstMark, lastMark), std::max(firstMark, lastMark), file,
                                  onProgress);
    };
    CString losses;
    bool hasSource = true;
    const bool isDone =
        RunWithProgress(*this, LoadText(IDS_TRUNCATING), [&](const ProgressCallback& onProgress) {
            // The order matters: writing can give the source another name, so the losses are
            // determined before it, and the check whether the source still exists comes after it.
            losses = LossesOfCut(sourcePath, target);
            const bool isWritten = WriteNewFilm(target, {sourcePath}, write, onProgress);
            hasSource = FileExists(sourcePath);
            return isWritten;
        });
    if (!TellOutcome(isDone, IDS_TRUNCATED, IDS_TRUNCATE_FAILED, losses)) return;
    // Set only after success, so a failed second cut doesn't discard the path of the first, which
    // Truncate returns.
    outputPath = target;
    AskWithCancel(LoadText(IDS_PREPARING),
                  [=](const std::stop_token& stop) { return OpenFolderSelectFile(target, stop); });
    if (!hasSource) EndDialog(IDOK); // It was a further part of the replaced recording, and has a new name.
}

void FrameEditorDialog::Play()
{
    // At the end there is nothing left to play, so it starts again at 0. ShowFrame is enough,
    // because the player is opened and moved below.
    if (current == source->frameCount) ShowFrame(0);
    player.Open(sourcePath, source->Milliseconds(source->frameCount));
    player.SeekTo(source->Milliseconds(current));
    SetTimer(*this, FollowTimer, FollowPeriod, nullptr);
    // Serves as the start here: it toggles the newly opened player and sets the buttons.
    PauseOrContinue();
}

void FrameEditorDialog::PauseOrContinue()
{
    player.TogglePause();
    // Read after the toggle, so the button names what the next click will do.
    SetItemText(IDC_PAUSE_FRAMES, LoadText(player.IsRunning() ? IDS_PAUSE : IDS_CONTINUE));
    ShowPlaying(true);
}

// Also called by OpenSource when nothing may be playing. The current position stays where playback
// left it.
void FrameEditorDialog::Stop()
{
    KillTimer(*this, FollowTimer);
    player.Close();
    ShowPlaying(false);
}

void FrameEditorDialog::ShowPlaying(bool isPlaying)
{
    EnableWindow(Item(IDC_PLAY_FRAMES), !isPlaying);
    EnableWindow(Item(IDC_PAUSE_FRAMES), isPlaying);
    EnableWindow(Item(IDC_STOP_FRAMES), isPlaying);
}

void FrameEditorDialog::Follow()
{
    const bool isAtEnd = player.IsComplete(); // read first, so that the last position is shown before Stop
    // Rounds to the nearest position: 1479 ms at 25 per second is 36.975, which gives 37. GoTo
    // would be wrong here, because it would move the player on every tick.
    if (player.IsRunning()) ShowFrame(int(double(player.GetPosition()) * source->frameRate / 1000 + 0.5));
    if (isAtEnd) Stop();
}

void FrameEditorDialog::OpenSource()
{
    const CString path = ChooseSource(*this);
    if (path.empty()) return;
    // Playback stops only once a file is chosen, so cancelling the choice doesn't interrupt it.
    Stop();
    const std::shared_ptr<CutSource> opened = LoadSource(path);
    if (!opened) return; // The former film stays open.
    sourcePath = path;
    source = opened;
    // The marks are frame numbers of the former film and mean nothing in the new one.
    firstMark = lastMark = 0;
    slider.SetRange(0, source->frameCount);
    GoTo(0);
}

// Saves the picture at its full size, not the preview.
void FrameEditorDialog::SaveFrame()
{
    const std::optional<ImagePtr> picture = AskWithCancel(
        LoadText(IDS_PREPARING), [source = source, frame = std::min(current, source->frameCount - 1)] {
            return source->Picture(frame);
        });
    // An empty optional means that the user cancelled the reading, which needs no message. A null
    // picture inside it is a failure.
    if (picture && (!*picture || !ChooseImageSaveFile(**picture))) ReportFailure(IDS_FRAME_NOT_SAVED);
}

CString TruncateSelected(const ToolCall& call)
{
    return Truncate(call.owner, call.file);
}

CString TruncateAny(const ToolCall& call)
{
    return Truncate(call.owner, ChooseSource(call.owner));
}

CString TruncateAvi(const ToolCall& call)
{
    return TruncateFilm(call, OutputFormat::Avi);
}

CString TruncateWmv(const ToolCall& call)
{
    return TruncateFilm(call, OutputFormat::Wmv);
}
