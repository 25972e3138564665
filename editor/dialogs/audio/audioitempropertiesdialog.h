// Sets the volume, speed and fades of a sound on the timeline.
#pragma once

#include "editor/dialogs/properties/propertylistpage.h"
#include "editor/project/content/timelineitem.h"

class AudioItemPropertiesDialog : public SkinDialog
{
public:
    explicit AudioItemPropertiesDialog(const AudioItemSettings& settings);

    AudioItemSettings settings; // valid after IDOK
    PropertyListPage page;

private:
    bool OnInitDialog() override;
    void Accept() { EndDialog(IDOK); }
    void OnOK() override { Accept(); }
};
