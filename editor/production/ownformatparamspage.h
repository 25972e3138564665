// The settings of a recording or a self-playing file, which is either joined from the clips or rendered.
#pragma once

#include "editor/production/formatparamspage.h"

class OwnFormatParamsPage : public FormatParamsPage
{
public:
    OwnFormatParamsPage(const ExportSettings& start, const ProjectContent& content);

    bool Collect(ExportSettings& settings) override;

private:
    bool OnInitDialog() override;
    void OnPaint(const CDC& dc) override;
    bool CreatesFully() const;
    // Joined clips keep their size and rates.
    void OnCreationType() { EnableLists(CreatesFully()); }
    bool MayJoin() const;

    const ProjectContent& content;
};
