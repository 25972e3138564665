/*
 * Saves the window's placement as five numbers in one setting and reads them back at the next
 * start.
 */
#include "editor/app/windowplace.h"

#include <cstdio>

#include "common/files/settings.h"
#include "editor/places.h"

static constexpr char Section[] = "Window", Key[] = "Place";

void RememberPlace(HWND window)
{
    WINDOWPLACEMENT now{sizeof now};
    GetWindowPlacement(window, &now);
    // Even while the window is maximized or minimized, this is its place in the restored state.
    const RECT& normal = now.rcNormalPosition;
    // A window that was minimized from the maximized state has the flag instead of the command.
    const bool isMaximized = now.showCmd == SW_SHOWMAXIMIZED || now.flags & WPF_RESTORETOMAXIMIZED;
    WriteProfileString(
        Places().LogConfigPath(), Section, Key,
        Format("%ld %ld %ld %ld %d", normal.left, normal.top, normal.right, normal.bottom, isMaximized));
}

void ShowAtFormerPlace(HWND window)
{
    WINDOWPLACEMENT place{sizeof place};
    GetWindowPlacement(window, &place);
    RECT normal;
    // Stays true if the setting is missing or incomplete, since the fifth number is read last.
    int isMaximized = true;
    if (std::sscanf(ReadProfileString(Places().LogConfigPath(), Section, Key).c_str(), "%ld %ld %ld %ld %d",
                    &normal.left, &normal.top, &normal.right, &normal.bottom, &isMaximized) == 5)
        place.rcNormalPosition = normal;
    place.showCmd = isMaximized ? SW_SHOWMAXIMIZED : SW_SHOWNORMAL;
    // On a monitor with another scaling, the first call changes the size.
    for (int i = 0; i < 2; ++i) SetWindowPlacement(window, &place);
}
