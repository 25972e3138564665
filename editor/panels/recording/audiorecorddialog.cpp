#include "editor/panels/recording/audiorecorddialog.h"

#include "audio/voice/resource.h"
#include "common/files/fileaccess.h"
#include "editor/panels/recording/resource.h"
#include "editor/places.h"
#include "skin/skinhost.h"

AudioRecordDialog::AudioRecordDialog(PageHost& host, HWND parent)
    : VoiceDialog(parent ? IDD_AUDIO_RECORD_WINDOW : IDD_AUDIO_RECORD, parent), host(host)
{
    title = Name;
    noCaption = !parent;
    onRecord = [this] { workingPath = Places().NewClipPath(".mp3"); };
}

bool AudioRecordDialog::OnInitDialog()
{
    if (!noCaption) ShowWindow(Item(IDC_VOICE_PLAY), SW_HIDE);
    return VoiceDialog::OnInitDialog();
}

void AudioRecordDialog::OnPaint(const CDC& dc)
{
    noCaption ? SkinHost::Get().FillSkinBackground(*this, dc) : PaintFrame(dc);
}

void AudioRecordDialog::OnCancel()
{
    if (noCaption) return;
    VoiceDialog::OnCancel();
    if (!workingPath.empty()) ForceDeleteFile(workingPath);
}

void AudioRecordDialog::OnRecorded()
{
    noCaption ? host.AddToClipbox(workingPath) : EndDialog(IDOK);
}
