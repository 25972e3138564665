#include <windows.h>
#include <gdiplus.h>

#include "framework/font.h"
#include "skin/skinhost.h"
#include "skin/skinlistctrl.h"
#include "skin/treelistframe.h"
#include "skin/treelistheader.h"
#include "tests/skin/gallery/gallery.h"

namespace {

const CSize ListSize(300, 170);
constexpr int Left[]{0, 330, 660, 990};

// A child of the gallery in the colour of the task-pane pages.
class Page : public CWnd
{
public:
    Page()
    {
        OnMessage(WM_PAINT, &Page::OnPaint);
        OnMessage(WM_GETFONT, &Page::OnGetFont);
    }

    template<class Section>
    static std::unique_ptr<CWnd> Make(HWND gallery)
    {
        auto page = std::make_unique<Section>();
        page->Create({.style = WS_CHILD | WS_VISIBLE | WS_CLIPCHILDREN,
                      .rect = CRect(0, 0, 1310, 190),
                      .parent = gallery});
        page->Fill();
        return page;
    }

protected:
    virtual void PaintMore(const CDC&) const {}

private:
    void OnPaint()
    {
        const CPaintDC dc(*this);
        SkinHost::Get().FillSkinBackground(*this, dc);
        PaintMore(dc);
    }
    // Controls take it over when they are created.
    LRESULT OnGetFont(WPARAM, LPARAM) { return LRESULT(HFONT(font)); }

    const CFont font = MakeFont({}, int(GetDpiForSystem()));
};

class ListSection : public Page
{
public:
    void Fill()
    {
        Make(plain, Left[0], 0, 40);
        plain.Select(1);

        Make(checks, Left[1], LVS_EX_CHECKBOXES, 6);
        checks.SetCheck(0, true);
        checks.SetCheck(3, true);
        SetFocus(checks);
        checks.Select(2);

        Make(scrolled, Left[2], 0, 40);
        scrolled.InsertColumn(3, "Notes", LVCFMT_LEFT, 200);
        scrolled.AddColumnTextColor(1, RGB(255, 190, 90));
        scrolled.AddCellBackColor(0, 38, RGB(96, 60, 60));
        scrolled.Send(LVM_ENSUREVISIBLE, 39, FALSE);

        Make(disabled, Left[3], LVS_EX_CHECKBOXES, 40);
        disabled.SetCheck(1, true);
        disabled.EnableAll(false);
    }

private:
    void Make(SkinGridList& list, int left, DWORD exStyle, int rows)
    {
        list.Create({.className = WC_LISTVIEWW,
                     .style = WS_CHILD | WS_VISIBLE | WS_TABSTOP | LVS_REPORT,
                     .rect = CRect({left, 0}, ListSize),
                     .parent = *this,
                     .id = 100 + left});
        list.Send(LVM_SETEXTENDEDLISTVIEWSTYLE, 0, exStyle | LVS_EX_FULLROWSELECT | LVS_EX_GRIDLINES);
        list.InsertColumn(0, "Recording", LVCFMT_LEFT, 160);
        list.InsertColumn(1, "Length", LVCFMT_RIGHT, 60);
        list.InsertColumn(2, "Type", LVCFMT_CENTER, 79);
        for (int i = 0; i < rows; ++i)
            list.AddRow({i == 2 ? "A very long name of a recording.wqz" : Format("Lesson %d.mp4", i + 1),
                         Format("%d:%02d", i / 3, i * 7 % 60), i % 3 ? "Video" : "录像"});
        list.CreateScrollBars();
    }
    void PaintMore(const CDC& dc) const override
    {
        for (const SkinGridList* list : {&plain, &checks, &scrolled, &disabled}) list->PaintHeaderStrip(dc);
    }

    SkinGridList plain, checks, scrolled, disabled;
};

class TreeSection : public Page
{
public:
    void Fill()
    {
        Make(library, Left[0], 180, 100);

        header.Create(
            {.className = WC_HEADERW, .rect = CRect({Left[2], 0}, CSize(ListSize.cx, 24)), .parent = *this});
        CMemoryDC mark(CClientDC(nullptr), {16, 16});
        mark.FillSolidRect(CRect(0, 0, 16, 16), RGB(140, 190, 220));
        ImageList_Add(images, mark.TakeBitmap(), nullptr);
        header.SetImageList(images);
        for (const int format : {HDF_LEFT, HDF_RIGHT}) header.InsertColumn(0, "Caption", format, 120);
        header.SetColumnImage(0, 0);
        header.SetColumnImage(1, 0);
        Make(scrolled, Left[1], 200, 180);
        scrolled.horzBar.PageRight();
        scrolled.tree.Send(WM_VSCROLL, SB_PAGEDOWN);
    }

private:
    void Make(TreeListFrame& frame, int left, int nameWidth, int typeWidth)
    {
        CreateWindowW(L"STATIC", L"", WS_CHILD | WS_VISIBLE, 0, 0, 1, 1, *this, HMENU(INT_PTR(200 + left)),
                      nullptr, nullptr);
        SendMessageW(Item(200 + left), WM_SETFONT, WPARAM(GetFont()), FALSE);
        frame.CreateControl(200 + left, *this, CRect({left, 0}, ListSize));
        TreeListCtrl& tree = frame.tree;
        tree.images = {&closedFolder, &openFolder, &file};
        tree.InsertColumn(0, "Name", 0, nameWidth);
        tree.InsertColumn(1, "Type", 0, typeWidth);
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

const GallerySection lists("Lists", Page::Make<ListSection>);
const GallerySection trees("Tree-lists", Page::Make<TreeSection>);

} // namespace
