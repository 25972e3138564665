#include "tests/skin/gallery/gallery.h"

#include <gtest/gtest.h>

#include "tests/skin/hosts.h"
#include "tests/support/input.h"

namespace {

constexpr int Padding = 14, ColumnWidth = GalleryWidth + 2 * Padding, Gap = 16, TitleHeight = 32;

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
    for (const GallerySection* section : AllSections())
        sections.push_back({section->title, section->make(*this), {}, 0});
    font = MakeFont({}, int(GetDpiForWindow(*this)));
    titleFont = MakeFont({.points = 10, .weight = FW_BOLD}, int(GetDpiForWindow(*this)));
    Arrange();
    ShowPage(0);
    Show();
    return true;
}

CRect Gallery::CaptionRect() const
{
    CRect rect = ClientRect();
    rect.bottom = Scale(SkinHost::Get().Look().captionHeight);
    return rect;
}

// Places the largest sections first, each in the column with the most space. A section may need several
// columns.
void Gallery::Arrange()
{
    const int gap = Scale(Gap), step = Scale(ColumnWidth) + gap, top = CaptionRect().bottom + gap;
    const int bottom = ClientRect().bottom - gap;
    const int columns = std::max(1, (ClientRect().Width() - gap) / step);
    const int left = (ClientRect().Width() - columns * step + gap) / 2;
    const auto area = [](const Shown& section) {
        const CSize size = section.window->WindowRect().Size();
        return std::pair(-size.cx * size.cy, std::string_view(section.title));
    };
    std::ranges::sort(sections, {}, area);

    std::vector<std::vector<int>> pages; // for each page, the bottom of the used part of each column
    for (Shown& section : sections) {
        const CSize size = section.window->WindowRect().Size();
        const int span = std::clamp((int(size.cx) + step / 2) / step, 1, columns);
        const int height = Scale(TitleHeight) + size.cy + Scale(Padding);
        for (section.page = 0;; ++section.page) {
            if (section.page == int(pages.size())) pages.emplace_back(columns, top);
            std::vector<int>& full = pages[section.page];
            const auto topAt = [&](int column) {
                return *std::max_element(&full[column], &full[column] + span);
            };
            int column = 0;
            for (int other = 1; other + span <= columns; ++other)
                if (topAt(other) < topAt(column)) column = other;
            const int y = topAt(column);
            if (y + height > bottom && y > top) continue;
            section.card = CRect({left + column * step, y}, {span * step - gap, height});
            std::fill_n(&full[column], span, y + height + gap);
            break;
        }
    }
    for (Shown& section : sections) {
        StretchCard(section, bottom);
        const CPoint place(section.card.left + Scale(Padding), section.card.top + Scale(TitleHeight));
        section.window->Move(CRect(place, section.window->WindowRect().Size()));
    }
}

// Extends the card down to the next one, so that there are no gaps.
void Gallery::StretchCard(Shown& section, int bottom) const
{
    for (const Shown& other : sections)
        if (other.page == section.page && other.card.top >= section.card.bottom &&
            other.card.left < section.card.right && section.card.left < other.card.right)
            bottom = std::min(bottom, int(other.card.top) - Scale(Gap));
    section.card.bottom = bottom;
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
    const SkinHost& host = SkinHost::Get();
    const SkinLook& look = host.Look();
    dc.FillSolidRect(ClientRect(), look.fieldColor);
    {
        const SelectGuard selected(dc, font);
        host.DrawCaptionBand(*this, look.productName + ": the controls", CaptionRect(), dc);
    }
    const SelectGuard selected(dc, titleFont);
    SetBkMode(dc, TRANSPARENT);
    SetTextColor(dc, look.staticTextColor);
    for (const auto& [title, window, card, page] : sections) {
        if (page != shownPage) continue;
        dc.FillSolidRect(card, look.dialogColor);
        CRect place = card.Shrunk(Scale(Padding), 0);
        place.bottom = place.top + Scale(TitleHeight);
        dc.DrawText(title, place, DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX);
    }
}

namespace {

template<class Host>
void TakeGallery()
{
    const Host host;
    Gallery gallery;
    ASSERT_TRUE(gallery.Create());
    SetForegroundWindow(gallery);
    PumpMessages(100);
    for (int page = 0; page < gallery.PageCount(); ++page) {
        gallery.ShowPage(page);
        host.TakePicture(gallery, page ? Format("gallery%d", page + 1) : "gallery");
        ReleaseCapture(); // closes open popups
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
