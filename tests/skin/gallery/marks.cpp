// The marks that controls and headers are drawn with.
#include "skin/painting/framepainter.h"
#include "skin/skinhost.h"
#include "tests/skin/gallery/gallery.h"

namespace {

class MarkSection : public CWnd
{
public:
    explicit MarkSection(HWND gallery)
    {
        OnMessage(WM_PAINT, &MarkSection::OnPaint);
        const int dpi = int(GetDpiForWindow(gallery));
        Create({.rect = {0, 0, MulDiv(GalleryWidth, dpi, 96), MulDiv(28, dpi, 96)}, .parent = gallery});
    }

private:
    void OnPaint()
    {
        const CPaintDC dc(*this);
        const SkinLook& look = SkinHost::Get().Look();
        SkinHost::Get().FillDialogBackground(*this, dc);
        const FramePainter painter(look.accentColor, Scale(2));
        CRect rect({0, 0}, {Scale(28), Scale(28)});
        for (const auto draw :
             {&FramePainter::DrawCross, &FramePainter::DrawMinus, &FramePainter::DrawBox,
              &FramePainter::DrawTwoBoxes, &FramePainter::DrawScissors, &FramePainter::DrawDropMark}) {
            (painter.*draw)(dc, rect);
            rect = rect.Moved(Scale(38), 0);
        }
        rect.right = ClientRect().right;
        painter.DrawGripLines(dc, rect, 5);
    }
};

const GallerySection section("Marks", [](HWND gallery) -> std::unique_ptr<CWnd> {
    return std::make_unique<MarkSection>(gallery);
});

} // namespace
