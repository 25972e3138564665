#include "recorder/settings/pages/destinationsettingspage.h"

#include "recorder/settings/resource.h"
#include "recorder/settings/screenarea.h"
#include "recorder/settings/webcamchoice.h"

DestinationSettingsPage::DestinationSettingsPage(RecorderSettings& settings, RangeSelector& selector)
    : SettingsPageBase(IDD_DESTINATION_PAGE, settings), selector(selector)
{
    Choice(IDC_MODE_FULL_SCREEN, mode);
    Choice(IDC_ROTATION, rotation);
    Field(IDC_HIDE_RECORDER, &hide);
    Control(IDC_WINDOW_FINDER, finder);
    OnCommandRange(IDC_MODE_FULL_SCREEN, IDC_MODE_RANGE, &DestinationSettingsPage::ChooseMode);
    OnCommand(IDC_SET_RANGE, &DestinationSettingsPage::ShowRangeSelector);
    OnCommand(IDC_SET_WEBCAM, &DestinationSettingsPage::SetWebcam);
    OnMessage(WM_DESTROY, &DestinationSettingsPage::OnDestroy);
    finder.onChosen = [this](HWND window) { TakeWindow(window); };
}

void DestinationSettingsPage::LoadSettings()
{
    mode = settings.captureMode;
    rotation = settings.rotation;
    hide = settings.hideWhileRecording;
    ShowChoices();
}

bool DestinationSettingsPage::SaveSettings()
{
    selector.Confirm();
    settings.captureMode = mode;
    settings.rotation = rotation;
    settings.hideWhileRecording = hide;
    return settings.SaveRecordDest();
}

void DestinationSettingsPage::EnableControls()
{
    EnableItems({IDC_SET_RANGE}, IsChecked(IDC_MODE_RANGE));
    EnableItems({IDC_WINDOW_FINDER, IDC_FINDER_HINT}, IsChecked(IDC_MODE_WINDOW));
    EnableItems({IDC_SET_WEBCAM, IDC_ROTATION}, IsChecked(IDC_MODE_WEBCAM) || settings.recordWebcam);
}

// The selector outlives the page, and must not call it any more.
LRESULT DestinationSettingsPage::OnDestroy(WPARAM, LPARAM)
{
    selector.Close();
    return Default();
}

void DestinationSettingsPage::ChooseMode(int id)
{
    EnableControls();
    id == IDC_MODE_RANGE ? ShowRangeSelector() : selector.Close();
}

void DestinationSettingsPage::ShowRangeSelector()
{
    selector.Open([this] { ShowChoices(); });
}

void DestinationSettingsPage::SetWebcam()
{
    ChooseWebcam(settings, *this);
}

// At once, like the range: the choice outlasts Cancel.
void DestinationSettingsPage::TakeWindow(HWND window)
{
    settings.targetWindow = window;
    ShowChoices();
}

void DestinationSettingsPage::ShowChoices()
{
    SetItemText(IDC_SCREEN_TEXT, SizeText(PrimaryScreenRect()));
    const CRect& range = settings.range;
    SetItemText(IDC_RANGE_TEXT,
                range.IsEmpty() ? "" : SizeText(range) + Format(" at %ld, %ld", range.left, range.top));
    SetItemText(IDC_WINDOW_TEXT, DescribeWindow(settings.targetWindow));
}
