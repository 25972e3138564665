// The second step of the wizard for files and devices: an entry of the catalogue, its settings, and the name
// and folder of the output.
#pragma once

#include "editor/production/advancedsettings.h"
#include "editor/production/ownformatparamspage.h"
#include "skin/lists/pageditemgrid2.h"

class OutputFormatPage : public OutputPage
{
public:
    OutputFormatPage(OutputKind kind, const ProjectContent& content);

    bool Collect(ExportSettings& settings) override;

private:
    bool OnInitDialog() override;
    void OnPaint(const CDC& dc) override;
    void OpenGrid();
    void OnFormatChosen();
    void FillAdvancedSettings();
    void ShowAdvancedSettings(bool show);
    void OnBrowseFolder();

    // Returns null if the catalogue is empty.
    const FormatInfo* Entry() const;
    // Returns null if the settings of the entry are the eight lists.
    FormatParamsPage* SubPage();

    const OutputKind kind;
    const ProjectContent& content;
    std::vector<FormatInfo> entries;
    std::vector<ImagePtr> images;
    CString knownFolder; // the setting, or what is used while its drive isn't connected

    FlatButton selector;
    PagedItemGrid2 grid;
    std::array<CComboBox, AdvancedSettings::ListCount> lists;
    OwnFormatParamsPage ownFormatPage;
    SwfParamsPage swfPage;
};
