// A picture with rectangles that the user moves, sizes and turns.
#include "skin/painting/gradient.h"
#include "skin/windows/canvasdialog.h"
#include "tests/skin/gallery/gallery.h"
#include "tests/skin/resource.h"
#include "tests/skin/strips.h"

namespace {

class CanvasSection : public CanvasDialog
{
public:
    explicit CanvasSection(HWND gallery) : CanvasDialog(IDD_CANVAS, gallery)
    {
        Create();
        Move({0, 0, Scale(GalleryWidth), Scale(170)});
        frameRect = ClientRect().Shrunk(Scale(30), Scale(10));
        regions = {&title, &arrow};
        angles = {&titleAngle, &arrowAngle};
        selIndex = 1;
        rotationMode = true;
        rotateImage = handle.get();
    }

private:
    void PaintPicture(const CDC& dc) override
    {
        dc.FillSolidRect(ClientRect(), RGB(40, 40, 40));
        FillGradient(dc, frameRect, {RGB(96, 132, 170), RGB(196, 186, 168)});
    }

    Gdiplus::RectF title{8, 12, 34, 30}, arrow{52, 34, 32, 32};
    int titleAngle = 0, arrowAngle = 20;
    const ImagePtr handle = MakePicture({20, 20}, {RGB(240, 240, 240)});
};

const GallerySection section("Canvas", [](HWND gallery) -> std::unique_ptr<CWnd> {
    return std::make_unique<CanvasSection>(gallery);
});

} // namespace
