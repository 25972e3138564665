// The wizard's second step for a disc: its television standard and quality, and whether it becomes a folder
// only, an image or a burnt DVD.
#pragma once

#include "editor/production/outputpage.h"
#include "editor/project/content/projectcontent.h"

class DvdPage : public OutputPage
{
public:
    explicit DvdPage(const ProjectContent& content);

    bool Collect(ExportSettings& settings) override;

private:
    bool OnInitDialog() override;
    void OnPaint(const CDC& dc) override;
    HBRUSH OnCtlColor(HDC dc, HWND control) override;

    void OnBrowseFolder();
    void OnChoiceChanged();
    float EstimateVideoSizeMB() const;
    // Empty when the choices will do.
    CString Refusal() const;

    const ProjectContent& content;
    ExportSettings chosen{.kind = OutputKind::Disk, .dvdLabel = "MyDVD"};
    float freeMB = 0; // of the folder's drive, which may be slow to answer
};
