#include "framework/userwork.h"

bool MayShowDialog(HWND window)
{
    const HWND root = GetAncestor(window, GA_ROOT);
    return IsWindowEnabled(root) && IsWindowVisible(root) && !IsIconic(root);
}

bool IsUserAtWork(HWND window)
{
    GUITHREADINFO input{.cbSize = sizeof input};
    GetGUIThreadInfo(GetCurrentThreadId(), &input);
    return !MayShowDialog(window) || input.hwndCapture || input.flags & (GUI_INMENUMODE | GUI_POPUPMENUMODE);
}
