// The windows that open by themselves: here they lie side by side.
#include "common/progress.h"
#include "skin/progressdialog.h"
#include "skin/skinhost.h"
#include "skin/skinmessagebox.h"
#include "skin/tooltippopup.h"
#include "tests/skin/gallery/gallery.h"

namespace {

class WindowSection : public CWnd
{
public:
    explicit WindowSection(HWND gallery)
    {
        OnMessage(WM_PAINT, &WindowSection::OnPaint);
        CWnd::Create({.style = WS_CHILD | WS_VISIBLE | WS_CLIPCHILDREN, .parent = gallery});
        question.lines = {"The recording was changed. Do you want to keep the new version?"};
        question.okText = "Yes";
        question.cancelText = "No";
        question.showCancel = true;
        properties.lines = {"Video Stream #0", "Codec: h264", "Size: 1920 x 1080"};
        properties.lineKinds = {SkinMessageBox::Heading};
        properties.showNoTips = true;
        progress.message = "Creating the video ...";
        progress.showCancel = true;
        ProgressPercent = 40;
        Add(question);
        Add(properties);
        Add(progress);
        Add(tip);
        tip.SetTipText("Show the menu of the list");
        Arrange();
    }
    ~WindowSection() override { ProgressPercent = 0; }

private:
    void OnPaint()
    {
        const CPaintDC dc(*this);
        SkinHost::Get().FillDialogBackground(*this, dc);
    }
    void Add(CDialog& dialog)
    {
        dialog.Create();
        dialog.ChangeStyle(WS_POPUP, WS_CHILD);
        SetParent(dialog, *this);
        shown.push_back(&dialog);
    }
    void Arrange()
    {
        int y = 0, width = 0;
        for (CDialog* dialog : shown) {
            const CSize size = dialog->WindowRect().Size();
            dialog->Move(CRect({0, y}, size));
            dialog->Show();
            y += size.cy + Scale(12);
            width = std::max(width, int(size.cx));
        }
        Move({0, 0, width, y});
    }

    SkinMessageBox question, properties;
    ProgressDialog progress;
    TooltipPopup tip;
    std::vector<CDialog*> shown;
};

const GallerySection section("Windows", [](HWND gallery) -> std::unique_ptr<CWnd> {
    return std::make_unique<WindowSection>(gallery);
});

} // namespace
