// The wizard's second step for a film that is to be published: the account and what is said of the film. The
// production leaves it among the temporary files; nothing sends it.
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
