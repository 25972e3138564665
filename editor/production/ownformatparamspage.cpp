/*
 * Adds the choice between joining clips and rendering them to the page of format settings. Two
 * radio buttons hold the choice: the lists are enabled to match it, and Collect stores it.
 * Rendering then goes through the checks of the base class, while joining may first ask about what
 * gets lost.
 */
#include "editor/production/ownformatparamspage.h"

#include "editor/production/resource.h"
#include "editor/render/export/productions.h"
#include "framework/app.h"
#include "skin/painting/heading.h"

OwnFormatParamsPage::OwnFormatParamsPage(const ExportSettings& start, const ProjectContent& content)
    : FormatParamsPage(IDD_OWN_FORMAT_PARAMS, start), content(content)
{
    OnCommand(IDC_CREATE_QUICKLY, &OwnFormatParamsPage::OnCreationType);
    OnCommand(IDC_CREATE_FULLY, &OwnFormatParamsPage::OnCreationType);
}

bool OwnFormatParamsPage::OnInitDialog()
{
    FormatParamsPage::OnInitDialog();
    CheckRadioButton(*this, IDC_CREATE_QUICKLY, IDC_CREATE_FULLY,
                     start.createFully ? IDC_CREATE_FULLY : IDC_CREATE_QUICKLY);
    // CheckRadioButton sends no click, so the lists must be adjusted here to match the initial
    // choice.
    OnCreationType();
    return false;
}

void OwnFormatParamsPage::OnPaint(const CDC& dc)
{
    FormatParamsPage::OnPaint(dc);
    DrawHeadings(*this, dc, {IDC_CREATION_HEADING});
}

bool OwnFormatParamsPage::CreatesFully() const
{
    return IsDlgButtonChecked(*this, IDC_CREATE_FULLY);
}

bool OwnFormatParamsPage::Collect(ExportSettings& settings)
{
    settings.createFully = CreatesFully();
    // Joining uses none of the lists, so their values are neither checked nor stored then.
    return settings.createFully ? FormatParamsPage::Collect(settings) : MayJoin();
}

// If joining is impossible, the job reports it.
bool OwnFormatParamsPage::MayJoin() const
{
    // Asks only if joining can work and the settings derived from the project call for full
    // creation. Otherwise, there is nothing to confirm here.
    if (!CanJoinRecordings(content.sequence) || !SettingsOf(content).createFully) return true;
    return AfxMessageBox(
               "\"Create quickly\" only joins the recordings of the first track, with the sound that "
               "they were recorded with. Other tracks, callouts, captions, effects, transitions, "
               "changes to the sound and another size of the film are left out.\nCreate quickly all the "
               "same?",
               MB_YESNO | MB_DEFBUTTON2) == IDYES;
}
