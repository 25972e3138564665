/*
 * Shows paragraphs of text with one or two buttons, in a window that is measured to fit them. The
 * caller fills the public fields and calls DoModal; OnInitDialog then completes the line kinds,
 * measures the text, moves the window and places the buttons, in that order, as each step uses the
 * one before. Painting measures the lines with the same LineHeight as the layout, so the rows
 * match the reserved space. Keys are swallowed until the box has been visible and the keyboard
 * quiet for a moment. ShowSkinMessage wraps all this in the flags and results of the Windows
 * message box.
 */
#include "skin/windows/skinmessagebox.h"

#include <cmath>
#include <utility>

#include "common/text/strings.h"
#include "skin/skinhost.h"

namespace {

// Used for measuring and for drawing. If the two differed, lines would break at other places than
// the calculated height assumes.
constexpr UINT WrapFormat = DT_WORDBREAK | DT_EDITCONTROL | DT_NOPREFIX;
constexpr int NoTipsHeight = 26;

SkinMessageBox* shownMessage = nullptr; // by ShowSkinMessage; the frontmost one

int Longest(const CDC& dc, const CStringArray& lines)
{
    int longest = 0;
    for (const CString& line : lines) longest = std::max(longest, int(dc.TextSize(line).cx));
    return longest;
}

// Returns the window's screen without the taskbar.
CRect WorkArea(HWND window)
{
    MONITORINFO monitor{sizeof monitor};
    GetMonitorInfoW(MonitorFromWindow(window, MONITOR_DEFAULTTOPRIMARY), &monitor);
    return monitor.rcWork;
}

// Centres the box in the place, but keeps it completely on the screen.
CRect Centered(CSize size, const CRect& place, const CRect& screen)
{
    const int left = std::min(int(place.Center().x - size.cx / 2), int(screen.right - size.cx));
    const int top = std::min(int(place.Center().y - size.cy / 2), int(screen.bottom - size.cy));
    // The left and top edges are applied last, so they win if the box is larger than the screen.
    // On a screen from 0 to 1000, a box of 1200 gets -200 from the first step and 0 here.
    return CRect({std::max(left, int(screen.left)), std::max(top, int(screen.top))}, size);
}

} // namespace

SkinMessageBox::SkinMessageBox(HWND parent)
    : SkinDialog(SkinHost::Get().Look().messageBox.templateId, parent), over(parent)
{
    const auto& look = SkinHost::Get().Look().messageBox;
    // Only defaults: the texts reach the buttons in OnInitDialog, so a caller can replace them
    // before DoModal.
    okText = look.ok;
    cancelText = look.cancel;
    Control(look.firstButton, okButton);
    Control(look.secondButton, cancelButton);
    Field(look.noTips, &noTips);
    OnCommand(look.firstButton, &SkinMessageBox::Accept);
    OnCommand(look.secondButton, &SkinMessageBox::Refuse);
    OnMessage(WM_DPICHANGED, &SkinMessageBox::OnScaleChanged);
}

bool SkinMessageBox::OnInitDialog()
{
    SkinDialog::OnInitDialog();
    // Callers may give fewer kinds than lines. FitText and OnPaint index both arrays with the same
    // number, so this must come first.
    lineKinds.resize(lines.size(), WrappedText);
    okButton.SetText(okText);
    cancelButton.SetText(cancelText);
    const CSize size = FitText();
    // The work area is the place only if there is no window behind the box. Otherwise the
    // top-level window of that one replaces it.
    CRect place = WorkArea(GetWindow(*this, GW_OWNER));
    if (over) GetWindowRect(GetAncestor(over, GA_ROOT), &place);
    Move(Centered(size, place, WorkArea(GetWindow(*this, GW_OWNER))));
    PlaceButtons();
    SetFocus(preselectCancel ? cancelButton : okButton);
    if (staysOnTop) SetWindowPos(*this, HWND_TOPMOST, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE | SWP_NOACTIVATE);
    // False tells Windows to leave the focus on the button chosen above.
    return false;
}

// The user may be typing when the box appears, and must not answer it without having read it. So it ignores
// the keys until the user has pressed none for a moment. Enter never closes it.
bool SkinMessageBox::PreTranslateMessage(MSG& message)
{
    if (message.message < WM_KEYFIRST || message.message > WM_KEYLAST) return false;
    const bool isDown = message.message == WM_KEYDOWN || message.message == WM_SYSKEYDOWN,
               isRepeated = HIWORD(message.lParam) & KF_REPEAT;
    // Once a key is accepted, all later ones are too. A repeated key never counts, since the user
    // may be holding it from before. If the box appears at 1000 ms, keys at 1300 and 1600 are
    // ignored, the second because it follows the first by only 300. One at 2100 is accepted and
    // already has its effect.
    if (!takesKeys && isDown) {
        takesKeys = !isRepeated && HasPauseBefore(message.time);
        lastKeyTime = message.time;
    }
    return !takesKeys || (message.message == WM_KEYDOWN && message.wParam == VK_RETURN);
}

