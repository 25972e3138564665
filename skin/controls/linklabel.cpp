/*
 * Turns a static text into a link with its own colours for rest, hover and visited. Hit testing
 * starts the hover colour and a timer, and the timer ends both once the mouse has left. A click
 * finds the target text, prepares it in AskWithCancel and then opens it; OnCtlColor applies the
 * current colour whenever the text is drawn.
 */
#include "skin/controls/linklabel.h"

#include <shellapi.h>

#include "common/drawing/cursor.h"
#include "common/files/explorer.h"
#include "common/files/paths.h"
#include "framework/resources.h"
#include "framework/wide.h"
#include "skin/skinhost.h"
#include "skin/windows/askwithcancel.h"

namespace {
constexpr UINT_PTR HoverTimer = 1;
constexpr UINT HoverPeriod = 100;
} // namespace

bool LinkTarget::Open() const
{
    // ShellExecuteW reports success with a value above 32; smaller ones are error codes.
    return !text.empty() &&
           INT_PTR(ShellExecuteW(nullptr, L"open", Wide(text).c_str(), nullptr, nullptr, SW_SHOWNORMAL)) > 32;
}

LinkLabel::LinkLabel(const CString& target) : link(target)
{
    OnMessage(WM_NCHITTEST, &LinkLabel::OnNcHitTest);
    OnReflected(WM_CTLCOLORSTATIC, &LinkLabel::OnCtlColor);
    OnMessage(WM_SETCURSOR, &LinkLabel::OnSetCursor);
    OnMessage(WM_LBUTTONDOWN, &LinkLabel::OnLButtonDown);
    OnMessage(WM_TIMER, &LinkLabel::OnTimer);
}

// A plain static control lets the mouse through to its parent. Answering HTCLIENT brings it the
// clicks and cursor messages, and the call itself shows that the mouse is here.
LRESULT LinkLabel::OnNcHitTest(WPARAM, LPARAM)
{
    if (color == colorUnvisited) {
        SetColor(colorHover);
        SetTimer(*this, HoverTimer, HoverPeriod, nullptr);
    }
    return HTCLIENT;
}

LRESULT LinkLabel::OnCtlColor(WPARAM dc, LPARAM)
{
    const HBRUSH ground = SkinHost::Get().CtlColorTransparent(HDC(dc), *this);
    // This comes after CtlColorTransparent, so that the link colour is the one that remains in the
    // DC.
    SetTextColor(HDC(dc), color);
    return LRESULT(ground);
}

LRESULT LinkLabel::OnSetCursor(WPARAM, LPARAM)
{
    SetCursor(LoadHandCursor());
    return TRUE;
}

void LinkLabel::OnLButtonDown()
{
    // The text that is found stays in the link, so later clicks use it again.
    if (link.text.empty()) link.text = LoadText(GetDlgCtrlID(*this));
    if (link.text.empty()) link.text = GetText();
    if (link.text.empty()) return;
    // For a folder on a drive that doesn't respond, Windows would wait without a message.
    const auto prepare = [path = link.text, isFolder = link.isFolder](const std::stop_token& stop) {
        // A folder is already opened in this step. For other targets the result of FileExists
        // isn't used: the call only takes the possible wait, and Open follows below.
        return isFolder ? OpenFolderInExplorer(path, stop) : FileExists(path);
    };
    const std::optional<bool> isDone = AskWithCancel("Opening ...", prepare);
    // Without a result, nothing more is opened and the colour stays.
    if (!isDone) return;
    if (link.isFolder ? *isDone : link.Open()) {
        SetColor(colorVisited);
    } else {
        MessageBeep(0);
    }
}

void LinkLabel::OnTimer()
{
    CPoint mouse;
    GetCursorPos(&mouse);
    if (WindowRect().Contains(mouse)) return;
    KillTimer(*this, HoverTimer);
    SetColor(colorUnvisited);
}

void LinkLabel::SetColor(COLORREF newColor)
{
    color = newColor;
    Invalidate();
}
