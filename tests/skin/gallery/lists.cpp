#include "skin/skinlistctrl.h"
#include "skin/skinhost.h"
#include "tests/skin/gallery/gallery.h"

namespace {

class ListSection : public CWnd
{
public:
    ListSection() { OnMessage(WM_PAINT, &ListSection::OnPaint); }

    void Fill()
    {
        Make(plain, {0, 0}, 0, 40);
        plain.Select(1);

        Make(checks, {330, 0}, LVS_EX_CHECKBOXES, 6);
        checks.SetCheck(0, true);
        checks.SetCheck(3, true);
        checks.SortByColumn(0, true);
        SetFocus(checks);
        checks.Select(2);

        Make(scrolled, {660, 0}, 0, 40);
        scrolled.InsertColumn(3, "Notes", LVCFMT_LEFT, 200);
        scrolled.AddColumnTextColor(1, RGB(255, 190, 90));
        scrolled.AddCellBackColor(0, 38, RGB(96, 60, 60));
        scrolled.Send(LVM_ENSUREVISIBLE, 39, FALSE);

        Make(disabled, {990, 0}, LVS_EX_CHECKBOXES, 40);
        disabled.SetCheck(1, true);
        disabled.EnableAll(false);
    }

private:
    void Make(SkinGridList& list, CPoint corner, DWORD exStyle, int rows)
    {
        list.Create({.className = WC_LISTVIEWW,
                     .style = WS_CHILD | WS_VISIBLE | WS_TABSTOP | LVS_REPORT,
                     .rect = CRect(corner, CSize(300, 170)),
                     .parent = *this,
                     .id = 100 + int(corner.x)});
        list.Send(LVM_SETEXTENDEDLISTVIEWSTYLE, 0, exStyle | LVS_EX_FULLROWSELECT | LVS_EX_GRIDLINES);
        list.InsertColumn(0, "Recording", LVCFMT_LEFT, 160);
        list.InsertColumn(1, "Length", LVCFMT_RIGHT, 60);
        list.InsertColumn(2, "Type", LVCFMT_CENTER, 79);
        for (int i = 0; i < rows; ++i)
            list.AddRow({i == 2 ? "A very long name of a recording.wqz" : Format("Lesson %d.mp4", i + 1),
                         Format("%d:%02d", i / 3, i * 7 % 60), i % 3 ? "Video" : "录像"});
        list.CreateScrollBars();
    }
    void OnPaint()
    {
        const CPaintDC dc(*this);
        SkinHost::Get().FillSkinBackground(*this, dc);
        for (const SkinGridList* list : {&plain, &checks, &scrolled, &disabled}) list->PaintHeaderStrip(dc);
    }

    SkinGridList plain, checks, scrolled, disabled;
};

const GallerySection section("Lists", [](HWND gallery) -> std::unique_ptr<CWnd> {
    auto lists = std::make_unique<ListSection>();
    lists->Create({.style = WS_CHILD | WS_VISIBLE | WS_CLIPCHILDREN,
                   .rect = CRect(0, 0, 1310, 190),
                   .parent = gallery});
    lists->Fill();
    return lists;
});

} // namespace
