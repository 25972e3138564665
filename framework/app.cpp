#include "framework/app.h"

#include <commctrl.h>
#include <ole2.h>

#include "framework/crash.h"
#include "framework/resources.h"
#include "framework/thread.h"
#include "framework/wide.h"
#include "framework/wnd.h"

namespace {
CWinApp* app = nullptr;
}

CWinApp::CWinApp()
{
    app = this;
}
CWinApp::~CWinApp()
{
    app = nullptr;
}
CWinApp* CWinApp::Get()
{
    return app;
}

int CWinApp::Run()
{
    ReportCrashes();
    TellUserOfCrashes();
    const INITCOMMONCONTROLSEX controls{sizeof controls,
                                        ICC_WIN95_CLASSES | ICC_DATE_CLASSES | ICC_LINK_CLASS};
    InitCommonControlsEx(&controls);
    const HRESULT ole = OleInitialize(nullptr);
    const bool started = InitInstance();
    const int code = ExitInstance();
    if (SUCCEEDED(ole)) OleUninitialize();
    return started ? code : 1;
}

int CWinApp::DoMessageBox(const CString& text, UINT type)
{
    return MessageBoxW(OwnerForDialogs(), Wide(text).c_str(), L"", type);
}

bool CWinApp::PumpMessage()
{
    MSG message;
    if (GetMessageW(&message, nullptr, 0, 0) <= 0) {
        PostQuitMessage(int(message.wParam));
        return false;
    }
    DeliverMessage(message);
    return true;
}

void CWinApp::EndReleasedThreads()
{
    constexpr DWORD LongestWait = 3000;
    if (!CThread::JoinReleased(LongestWait)) TerminateProcess(GetCurrentProcess(), 0);
}

static bool LiesInClosedPage(HWND control, HWND dialog)
{
    for (HWND page = control; page != dialog && (page = GetAncestor(page, GA_PARENT)) && page != dialog;)
        if ((GetWindowLongPtrW(page, GWL_STYLE) & (WS_VISIBLE | WS_DISABLED)) != WS_VISIBLE) return true;
    return false;
}

// While a function waits, its window is disabled and gets no clicks. But the control that has the focus there
// would still get the keys and the mouse wheel.
static bool IsForDisabledWindow(const MSG& message)
{
    const bool isKey = message.message >= WM_KEYFIRST && message.message <= WM_KEYLAST,
               isWheel = message.message == WM_MOUSEWHEEL || message.message == WM_MOUSEHWHEEL;
    return (isKey || isWheel) && message.hwnd && !IsWindowEnabled(GetAncestor(message.hwnd, GA_ROOT));
}

void CWinApp::DeliverMessage(MSG& message)
{
    if (IsForDisabledWindow(message)) return;
    HWND root = message.hwnd;
    for (HWND window = message.hwnd; window; window = GetAncestor(window, GA_PARENT)) {
        if (CWnd* wnd = CWnd::FromHandle(window); wnd && wnd->PreTranslateMessage(message)) return;
        if (!(GetWindowLongPtrW(window, GWL_STYLE) & WS_CHILD)) {
            root = window;
            break;
        }
    }
    // Handles the Tab, arrow, Enter and Esc keys.
    const bool key = message.message >= WM_KEYFIRST && message.message <= WM_KEYLAST;
    if (key && root && GetClassLongPtrW(root, GCW_ATOM) == 32770) {
        // The search for a letter's control never ends if it starts in a hidden page.
        if (LiesInClosedPage(message.hwnd, root)) message.hwnd = root;
        if (IsDialogMessageW(root, &message)) return;
    }
    TranslateMessage(&message);
    DispatchMessageW(&message);
}

HWND CWinApp::OwnerForDialogs()
{
    if (const HWND active = GetActiveWindow()) return GetAncestor(active, GA_ROOT);
    // If another program is active, uses the frontmost window of this program that is enabled.
    HWND front = nullptr;
    const auto usable = [](HWND window, LPARAM found) -> BOOL {
        const bool isTool = GetWindowLongPtrW(window, GWL_EXSTYLE) & WS_EX_TOOLWINDOW;
        if (isTool || !IsWindowVisible(window) || !IsWindowEnabled(window)) return TRUE;
        *reinterpret_cast<HWND*>(found) = window;
        return FALSE;
    };
    EnumThreadWindows(GetCurrentThreadId(), usable, LPARAM(&front));
    return front;
}

int AfxMessageBox(const CString& text, UINT type)
{
    return app ? app->DoMessageBox(text, type) : MessageBoxW(nullptr, Wide(text).c_str(), L"", type);
}

int AfxMessageBox(int textId, UINT type)
{
    return AfxMessageBox(LoadText(textId), type);
}
