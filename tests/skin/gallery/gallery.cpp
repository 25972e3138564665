#include "tests/skin/gallery/gallery.h"

#include <gtest/gtest.h>

#include "tests/skin/hosts.h"

namespace {

constexpr int Margin = 12, TitleHeight = 22;

std::vector<const GallerySection*>& AllSections()
{
    static std::vector<const GallerySection*> all;
    return all;
}

} // namespace

GallerySection::GallerySection(const char* title, Make make) : title(title), make(make)
{
    AllSections().push_back(this);
}

Gallery::Gallery()
{
    OnMessage(WM_PAINT, &Gallery::OnPaint);
    OnMessage(WM_ERASEBKGND, &Gallery::OnErase);
}

bool Gallery::Create()
{
    const CRect screen(0, 0, GetSystemMetrics(SM_CXSCREEN), GetSystemMetrics(SM_CYSCREEN));
    if (!CWnd::Create({.text = "Gallery", .style = WS_POPUP | WS_CLIPCHILDREN, .rect = screen})) return false;
    std::vector<const GallerySection*> all = AllSections();
    std::ranges::sort(all, {},
                      [](const GallerySection* section) { return std::string_view(section->title); });
    for (const GallerySection* section : all)
        sections.push_back({section->title, section->make(*this), {}, 0});
    titleFont = MakeFont({.points = 10, .weight = FW_BOLD}, int(GetDpiForWindow(*this)));
    Arrange();
    ShowPage(0);
    Show();
    return true;
}

// From top to bottom in columns as wide as their widest section.
void Gallery::Arrange()
{
    const CRect client = ClientRect();
    const int margin = Scale(Margin), titleHeight = Scale(TitleHeight);
    int x = margin, y = margin, columnWidth = 0, page = 0;
    for (Shown& section : sections) {
        const CSize size = section.window->WindowRect().Size();
        if (y > margin && y + titleHeight + size.cy > client.bottom) {
            x += columnWidth + margin;
            y = margin;
            columnWidth = 0;
        }
        if (x > margin && x + size.cx > client.right) {
            ++page;
            x = y = margin;
            columnWidth = 0;
        }
        section.page = page;
        section.titleRect = CRect({x, y}, {int(size.cx), titleHeight});
        section.window->Move(CRect({x, y + titleHeight}, size));
        columnWidth = std::max(columnWidth, int(size.cx));
        y += titleHeight + size.cy + margin;
    }
}

void Gallery::ShowPage(int page)
{
    shownPage = page;
    for (const Shown& section : sections) section.window->Show(section.page == page);
    Invalidate();
}

void Gallery::OnPaint()
{
    const CPaintDC dc(*this);
    SkinHost::Get().FillDialogBackground(*this, dc);
    SetBkMode(dc, TRANSPARENT);
    SetTextColor(dc, SkinHost::Get().Look().staticTextColor);
    const SelectGuard font(dc, titleFont);
    for (const Shown& section : sections)
        if (section.page == shownPage)
            dc.DrawText(section.title, section.titleRect, DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX);
}

namespace {

template<class Host>
void TakeGallery()
{
    const Host host;
    Gallery gallery;
    ASSERT_TRUE(gallery.Create());
    for (int page = 0; page < gallery.PageCount(); ++page) {
        gallery.ShowPage(page);
        host.TakePicture(gallery, page ? Format("gallery%d", page + 1) : "gallery");
        ReleaseCapture(); // closes what has dropped down
    }
}

TEST(Gallery, Editor)
{
    TakeGallery<EditorHost>();
}

TEST(Gallery, Recorder)
{
    TakeGallery<RecorderHost>();
}

} // namespace
