/*
 * Runs the wizard pages for the name and format of a configuration, the additional outputs and
 * size, and the target folder. The pages inherit their stored values from the forms in
 * profileforms.cpp; the code here adds what depends on other data or on user actions. The format's
 * position in avfor.dat links everything: it is the row in the combo box, the stored setting and
 * the index in ParameterDialogs. Handlers write only to controls, so their results reach the
 * settings file when the wizard calls SaveSettings.
 */
#include "spare/editor/production/profiles/optionpages.h"

#include "common/files/filedialogs.h"
#include "common/text/strings.h"
#include "spare/editor/production/profiles/avisettingsdialog.h"
#include "spare/editor/production/profiles/flashsettingsdialog.h"

namespace {

template<class Dialog>
void Run(HWND parent)
{
    // The result isn't needed, because a dialog such as FlashSettingsDialog saves its values in
    // its own OnOK. Each call starts with a new object.
    Dialog{parent}.DoModal();
}

// The order is that of the formats in avfor.dat.
constexpr void (*ParameterDialogs[])(HWND){
    // The first three formats share the MP4 dialog, so index 3 opens the Flash dialog and index
    // 10, the last one, the GIF dialog. A line inserted in the middle of avfor.dat needs an entry
    // at the same place here, or the formats after it open the wrong dialogs.
    Run<Mp4OptionsDialog>, Run<Mp4OptionsDialog>, Run<Mp4OptionsDialog>,  Run<FlashSettingsDialog>,
    Run<WmvOptionsDialog>, Run<MovOptionsDialog>, Run<AviSettingsDialog>, Run<M4vOptionsDialog>,
    Run<Mp3OptionsDialog>, Run<RmOptionsDialog>,  Run<GifOptionsDialog>};

} // namespace

EditConfigPage::EditConfigPage()
{
    Control(IDC_CONFIG_FORMAT, formatCombo);
    OnControl(IDC_CONFIG_FORMAT, CBN_SELCHANGE, &EditConfigPage::OnFormatChanged);
    OnCommand(IDC_CONFIG_PARAMETERS, &EditConfigPage::OnParameters);
}

// The rows must exist before UpdateData selects the stored one, because a combo box can't select
// an index that it doesn't have.
bool EditConfigPage::OnInitDialog()
{
    FormDialog::OnInitDialog();
    for (const ProfileFormat& format : formats) formatCombo.Add(format.name);
    UpdateData(false);
    // Selecting a row by code sends no CBN_SELCHANGE, so the description must be updated by a
    // direct call.
    OnFormatChanged();
    return true;
}

void EditConfigPage::LoadSettings()
{
    FormDialog::LoadSettings();
    // Before the window is created, there is no combo box or text to update; OnInitDialog does it
    // later.
    if (Exists()) OnFormatChanged();
}

void EditConfigPage::OnFormatChanged()
{
    // If nothing is selected, -1 becomes the largest size_t, so the range check below also covers
    // this case and clears the text.
    const size_t index = formatCombo.Selected();
    SetItemText(IDC_CONFIG_FORMAT_TEXT, index < formats.size() ? formats[index].description : "");
}

void EditConfigPage::OnParameters()
{
    const size_t index = formatCombo.Selected();
    // The table has its own length, independent of the number of formats read. A format without an
    // entry, or no selection, opens nothing.
    if (index < std::size(ParameterDialogs)) ParameterDialogs[index](*this);
}

OthersPage::OthersPage()
{
    OnControl(IDC_OTHERS_SIZE, CBN_SELCHANGE, &OthersPage::OnSizePreset);
    OnCommand(IDC_OTHERS_SET_INFO, &OthersPage::OnSetVideoInfo);
    OnCommand(IDC_OTHERS_SET_COURSES, &OthersPage::OnSetCourses);
    OnCommand(IDC_OTHERS_SET_WATERMARK, &OthersPage::OnSetWatermark);
    OnCommand(IDC_OTHERS_SET_WEB, &OthersPage::OnWebPageSettings);
}

void OthersPage::OnSizePreset()
{
    // A row such as "640 x 480" is split into "640" and "480". Text that doesn't give exactly two
    // parts leaves width and height as they are.
    const CStringArray size = SplitString(ItemText(IDC_OTHERS_SIZE), " x ");
    if (size.size() != 2) return;
    SetItemText(IDC_OTHERS_WIDTH, size[0]);
    SetItemText(IDC_OTHERS_HEIGHT, size[1]);
}

void SaveAsPage::OnBrowse()
{
    const CString folder = BrowseForFolderDirs(*this, "");
    // Without a chosen folder, the present one stays.
    if (!folder.empty()) SetItemText(IDC_SAVE_AS_FOLDER, folder);
}