// False until the first painting has set shownTime, so time during which the user could see
// nothing doesn't count. The unsigned subtraction also gives the right distance when the tick
// count wraps around to 0.
bool SkinMessageBox::HasPauseBefore(DWORD time) const
{
    constexpr int PauseMs = 500;
    // Earlier keys may arrive later, so the differences can be negative.
    return shownTime && int(time - *shownTime) >= PauseMs &&
           (!lastKeyTime || int(time - *lastKeyTime) >= PauseMs);
}

void SkinMessageBox::Accept()
{
    // Copies the check box to noTips while the controls still exist. Refuse doesn't do this, so
    // the second button leaves noTips as it was.
    UpdateData(true);
    EndDialog(IDOK);
}

// The user has moved the box to a screen with another scale.
LRESULT SkinMessageBox::OnScaleChanged(WPARAM, LPARAM)
{
    const LRESULT result = Default();
    const CSize size = FitText();
    SetWindowPos(*this, nullptr, 0, 0, size.cx, size.cy, SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE);
    // Has to follow the new size, because the buttons are centred in the bottom band.
    PlaceButtons();
    Invalidate();
    return result;
}

// Calculates the place of the text. Returns the size that the window needs for it.
CSize SkinMessageBox::FitText()
{
    const CClientDC dc(*this);
    // Without the dialog's font, the text would be measured in the default font of the device
    // context.
    const SelectGuard font(dc, GetFont());
    const CRect client = ClientRect(), screen = WorkArea(GetWindow(*this, GW_OWNER));
    const int gap = Scale(margin), space = Scale(lineGap);

    int available = (width > 0 ? Scale(width) : client.Width()) - 2 * gap;
    // If the caller asks for less than the width of the template, the text may instead be as wide
    // as its longest line, unless keepWidth is set.
    if (!keepWidth && available + 2 * gap < client.Width()) available = Longest(dc, lines);
    available = std::min(available, screen.Width() - 2 * gap);
    // WrapWidth can return more than it was offered, so the screen limits the result again.
    const int textWidth = std::min(WrapWidth(dc, available), screen.Width() - 2 * gap);

    const int top = CaptionRect().bottom + 2 * space;
    // Starts without height, because LineHeight needs only the left and right edges to wrap the
    // text. The loop then adds the lines.
    textRect = {gap, top, gap + textWidth, top};
    for (size_t line = 0; line < lines.size(); ++line) textRect.bottom += LineHeight(dc, line);

    const int below = BottomBandRect().Height() + space + (showNoTips ? Scale(NoTipsHeight) : 0);
    const CSize size(std::max(textWidth + 2 * gap, client.Width()),
                     std::min(std::max(int(textRect.bottom) + below, client.Height()), screen.Height()));
    // Text that is higher than the screen is cut, but buttons stay visible. Short text is centred.
    const int room = size.cy - below - textRect.bottom;
    // With a window of 200, 60 needed below and text from 40 to 100, room is 40 and the text moves
    // down by 20.
    textRect = room > 0 ? textRect.Moved(0, room / 2) : CRect(gap, top, textRect.right, size.cy - below);
    return size;
}

// Wraps long lines so that the text gets good proportions, but uses at least the existing width.
int SkinMessageBox::WrapWidth(const CDC& dc, int available) const
{
    const int longest = Longest(dc, lines);
    if (longest <= available) return available;
    // Solves for the number of rows that gives the wanted height to width. With a longest line of
    // 3200 pixels, a height of 16 and an aspect of 0.5, this is the root of 100: 10 rows of 320
    // pixels, 160 high.
    const double rows = std::sqrt(longest * aspect / double(dc.TextSize("X").cy));
    return std::max(longest / std::max(1, int(rows)), available);
}

// The result includes the gap below the line. DT_CALCRECT makes DrawText return the height without
// drawing.
int SkinMessageBox::LineHeight(const CDC& dc, size_t line) const
{
    if (lines[line].empty()) return 0;
    if (lineKinds[line] == Heading) return dc.TextSize(lines[line]).cy + Scale(lineGap);
    return dc.DrawText(lines[line], textRect, WrapFormat | DT_CALCRECT) + Scale(lineGap);
}

void SkinMessageBox::OnPaint(const CDC& dc)
{
    // The wait for the keys starts at the first painting, not when the window is created.
    if (!shownTime) shownTime = GetTickCount();
    PaintFrame(dc);
    SetBkMode(dc, TRANSPARENT);
    SetTextColor(dc, SkinHost::Get().Look().staticTextColor);
    // The last letter of a line may be wider than its calculated space.
    IntersectClipRect(dc, 0, textRect.top, ClientRect().right, textRect.bottom);
    CRect row = textRect;
    for (size_t line = 0; line < lines.size(); ++line) {
        row.bottom = row.top + LineHeight(dc, line);
        if (lineKinds[line] == Heading)
            DrawHeading(dc, lines[line], row);
        else
            dc.DrawText(lines[line], row, WrapFormat | DT_NOCLIP);
        row.top = row.bottom;
    }
}

