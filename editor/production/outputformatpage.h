// The wizard's second step for files and for devices: an entry of the catalogue, the name and folder of the
// output, and the entry's settings.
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

    // Null when the catalogue is empty.
    const FormatInfo* Entry() const;
    // Null for an entry whose settings are the eight lists.
    FormatParamsPage* SubPage();

    const OutputKind kind;
    const ProjectContent& content;
    std::vector<FormatInfo> entries;
    std::vector<ImagePtr> images;

    FlatButton selector;
    PagedItemGrid2 grid;
    std::array<CComboBox, AdvancedSettings::ListCount> lists;
    OwnFormatParamsPage ownFormatPage;
    SwfParamsPage swfPage;
};
