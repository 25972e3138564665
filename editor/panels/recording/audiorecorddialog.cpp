/*
 * Fits the shared voice recording into two roles: a window that ends with its first finished clip,
 * or a captionless part of a page that stays open for more. A missing parent sets noCaption, which
 * chooses the role in the other methods. ChooseFile gets the path and OnRecorded releases and
 * hands on the clip at that same path.
 */
#include "editor/panels/recording/audiorecorddialog.h"

#include "audio/voice/resource.h"
#include "editor/panels/recording/newclips.h"
#include "editor/panels/recording/resource.h"
#include "skin/itemrect.h"
#include "skin/skinhost.h"

AudioRecordDialog::AudioRecordDialog(PageHost& host, HWND parent)
    : VoiceDialog(parent ? IDD_AUDIO_RECORD_WINDOW : IDD_AUDIO_RECORD, parent), host(host)
{
    title = Name;
    noCaption = !parent;
    keepsCancelled = false;
}

bool AudioRecordDialog::OnInitDialog()
{
    if (!noCaption) RemovePlayButton();
    ownSize = WindowRect().Size();
    ownDpi = int(GetDpiForWindow(*this));
    return VoiceDialog::OnInitDialog();
}

void AudioRecordDialog::PlaceOn(const CRect& page)
{
    // The window may have moved to a monitor with another scaling.
    const int dpi = int(GetDpiForWindow(*this));
    // Scales from the first size, not from the current one, so rounding errors don't add up: 400
    // pixels at 96 dpi become 600 at 144.
    const CSize size(MulDiv(ownSize.cx, dpi, ownDpi), MulDiv(ownSize.cy, dpi, ownDpi));
    const int left = std::max<int>(0, (page.Width() - size.cx) / 2),
              top = std::max<int>(0, (page.Height() - size.cy) / 2);
    Move(CRect(page.TopLeft() + CPoint(left, top), size));
}

// Distributes its space to the other three buttons.
void AudioRecordDialog::RemovePlayButton()
{
    const CRect play = ItemRect(*this, IDC_VOICE_PLAY);
    // If Play ends at 400 and Stop at 310, each button grows by 30 and they shift by 0, 30 and 60,
    // so Stop then ends at 400 and the gaps stay.
    const int more = (play.right - ItemRect(*this, IDC_VOICE_STOP).right) / 3;
    int shift = 0;
    for (const int id : {IDC_VOICE_RECORD, IDC_VOICE_PAUSE, IDC_VOICE_STOP}) {
        const CRect old = ItemRect(*this, id);
        MoveWindow(Item(id), old.left + shift, old.top, old.Width() + more, old.Height(), FALSE);
        shift += more;
    }
    ShowWindow(Item(IDC_VOICE_PLAY), SW_HIDE);
}

void AudioRecordDialog::OnPaint(const CDC& dc)
{
    noCaption ? SkinHost::Get().FillSkinBackground(*this, dc) : PaintFrame(dc);
}

void AudioRecordDialog::OnCancel()
{
    if (!noCaption) VoiceDialog::OnCancel();
}

bool AudioRecordDialog::ChooseFile()
{
    const std::optional<CString> path = BeginClip(".mp3");
    // If the user cancels, the previous path stays.
    workingPath = path.value_or(workingPath);
    return path.has_value();
}

void AudioRecordDialog::OnRecorded()
{
    KeepClip(workingPath);
    noCaption ? host.AddToClipbox(workingPath) : EndDialog(IDOK);
}
