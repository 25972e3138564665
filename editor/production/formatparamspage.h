// Sets the frame rate, size and sound of the program's own formats. The user can select or type the
// values.
#pragma once

#include "editor/production/outputpage.h"
#include "editor/project/content/projectcontent.h"
#include "framework/controls.h"

// Returns the initial values: those of the sequence, and joining if its result is certain to match the
// preview.
ExportSettings SettingsOf(const ProjectContent& content);

class FormatParamsPage : public OutputPage
{
public:
    bool Collect(ExportSettings& settings) override;

protected:
    FormatParamsPage(int templateId, const ExportSettings& start);
    bool OnInitDialog() override;
    void OnPaint(const CDC& dc) override;
    void EnableLists(bool enable);

    const ExportSettings start;

private:
    bool Refuse(const CComboBox& list, const char* message);

    CComboBox frameRates, resolutions, sampleRates, channelTypes;
};

class SwfParamsPage : public FormatParamsPage
{
public:
    explicit SwfParamsPage(const ExportSettings& start);

private:
    bool OnInitDialog() override;
};
