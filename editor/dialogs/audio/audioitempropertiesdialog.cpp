#include "editor/dialogs/audio/audioitempropertiesdialog.h"

#include "editor/dialogs/audio/resource.h"
#include "editor/resource.h"
#include "framework/resources.h"

AudioItemPropertiesDialog::AudioItemPropertiesDialog(const AudioItemSettings& settings)
    : SkinDialog(IDD_AUDIO_ITEM_PROPERTIES), settings(settings)
{
    OnCommand(IDC_AUDIO_ITEM_OK, &AudioItemPropertiesDialog::Accept);
    OnCommand(IDC_AUDIO_ITEM_CANCEL, &AudioItemPropertiesDialog::OnCancel);
}

bool AudioItemPropertiesDialog::OnInitDialog()
{
    SkinDialog::OnInitDialog();
    page.Create(*this);
    page.Move(CRect(1, CaptionRect().bottom, ClientRect().right - 1, BottomBandRect().top));
    const int first = page.AddSliderRow(LoadText(IDS_ROW_VOLUME), 0, 200, &settings.volume);
    page.AddSliderRow(LoadText(IDS_ROW_SPEED), 50, 200, &settings.speed);
    page.AddSliderRow(LoadText(IDS_ROW_FADE_IN), 0, 500, &settings.fadeIn);
    page.AddSliderRow(LoadText(IDS_ROW_FADE_OUT), 0, 500, &settings.fadeOut);
    SetFocus(page.Item(first));
    return false;
}
