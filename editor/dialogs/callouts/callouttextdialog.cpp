/*
 * Keeps the text and font of the edited record in step with the controls and reports changes
 * through Changed. OnTextChanged updates the record at every edit, and HasNewText relies on that.
 * ShowFont runs at the start and after each choice of a font, and as it is virtual, a derived
 * dialog can show more there.
 */
#include "editor/dialogs/callouts/callouttextdialog.h"

#include "common/text/installedface.h"
#include "editor/dialogs/callouts/resource.h"
#include "framework/commondialogs.h"

CalloutTextDialog::CalloutTextDialog(int templateId, HWND parent, const CalloutItem& callout)
    : LiveDialog(templateId, parent, callout), formerText(callout.text)
{
    Field(IDC_CALLOUT_TEXT, &record.text);
    OnControl(IDC_CALLOUT_TEXT, EN_CHANGE, &CalloutTextDialog::OnTextChanged);
    OnCommand(IDC_CALLOUT_FONT, &CalloutTextDialog::SelectFont);
}

bool CalloutTextDialog::OnInitDialog()
{
    LiveDialog::OnInitDialog();
    ShowFont();
    SetFocus(Item(IDC_CALLOUT_TEXT));
    SendMessageW(Item(IDC_CALLOUT_TEXT), EM_SETSEL, 0, -1);
    // False, because the focus has just been set.
    return false;
}

void CalloutTextDialog::ShowFont()
{
    const TextFont font = record.font.Usable();
    // At 96 dots per inch, a height of 16 gives 16 * 72 / 96 = 12 points. The height can be
    // negative, hence the absolute value.
    const int points = MulDiv(std::abs(font.height), 72, Scale(96)); // in the same unit as the font dialog
    SetItemText(IDC_CALLOUT_FONT_NAME,
                Format("%s, %d", InstalledFace(font.face, font.weight).c_str(), points));
}

void CalloutTextDialog::OnTextChanged()
{
    record.text = ItemText(IDC_CALLOUT_TEXT);
    Changed();
}

void CalloutTextDialog::SelectFont()
{
    const auto chosen = ChooseFontFrom(*this, {ToLogFont(record.font.Usable()), record.textColor});
    if (!chosen) return;
    record.font = FromLogFont(chosen->font);
    record.textColor = chosen->color;
    ShowFont();
    Changed();
}
