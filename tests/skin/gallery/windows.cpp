// The windows that open on their own, shown next to each other.
#include "skin/skinhost.h"
#include "spare/skin/commandlistpopup.h"
#include "skin/windows/progressdialog.h"
#include "skin/windows/skinmessagebox.h"
#include "skin/windows/tooltippopup.h"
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
        progress.job->percent = 40;
        commands.entries = {{"Record the screen", 1}, {"Record a camera", 2}, {"Record the voice", 3}};
        question.width = properties.width = (GalleryDoubleWidth - 16) / 2;
        for (CDialog* const dialog :
             std::initializer_list<CDialog*>{&question, &properties, &progress, &commands, &tip})
            Add(*dialog);
        tip.SetTipText("Show the menu of the list");
        Arrange();
    }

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
    }
    // Places them in rows with equal gaps.
    void Arrange()
    {
        const int width = Scale(GalleryDoubleWidth);
        int y = 0;
        for (const std::vector<CDialog*>& row :
             {std::vector<CDialog*>{&question, &properties}, {&progress, &commands, &tip}}) {
            int room = width, height = 0, x = 0;
            for (const CDialog* dialog : row) {
                room -= dialog->WindowRect().Width();
                height = std::max(height, dialog->WindowRect().Height());
            }
            for (CDialog* dialog : row) {
                const CSize size = dialog->WindowRect().Size();
                dialog->Move(CRect({x, y}, size));
                dialog->Show();
                x += size.cx + room / int(row.size() - 1);
            }
            y += height + Scale(16);
        }
        Move({0, 0, width, y - Scale(16)});
    }

    SkinMessageBox question, properties;
    ProgressDialog progress;
    CommandListPopup commands;
    TooltipPopup tip;
};

const GallerySection section("Windows", [](HWND gallery) -> std::unique_ptr<CWnd> {
    return std::make_unique<WindowSection>(gallery);
});

} // namespace
