#include "recorder/tools/help/usagetipsdialog.h"

#include "common/files/textfile.h"
#include "common/text/strings.h"
#include "framework/resources.h"
#include "recorder/resource.h"
#include "recorder/tools/resource.h"
#include "skin/lists/listrows.h"
#include "skin/windows/help.h"

namespace {

constexpr int NumberWidth = 40, UsageWidth = 250, FormatWidth = 116;

// Accepts all kinds of line endings.
CStringArray ReadLines(const CString& path)
{
    CStringArray lines = SplitStringToList(ReadTextFile(path), "\n");
    for (CString& line : lines)
        if (line.ends_with('\r')) line.pop_back();
    return lines;
}

} // namespace

UsageTipsDialog::UsageTipsDialog(HWND parent, const CString& folder)
    : SkinDialog(IDD_USAGE_TIPS, parent), folder(folder)
{
    title = LoadText(IDS_TITLE_USAGE_TIPS);
    showBottomBand = false;
    Control(IDC_TIP_LIST, list);
    for (int id = IDC_TIP_START; ScrollButton & button : scrollButtons) {
        button.glyph = id <= IDC_TIP_PAGE_UP ? FlatButton::ArrowUp : FlatButton::ArrowDown;
        button.stepsTwice = true;
        button.goesToEnd = id == IDC_TIP_START || id == IDC_TIP_END;
        Control(id++, button);
    }
    OnNotify(IDC_TIP_LIST, LVN_ITEMCHANGED, &UsageTipsDialog::ShowTip);
    OnCommandRange(IDC_TIP_START, IDC_TIP_END, &UsageTipsDialog::Scroll);
}

bool UsageTipsDialog::OnInitDialog()
{
    SkinDialog::OnInitDialog();
    const int rest = list.ClientRect().Width() - Scale(NumberWidth) - Scale(UsageWidth) - Scale(FormatWidth);
    list.AddColumn(LoadText(IDS_COLUMN_NUMBER), Scale(NumberWidth));
    list.AddColumn(LoadText(IDS_COLUMN_USAGE), Scale(UsageWidth));
    list.AddColumn(LoadText(IDS_COLUMN_FORMAT), Scale(FormatWidth));
    list.AddColumn(LoadText(IDS_COLUMN_DESCRIPTION), rest);
    list.CreateScrollBars();
    list.ShowWithVerticalBar();
    for (const CString& line : ReadLines(folder + "\\initrw.dat")) {
        CStringArray cells = SplitString("\t" + line, "\t");
        cells.resize(list.ColumnCount());
        list.AddRow(cells);
    }
    NumberListRows(list);
    if (list.Count()) SelectListRow(0, list);
    return true;
}

void UsageTipsDialog::OnPaint(const CDC& dc)
{
    PaintFrame(dc);
    list.PaintHeaderStrip(dc);
}

// The "?" buttons of all other windows open this dialog.
void UsageTipsDialog::OnHelpButton()
{
    ShowKeyboardHelp(PRODUCT_VERSION_TEXT);
}

void UsageTipsDialog::ShowTip()
{
    if (list.Selected() < 0) return;
    CString text;
    for (const CString& line : ReadLines(folder + Format("\\cankao\\%d.dat", list.Selected())))
        text += (text.empty() ? "" : "\r\n") + line;
    SetItemText(IDC_TIP_TEXT, text);
}

void UsageTipsDialog::Scroll(int buttonId)
{
    constexpr int Steps[] = {SB_TOP, SB_PAGEUP, SB_PAGEDOWN, SB_BOTTOM};
    SendMessageW(Item(IDC_TIP_TEXT), WM_VSCROLL, Steps[buttonId - IDC_TIP_START], 0);
}

void UsageTipsDialog::ScrollButton::Paint(const CDC& dc, const CRect& rect, UINT state) const
{
    FlatButton::Paint(dc, rect, state);
    if (!goesToEnd) return;
    const CPoint middle = rect.Center();
    const int top = middle.y + (glyph == ArrowUp ? -Scale(8) : Scale(6));
    dc.FillSolidRect(CRect(CPoint(middle.x - Scale(6), top), CSize(Scale(12), Scale(2))), glyphPenColor);
}
