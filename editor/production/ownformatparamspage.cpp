#include "editor/production/ownformatparamspage.h"

#include "editor/production/resource.h"
#include "skin/painting/heading.h"

OwnFormatParamsPage::OwnFormatParamsPage(const ExportSettings& start)
    : FormatParamsPage(IDD_OWN_FORMAT_PARAMS, start)
{
    OnCommand(IDC_CREATE_QUICKLY, &OwnFormatParamsPage::OnCreationType);
    OnCommand(IDC_CREATE_FULLY, &OwnFormatParamsPage::OnCreationType);
}

bool OwnFormatParamsPage::OnInitDialog()
{
    FormatParamsPage::OnInitDialog();
    CheckRadioButton(*this, IDC_CREATE_QUICKLY, IDC_CREATE_FULLY,
                     start.createFully ? IDC_CREATE_FULLY : IDC_CREATE_QUICKLY);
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
    return !settings.createFully || FormatParamsPage::Collect(settings);
}
