#include "editor/dialogs/lab/colortestdialog.h"

#include "editor/dialogs/lab/resource.h"
#include "skin/itemrect.h"

ColorTestDialog::ColorTestDialog(HWND parent) : SkinDialog(IDD_COLOR_TEST, parent)
{
    title = "Color test";
    Field(IDC_TEST_COLOR_1, &colors[0], INT32_MIN, UINT32_MAX);
    Field(IDC_TEST_COLOR_2, &colors[1], INT32_MIN, UINT32_MAX);
    OnCommand(IDC_TEST_COLORS, &ColorTestDialog::Test);
}

void ColorTestDialog::Test()
{
    UpdateData(true);
    Invalidate();
}

void ColorTestDialog::OnPaint(const CDC& dc)
{
    PaintFrame(dc);
    for (const int i : {0, 1})
        dc.FillSolidRect(ItemRect(*this, IDC_TEST_SAMPLE_1 + i), COLORREF(int64_t(colors[i]) & 0xFFFFFF));
}
