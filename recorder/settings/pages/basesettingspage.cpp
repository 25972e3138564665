/*
 * Edits where and how recordings are made. LoadSettings fills the page, and SaveSettings copies it
 * back and stores it. The format exists only as the state of the radio buttons, so the methods ask
 * CheckedFormat for it. Every change of format runs ShowFileName, and every change of folder runs
 * ShowDiskSpace, which reads the disk in a thread and posts the text back to the page.
 */
#include "recorder/settings/pages/basesettingspage.h"

#include "common/files/filedialogs.h"
#include "common/files/paths.h"
#include "framework/resources.h"
#include "framework/wide.h"
#include "recorder/resource.h"
#include "recorder/settings/pages/playsettingspage.h"
#include "recorder/settings/pages/wmvrecordsettingspage.h"
#include "recorder/settings/resource.h"
#include "skin/windows/askwithcancel.h"

namespace {

// In the order of OutputFormats.
constexpr int FormatButtons[] = {IDC_FORMAT_WQZ, IDC_FORMAT_EXE, IDC_FORMAT_AVI, IDC_FORMAT_WMV,
                                 IDC_FORMAT_SWF, IDC_FORMAT_MP4, IDC_FORMAT_FLV, IDC_FORMAT_3GP};
// Buttons and formats are matched by index. This catches a missing entry, but not a wrong order.
static_assert(std::size(FormatButtons) == OutputFormats.size());

CString DiskSpaceText(const CString& folder)
{
    constexpr double Gigabyte = 1 << 30;
    ULARGE_INTEGER total, free; // for this user
    // A folder that can't be queried, such as one on a disconnected disk, gives a dash instead of
    // numbers.
    if (!GetDiskFreeSpaceExW(WidePath(folder).c_str(), &free, &total, nullptr)) return "-";
    return Format("Free %4.2f GB, Total %4.2f GB", free.QuadPart / Gigabyte, total.QuadPart / Gigabyte);
}

} // namespace

BaseSettingsPage::BaseSettingsPage(RecorderSettings& settings) : SettingsPageBase(IDD_BASE_PAGE, settings)
{
    Field(IDC_FILE_NAME, &fileName);
    Field(IDC_FOLDER, &folder);
    Field(IDC_RECORD_SOUND, &sound);
    Field(IDC_RECORD_CURSOR, &cursor);
    Field(IDC_RECORD_VIDEO, &video);
    Field(IDC_FRAME_RATE, &rate, 1, RecorderSettings::HighestRate);
    for (const int id : FormatButtons) OnCommand(id, &BaseSettingsPage::ShowFileName);
    OnCommand(IDC_CHOOSE_FOLDER, &BaseSettingsPage::ChooseFolder);
    OnCommand(IDC_DEFAULT_RATE, &BaseSettingsPage::ToggleDefaultRate);
    OnCommand(IDC_FORMAT_SETTINGS, &BaseSettingsPage::OpenFormatSettings);
}

void BaseSettingsPage::LoadSettings()
{
    folder = settings.ChosenFolder();
    sound = settings.recordSound;
    cursor = settings.recordCursor;
    video = settings.recordVideo;
    // The setting is a float, so 29.97 would become 29.9699993 as a double. Rounding to two
    // decimals gives 29.97 again.
    rate = std::round(settings.frameRate * 100.0) / 100;
    for (size_t i = 0; i < OutputFormats.size(); ++i)
        CheckDlgButton(*this, FormatButtons[i], OutputFormats[i].format == settings.outputFormat);
    // Windows shows the recorder all windows, so the user has no choice.
    CheckDlgButton(*this, IDC_RECORD_LAYERED, BST_CHECKED);
    EnableItems({IDC_RECORD_LAYERED}, false);
    ShowFileName();
    ShowDiskSpace();
}

bool BaseSettingsPage::SaveSettings()
{
    settings.recordingPath = folder + "\\" + fileName;
    // The user may have connected its disk again.
    const bool isMissing =
        folder == settings.missingFolder && !AskWithCancel(LoadText(IDS_PREPARING), [folder = folder] {
                                                 // Works on its own copy of the folder, not on the
                                                 // member of the page. A cancelled check counts as
                                                 // not found.
                                                 return IsFolder(folder);
                                             }).value_or(false);
    // If the folder is still missing, both settings stay as they are, so the missing folder is
    // remembered for the next time. A different folder is accepted without this check.
    if (!isMissing) {
        settings.outputFolder = folder;
        settings.missingFolder.clear();
    }
    settings.recordSound = sound;
    settings.recordCursor = cursor;
    settings.recordVideo = video;
    settings.frameRate = float(rate);
    settings.outputFormat = CheckedFormat();
    return settings.SaveBaseSettings();
}

OutputFormat BaseSettingsPage::CheckedFormat() const
{
    for (size_t i = 0; i < OutputFormats.size(); ++i)
        if (IsChecked(FormatButtons[i])) return OutputFormats[i].format;
    // If no button is checked, the stored format stays.
    return settings.outputFormat;
}

// Shows an example. Each recording gets its name when it starts.
void BaseSettingsPage::ShowFileName()
{
    fileName = ExampleRecordingName(CheckedFormat());
    SetItemText(IDC_FILE_NAME, fileName);
    // The other formats have no settings.
    EnableItems({IDC_FORMAT_SETTINGS}, CheckedFormat() <= OutputFormat::Wmv);
}

void BaseSettingsPage::ChooseFolder()
{
    const CString chosen = BrowseForFolder(*this, LoadText(IDS_SELECT_TEMPORARY_FOLDER), folder);
    // An empty path means that nothing was chosen, so the old folder stays.
    if (chosen.empty()) return;
    // Must be set before ShowDiskSpace, which reads it.
    folder = chosen;
    SetItemText(IDC_FOLDER, folder);
    ShowDiskSpace();
}

void BaseSettingsPage::ShowDiskSpace()
{
    SetItemText(IDC_DISK_SPACE, "-");
    // Lets go of the reader for the previous folder before a new one starts.
    diskReader.Release();
    // The thread gets a copy of the folder, because the user can change the member while a slow
    // disk is being read. The stop token is checked in the posted function rather than in the
    // thread, because the request can come while the text is waiting to be shown. An old answer
    // then doesn't replace a newer one.
    diskReader = CThread([this, folder = folder, post = Poster()](std::stop_token stop) {
        post([this, stop, text = DiskSpaceText(folder)] {
            if (!stop.stop_requested()) SetItemText(IDC_DISK_SPACE, text);
        });
    });
}

void BaseSettingsPage::ToggleDefaultRate()
{
    if (IsChecked(IDC_DEFAULT_RATE)) SetItemText(IDC_FRAME_RATE, Format("%g", RecorderSettings::UsualRate));
    // The rate can be typed only while the default isn't checked. Unchecking leaves the usual rate
    // in the field as a starting value.
    EnableItems({IDC_FRAME_RATE}, !IsChecked(IDC_DEFAULT_RATE));
}

void BaseSettingsPage::OpenFormatSettings()
{
    // Takes the format from the buttons, because the one in the settings may be older until the
    // page is saved.
    const OutputFormat format = CheckedFormat();
    if (format == OutputFormat::Wqz || format == OutputFormat::Exe)
        PlaySettingsPage(settings, *this).DoModal();
    // Writes directly to the settings, without waiting for SaveSettings.
    if (format == OutputFormat::Avi) ChooseAviCompressor(*this, settings.aviCompressor);
    if (format == OutputFormat::Wmv) WmvRecordSettingsPage(settings, *this).DoModal();
}
