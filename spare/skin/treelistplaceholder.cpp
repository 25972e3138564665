/*
 * Registers a window class with the default window procedure for all modules of the process. A
 * class that was registered before also counts as success, so the function can be called again.
 */
#include "spare/skin/treelistplaceholder.h"

#include <windows.h>

bool RegisterTreeListPlaceholder()
{
    const WNDCLASSW placeholder{.style = CS_VREDRAW | CS_HREDRAW | CS_DBLCLKS | CS_GLOBALCLASS,
                                .lpfnWndProc = DefWindowProcW,
                                .hInstance = GetModuleHandleW(nullptr),
                                .hbrBackground = HBRUSH(GetStockObject(LTGRAY_BRUSH)),
                                .lpszClassName = treeListPlaceholderClass};
    return RegisterClassW(&placeholder) || GetLastError() == ERROR_CLASS_ALREADY_EXISTS;
}
