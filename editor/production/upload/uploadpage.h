// The second step of the wizard for publishing a film: the account and the description of the film. The
// production only writes a file to the temporary folder. Nothing is uploaded.
#pragma once

#include "editor/production/outputpage.h"

class UploadPage : public OutputPage
{
public:
    UploadPage();

    bool Collect(ExportSettings& settings) override;

private:
    ExportSettings chosen{.kind = OutputKind::Upload, .formatMode = FormatMode::Catalogue};
};