void SkinMessageBox::DrawHeading(const CDC& dc, const CString& text, const CRect& row) const
{
    const COLORREF rule = SkinHost::Get().Look().accentColor;
    const int height = dc.TextSize(text).cy, middle = row.top + height / 2, space = Scale(lineGap);
    // Keeps two spaces free on each side, one for the gap and at least one for the rule. In a row
    // of 400 with spaces of 8, a longer text is cut to 368 and each rule is 8 wide.
    const int textWidth = std::min(int(dc.TextSize(text).cx), row.Width() - 4 * space);
    const int left = row.Center().x - textWidth / 2, right = left + textWidth;
    dc.DrawText(text, {left, int(row.top), right, int(row.top) + height},
                DT_SINGLELINE | DT_END_ELLIPSIS | DT_NOPREFIX);
    dc.FillSolidRect({int(row.left), middle, left - space, middle + Scale(1)}, rule);
    dc.FillSolidRect({right + space, middle, int(row.right), middle + Scale(1)}, rule);
}

void SkinMessageBox::PlaceButtons()
{
    const CRect band = BottomBandRect();
    const CSize size = okButton.WindowRect().Size();
    const int step = size.cx + Scale(margin), count = showCancel ? 2 : 1;
    // The last button has no margin after it. Two buttons of 80 with a margin of 20 take 180, so
    // around a centre of 200 they start at 110 and 210.
    CPoint place{int(band.Center().x) - (count * step - Scale(margin)) / 2,
                 int(band.Center().y) - size.cy / 2};
    okButton.Move(CRect(place, size));
    cancelButton.Move(CRect(place + CPoint(step, 0), size));
    cancelButton.Show(showCancel);
    cancelButton.Enable(showCancel);

    const HWND check = Item(SkinHost::Get().Look().messageBox.noTips);
    CRect checkRect;
    GetClientRect(check, &checkRect);
    // The check box stands directly above the band, in the strip that FitText has reserved for it.
    SetWindowPos(check, nullptr, Scale(margin), band.top - Scale(NoTipsHeight), 0, 0,
                 SWP_NOSIZE | SWP_NOZORDER);
    ShowWindow(check, showNoTips ? SW_SHOW : SW_HIDE);
}

int ShowSkinMessage(const CString& text, UINT type)
{
    const auto& look = SkinHost::Get().Look().messageBox;
    SkinMessageBox box;
    box.lines = SplitString(text, "\n");
    // Lets texts with Windows line ends work too. A line that held only the carriage return
    // becomes empty and takes no space.
    for (CString& line : box.lines)
        if (line.ends_with('\r')) line.pop_back();
    box.keepWidth = true;
    // The default button and the topmost flag must be read before the type is masked below, which
    // removes them.
    box.preselectCancel = (type & MB_DEFMASK) == MB_DEFBUTTON2;
    box.staysOnTop = type & MB_TOPMOST;
    type &= MB_TYPEMASK;
    const bool isQuestion = type == MB_YESNO || type == MB_YESNOCANCEL;
    box.showCancel = type == MB_OKCANCEL || isQuestion;
    if (isQuestion) {
        box.okText = look.yes;
        box.cancelText = look.no;
    }
    // Lets the result tell the "no" button from closing the box, which gives IDCANCEL.
    if (type == MB_YESNOCANCEL) box.secondResult = IDNO;
    // Messages can be nested. The box is local, so the previous pointer is restored as soon as
    // DoModal returns.
    SkinMessageBox* const below = std::exchange(shownMessage, &box);
    const int result = box.DoModal();
    shownMessage = below;
    if (!isQuestion) return result;
    // For MB_YESNO, anything but the first button counts as "no". For MB_YESNOCANCEL, IDNO and
    // IDCANCEL pass unchanged.
    return result == IDOK ? IDYES : type == MB_YESNO ? IDNO : result;
}

void ActivateSkinMessage()
{
    if (!shownMessage) return;
    // Follows the owners up to the main window, which has to be restored first: Windows hides
    // owned windows while their owner is minimised.
    const HWND program = GetAncestor(*shownMessage, GA_ROOTOWNER);
    if (IsIconic(program)) ShowWindow(program, SW_RESTORE);
    SetForegroundWindow(*shownMessage);
}

void AcceptSkinMessage()
{
    // Ends the box directly, so it doesn't wait for the pause in typing or read the check box. A
    // question returns IDYES.
    if (shownMessage) shownMessage->EndDialog(IDOK);
}
