/*
 * Edits a copy of a sound's settings in a list of slider rows. The rows are bound directly to the
 * fields of `settings`, so cancelling leaves the caller's original as it was, but not necessarily
 * this copy.
 */
#include "editor/dialogs/audio/audioitempropertiesdialog.h"

#include <cmath>

#include "editor/dialogs/audio/resource.h"
#include "editor/resource.h"
#include "framework/resources.h"

namespace {

// Lets a row show seconds while the field holds hundredths: 150 is shown as 1.5. Both functions
// keep a reference to the field, which must outlive the row.
RowNumber InSeconds(int32_t& hundredths)
{
    // The rounding matters, since 0.29 * 100 is slightly less than 29 and would be cut to 28.
    return {[&] { return hundredths / 100.0; },
            [&](double seconds) { hundredths = std::lround(seconds * 100); }};
}

} // namespace

AudioItemPropertiesDialog::AudioItemPropertiesDialog(const AudioItemSettings& settings)
    : SkinDialog(IDD_AUDIO_ITEM_PROPERTIES), settings(settings)
{
    title = "Audio Properties";
    OnCommand(IDC_AUDIO_ITEM_OK, &AudioItemPropertiesDialog::Accept);
    OnCommand(IDC_AUDIO_ITEM_CANCEL, &AudioItemPropertiesDialog::OnCancel);
}

bool AudioItemPropertiesDialog::OnInitDialog()
{
    SkinDialog::OnInitDialog();
    page.Create(*this);
    page.Move(CRect(1, CaptionRect().bottom, ClientRect().right - 1, BottomBandRect().top));
    // FromStored in structurefile.cpp has the same ranges. It would limit other values when a project is
    // opened. The speed also has the range of TempoFilter.
    const int first = page.AddSliderRow(LoadText(IDS_ROW_VOLUME), 0, 200, &settings.volume, false, " %");
    page.AddSliderRow(LoadText(IDS_ROW_SPEED), 50, 200, &settings.speed, false, " %");
    page.AddSliderRow(LoadText(IDS_ROW_FADE_IN), 0, 5, InSeconds(settings.fadeIn), true, " s");
    page.AddSliderRow(LoadText(IDS_ROW_FADE_OUT), 0, 5, InSeconds(settings.fadeOut), true, " s");
    SetFocus(page.Item(first));
    return false;
}
