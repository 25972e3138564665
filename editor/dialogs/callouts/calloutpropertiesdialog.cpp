/*
 * Edits a copy of a callout, `record`, and reports a new duration, colour or picture through
 * Changed while the dialog is open. The sliders work in whole seconds but the record in
 * milliseconds, so the duration is written only when the slider reaches another position. OnOK
 * reads the name and picture from their fields and checks them before it closes the dialog.
 */
#include "editor/dialogs/callouts/calloutpropertiesdialog.h"

#include "common/files/filedialogs.h"
#include "common/files/mediatypes.h"
#include "common/text/strings.h"
#include "editor/dialogs/callouts/resource.h"
#include "editor/effects/pixels/picturefiles.h"
#include "editor/resource.h"
#include "framework/app.h"
#include "skin/windows/askwithcancel.h"

// There are three outcomes: true for a picture, false with a message for another file, and no
// value if the user cancels, which gives false without a message.
static bool RequirePicture(const CString& path)
{
    const std::optional<bool> isPicture =
        AskWithCancel("Loading ...", [=] { return CachedPicture(path) != nullptr; });
    if (isPicture == false) AfxMessageBox("This file cannot be read as a picture:\n" + path);
    return isPicture == true;
}

CString ChooseCalloutPicture(HWND owner)
{
    const CString path = ChooseOpenFile(
        owner, {{"Pictures (*.bmp, *.png, *.jpg, *.gif)", PictureTypes}, {"BMP (*.bmp)", "*.bmp"}});
    return !path.empty() && RequirePicture(path) ? path : CString();
}

CalloutPropertiesDialog::CalloutPropertiesDialog(HWND parent, const CalloutItem& callout, int64_t longestMs)
    : CalloutTextDialog(IDD_CALLOUT_PROPERTIES, parent, callout), longestMs(longestMs),
      formerPicture(callout.imagePath)
{
    title = "Callout";
    Field(IDC_CALLOUT_NAME, &record.name);
    Field(IDC_CALLOUT_IMAGE, &record.imagePath);
    Control(IDC_CALLOUT_TEXT_COLOR, textColor);
    Control(IDC_CALLOUT_SHOW, showSlider);
    Control(IDC_CALLOUT_FADE, fadeSlider);
    OnCommand(IDC_CALLOUT_CHOOSE_IMAGE, &CalloutPropertiesDialog::ChoosePicture);
    OnMessage(UWM_SLIDER_POSITION, &CalloutPropertiesDialog::OnSliderChanged);
    OnMessage(UWM_COLOR_ACCEPTED, &CalloutPropertiesDialog::OnColorChosen);
}

bool CalloutPropertiesDialog::OnInitDialog()
{
    SetUpSlider(showSlider, 1, record.durationMs / 1000.0);
    SetUpSlider(fadeSlider, 0, record.fadeOutSeconds);
    ShowDurations();
    return CalloutTextDialog::OnInitDialog();
}

void CalloutPropertiesDialog::SetUpSlider(SkinSlider& slider, int least, double seconds)
{
    slider.CreateThumb(IDB_SLIDER_THUMB, 6, 12);
    slider.SetNotifyId(GetDlgCtrlID(slider));
    slider.SetRange(least, LastPosition());
    slider.SetPosition(PositionOf(seconds, least));
}

// The positions are seconds, except for the last one, which stands for exactly the longest duration.
int CalloutPropertiesDialog::LastPosition() const
{
    // Rounds to the nearest second but gives at least 1: 12400 ms makes 12 the last position, and
    // 300 ms makes it 1.
    return int(std::lround(std::clamp<double>(longestMs / 1000.0, 1, INT_MAX)));
}

int CalloutPropertiesDialog::PositionOf(double seconds, int least) const
{
    // A duration beyond the longest one is shown at the last position. Since that is at least 1
    // and `least` is 0 or 1, the bounds are never reversed, which std::clamp requires.
    return int(std::lround(std::clamp<double>(seconds, least, LastPosition())));
}

// The font dialog also changes the colour, so the button must follow it.
void CalloutPropertiesDialog::ShowFont()
{
    CalloutTextDialog::ShowFont();
    textColor.SetColor(record.textColor);
}

void CalloutPropertiesDialog::ShowDurations()
{
    SetItemText(IDC_CALLOUT_SHOW_TEXT, Format("%g s", record.durationMs / 1000.0));
    SetItemText(IDC_CALLOUT_FADE_TEXT, Format("%g s", record.fadeOutSeconds));
}

// With a duration of 2400 ms, the thumb is at 2. A click sends 2 and keeps the 2400, while a move
// to 3 stores 3000.
LRESULT CalloutPropertiesDialog::OnSliderChanged(WPARAM, LPARAM seconds)
{
    // A mere click on the thumb also sends its position, which is rounded.
    if (seconds == PositionOf(record.durationMs / 1000.0, 1)) return 1;
    record.durationMs = seconds == LastPosition() ? longestMs : int64_t(seconds) * 1000;
    ShowDurations();
    Changed();
    return 1;
}

void CalloutPropertiesDialog::OnColorChosen()
{
    record.textColor = textColor.GetColor() & 0xFFFFFF;
    Changed();
}

void CalloutPropertiesDialog::ChoosePicture()
{
    const CString path = ChooseCalloutPicture(*this);
    if (path.empty()) return;
    record.imagePath = path;
    // OnOK reads this field back into the record, so the path must be there too.
    SetItemText(IDC_CALLOUT_IMAGE, path);
    Changed();
}

// The picture is loaded only if its path has changed, so a callout whose picture file is gone can
// still be edited.
void CalloutPropertiesDialog::OnOK()
{
    UpdateData(true);
    record.name = Trim(record.name);
    record.imagePath = Trim(record.imagePath);
    if (record.name.empty()) {
        AfxMessageBox(IDS_NAME_NEEDED);
        SetFocus(Item(IDC_CALLOUT_NAME));
    } else if (record.imagePath.empty() || record.imagePath == formerPicture ||
               RequirePicture(record.imagePath)) {
        EndDialog(IDOK);
    }
}
