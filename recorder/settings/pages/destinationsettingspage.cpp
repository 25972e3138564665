/*
 * Chooses what is recorded: the screen, a window, a range or the webcam. The mode, the rotation
 * and the options wait in the page until SaveSettings. The window goes into the settings at once,
 * and the page then shows it again. ShowChoices is the common way back from the settings to the
 * page, also as the callback of the range selector, which is shared with others and must be closed
 * before the page is gone.
 */
#include "recorder/settings/pages/destinationsettingspage.h"

#include "recorder/settings/pages/timestampsettingspage.h"
#include "recorder/settings/resource.h"
#include "recorder/settings/screenarea.h"
#include "recorder/settings/settingspagedialog.h"
#include "recorder/settings/webcamchoice.h"

namespace {
// Only the first option is visible on the page.
constexpr std::pair<int, bool RecorderSettings::*> Options[] = {
    {IDC_HIDE_RECORDER, &RecorderSettings::hideWhileRecording},
    {IDC_SHOW_AREA_BEFORE, &RecorderSettings::showAreaBefore},
    {IDC_SHOW_AREA_WHILE, &RecorderSettings::showAreaWhile},
    {IDC_SHOW_AUDIO_GRAPH, &RecorderSettings::showAudioGraph},
    {IDC_NO_FINAL_PROCESSING, &RecorderSettings::noFinalProcessing},
    {IDC_ENSURE_VIDEO, &RecorderSettings::ensureVideo},
    {IDC_SHOW_TIME_HERE, &RecorderSettings::showTime}};
} // namespace

DestinationSettingsPage::DestinationSettingsPage(RecorderSettings& settings, RangeSelector& selector)
    : SettingsPageBase(IDD_DESTINATION_PAGE, settings), selector(selector)
{
    Choice(IDC_MODE_FULL_SCREEN, mode);
    Choice(IDC_ROTATION, rotation);
    // Options and the member array are matched by index, so their sizes must agree.
    static_assert(std::size(Options) == std::tuple_size_v<decltype(options)>,
                  "change the size in the header");
    // Binds each check box to an element of the array, so its elements must stay where they are
    // while the page exists.
    for (size_t i = 0; i < options.size(); ++i) Field(Options[i].first, &options[i]);
    Control(IDC_WINDOW_FINDER, finder);
    OnCommandRange(IDC_MODE_FULL_SCREEN, IDC_MODE_RANGE, &DestinationSettingsPage::ChooseMode);
    OnCommand(IDC_SET_RANGE, &DestinationSettingsPage::ShowRangeSelector);
    OnCommand(IDC_SET_WEBCAM, &DestinationSettingsPage::SetWebcam);
    Field(IDC_AREA_X, &x);
    Field(IDC_AREA_Y, &y);
    Field(IDC_AREA_WIDTH, &width, 0, INT16_MAX);
    Field(IDC_AREA_HEIGHT, &height, 0, INT16_MAX);
    OnCommand(IDC_TIME_SETTINGS, &DestinationSettingsPage::OpenTimeSettings);
    OnMessage(WM_DESTROY, &DestinationSettingsPage::OnDestroy);
    // The finder reports the window under this callback, and TakeWindow stores it.
    finder.onChosen = [this](HWND window) { TakeWindow(window); };
}

void DestinationSettingsPage::LoadSettings()
{
    mode = settings.captureMode;
    rotation = settings.rotation;
    // Options that the page doesn't show are loaded as well, so that SaveSettings writes them back
    // unchanged.
    for (size_t i = 0; i < options.size(); ++i) options[i] = settings.*Options[i].second;
    ShowChoices();
}

bool DestinationSettingsPage::SaveSettings()
{
    selector.Confirm();
    // Comes after Confirm, so the numbers in the fields decide. With x = 100 and a width of 640,
    // the right edge is 740.
    settings.range = CRect(CPoint(x, y), CSize(width, height));
    settings.captureMode = mode;
    settings.rotation = rotation;
    for (size_t i = 0; i < options.size(); ++i) settings.*Options[i].second = options[i];
    return settings.SaveRecordDest();
}

void DestinationSettingsPage::EnableControls()
{
    EnableItems({IDC_SET_RANGE}, IsChecked(IDC_MODE_RANGE));
    EnableItems({IDC_WINDOW_FINDER, IDC_FINDER_HINT}, IsChecked(IDC_MODE_WINDOW));
    // The webcam can also be recorded beside the screen, so its controls aren't tied to the webcam
    // mode alone.
    EnableItems({IDC_SET_WEBCAM, IDC_ROTATION}, IsChecked(IDC_MODE_WEBCAM) || settings.recordWebcam);
}

// The selector exists longer than the page, so remove the callback.
LRESULT DestinationSettingsPage::OnDestroy(WPARAM, LPARAM)
{
    selector.Close();
    return Default();
}

void DestinationSettingsPage::ChooseMode(int id)
{
    EnableControls();
    // Choosing the range mode opens the selector immediately. Any other mode closes it, because
    // its range isn't needed there.
    id == IDC_MODE_RANGE ? ShowRangeSelector() : selector.Close();
}

void DestinationSettingsPage::ShowRangeSelector()
{
    // The callback holds a pointer to this page, which is why OnDestroy closes the selector.
    selector.Open([this] { ShowChoices(); });
}

void DestinationSettingsPage::SetWebcam()
{
    // The last argument tells whether the webcam is the selected mode, even if that isn't saved
    // yet.
    ChooseWebcam(settings, *this, IsChecked(IDC_MODE_WEBCAM));
}

// Saves the selection immediately, like the range and the webcam. It is kept even after Cancel.
void DestinationSettingsPage::TakeWindow(HWND window)
{
    settings.targetWindow = WindowPart(window);
    ShowChoices();
}

void DestinationSettingsPage::ShowChoices()
{
    SetItemText(IDC_SCREEN_TEXT, DescribePrimaryScreen());
    // A range may be stored with its edges swapped. Left 300 and right 100 become 100 and 300, so
    // the width is 200 and not negative, as the fields require.
    const CRect range = settings.range.Normalized();
    // Updates the members along with the controls below, so both hold the same numbers.
    x = range.left, y = range.top, width = range.Width(), height = range.Height();
    for (const auto& [id, value] :
         {std::pair(IDC_AREA_X, x), {IDC_AREA_Y, y}, {IDC_AREA_WIDTH, width}, {IDC_AREA_HEIGHT, height}})
        SetItemText(id, Format("%d", value));
    // An empty range gets no text instead of a size of zero.
    SetItemText(IDC_RANGE_TEXT,
                range.IsEmpty() ? "" : SizeText(range) + Format(" at %ld, %ld", range.left, range.top));
    SetItemText(IDC_WINDOW_TEXT, settings.targetWindow.Describe());
}

void DestinationSettingsPage::OpenTimeSettings()
{
    // The dialog uses the page, so the page is created first and lives until DoModal returns.
    TimestampSettingsPage page(settings);
    SettingsPageDialog(page, "Show time", *this).DoModal();
}
