#include "spare/editor/dialogs/sparedialogs.h"

#include "skin/painting/gradient.h"
#include "skin/skinhost.h"

Form SpareForm(int templateId)
{
    using enum FormField::Kind;
    const Form forms[]{
        {IDD_DUB, "Dub"},
        {.templateId = IDD_BACKGROUND_MUSIC,
         .title = "Add background music",
         .fields{{Text, IDC_MUSIC_FILE}}},
        {.templateId = IDD_EDIT_AUDIO,
         .title = "Edit audio",
         .fields{{Check, IDC_CLEAN_NOISE},
                 {Text, IDC_CLEAN_NOISE_LEVEL},
                 {Check, IDC_CLEAN_CLIP},
                 {Check, IDC_CLEAN_CLICKS},
                 {Text, IDC_CLEAN_CLICKS_LEVEL},
                 {Check, IDC_CLEAN_OPTIMIZE}}},
        {.templateId = IDD_PIP_SETTINGS,
         .title = "PIP settings",
         .fields{
             {Text, IDC_PIP_SETTINGS_NAME}, {Text, IDC_PIP_SETTINGS_START}, {Text, IDC_PIP_SETTINGS_END}}},
        {IDD_FRAME_LIST, "Edit frame"},
        {IDD_SMART_ZOOM, "Smart zoom"},
        {IDD_CLIP_PROPERTIES_BLANK, "Clip Properties"},
        {IDD_TEXT_EFFECT_SELECT, "Select Text Effect"},
    };
    return *std::ranges::find(forms, templateId, &Form::templateId);
}

void TextEffectSelectDialog::OnPaint(const CDC& dc)
{
    PaintFrame(dc);
    CRect area = ClientRect().Shrunk(1);
    area.top = CaptionRect().bottom;
    FillGradient(dc, area, SkinHost::Get().Look().caption);
}
