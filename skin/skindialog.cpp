#include "skin/skindialog.h"

#include <windows.h>
#include <gdiplus.h>

#include "framework/wide.h"
#include "skin/groupbox.h"
#include "skin/skinhost.h"

namespace {

// The commands of the caption buttons.
constexpr int MinimizeCommand = 61001, CloseCommand = 61002, HelpCommand = 61003;
constexpr int CaptionButtonSize = 22;

} // namespace

SkinDialog::SkinDialog(int templateId, HWND parent, Frame frame) : CDialog(templateId, parent), frame(frame)
{
    OnMessage(WM_PAINT, &SkinDialog::OnPaint);
    OnMessage(WM_ERASEBKGND, &SkinDialog::OnErase);
    OnMessage(WM_PRINTCLIENT, &SkinDialog::OnPrintClient);
    OnMessage(WM_CTLCOLORSTATIC, &SkinDialog::OnCtlColor);
    OnMessage(WM_NCHITTEST, &SkinDialog::OnNcHitTest);
    OnMessage(WM_SIZE, &SkinDialog::OnSize);
    OnMessage(WM_SETTEXT, &SkinDialog::OnSetText);
    OnCommand(MinimizeCommand, &SkinDialog::OnMinimizeButton);
    OnCommand(HelpCommand, &SkinDialog::OnHelpButton);
    OnCommand(CloseCommand, &SkinDialog::OnCloseButton);
}

bool SkinDialog::OnInitDialog()
{
    ChangeStyle(0, WS_CLIPCHILDREN);
    SkinControls();
    if (frame == Window) CreateCaptionButtons();
    return CDialog::OnInitDialog();
}

void SkinDialog::SkinControls()
{
    for (HWND child = GetWindow(*this, GW_CHILD); child; child = GetWindow(child, GW_HWNDNEXT)) {
        wchar_t className[16] = {};
        GetClassNameW(child, className, 16);
        const DWORD style = DWORD(GetWindowLongPtrW(child, GWL_STYLE)), type = style & BS_TYPEMASK;
        if (lstrcmpiW(className, L"Button") != 0 || CWnd::FromHandle(child)) continue;
        if (type == BS_GROUPBOX) {
            skinned.push_back(std::make_unique<GroupBox>());
            skinned.back()->Subclass(child);
        } else if (type != BS_OWNERDRAW && !(style & (BS_ICON | BS_BITMAP))) {
            const bool checked = SendMessageW(child, BM_GETCHECK, 0, 0) == BST_CHECKED;
            skinned.push_back(std::make_unique<FlatButton>());
            skinned.back()->Subclass(child);
            if (checked) skinned.back()->Check(true);
        }
    }
}

void SkinDialog::CreateCaptionButtons()
{
    const auto create = [this](FlatButton& button, const char* text, int command, DWORD style) {
        button.quiet = true;
        button.takesFocus = false;
        button.Create({.className = L"BUTTON",
                       .text = text,
                       .style = WS_CHILD | WS_VISIBLE | style,
                       .parent = *this,
                       .id = command});
    };
    // A group of their own, so that the arrow keys do not lead here.
    create(minimizeButton, "-", MinimizeCommand, WS_GROUP);
    create(helpButton, "?", HelpCommand, 0);
    create(closeButton, "x", CloseCommand, 0);
    minimizeButton.glyph = FlatButton::Bar;
    closeButton.glyph = FlatButton::Cross;
    PlaceCaptionButtons();
}

void SkinDialog::PlaceCaptionButtons()
{
    const CRect caption = CaptionRect();
    const int size = Scale(CaptionButtonSize), top = caption.Center().y - size / 2;
    int right = caption.right - Scale(6);
    for (FlatButton* button : {&closeButton, &helpButton, &minimizeButton}) {
        if (button->Exists()) button->Move(CRect({right - size, top}, {size, size}));
        right -= size + Scale(2);
    }
}

CRect SkinDialog::CaptionRect() const
{
    CRect rect = ClientRect();
    rect.bottom = frame == Window ? Scale(SkinHost::Get().Look().captionHeight) : 0;
    return rect;
}

CRect SkinDialog::BottomBandRect() const
{
    CRect rect = ClientRect();
    rect.top = rect.bottom -
               (frame == Window && showBottomBand ? Scale(SkinHost::Get().Look().bottomBandHeight) : 0);
    return rect;
}

void SkinDialog::PaintFrame(const CDC& dc) const
{
    const SkinHost& host = SkinHost::Get();
    const SkinLook& look = host.Look();
    if (frame == Panel) return host.FillSkinBackground(*this, dc);
    host.FillDialogBackground(*this, dc);
    if (frame == Page) return;
    const CString text = GetText();
    host.DrawCaptionBand(*this,
                         !showTitle     ? CString()
                         : text.empty() ? look.productName
                                        : text,
                         CaptionRect(), dc);
    if (const CRect band = BottomBandRect(); !band.IsEmpty()) {
        dc.FillSolidRect(band, look.bottomBandColor);
        dc.FillSolidRect({int(band.left), int(band.top), int(band.right), int(band.top) + Scale(1)},
                         look.bandLineColor);
    }
    dc.FrameRect(ClientRect(), look.borderColor);
}

void SkinDialog::OnPaint()
{
    const CPaintDC dc(*this);
    Paint(dc);
}

LRESULT SkinDialog::OnPrintClient(WPARAM wParam, LPARAM)
{
    const CDC dc((HDC(wParam)));
    const SelectGuard font(dc, GetFont());
    Paint(dc);
    return 0;
}

LRESULT SkinDialog::OnCtlColor(WPARAM wParam, LPARAM lParam)
{
    return LRESULT(SkinHost::Get().CtlColorTransparent(HBRUSH(Default()), HDC(wParam), HWND(lParam)));
}

LRESULT SkinDialog::OnNcHitTest(WPARAM, LPARAM lParam)
{
    CPoint point = CPoint::FromMessage(lParam);
    ScreenToClient(*this, &point);
    return CaptionRect().Contains(point) ? HTCAPTION : Default();
}

LRESULT SkinDialog::OnSize(WPARAM, LPARAM)
{
    const LRESULT result = Default();
    PlaceCaptionButtons();
    Invalidate();
    return result;
}

LRESULT SkinDialog::OnSetText(WPARAM, LPARAM)
{
    const LRESULT result = Default();
    const CRect caption = CaptionRect();
    InvalidateRect(*this, &caption, FALSE);
    return result;
}

// The program goes down as a whole: a dialog alone would leave its locked owner behind.
void SkinDialog::OnMinimizeButton()
{
    ShowWindow(GetAncestor(*this, GA_ROOTOWNER), SW_MINIMIZE);
}

void SkinDialog::OnHelpButton()
{
    SkinHost::Get().ShowHelp();
}

void SkinDialog::OnCloseButton()
{
    if (hideOnClose)
        Show(false);
    else
        EndDialog(IDCANCEL);
}
