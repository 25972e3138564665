/*
 * Judges by the state of the windows and the input of the calling thread whether work that starts
 * by itself would disturb the user.
 */
#include "framework/userwork.h"

#include <algorithm>

bool MayShowDialog(HWND window)
{
    // A modal dialog disables the top-level window that owns it, not the children, so the root has
    // to be asked.
    const HWND root = GetAncestor(window, GA_ROOT);
    return IsWindowEnabled(root) && IsWindowVisible(root) && !IsIconic(root);
}

bool IsUserAtWork(HWND window)
{
    GUITHREADINFO input{.cbSize = sizeof input};
    GetGUIThreadInfo(GetCurrentThreadId(), &input);
    // Something may be moved with a held arrow key, unless another program gets it.
    const bool isMoving =
        input.hwndFocus && std::ranges::any_of(std::initializer_list<int>{VK_LEFT, VK_UP, VK_RIGHT, VK_DOWN},
                                               [](int key) { return GetAsyncKeyState(key) < 0; });
    return isMoving || !MayShowDialog(window) || input.hwndCapture ||
           input.flags & (GUI_INMENUMODE | GUI_POPUPMENUMODE);
}
