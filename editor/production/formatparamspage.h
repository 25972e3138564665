// Frame rate, size and sound of the formats that the program writes itself, from lists that take typed values
// too.
#pragma once

#include "editor/production/outputpage.h"
#include "editor/project/content/projectcontent.h"
#include "framework/controls.h"

// What such a page begins with: the sequence's own values, and joining where that is sure to give what the
// preview shows.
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
