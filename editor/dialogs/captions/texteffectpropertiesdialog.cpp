/*
 * Edits the text and style of the caption in `record`, with the text field always in view and
 * three pages that share the place between the tabs and that field. The font rows write into
 * `record` through pointers, while the two grids and the text field store their values in
 * callbacks; these paths end in Changed. A chosen style can bring its own colours, so a new
 * selection there also updates which colour rows are enabled.
 */
#include "editor/dialogs/captions/texteffectpropertiesdialog.h"

#include "editor/dialogs/captions/resource.h"
#include "editor/resource.h"
#include "skin/itemrect.h"

constexpr int TabWidth = 100, TabHeight = 26, Gap = 6;

TextEffectPropertiesDialog::TextEffectPropertiesDialog(HWND parent, const CaptionItem& caption,
                                                       const DrawingLibraries& libraries)
    : LiveDialog(IDD_TEXT_EFFECT, parent, caption), formerText(caption.style.text),
      looks(libraries.captionStyles.entries)
{
    title = LoadText(IDS_TITLE_TEXT_EFFECT);
    Control(IDC_CAPTION_TABS, tabs);
    Field(IDC_CAPTION_TEXT, &record.style.text);
    OnControl(IDC_CAPTION_TEXT, EN_CHANGE, &TextEffectPropertiesDialog::OnTextChanged);
    OnNotify(IDC_CAPTION_TABS, TCN_SELCHANGE, &TextEffectPropertiesDialog::ShowSelectedPage);

    rows.onChange = [this](int, bool) {
        rows.ShowValues(); // The font's dialog also sets the text colour.
        Changed();
    };
    styles.Fill(libraries.captionStyles.entries);
    styles.onSelected = [this] {
        record.style.styleName = styles.SelectedKey();
        EnableColors();
        Changed();
    };
    motions.Fill(libraries.captionMotions.entries);
    motions.onSelected = [this] {
        // Both times go back to 0, so that those set for the former motion aren't applied to the
        // new one.
        record.style.motionName = motions.SelectedKey();
        record.motionBeforeMs = record.motionAfterMs = 0;
        Changed();
    };
}

bool TextEffectPropertiesDialog::OnInitDialog()
{
    LiveDialog::OnInitDialog();
    for (const CString& name : {LoadText(IDS_TAB_FONT), CString("Style"), LoadText(IDS_TAB_MOTION)})
        tabs.Add(name);
    tabs.Send(TCM_SETITEMSIZE, 0, MAKELPARAM(Scale(TabWidth), Scale(TabHeight)));
    CreatePages();
    ShowSelectedPage();
    SetFocus(Item(IDC_CAPTION_TEXT));
    SendMessageW(Item(IDC_CAPTION_TEXT), EM_SETSEL, 0, -1);
    // False keeps the focus that was just set to the text; after true, Windows would choose the
    // control itself.
    return false;
}

void TextEffectPropertiesDialog::CreatePages()
{
    // Only shows the tabs of the control and the line below them.
    CRect strip = tabs.RectInParent(), tab;
    tabs.Send(TCM_GETITEMRECT, 0, LPARAM(&tab));
    // The tab's rectangle is relative to the control, so its bottom is added to the top of the
    // strip: 40 and 26 give 67 with the extra pixel.
    strip.bottom = strip.top + tab.bottom + 1;
    tabs.Move(strip);
    const CRect place(strip.left, strip.bottom + Scale(Gap), strip.right,
                      ItemRect(*this, IDC_CAPTION_TEXT).top - Scale(Gap));
    rows.Create(*this);
    rows.Move(place);
    AddRows();
    styles.Create(*this, IDC_CAPTION_STYLES);
    styles.Place(place);
    styles.SelectKey(record.style.styleName);
    motions.Create(*this, IDC_CAPTION_MOTIONS);
    motions.Place(place);
    motions.SelectKey(record.style.motionName);
    // Each page is put directly behind the tabs and pushes the earlier ones back. The pages end up
    // in reverse order, which doesn't matter while only one is visible.
    for (CWnd* page : Pages()) // sets the tab order
        SetWindowPos(*page, tabs, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE | SWP_NOACTIVATE);
}

void TextEffectPropertiesDialog::AddRows()
{
    CaptionStyle& style = record.style;
    // The function looks up the style whenever it is called, so a style selected later also stops
    // the font row from setting the text colour.
    rows.AddFontRow("Font", &style.font, [&]() { return ChosenLook() ? nullptr : &style.textColor; });
    rows.AddButtonRow("Align", &style.align, RowAnchor);
    textColorRow = rows.AddButtonRow("Text Color", &style.textColor, RowColor);
    rows.AddButtonRow("Background Color", &style.backColor, RowColor);
    outlineColorRow = rows.AddButtonRow("Outline Color", &style.outlineColor, RowColor);
    rows.AddSliderRow("Transparency", 0, 100, &style.transparency);
    EnableColors();
}

// Returns the predefined style, which has its own colours.
const CaptionStyleEntry* TextEffectPropertiesDialog::ChosenLook() const
{
    return ChosenEntry(looks, record.style.styleName);
}

// Uses the row ids that AddRows stores, so the rows must exist first. A style locks the text
// colour, but the outline colour only if the style hides the outline of this caption.
void TextEffectPropertiesDialog::EnableColors()
{
    const CaptionStyleEntry* const look = ChosenLook();
    rows.EnableRow(textColorRow, !look);
    rows.EnableRow(outlineColorRow, !look || !look->HidesOutlineOf(record.style));
}

void TextEffectPropertiesDialog::ShowSelectedPage()
{
    // No selected tab gives a negative index, which becomes the first page.
    const CWnd* const chosen = Pages()[std::max(tabs.Selected(), 0)];
    for (CWnd* page : Pages()) page->Show(page == chosen);
}

void TextEffectPropertiesDialog::OnTextChanged()
{
    record.style.text = ItemText(IDC_CAPTION_TEXT);
    Changed();
}
