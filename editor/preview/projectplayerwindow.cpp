/*
 * Plays one media file in its own window by wrapping it in a private project. OpenFile examines
 * the file in a job, and the function that the job returns does the part that touches the window:
 * it calls Play, or closes the window and shows a message. Play loads the items, shows the window
 * and starts the bar. CloseFile undoes this by cancelling the job, leaving full screen, emptying
 * the project and hiding the window.
 */
#include "editor/preview/projectplayerwindow.h"

#include "common/files/paths.h"
#include "editor/effects/pixels/picturefiles.h"
#include "editor/preview/resource.h"
#include "editor/project/content/effectplaces.h"
#include "editor/project/mediaimport.h"
#include "editor/project/resource.h"
#include "editor/resource.h"
#include "framework/app.h"
#include "framework/file.h"
#include "framework/resources.h"

namespace {

// At 100% scaling. The user can resize the window at its border.
constexpr int Border = 4, LeastWidth = 420, LeastHeight = 260;

// The items of pictures don't contain their size. Returns an empty size for other files.
CSize PictureSize(const CString& path)
{
    const SharedImage picture = ClassifyMediaFile(path) == ItemKind::Picture ? CachedPicture(path) : nullptr;
    return picture ? CSize(picture->Width(), picture->Height()) : CSize();
}

} // namespace

ProjectPlayerWindow::ProjectPlayerWindow(const DrawingLibraries& libraries)
    : SkinDialog(IDD_PROJECT_PLAYER), host(project, libraries)
{
    showBottomBand = false;
    bar.showsEmptyHint = false;
    OnMessage(WM_SIZE, &ProjectPlayerWindow::LayoutBar);
    OnMessage(WM_GETMINMAXINFO, &ProjectPlayerWindow::OnMinMax);
}

bool ProjectPlayerWindow::OnInitDialog()
{
    SkinDialog::OnInitDialog();
    bar.Create(*this);
    return false;
}

void ProjectPlayerWindow::LayoutBar()
{
    // WM_SIZE can arrive before OnInitDialog has created the bar.
    if (!bar.Exists()) return;
    // Keeps a strip free at the left, right and bottom, 8 pixels wide at 200% scaling. The top
    // follows the caption instead.
    CRect place = ClientRect().Shrunk(Scale(Border));
    place.top = CaptionRect().bottom;
    bar.Place(place);
}

LRESULT ProjectPlayerWindow::OnMinMax(WPARAM, LPARAM limits)
{
    reinterpret_cast<MINMAXINFO*>(limits)->ptMinTrackSize = {Scale(LeastWidth), Scale(LeastHeight)};
    return 0;
}

LRESULT ProjectPlayerWindow::OnNcHitTest(CPoint point)
{
    // The edges are tested first, and the base class decides about the rest of the window.
    const LRESULT edge = SizingEdgeAt(point);
    return edge != HTNOWHERE ? edge : SkinDialog::OnNcHitTest(point);
}

void ProjectPlayerWindow::CloseFile()
{
    jobs.Cancel();
    if (bar.IsFullScreen()) bar.OnControlButton(PlayerControlBar::FullScreen);
    project.New({}); // ends the playback and closes the file
    Show(false);
}

void ProjectPlayerWindow::OpenFile(const CString& path)
{
    host.Stop();
    jobs.Cancel(); // a previous file is no longer needed
    jobs.Add([this, path](std::stop_token stop) {
        // These captures are evaluated when the job runs, so the slow reading of the file happens
        // there. The inner function only uses the results. An obstacle of 0 means that the file
        // can be played.
        return [this, path, items = BuildItemsFromMedia(path, std::move(stop)), size = PictureSize(path),
                obstacle = !IsReadableNow(path)         ? IDS_FILE_NOT_READABLE_NOW
                           : IsEncryptedRecording(path) ? IDS_ENCRYPTED_RECORDING
                                                        : 0] {
            if (!obstacle) return Play(path, items, size);
            CloseFile();
            AfxMessageBox(LoadText(obstacle) + "\n" + path);
        };
    });
}

void ProjectPlayerWindow::Play(const CString& path, std::vector<TimelineItem> items, CSize pictureSize)
{
    if (!project.OpenMediaAsProject(std::move(items))) {
        CloseFile();
        AfxMessageBox(LoadText(IDS_PLAYBACK_DATA_DAMAGED) + "\n" + path);
        return;
    }
    // Files other than pictures have an empty size here and skip this step.
    if (pictureSize.cx > 0)
        project.Preview(
            [&](ProjectContent& content) { ChooseFrameSize(content, pictureSize.cx, pictureSize.cy); });
    SetText(title = GetFileNameOfPath(path));
    Show();
    SetFocus(bar);
    // Paints everything at once, so that the window is complete before the playback starts.
    RedrawWindow(*this, nullptr, nullptr, RDW_INVALIDATE | RDW_UPDATENOW | RDW_ALLCHILDREN);
    bar.PlayFromStart();
}
