/*
 * Shows a film in a window of its own beside a dialog. Open moves the dialog to the lower right
 * corner, fits the window into the space on its left and then loads the film. Layout keeps the
 * picture inside the frame whenever the size changes.
 */
#include "recorder/tools/sound/filmwindow.h"

#include "common/files/paths.h"
#include "recorder/tools/filefacts.h"
#include "recorder/tools/resource.h"

FilmWindow::FilmWindow() : SkinDialog(IDD_FILM_WINDOW)
{
    showBottomBand = false;
    Control(IDC_FILM, film);
    OnMessage(WM_SIZE, &FilmWindow::Layout);
}

void FilmWindow::Open(const CString& path, CWnd& dialog, bool withSound)
{
    MONITORINFO monitor{sizeof monitor};
    GetMonitorInfoW(MonitorFromWindow(dialog, MONITOR_DEFAULTTONEAREST), &monitor);
    const CRect work = monitor.rcWork;
    const CSize size = dialog.WindowRect().Size();
    dialog.Move(CRect(CPoint(work.right - size.cx, work.bottom - size.cy), size));

    title = GetFileNameOfPath(path);
    if (!Exists() && !Create(dialog)) return;
    // Shows the film in its own size if there is enough space. Enlarging takes time, so the pictures would be
    // late.
    const CRect room(work.left, work.top, work.right - size.cx, work.bottom);
    const std::optional<FileFacts> facts = AskForFileFacts(path);
    if (!facts || facts->video.empty()) return;
    const VideoStreamInfo& video = facts->video[0];
    // The additions are for the frame and the caption: with a caption of 30, a film of 1280 x 720
    // needs 1282 x 751.
    const int width = std::min(room.Width(), video.width + 2);
    const int height = std::min(room.Height(), video.height + int(CaptionRect().bottom) + 1);
    Move(CRect(room.Center() - CPoint(width / 2, height / 2), CSize(width, height)));
    film.Open(path, withSound);
    // The window isn't activated, so the dialog keeps the keyboard.
    ShowWindow(*this, SW_SHOWNOACTIVATE);
    UpdateWindow(film);
}

void FilmWindow::Close()
{
    film.Close();
    if (Exists()) EndDialog(IDCANCEL);
}

void FilmWindow::Layout()
{
    // A size message can arrive before the film view exists.
    if (!film.Exists()) return;
    CRect place = ClientRect().Shrunk(1);
    place.top = CaptionRect().bottom;
    film.Move(place);
}
