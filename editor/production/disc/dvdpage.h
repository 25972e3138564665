// The second step of the wizard for a disc. It sets the television standard and the quality, and whether to
// create only a folder, an image, or a burnt DVD.
#pragma once

#include "common/system/jobqueue.h"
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
    void ReadFreeSpace();
    void OnChoiceChanged();
    float EstimateVideoSizeMB() const;
    // Returns how much the production needs on the disk of its folder.
    float EstimateNeededMB() const;
    // Returns a message if the settings can't be used, and otherwise an empty text. Returns nothing if the
    // user doesn't wait for the disk, or wants to change the settings.
    std::optional<CString> Refusal() const;

    const ProjectContent& content;
    ExportSettings chosen{.kind = OutputKind::Disk, .dvdLabel = "MyDVD"};
    std::optional<float> freeMB; // on the drive of the folder, if it has responded
    JobQueue disk{*this};
};
