// Lists and tree-lists with their scroll bars, and a header with pictures.
#include <windows.h>
#include <gdiplus.h>

#include "spare/skin/listvariants.h"
#include "skin/lists/skinlistctrl.h"
#include "skin/lists/treelistframe.h"
#include "spare/skin/treelistheader.h"
#include "tests/skin/gallery/gallery.h"
#include "tests/skin/gallery/page.h"

namespace {

constexpr int Width = 434, Right = GalleryDoubleWidth - Width - SkinScrollBar::BarSize;

class ListSection : public GalleryPage
{
public:
    explicit ListSection(HWND gallery) : GalleryPage(gallery, {GalleryDoubleWidth, 328})
    {
        Fill(plain, {0, 0}, 0, 40);
        plain.Select(1);

        Fill(checks, {Right, 0}, LVS_EX_CHECKBOXES, 4);
        checks.SetCheck(0, true);
        checks.SetCheck(3, true);
        checks.Select(2);

        Fill(scrolled, {0, 170}, 0, 40);
        scrolled.InsertColumn(3, "Notes", LVCFMT_LEFT, Scale(200));
        scrolled.AddColumnTextColor(1, RGB(255, 190, 90));
        scrolled.AddCellBackColor(0, 38, RGB(96, 60, 60));
        scrolled.Send(LVM_ENSUREVISIBLE, 39, FALSE);

        Fill(disabled, {Right, 170}, LVS_EX_CHECKBOXES, 40);
        disabled.SetCheck(1, true);
        EnableAll(disabled, false);
    }

private:
    void Fill(SkinGridList& list, CPoint place, DWORD exStyle, int rows)
    {
        list.Create({.className = WC_LISTVIEWW,
                     .style = WS_CHILD | WS_VISIBLE | WS_TABSTOP | LVS_REPORT,
                     .rect = At(place.x, place.y, Width, 146),
                     .parent = *this,
                     .id = 100 + place.x + place.y});
        list.Send(LVM_SETEXTENDEDLISTVIEWSTYLE, 0, exStyle | LVS_EX_FULLROWSELECT | LVS_EX_GRIDLINES);
        list.InsertColumn(0, "Recording", LVCFMT_LEFT, Scale(254));
        list.InsertColumn(1, "Length", LVCFMT_RIGHT, Scale(80));
        list.InsertColumn(2, "Type", LVCFMT_CENTER, Scale(99));
        for (int i = 0; i < rows; ++i)
            list.AddRow({i == 2 ? "A very long name of a recording that nobody can read.wqz"
                                : Format("Lesson %d.mp4", i + 1),
                         Format("%d:%02d", i / 3, i * 7 % 60), i % 3 ? "Video" : "录像"});
        list.CreateScrollBars();
    }
    void OnPaint(const CDC& dc) override
    {
        PaintFrame(dc);
        for (const SkinGridList* list : {&plain, &checks, &scrolled, &disabled}) list->PaintHeaderStrip(dc);
    }

    SkinGridList plain, checks, scrolled, disabled;
};

class TreeSection : public GalleryPage
{
public:
    explicit TreeSection(HWND gallery) : GalleryPage(gallery, {GalleryDoubleWidth, 186})
    {
        Fill(library, 0, 280, 140);
        Fill(scrolled, Right, 340, 240);
        scrolled.horzBar.PageRight();
        scrolled.tree.Send(WM_VSCROLL, SB_PAGEDOWN);

        header.Create({.className = WC_HEADERW, .rect = At(0, 162, GalleryDoubleWidth, 24), .parent = *this});
        CMemoryDC mark(CClientDC(nullptr), {16, 16});
        mark.FillSolidRect(CRect(0, 0, 16, 16), RGB(140, 190, 220));
        ImageList_Add(images, mark.TakeBitmap(), nullptr);
        header.SetImageList(images);
        for (const int format : {HDF_LEFT, HDF_RIGHT})
            header.InsertColumn(0, "A header with pictures", format, Scale(GalleryDoubleWidth / 2));
        header.SetColumnImage(0, 0);
        header.SetColumnImage(1, 0);
    }

private:
    void Fill(TreeListFrame& frame, int left, int nameWidth, int typeWidth)
    {
        CreateWindowW(L"STATIC", L"", WS_CHILD | WS_VISIBLE, 0, 0, 1, 1, *this, HMENU(INT_PTR(200 + left)),
                      nullptr, nullptr);
        SendMessageW(Item(200 + left), WM_SETFONT, WPARAM(GetFont()), FALSE);
        frame.CreateControl(200 + left, *this, At(left, 0, Width + SkinScrollBar::BarSize, 150));
        TreeListCtrl& tree = frame.tree;
        tree.images = {&closedFolder, &openFolder, &file};
        tree.InsertColumn(0, "Name", 0, Scale(nameWidth));
        tree.InsertColumn(1, "Type", 0, Scale(typeWidth));
        for (const char* const name : {"Video", "Audio", "Image"}) {
            const HTREEITEM folder = tree.InsertItem(name, 0);
            tree.SetItemBold(folder, true);
            for (int i = 1; i < 5; ++i) {
                const HTREEITEM item =
                    tree.InsertItem(Format("%s of a rather long lesson %d", name, i), 2, folder);
                tree.SetItemText(item, 1, "Media file");
            }
        }
        const HTREEITEM video = tree.GetRootChildAt(0), quiz = tree.InsertItem("Quiz", 2, nullptr, TVI_FIRST);
        tree.SetItemText(tree.InsertItem("Questions", -1, quiz), 1, "12");
        tree.SetItemDetail(quiz, true);
        tree.SetItemTextColor(tree.GetChildAt(video, 2), RGB(255, 190, 90));
        tree.Expand(video, TVE_EXPAND);
        tree.Send(TVM_SELECTITEM, TVGN_CARET, LPARAM(tree.GetChildAt(video, 0)));
    }

    struct Picture : Gdiplus::Bitmap
    {
        Picture(COLORREF color, int top) : Bitmap(16, 16, PixelFormat32bppARGB)
        {
            const Gdiplus::SolidBrush brush(
                Gdiplus::Color(GetRValue(color), GetGValue(color), GetBValue(color)));
            Gdiplus::Graphics(this).FillRectangle(&brush, 2, top, 12, 14 - top);
        }
    };

    Picture closedFolder{RGB(226, 178, 84), 3}, openFolder{RGB(226, 178, 84), 8}, file{RGB(140, 190, 220), 2};
    TreeListFrame library, scrolled;
    const Owner<HIMAGELIST, ImageList_Destroy> images{ImageList_Create(16, 16, ILC_COLOR32, 1, 0)};
    TreeListHeader header;
};

template<class Section>
std::unique_ptr<CWnd> Make(HWND gallery)
{
    return std::make_unique<Section>(gallery);
}
const GallerySection lists("Lists", Make<ListSection>);
const GallerySection trees("Tree-lists", Make<TreeSection>);

} // namespace
