/*
 * Adds to the player a band with buttons for using, converting or deleting a new recording.
 * OnConvert and OnDelete only note the choice and close the dialog; Result then turns it into text
 * for the caller, who has to carry it out. The playback is inherited, except that a file without
 * overlays is played by another program. Without the question, the plain player template is used
 * and the band stays hidden.
 */
#include "player/previewerdialog.h"

#include "common/files/filedialogs.h"
#include "common/files/paths.h"
#include "common/system/bringtotop.h"
#include "framework/app.h"
#include "player/mediafile.h"

PreviewerDialog::PreviewerDialog(CString path, CString password, bool asks)
    : PlayerDialog(std::move(path), std::move(password), asks ? IDD_PREVIEWER : IDD_PLAYER)
{
    showBottomBand = asks;
    OnCommand(IDC_USE, &PreviewerDialog::OnOK);
    OnCommand(IDC_CONVERT, &PreviewerDialog::OnConvert);
    OnCommand(IDC_DELETE, &PreviewerDialog::OnDelete);
}

// The user may already have clicked on the recorded window, which would hide the question.
bool PreviewerDialog::OnInitDialog()
{
    const bool takesFocus = PlayerDialog::OnInitDialog();
    BringToTop(*this);
    return takesFocus;
}

// The window appears as soon as the recording ends, when the user may be typing in another program. In a
// dialog, a letter would press its button without Alt.
bool PreviewerDialog::PreTranslateMessage(MSG& message)
{
    // Text boxes report DLGC_HASSETSEL and keep their letters, such as for an answer in a quiz.
    const bool isForTextBox = SendMessageW(message.hwnd, WM_GETDLGCODE, 0, 0) & DLGC_HASSETSEL;
    return (message.message == WM_CHAR && !isForTextBox) || PlayerDialog::PreTranslateMessage(message);
}

void PreviewerDialog::Layout()
{
    PlayerDialog::Layout();
    const CRect band = BottomBandRect();
    int right = band.right - Scale(12);
    // Goes from right to left, so the button for deleting is at the right edge. The plain player
    // template lacks these buttons, and they are skipped.
    for (const int id : {IDC_DELETE, IDC_CONVERT, IDC_USE}) {
        CWnd* const button = FromHandle(Item(id));
        if (!button) continue;
        const CSize size = button->WindowRect().Size();
        button->Move(CRect({right - int(size.cx), int(band.Center().y - size.cy / 2)}, size));
        button->Show(!band.IsEmpty());
        right -= size.cx + Scale(8);
    }
}

void PreviewerDialog::PlayOrPause()
{
    if (playback.Overlays())
        PlayerDialog::PlayOrPause();
    else
        PlayMediaFile(path);
}

void PreviewerDialog::OnConvert()
{
    playback.Pause();
    FileFilters formats{{"MP4 (*.mp4)", "*.mp4"},
                        {"WMV (*.wmv)", "*.wmv"},
                        {"AVI (*.avi)", "*.avi"},
                        {"FLV (*.flv)", "*.flv"},
                        {"3GP (*.3gp)", "*.3gp"}};
    // These two formats are offered only for real recordings, not for films.
    if (playback.Overlays())
        formats.insert(formats.end(), {{"SWF (*.swf)", "*.swf"}, {"EXE (*.exe)", "*.exe"}});
    const CString own = GetFileExtension(path);
    // The file's own format is left out. For film.avi, the pattern "*.avi" becomes ".avi" and
    // matches, so MP4 stays first and film.mp4 is suggested.
    std::erase_if(formats,
                  [&](const FileFilter& format) { return HasExtension(path, format.patterns.substr(1)); });
    target = ChooseSaveFile(*this, formats,
                            path.substr(0, path.size() - own.size()) + formats.front().patterns.substr(1));
    // After a cancelled choice, the dialog stays open and the action is unchanged.
    if (target.empty()) return;
    action = Convert;
    EndDialog(IDOK);
}

void PreviewerDialog::OnDelete()
{
    playback.Pause();
    if (AfxMessageBox("Delete this recording? Its further parts and its webcam film are deleted, too, if "
                      "there are any.",
                      MB_YESNO | MB_DEFBUTTON2) != IDYES)
        return;
    action = Delete;
    EndDialog(IDOK);
}

CString PreviewerDialog::Result() const
{
    // Converting gives "2", a line break and the target path; deleting gives just "3" and a line
    // break.
    return Format("%d\r\n", action) + (action == Convert ? target + "\r\n" : "");
}
